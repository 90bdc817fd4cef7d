/*
 * Turns a bitmap into the rows and colour table of a bitmap file. GetDIBits brings the picture to
 * the size that the bitmap reports, reduces it to a table of colours below 24 bits and lays the
 * rows from the bottom up. ToBitmapFile only joins head, table and rows, so it relies on those
 * already having the file's order and padding.
 */
#include "platform/ui/Dib.h"

#include "platform/ui/native/Convert.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Surface.h"

#include <QtGui/QGuiApplication>
#include <QtGui/QScreen>

namespace
{

constexpr int TrueColor = 24;
// Must stay rising: GetScreenBitCount searches it with lower_bound.
constexpr int BitCounts[] = { 1, 4, 8, TrueColor };

#pragma pack(push, 1)
// Written to the file as raw memory. Unpacked, two bytes would slip in after the mark and the size
// would be 56.
struct BitmapFileHead
{
    char mark[2] = { 'B', 'M' };
    std::uint32_t fileSize = 0;
    std::uint32_t reserved = 0;
    std::uint32_t rowsOffset = 0;
    std::uint32_t infoSize = 40;
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::uint16_t planes = 1;
    std::uint16_t bitCount = 0;
    std::uint32_t unused[6] = {}; // compression, size of the rows, two resolutions, two counts of colours
};
#pragma pack(pop)
static_assert(sizeof(BitmapFileHead) == 54);

QList<QRgb> MostFrequentColors(const QImage& image, int count)
{
    std::map<QRgb, int> uses;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            ++uses[image.pixel(x, y)];
    QList<QRgb> colors;
    for (const auto& [color, times] : uses)
        colors.push_back(color);
    // The map has the colours in order of value and a stable sort keeps that among equal counts,
    // so the same picture gives the same table.
    std::ranges::stable_sort(colors, std::greater(), [&](QRgb color) { return uses[color]; });
    colors.resize(std::min<qsizetype>(colors.size(), count));
    return colors;
}

// The leftmost pixel lies in the highest bits of a byte.
void PackRow(const uchar* indexes, int width, int bitCount, char* row)
{
    for (int x = 0; x < width; ++x) {
        const int bit = x * bitCount;
        // At 4 bits pixel 3 starts at bit 12: byte 1, shifted by 8 - 4 - 4 = 0. Bits are only
        // added, so the row must come zeroed.
        row[bit / 8] |= static_cast<char>(indexes[x] << (8 - bitCount - bit % 8));
    }
}

} // namespace

std::string DibPixels::ToBitmapFile() const
{
    std::string table;
    for (const COLORREF color : colors)
        table.append({ static_cast<char>(GetBValue(color)), static_cast<char>(GetGValue(color)), static_cast<char>(GetRValue(color)), 0 });

    BitmapFileHead head { .width = size.cx, .height = size.cy, .bitCount = static_cast<std::uint16_t>(bitCount) };
    head.rowsOffset = static_cast<std::uint32_t>(sizeof head + table.size());
    head.fileSize = static_cast<std::uint32_t>(head.rowsOffset + rows.size());
    return std::string(reinterpret_cast<const char*>(&head), sizeof head) + table + rows;
}

std::optional<DibPixels> GetDIBits(const CBitmap& bitmap, int bitCount)
{
    if (bitmap.IsEmpty() || std::ranges::count(BitCounts, bitCount) == 0)
        return std::nullopt;
    DibPixels pixels { .size = bitmap.GetSize(), .bitCount = bitCount };
    QImage image = bitmap.GetSurface()->image.scaled(ToQt(pixels.size), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (bitCount == TrueColor)
        image.convertTo(QImage::Format_BGR888);
    else {
        const QList<QRgb> colors = MostFrequentColors(image, 1 << bitCount);
        image = image.convertToFormat(QImage::Format_Indexed8, colors);
        for (const QRgb color : colors)
            pixels.colors.push_back(FromQt(QColor(color)));
        // The head leaves the number of colours at 0, which stands for a full table, so unused
        // places are filled up.
        pixels.colors.resize(size_t { 1 } << bitCount);
    }

    const int width = image.width();
    // Five pixels at 24 bits are 120 bits: 151 / 32 * 4 gives 16 bytes for 15.
    const size_t rowBytes = (static_cast<size_t>(width) * bitCount + 31) / 32 * 4;
    pixels.rows.resize(rowBytes * image.height());
    for (int y = 0; y < image.height(); ++y) {
        char* row = pixels.rows.data() + rowBytes * (image.height() - 1 - y);
        if (bitCount == TrueColor)
            std::memcpy(row, image.constScanLine(y), static_cast<size_t>(width) * TrueColor / 8);
        else
            PackRow(image.constScanLine(y), width, bitCount, row);
    }
    return pixels;
}

int GetScreenBitCount()
{
    loop::Start();
    // A depth of 32 is cut to 24, or lower_bound would find nothing to point at; 16 gives 24, too.
    return *std::ranges::lower_bound(BitCounts, std::min(QGuiApplication::primaryScreen()->depth(), TrueColor));
}

#include "platform/ui/Animation.h"

#include "platform/base/Reader.h"
#include "platform/ui/native/Context.h"

#include <QtGui/QPainter>

namespace
{

// What an animation may fill of the memory; more is an attack or an accident.
constexpr std::int64_t maximumPixels = 1 << 26;

enum Disposal { ClearsItsPlace = 2, BringsBackWhatWas = 3 };

// A frame as it lies in the file: with the file's head and an end it is a picture of its own.
struct Part
{
    std::string_view control; // delay, disposal, the clear colour
    std::string_view image;
    QRect place;
    int hundredths = -1;
    int disposal = 0;
};

struct Parts
{
    std::string_view head; // with the colours of all frames
    QSize size;
    std::vector<Part> frames;
};

void SkipBlocks(CByteReader& reader)
{
    while (const auto size = reader.Read<std::uint8_t>())
        reader.Skip(size);
}

size_t TableBytes(std::uint8_t packed) { return packed & 0x80 ? size_t { 3 } << ((packed & 7) + 1) : 0; }

Parts ReadParts(std::string_view bytes)
{
    enum { Extension = 0x21, GraphicControl = 0xF9, Image = 0x2C };
    Parts parts;
    CByteReader reader(bytes);
    if (reader.ReadBytes(3) != "GIF")
        return parts;
    reader.Skip(3);
    const int width = reader.Read<std::uint16_t>();
    parts.size = { width, reader.Read<std::uint16_t>() };
    const auto packed = reader.Read<std::uint8_t>();
    reader.Skip(2 + TableBytes(packed));
    parts.head = bytes.substr(0, reader.Position());

    Part part;
    while (reader.Ok()) {
        const size_t start = reader.Position();
        const auto kind = reader.Read<std::uint8_t>();
        if (kind == Extension) {
            const bool isControl = reader.Read<std::uint8_t>() == GraphicControl;
            if (isControl) {
                reader.Skip(1);
                part.disposal = reader.Read<std::uint8_t>() >> 2 & 7;
                part.hundredths = reader.Read<std::uint16_t>();
                reader.Skip(1);
            }
            SkipBlocks(reader);
            if (isControl)
                part.control = bytes.substr(start, reader.Position() - start);
        } else if (kind == Image) {
            std::uint16_t place[4];
            for (std::uint16_t& value : place)
                value = reader.Read<std::uint16_t>();
            const auto local = reader.Read<std::uint8_t>();
            reader.Skip(TableBytes(local) + 1);
            SkipBlocks(reader);
            part.place = QRect(place[0], place[1], place[2], place[3]);
            part.image = bytes.substr(start, reader.Position() - start);
            parts.frames.push_back(std::exchange(part, Part()));
        } else {
            break;
        }
    }
    return parts;
}

AnimationFrame MakeFrame(const QImage& whole, int hundredths)
{
    AnimationFrame frame { {}, hundredths };
    frame.picture.CreateCompatibleBitmap(nullptr, 1, 1);
    frame.picture.GetSurface()->image = whole;
    frame.picture.GetSurface()->ratio = 1;
    return frame;
}

} // namespace

std::vector<AnimationFrame> LoadAnimation(std::string_view bytes, COLORREF ground)
{
    std::vector<AnimationFrame> frames;
    const Parts parts = ReadParts(bytes);
    if (parts.frames.size() <= 1) {
        const QImage image = ReadPixels(QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size())));
        if (image.isNull())
            return frames;
        QImage whole(image.size(), QImage::Format_RGB32);
        whole.fill(ToPixel(ground));
        QPainter(&whole).drawImage(0, 0, image);
        frames.push_back(MakeFrame(whole, parts.frames.empty() ? -1 : parts.frames[0].hundredths));
        return frames;
    }

    const std::int64_t pixels = static_cast<std::int64_t>(parts.size.width()) * parts.size.height();
    if (pixels == 0 || pixels > maximumPixels)
        return frames;
    QImage whole(parts.size, QImage::Format_RGB32);
    whole.fill(ToPixel(ground));
    for (const Part& part : parts.frames) {
        QByteArray alone;
        for (const std::string_view piece : { parts.head, part.control, part.image, std::string_view(";") })
            alone.append(piece.data(), static_cast<qsizetype>(piece.size()));
        const QImage image = ReadPixels(alone);
        if (image.isNull())
            continue;
        if (pixels * static_cast<std::int64_t>(frames.size() + 1) > maximumPixels)
            break;
        const QImage before = part.disposal == BringsBackWhatWas ? whole.copy() : QImage();
        QPainter(&whole).drawImage(part.place, image, image.size() == parts.size ? part.place : image.rect());
        frames.push_back(MakeFrame(whole, part.hundredths));
        if (part.disposal == ClearsItsPlace)
            QPainter(&whole).fillRect(part.place, QColor::fromRgb(ToPixel(ground)));
        else if (part.disposal == BringsBackWhatWas)
            whole = before;
    }
    return frames;
}

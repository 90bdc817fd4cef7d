/*
 * Takes an animated GIF apart by walking over its blocks, without unpacking them, and has one
 * frame decoded at a time. The picture in sight is built up in one image: Next first undoes the
 * current frame as its disposal asks, then Show paints the following one over what is left. Data
 * in which no more than one frame is found, GIF or not, goes to ReadPixels in one piece. A null
 * image means throughout that there is no picture.
 */
#include "platform/ui/Animation.h"

#include "platform/base/Reader.h"
#include "platform/ui/DC.h"
#include "platform/ui/native/Surface.h"

#include <QtGui/QPainter>

namespace
{

// That is 8192 by 8192 pixels, or 256 MB at four bytes each. It limits the canvas of animations.
constexpr std::int64_t maximumPixels = 1 << 26; // more is an attack or an accident

// With any other value the frame stays, and the next one is painted over it.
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

// Each block is a length byte and as many bytes behind it; a length of 0 ends the row. 02 AA BB 00
// is skipped as a whole.
void SkipBlocks(CByteReader& reader)
{
    while (const auto size = reader.Read<std::uint8_t>())
        reader.Skip(size);
}

// The top bit says that there is a colour table, the low three bits n that it has 2^(n+1) colours
// of three bytes. 0xF7 gives 3 << 8, or 768 bytes.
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
                // The disposal lies in bits 2 to 4: 0x09 gives 2, ClearsItsPlace.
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
            // The exchange empties part, so that a control block holds for the one image behind it
            // and not for later ones.
            parts.frames.push_back(std::exchange(part, Part()));
        } else {
            // The end mark or an unknown block ends the walk; the frames found so far count.
            break;
        }
    }
    return parts;
}

} // namespace

struct CAnimation::Frames
{
    explicit Frames(std::string file);
    void Show(size_t frame);
    void Dispose();
    QImage Read(const Part& part) const;

    std::string bytes; // the parts lie in it
    Parts parts;
    size_t shown = 0;
    QImage whole;  // as it stands with the frame in sight; clear where nothing was drawn
    QImage before; // without that frame, where it goes again
};

// bytes must be declared before parts, because the parts are views into the string that has just
// been moved there.
CAnimation::Frames::Frames(std::string file) : bytes(std::move(file)), parts(ReadParts(bytes))
{
    if (parts.frames.size() <= 1) {
        whole = ReadPixels(QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size())));
        if (!whole.isNull())
            whole = whole.convertToFormat(QImage::Format_ARGB32_Premultiplied);
        return;
    }
    // Counted in 64 bits, since 65535 by 65535 would overflow an int. A canvas that is empty or
    // too large leaves whole null.
    const std::int64_t pixels = static_cast<std::int64_t>(parts.size.width()) * parts.size.height();
    if (pixels > 0 && pixels <= maximumPixels) {
        whole = QImage(parts.size, QImage::Format_ARGB32_Premultiplied);
        Show(0);
    }
}

QImage CAnimation::Frames::Read(const Part& part) const
{
    QByteArray alone;
    for (const std::string_view piece : { parts.head, part.control, part.image, std::string_view(";") })
        alone.append(piece.data(), static_cast<qsizetype>(piece.size()));
    return ReadPixels(alone);
}

// Or the next one behind it. Frames that can't be read drop out.
void CAnimation::Frames::Show(size_t frame)
{
    while (!parts.frames.empty()) {
        shown = frame % parts.frames.size();
        if (shown == 0)
            whole.fill(Qt::transparent);
        const Part& part = parts.frames[shown];
        if (const QImage image = Read(part); !image.isNull()) {
            // Saved before the frame is drawn, and only if it will be needed, as it costs a full
            // copy.
            before = part.disposal == BringsBackWhatWas ? whole.copy() : QImage();
            // The decoder may return the whole canvas or just the frame. An image of the canvas's
            // size is cut at the frame's place; another is drawn there entire.
            QPainter(&whole).drawImage(part.place, image, image.size() == parts.size ? part.place : image.rect());
            return;
        }
        // The next frame moves up to the same index, so the loop tries again with it. If the last
        // of three drops out, 2 % 2 leads back to the first.
        parts.frames.erase(parts.frames.begin() + static_cast<std::ptrdiff_t>(shown));
        frame = shown;
    }
    whole = QImage();
}

void CAnimation::Frames::Dispose()
{
    const Part& part = parts.frames[shown];
    if (part.disposal == BringsBackWhatWas) {
        whole = before;
    } else if (part.disposal == ClearsItsPlace) {
        QPainter painter(&whole);
        // Transparent colour in the usual mode would change nothing; this mode really empties the
        // pixels.
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(part.place, Qt::transparent);
    }
}

CAnimation::CAnimation(std::string bytes) : m_frames(std::make_unique<Frames>(std::move(bytes))) {}
CAnimation::~CAnimation() = default;
// Only the pointer moves. The Frames stay where they are, and with them the string that the views
// look into. The object moved from has none left and can just be assigned to or destroyed.
CAnimation::CAnimation(CAnimation&&) noexcept = default;
CAnimation& CAnimation::operator=(CAnimation&&) noexcept = default;

CSize CAnimation::GetSize() const { return { m_frames->whole.width(), m_frames->whole.height() }; }

bool CAnimation::IsAnimated() const { return !m_frames->whole.isNull() && m_frames->parts.frames.size() > 1; }

int CAnimation::GetHundredths() const { return m_frames->parts.frames.empty() ? -1 : m_frames->parts.frames[m_frames->shown].hundredths; }

void CAnimation::Next()
{
    if (!IsAnimated())
        return;
    m_frames->Dispose();
    m_frames->Show(m_frames->shown + 1);
}

// What lies there is taken out, drawn over, and put back.
void CAnimation::Draw(CDC& dc, const CRect& place) const
{
    if (m_frames->whole.isNull() || place.IsRectEmpty())
        return;
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&dc, place.Width(), place.Height());
    CDC below;
    below.CreateCompatibleDC(&dc);
    below.SelectObject(&bitmap);
    // The ground is fetched first so that half-clear pixels blend with what is really there.
    below.BitBlt(0, 0, place.Width(), place.Height(), &dc, place.left, place.top, SRCCOPY);
    QImage& image = bitmap.GetSurface()->image;
    QPainter(&image).drawImage(image.rect(), m_frames->whole);
    dc.BitBlt(place.left, place.top, place.Width(), place.Height(), &below, 0, 0, SRCCOPY);
}

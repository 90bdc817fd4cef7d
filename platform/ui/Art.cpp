/*
 * Keeps icons and pictures by number and turns their short texts into pixels. Icons and Pictures
 * objects fill one shared registry as they are constructed, and ArtProblems reports what went
 * wrong there. To draw, IconImage has ToSvg and ReadPart turn an icon's text into an SVG document,
 * renders it and keeps the image by size and colour. CDC::DrawIcon blends that image into a
 * context. CBitmap::LoadBitmap runs a picture's draw function on a new bitmap, which for a strip
 * of icons leads back to DrawIcon.
 */
#include "platform/ui/Art.h"

#include "platform/base/Text.h"
#include "platform/ui/native/Context.h"
#include "platform/ui/native/IconImage.h"

#include <QtGui/QPainter>
#include <QtSvg/QSvgRenderer>

#include <map>

namespace
{

struct Registry
{
    // Holds the pointer, not a copy, so the text must live as long as the registry, as a string
    // literal does.
    std::map<int, const char*> icons;
    std::map<int, PictureShape> pictures;
    std::vector<std::string> problems;
};

// Made by the first file that declares anything: files start in no certain order.
Registry& TheRegistry()
{
    static Registry registry;
    return registry;
}

struct Ink
{
    std::string_view word;
    QRgb onDark;
    QRgb onLight;
};
// Each word has a brighter tone for dark grounds and a deeper one for light grounds.
constexpr Ink inks[] = {
    { "accent", 0xFF4C9DF0, 0xFF1668C4 }, { "rise", 0xFFF0474F, 0xFFD0202A }, { "fall", 0xFF1FBF75, 0xFF08803F },
    { "gold", 0xFFE6B450, 0xFFA8730A },   { "dim", 0xFF7D8896, 0xFF5D6B7A },
};

struct Part
{
    std::string_view path;
    QRgb color;
    bool filled = false;
    bool soft = false;
};

// Only a capital M begins a path; one that began with a small m would be taken for a word and
// dropped.
bool IsPath(std::string_view word) { return word.starts_with('M'); }

// "accent fill M2 3h4z": words, then the path.
Part ReadPart(std::string_view text, QRgb color, bool isPlain)
{
    Part part { text::Trim(text, " "), color };
    // The ground itself isn't known here, so the text colour decides: white has a grey value of
    // 255 and picks onDark, black has 0 and picks onLight.
    const bool onDark = qGray(color) > 110; // light text stands on a dark ground
    // In the example above "accent" swaps the colour, "fill" sets filled, and the loop stops at
    // "M2 3h4z". Unknown words are skipped, and a part without a path ends up with an empty one.
    while (!part.path.empty() && !IsPath(part.path)) {
        const size_t end = std::min(part.path.size(), part.path.find(' '));
        const std::string_view word = part.path.substr(0, end);
        part.filled |= word == "fill";
        part.soft |= word == "soft";
        for (const Ink& ink : inks) {
            if (ink.word == word && !isPlain)
                part.color = onDark ? ink.onDark : ink.onLight;
        }
        part.path = text::TrimLeft(part.path.substr(end), " ");
    }
    return part;
}

QByteArray ToSvg(std::string_view shape, QRgb color, bool isPlain)
{
    // The field starts at -0.5, so at 16 pixels the coordinate 3 is the middle of the pixel from
    // 2.5 to 3.5, and a line of width 1 fills just that pixel.
    QByteArray svg = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"-0.5 -0.5 16 16\">";
    while (!shape.empty()) {
        const size_t end = std::min(shape.size(), shape.find(';'));
        const Part part = ReadPart(shape.substr(0, end), color, isPlain);
        // The last part may have no ";" after it; end + 1 would then pass the end of the text.
        shape.remove_prefix(std::min(shape.size(), end + 1));
        // Setting the alpha bits forces eight digits, so leading zeros survive: 0x0000FF becomes
        // "ff0000ff", and the right six give "0000ff".
        const QByteArray ink = '#' + QByteArray::number(part.color | 0xFF000000, 16).right(6);
        // Where a part is both soft and filled, soft wins: a thin fill and no line.
        svg += "<path stroke-width=\"1\" stroke-linecap=\"square\" stroke-linejoin=\"miter\" fill=\""
            + (part.filled || part.soft ? ink : QByteArray("none"))
            + (part.soft ? "\" fill-opacity=\"0.3\" stroke=\"none\" d=\"" : "\" stroke=\"" + ink + "\" d=\"")
            + QByteArray(part.path.data(), static_cast<qsizetype>(part.path.size())) + "\"/>";
    }
    return svg + "</svg>";
}

} // namespace

Icons::Icons(std::initializer_list<IconShape> icons)
{
    for (const IconShape& icon : icons) {
        // try_emplace leaves the first declaration in place; the later one is only noted as a
        // problem.
        if (!TheRegistry().icons.try_emplace(icon.id, icon.shape).second)
            TheRegistry().problems.push_back(text::Format("Icon %d is declared twice.", icon.id));
    }
}

std::vector<int> Icons::All()
{
    std::vector<int> ids;
    for (const auto& [id, shape] : TheRegistry().icons)
        ids.push_back(id);
    return ids;
}

// Three icons make a picture of 48 x 16. The size is worked out before the strip is moved away,
// because the size member is declared before icons.
PictureShape::PictureShape(int number, std::vector<int> strip, COLORREF ground)
    : id(number), size { 16 * static_cast<int>(strip.size()), 16 }, icons(std::move(strip))
{
    // Captures its own copy of the numbers, not this, since the registry stores a copy of the
    // whole PictureShape.
    draw = [ids = icons, ground](CDC& dc, const CRect& whole) {
        dc.FillSolidRect(whole, ground);
        for (size_t i = 0; i < ids.size(); ++i)
            dc.DrawIcon(16 * static_cast<int>(i), 0, ids[i]);
    };
}

Pictures::Pictures(std::initializer_list<PictureShape> pictures)
{
    for (const PictureShape& picture : pictures) {
        if (!TheRegistry().pictures.try_emplace(picture.id, picture).second)
            TheRegistry().problems.push_back(text::Format("Picture %d is declared twice.", picture.id));
    }
}

// The pointer stays good while more pictures are declared: a map doesn't move its entries, and
// none is taken out.
const PictureShape* Pictures::Find(int id)
{
    const auto found = TheRegistry().pictures.find(id);
    return found == TheRegistry().pictures.end() ? nullptr : &found->second;
}

std::vector<int> Pictures::All()
{
    std::vector<int> ids;
    for (const auto& [id, picture] : TheRegistry().pictures)
        ids.push_back(id);
    return ids;
}

std::vector<std::string> ArtProblems()
{
    std::vector<std::string> problems = TheRegistry().problems;
    for (const int id : Icons::All()) {
        // A path that the renderer can't read leaves the image transparent, so one visible pixel
        // is enough to pass.
        const QImage& image = IconImage(id, 32, 0xFFFFFFFF);
        bool isEmpty = true;
        for (int y = 0; isEmpty && y < image.height(); ++y)
            for (int x = 0; isEmpty && x < image.width(); ++x)
                isEmpty = qAlpha(image.pixel(x, y)) == 0;
        if (isEmpty)
            problems.push_back(text::Format("Icon %d shows nothing.", id));
    }
    return problems;
}

// Gives an empty image for an unknown number or a size outside 1 to 1024. The reference points
// into the cache, and a later call may clear that, so use it before asking for another icon. With
// isPlain, colour words are ignored and all parts take the given colour.
const QImage& IconImage(int id, int pixels, QRgb color, bool isPlain)
{
    struct Key
    {
        int id, pixels;
        QRgb color;
        bool isPlain;
        auto operator<=>(const Key&) const = default;
    };
    static std::map<Key, QImage> images;
    static const QImage none;
    const auto icon = TheRegistry().icons.find(id);
    if (icon == TheRegistry().icons.end() || pixels <= 0 || pixels > 1024)
        return none;
    constexpr size_t enough = 4096; // colours that fade would fill the memory
    if (images.size() > enough)
        images.clear();
    // A new key yields a null image, which tells a fresh entry from one already drawn.
    QImage& image = images[{ id, pixels, color, isPlain }];
    if (!image.isNull())
        return image;
    // DrawIcon adds these pixels without multiplying them by their alpha, so the format must stay
    // premultiplied.
    image = QImage(pixels, pixels, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QSvgRenderer(ToSvg(icon->second, color, isPlain)).render(&painter);
    return image;
}

void CDC::DrawIcon(int x, int y, int iconId, int size)
{
    State& state = *m_state;
    const QImage& icon = IconImage(iconId, state.Scale(size), ToPixel(state.tools.textColor));
    const CRect area(CPoint { state.X(x), state.Y(y) }, { icon.width(), icon.height() });
    for (const CRect& clip : state.Target().clips) {
        CRect part;
        if (!part.IntersectRect(area, clip))
            continue;
        for (int row = part.top; row < part.bottom; ++row) {
            // Shifted back by area.left, so that one column number serves both the icon and the
            // target.
            const auto* from = reinterpret_cast<const std::uint32_t*>(icon.constScanLine(row - area.top)) - area.left;
            std::uint32_t* to = state.Target().Row(row);
            for (int column = part.left; column < part.right; ++column) {
                // The top bit of alpha is counted once more so that full cover keeps nothing:
                // alpha 255 gives 256 - 255 - 1 = 0, alpha 128 gives 127, alpha 0 gives 256.
                const std::uint32_t keep = 256 - (from[column] >> 24) - (from[column] >> 31); // 256 to 0
                // Red and blue share one multiplication: blue reaches at most 255 * 256 = 65280,
                // which stays below the bits of red.
                const std::uint32_t redBlue = (to[column] & 0xFF00FF) * keep >> 8 & 0xFF00FF;
                const std::uint32_t green = (to[column] & 0x00FF00) * keep >> 8 & 0x00FF00;
                // No channel can carry into the next, as a premultiplied channel is no larger than
                // its alpha and the kept part fills at most the rest up to 255.
                to[column] = 0xFF000000 | ((redBlue | green) + (from[column] & 0xFFFFFF));
            }
        }
    }
    state.Touch(area);
}

bool CBitmap::LoadBitmap(int id)
{
    const PictureShape* picture = Pictures::Find(id);
    if (!picture || !CreateCompatibleBitmap(nullptr, picture->size.cx, picture->size.cy))
        return false;
    // The picture is drawn through a memory context that has this bitmap selected, at the
    // picture's own size.
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(this);
    dc.SetBkMode(TRANSPARENT);
    picture->draw(dc, CRect({ 0, 0 }, picture->size));
    dc.DeleteDC();
    // For a strip the bitmap also remembers which icons it shows; a picture with a draw function
    // of its own leaves this list empty.
    m_surface->icons = picture->icons;
    return true;
}

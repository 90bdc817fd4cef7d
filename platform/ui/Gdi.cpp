#include "platform/ui/Gdi.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/native/Context.h"

#include <QtCore/QBuffer>
#include <QtGui/QImageReader>
#include <QtGui/QImageWriter>

CBitmap::CBitmap() = default;
CBitmap::~CBitmap() = default;
CBitmap::CBitmap(CBitmap&&) noexcept = default;
CBitmap& CBitmap::operator=(CBitmap&&) noexcept = default;

// The surface stays where it is: a context may have it selected.
static void SetImage(std::unique_ptr<CBitmap::Surface>& surface, QImage image, double ratio)
{
    if (!surface)
        surface = std::make_unique<CBitmap::Surface>();
    surface->image = std::move(image);
    surface->ratio = ratio;
}

bool CBitmap::CreateCompatibleBitmap(const CDC* like, int width, int height)
{
    const double ratio = like ? like->GetPixelRatio() : ScreenRatio();
    // More than any picture of the program needs: wrong figures, not a wish.
    constexpr int limit = 1 << 15;
    if (width <= 0 || height <= 0 || width > limit || height > limit)
        return DeleteObject(), false;
    QImage image(std::max(1, static_cast<int>(std::ceil(width * ratio))), std::max(1, static_cast<int>(std::ceil(height * ratio))),
        QImage::Format_RGB32);
    if (image.isNull())
        return DeleteObject(), false;
    image.fill(Qt::black);
    SetImage(m_surface, std::move(image), ratio);
    return true;
}

QImage ReadPixels(QByteArray bytes)
{
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    const QByteArray format = reader.format();
    return !format.isEmpty() && !format.startsWith("svg") ? reader.read() : QImage();
}

bool CBitmap::LoadFile(std::string_view path)
{
    const auto bytes = files::Read(path, 1 << 28);
    if (!bytes)
        return false;
    const QImage image = ReadPixels(QByteArray::fromRawData(bytes->data(), static_cast<qsizetype>(bytes->size())));
    if (image.isNull())
        return false;
    SetImage(m_surface, image.convertToFormat(QImage::Format_RGB32), 1);
    return true;
}

bool CBitmap::SaveFile(std::string_view path) const
{
    if (IsEmpty())
        return false;
    const std::string kind = text::Lower(path.substr(std::min(path.size(), path.rfind('.') + 1)));
    QByteArray bytes;
    QBuffer buffer(&bytes);
    QImageWriter writer(&buffer, kind.empty() ? "bmp" : QByteArray::fromStdString(kind));
    if (kind != "png") // where it would mean hardly any packing
        writer.setQuality(92);
    return writer.write(m_surface->image) && files::Replace(path, std::string_view(bytes.constData(), static_cast<size_t>(bytes.size())));
}

bool CBitmap::DeleteObject()
{
    if (!m_surface)
        return false;
    m_surface->image = QImage();
    return true;
}

CSize CBitmap::GetSize() const { return m_surface ? m_surface->Size() : CSize(); }

CRgn::CRgn() : m_data(std::make_unique<Data>()) {}

CRgn::~CRgn() = default;
CRgn::CRgn(CRgn&&) noexcept = default;
CRgn& CRgn::operator=(CRgn&&) noexcept = default;

static QRegion RegionOf(const Spans& spans)
{
    // Rows that are alike become one rectangle: windows are cut by these.
    std::vector<QRect> rects;
    size_t band = 0; // where the rectangles of the last row begin
    for (size_t i = 0; i < spans.size();) {
        size_t end = i;
        const size_t start = rects.size();
        for (; end < spans.size() && spans[end].y == spans[i].y; ++end) {
            if (spans[end].left < spans[end].right)
                rects.emplace_back(spans[end].left, spans[end].y, spans[end].right - spans[end].left, 1);
        }
        const size_t count = rects.size() - start;
        bool same = count > 0 && start - band == count && rects[band].bottom() + 1 == spans[i].y;
        for (size_t k = 0; same && k < count; ++k)
            same = rects[band + k].left() == rects[start + k].left() && rects[band + k].right() == rects[start + k].right();
        if (same) {
            for (size_t k = 0; k < count; ++k)
                rects[band + k].setBottom(spans[i].y);
            rects.resize(start);
        } else {
            band = start;
        }
        i = end;
    }
    QRegion region;
    region.setRects(rects.data(), static_cast<int>(rects.size()));
    return region;
}

bool CRgn::CreateRectRgn(int left, int top, int right, int bottom)
{
    CRect rect(left, top, right, bottom);
    rect.NormalizeRect();
    m_data = std::make_unique<Data>();
    m_data->region = QRegion(rect.left, rect.top, rect.Width(), rect.Height());
    return true;
}

bool CRgn::CreateEllipticRgn(int left, int top, int right, int bottom)
{
    CRect rect(left, top, right, bottom);
    rect.NormalizeRect();
    m_data = std::make_unique<Data>();
    m_data->region = RegionOf(EllipseSpans(rect));
    return true;
}

bool CRgn::CreatePolygonRgn(const CPoint* points, int count)
{
    m_data = std::make_unique<Data>();
    if (count < 3)
        return false;
    std::vector<PointF> corners;
    CRect bounds(points[0].x, points[0].y, points[0].x, points[0].y);
    for (int i = 0; i < count; ++i) {
        corners.push_back({ double(points[i].x), double(points[i].y) });
        bounds = { std::min(bounds.left, points[i].x), std::min(bounds.top, points[i].y), std::max(bounds.right, points[i].x),
            std::max(bounds.bottom, points[i].y) };
    }
    m_data->region = RegionOf(PolygonSpans({ corners }, false, bounds));
    return true;
}

bool CRgn::CreateFromBitmap(const CBitmap& bitmap, COLORREF transparent)
{
    m_data = std::make_unique<Data>();
    if (bitmap.IsEmpty())
        return false;
    const CBitmap::Surface& surface = *bitmap.GetSurface();
    const CSize size = surface.Size();
    const std::uint32_t hole = ToPixel(transparent);
    Spans spans;
    for (int y = 0; y < size.cy; ++y) {
        const int line = std::min(surface.image.height() - 1, static_cast<int>((y + 0.5) * surface.ratio));
        const auto* row = reinterpret_cast<const std::uint32_t*>(surface.image.constScanLine(line));
        for (int x = 0; x < size.cx; ++x) {
            if (row[std::min(surface.image.width() - 1, static_cast<int>((x + 0.5) * surface.ratio))] == hole)
                continue;
            if (!spans.empty() && spans.back().y == y && spans.back().right == x)
                ++spans.back().right;
            else
                spans.push_back({ y, x, x + 1 });
        }
    }
    m_data->region = RegionOf(spans);
    return true;
}

bool CRgn::CombineRgn(const CRgn* a, const CRgn* b, int combine)
{
    const QRegion first = a->m_data->region;
    const QRegion second = b ? b->m_data->region : QRegion();
    switch (combine) {
    case RGN_AND: m_data->region = first & second; return true;
    case RGN_OR: m_data->region = first | second; return true;
    case RGN_XOR: m_data->region = first ^ second; return true;
    case RGN_DIFF: m_data->region = first - second; return true;
    case RGN_COPY: m_data->region = first; return true;
    default: return false;
    }
}

void CRgn::OffsetRgn(int dx, int dy) { m_data->region.translate(dx, dy); }

bool CRgn::PtInRegion(CPoint at) const { return m_data->region.contains(QPoint(at.x, at.y)); }

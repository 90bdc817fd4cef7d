/*
 * Keeps a list of equally sized pictures, cut from a bitmap strip or named by icon id, and draws
 * them by index. Create must succeed before Add or AddIcon can store anything; until then they
 * return -1. Icons stay ids until Draw, so they can be painted in the colour asked for.
 */
#include "platform/ui/native/ControlParts.h"

CImageList::CImageList() = default;
CImageList::~CImageList() = default;
CImageList::CImageList(CImageList&&) noexcept = default;
CImageList& CImageList::operator=(CImageList&&) noexcept = default;

bool CImageList::Create(int width, int height, unsigned, int, int)
{
    if (width <= 0 || height <= 0)
        return false;
    // Starts a new, empty set; a failed size check above leaves the old one in place.
    m_images = std::make_shared<Images>();
    m_images->size = QSize(width, height);
    return true;
}

bool CImageList::Create(int bitmapId, int width, int, COLORREF transparent)
{
    CBitmap strip;
    if (!strip.LoadBitmap(bitmapId))
        return false;
    const CSize size = strip.GetSize();
    // The strip's height gives the height, and the width too if none is given: 64 by 16 makes four
    // pictures of 16 by 16.
    return Create(width > 0 ? width : size.cy, size.cy) && Add(&strip, transparent) >= 0;
}

int CImageList::Add(const CBitmap* bitmap, COLORREF transparent)
{
    const CBitmap::Surface* surface = m_images && bitmap ? bitmap->GetSurface() : nullptr;
    if (!surface)
        return -1;
    const int first = GetImageCount();
    // A bitmap made of icons is stored by id, without copying pixels.
    if (!surface->icons.empty()) {
        for (const int icon : surface->icons)
            AddIcon(icon);
        return first;
    }
    const QSize size = m_images->size;
    // A strip narrower than one picture still gives one; a rest at the end is dropped, so 70
    // pixels at width 16 give four.
    for (int x = 0; x + size.width() <= std::max(surface->Size().cx, size.width()); x += size.width()) {
        const QRectF part(QPointF(x, 0) * surface->ratio, QSizeF(size) * surface->ratio);
        Images::Image one;
        one.image = surface->image.copy(part.toRect()).convertToFormat(QImage::Format_ARGB32);
        one.image.setDevicePixelRatio(surface->ratio);
        if (transparent != 0xFFFFFFFF) {
            // This colour is fully opaque, so only opaque pixels of exactly that colour are
            // cleared.
            const QRgb clear = ToQt(transparent).rgb();
            for (int y = 0; y < one.image.height(); ++y) {
                auto* line = reinterpret_cast<QRgb*>(one.image.scanLine(y));
                std::replace(line, line + one.image.width(), clear, QRgb(0));
            }
        }
        m_images->images.push_back(std::move(one));
    }
    return first;
}

int CImageList::AddIcon(int iconId)
{
    if (!m_images)
        return -1;
    Images::Image one;
    one.iconId = iconId;
    m_images->images.push_back(std::move(one));
    return GetImageCount() - 1;
}

int CImageList::GetImageCount() const { return m_images ? static_cast<int>(m_images->images.size()) : 0; }

void CImageList::Images::Draw(QPainter& painter, QPoint at, int index, const QColor& color, bool enabled) const
{
    if (index < 0 || index >= static_cast<int>(images.size()))
        return;
    const Image& one = images[static_cast<size_t>(index)];
    const QRect place(at, size);
    // Icons ignore enabled; the caller's colour has to show it.
    if (one.iconId)
        return look::Icon(painter, place, one.iconId, color);
    const double opacity = painter.opacity();
    if (!enabled)
        painter.setOpacity(opacity * 0.4);
    painter.drawImage(place, one.image);
    painter.setOpacity(opacity);
}

#include "platform/ui/native/Context.h"

namespace
{

// Pictures of the size of a window come and go with every paint. Fresh memory for them would cost more than the drawing.
struct Spare
{
    std::unique_ptr<std::uint32_t[]> pixels;
    size_t count = 0;
};
constexpr size_t maximumSpares = 4;

std::vector<Spare>& Spares()
{
    static std::vector<Spare> spares;
    return spares;
}

void GiveBack(void* spare)
{
    std::unique_ptr<Spare> block(static_cast<Spare*>(spare));
    std::vector<Spare>& spares = Spares();
    if (spares.size() == maximumSpares)
        spares.erase(spares.begin());
    spares.push_back(std::move(*block));
}

QImage TakeImage(int width, int height)
{
    const size_t needed = static_cast<size_t>(width) * static_cast<size_t>(height);
    auto block = std::make_unique<Spare>();
    std::vector<Spare>& spares = Spares();
    for (auto spare = spares.rbegin(); spare != spares.rend(); ++spare) {
        if (spare->count >= needed && spare->count / 4 <= needed) {
            *block = std::move(*spare);
            spares.erase(std::next(spare).base());
            break;
        }
    }
    if (!block->pixels) {
        block->pixels = std::make_unique<std::uint32_t[]>(needed);
        block->count = needed;
    }
    auto* bytes = reinterpret_cast<unsigned char*>(block->pixels.get());
    return QImage(bytes, width, height, static_cast<qsizetype>(width) * 4, QImage::Format_RGB32, GiveBack, block.release());
}

} // namespace

CMemDC::CMemDC(CDC* target, const CRect& rect) : m_target(target)
{
    CreateCompatibleDC(target);
    if (!m_rect.IntersectRect(rect, target->GetClipBox()))
        return;
    const double ratio = target->GetPixelRatio();
    m_bitmap.CreateCompatibleBitmap(target, 1, 1);
    m_bitmap.GetSurface()->image =
        TakeImage(static_cast<int>(std::ceil(m_rect.Width() * ratio)), static_cast<int>(std::ceil(m_rect.Height() * ratio)));
    SelectObject(&m_bitmap);
    SetViewportOrg(-m_rect.left, -m_rect.top);
}

CMemDC::~CMemDC()
{
    if (m_rect.IsRectEmpty())
        return;
    SetViewportOrg(0, 0);
    m_target->BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, 0, 0, SRCCOPY);
    DeleteDC();
}

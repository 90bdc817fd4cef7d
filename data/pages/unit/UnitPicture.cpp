#include "data/pages/unit/UnitPicture.h"

#include <algorithm>
#include <utility>

namespace
{

// The bitmap of the last chart that was closed, kept for the next one. F5 puts one chart in the place of another, and a new bitmap would
// take as long as drawing the chart. The charts differ a little in width, so the bitmap may be larger than needed.
struct LeftBehind
{
    CBitmap bitmap;
    CSize room;
    double ratio = 0;

    bool Suits(CSize size) const { return room.cx >= size.cx && room.cy >= size.cy && room.cx / 2 <= size.cx && room.cy / 2 <= size.cy; }
};

LeftBehind& Spare()
{
    static auto* spare = new LeftBehind; // outlives every page
    return *spare;
}

} // namespace

CUnitPicture::~CUnitPicture()
{
    const double ratio = GetPixelRatio();
    DeleteDC();
    LeftBehind& spare = Spare();
    if (m_room.cx * m_room.cy > spare.room.cx * spare.room.cy)
        spare = { std::move(m_bitmap), m_room, ratio };
}

bool CUnitPicture::Fit(CWnd* page, CSize size)
{
    if (std::exchange(m_size, size) == size)
        return false;
    const CClientDC screen(page);
    CreateCompatibleDC(page ? &screen : nullptr);
    if (LeftBehind spare = std::exchange(Spare(), {}); spare.ratio == GetPixelRatio() && spare.Suits(size)) {
        m_bitmap = std::move(spare.bitmap);
        m_room = spare.room;
    } else {
        m_room = { std::max(size.cx, 1), std::max(size.cy, 1) };
        m_bitmap.CreateCompatibleBitmap(this, m_room.cx, m_room.cy);
    }
    SelectObject(&m_bitmap);
    SetBkMode(TRANSPARENT);
    return true;
}

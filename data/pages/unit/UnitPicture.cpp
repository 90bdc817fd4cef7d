#include "data/pages/unit/UnitPicture.h"

#include "data/controls/ColorScheme.h"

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

// Where a pixel of the page is one and a quarter of the screen, a row or column more may be shown than the chart has painted: it is
// ground, too.
bool CUnitPicture::Fit(CWnd* page, CSize size)
{
    if (std::exchange(m_size, size) == size)
        return false;
    const CSize needed(std::max(size.cx, 0) + 1, std::max(size.cy, 0) + 1);
    const CClientDC screen(page);
    CreateCompatibleDC(page ? &screen : nullptr);
    if (LeftBehind spare = std::exchange(Spare(), {}); spare.ratio == GetPixelRatio() && spare.Suits(needed)) {
        m_bitmap = std::move(spare.bitmap);
        m_room = spare.room;
    } else {
        m_room = needed;
        m_bitmap.CreateCompatibleBitmap(this, m_room.cx, m_room.cy);
    }
    SelectObject(&m_bitmap);
    FillSolidRect({ needed.cx - 1, 0, needed.cx, needed.cy }, g_scheme[SchemeBackground]);
    FillSolidRect({ 0, needed.cy - 1, needed.cx, needed.cy }, g_scheme[SchemeBackground]);
    SetBkMode(TRANSPARENT);
    return true;
}

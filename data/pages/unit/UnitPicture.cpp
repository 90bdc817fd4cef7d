#include "data/pages/unit/UnitPicture.h"

#include <algorithm>
#include <utility>

namespace
{

// Charts take each other's place with every F5. The newcomer takes the pixels over: fresh ones cost as much as its drawing.
// K-lines are a little wider than minutes.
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

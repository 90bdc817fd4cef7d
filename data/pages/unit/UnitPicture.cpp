#include "data/pages/unit/UnitPicture.h"

#include <algorithm>
#include <utility>

namespace
{

// Charts take each other's place with every F5. The newcomer takes the pixels over: fresh ones cost as much as its drawing.
struct LeftBehind
{
    CBitmap bitmap;
    CSize size;
    double ratio = 0;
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
    if (m_size.cx * m_size.cy > spare.size.cx * spare.size.cy)
        spare = { std::move(m_bitmap), m_size, ratio };
}

bool CUnitPicture::Fit(CWnd* page, CSize size)
{
    if (std::exchange(m_size, size) == size)
        return false;
    const CClientDC screen(page);
    CreateCompatibleDC(page ? &screen : nullptr);
    if (LeftBehind spare = std::exchange(Spare(), {}); spare.size == size && spare.ratio == GetPixelRatio())
        m_bitmap = std::move(spare.bitmap);
    else
        m_bitmap.CreateCompatibleBitmap(this, std::max(size.cx, 1), std::max(size.cy, 1));
    SelectObject(&m_bitmap);
    SetBkMode(TRANSPARENT);
    return true;
}

#include "addinhost/VerifyCode.h"

namespace
{

constexpr int DigitCount = 5, DigitStep = 15;
constexpr CSize AreaSize { DigitCount * DigitStep, 18 };
constexpr CPoint AreaOffset { 2, 1 };
constexpr COLORREF Ground = RGB(192, 192, 192);
constexpr COLORREF inks[] = { RGB(255, 0, 0), RGB(238, 0, 255), RGB(0, 0, 255), RGB(0, 153, 255), RGB(255, 128, 0), RGB(0, 128, 0) };
constexpr int XOffsets = 2, YOffsets = 3;

// Each digit is one stroke, which stays inside its cell of 10 x 18 pixels however it is shifted.
const std::vector<CPoint> strokes[] = {
    { { 4, 3 }, { 6, 3 }, { 8, 5 }, { 8, 12 }, { 6, 14 }, { 4, 14 }, { 2, 12 }, { 2, 5 }, { 4, 3 } },
    { { 3, 5 }, { 5, 3 }, { 5, 14 }, { 2, 14 }, { 9, 14 } },
    { { 2, 5 }, { 4, 3 }, { 6, 3 }, { 8, 5 }, { 8, 7 }, { 2, 13 }, { 2, 14 }, { 9, 14 } },
    { { 2, 4 }, { 3, 3 }, { 6, 3 }, { 8, 5 }, { 8, 6 }, { 6, 8 }, { 4, 8 }, { 6, 8 }, { 8, 10 }, { 8, 12 }, { 6, 14 }, { 3, 14 }, { 1, 12 } },
    { { 7, 14 }, { 7, 3 }, { 1, 11 }, { 9, 11 } },
    { { 8, 3 }, { 2, 3 }, { 2, 8 }, { 6, 8 }, { 8, 10 }, { 8, 12 }, { 6, 14 }, { 3, 14 }, { 1, 12 } },
    { { 7, 3 }, { 5, 3 }, { 2, 6 }, { 2, 12 }, { 4, 14 }, { 6, 14 }, { 8, 12 }, { 8, 10 }, { 6, 8 }, { 2, 8 } },
    { { 2, 3 }, { 8, 3 }, { 8, 4 }, { 4, 15 } },
    { { 4, 8 }, { 2, 6 }, { 2, 5 }, { 4, 3 }, { 6, 3 }, { 8, 5 }, { 8, 6 }, { 6, 8 }, { 4, 8 }, { 2, 10 }, { 2, 12 }, { 4, 14 }, { 6, 14 },
        { 8, 12 }, { 8, 10 }, { 6, 8 } },
    { { 3, 14 }, { 5, 14 }, { 8, 11 }, { 8, 5 }, { 6, 3 }, { 4, 3 }, { 2, 5 }, { 2, 7 }, { 4, 9 }, { 8, 9 } },
};

} // namespace

void VerifyCode::Renew()
{
    m_digits.clear();
    for (int place = 0; place < DigitCount; ++place)
        m_digits += static_cast<char>('0' + Pick(std::size(strokes)));
}

CRect VerifyCode::GetArea(CPoint corner) { return { corner + AreaOffset, AreaSize }; }

void VerifyCode::Draw(CDC& dc, CPoint corner)
{
    const CRect area = GetArea(corner);
    dc.FillSolidRect(area, Ground);
    CPoint cell = area.TopLeft();
    for (const char digit : m_digits) {
        CPoint shift { Pick(XOffsets), Pick(YOffsets) };
        if (shift.x < shift.y)
            shift = CPoint() - shift;
        std::vector<CPoint> stroke = strokes[digit - '0'];
        for (CPoint& point : stroke)
            point = point + cell + shift;

        const CPen pen(PS_SOLID, 1, inks[Pick(std::size(inks))]);
        const CPen* before = dc.SelectObject(&pen);
        dc.Polyline(stroke.data(), static_cast<int>(stroke.size()));
        dc.SelectObject(before);
        cell.x += DigitStep;
    }
}

/*
 * Draws random digits and compares the user's text with them; until NewCheckDigits has run they
 * are all zeros.
 */
#include "data/login/CheckPicture.h"

#include "data/controls/GdiKit.h"
#include "platform/ui/MessageMap.h"

#include <random>

BEGIN_MESSAGE_MAP(CCheckPicture, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

int CompareCheckDigits(int length, const std::uint8_t* digits, std::string_view text)
{
    // Checked first, so that the loop can't read past the text.
    if (static_cast<int>(text.size()) != length)
        return 0;
    for (int i = 0; i < length; ++i) {
        // The digits are numbers, not characters: 7 matches '7'.
        if (text[static_cast<size_t>(i)] != '0' + digits[i])
            return 0;
    }
    return 1;
}

bool CCheckPicture::Create(CWnd* parent, int id) { return CWnd::Create("CheckPicture", "", WS_CHILD, CRect(CPoint(), Size), parent, id); }

void CCheckPicture::NewCheckDigits()
{
    std::random_device random;
    for (auto& digit : m_digits)
        digit = static_cast<std::uint8_t>(random() % 10);
    // Digits may be made before the window exists.
    if (m_hWnd)
        Invalidate();
}

void CCheckPicture::OnPaint()
{
    constexpr COLORREF ground = 0xDADADA;
    constexpr int cell = 13, darkColor = 3;
    CPaintDC dc(this);
    // Fills everything, since OnEraseBkgnd leaves the background alone.
    dc.FillSolidRect(CRect(CPoint(), Size), ground);
    // Four cells of 13 fill the width of 52 exactly.
    for (int i = 0; i < DigitCount; ++i)
        g_GdiKit.DrawCheckCodeDigit(&dc, i * cell, 0, (i + 1) * cell, Size.cy, m_digits[static_cast<size_t>(i)], darkColor);
}

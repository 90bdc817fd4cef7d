#pragma once

// Four digits that a program can't read as easily as the user, who has to copy them.

#include "platform/ui/Wnd.h"

#include <array>
#include <string_view>

// 1 when the text is these digits and nothing else.
int CompareCheckDigits(int length, const std::uint8_t* digits, std::string_view text);

class CCheckPicture : public CWnd
{
public:
    static constexpr CSize Size { 52, 21 };
    static constexpr int DigitCount = 4;

    bool Create(CWnd* parent, int id);
    void NewCheckDigits();
    const std::array<std::uint8_t, DigitCount>& GetDigits() const { return m_digits; }
    bool Matches(std::string_view text) const { return CompareCheckDigits(DigitCount, m_digits.data(), text) != 0; }

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }

private:
    std::array<std::uint8_t, DigitCount> m_digits {};
};

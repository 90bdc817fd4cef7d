#pragma once

// Five digits that the user has to copy from a picture.

#include "platform/ui/DC.h"

#include <random>

class VerifyCode
{
public:
    VerifyCode() { Renew(); }

    void Renew();
    const std::string& GetDigits() const { return m_digits; }

    // The corner is that of the dialog's item; colours and places of the digits are new each time.
    void Draw(CDC& dc, CPoint corner);
    static CRect GetArea(CPoint corner);

private:
    int Pick(int choices) { return std::uniform_int_distribution(0, choices - 1)(m_random); }

    std::minstd_rand m_random { std::random_device()() };
    std::string m_digits;
};

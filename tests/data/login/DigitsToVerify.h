#pragma once

// What a user reads from the picture beside the trade login.

#include "data/login/LoginDlg.h"

inline std::string DigitsToVerify(CLoginDlg& login)
{
    std::string digits;
    for (const auto digit : static_cast<CCheckPicture*>(login.GetDlgItem(CLoginDlg::CheckPicture))->GetDigits())
        digits += static_cast<char>('0' + digit);
    return digits;
}

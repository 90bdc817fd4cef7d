#pragma once

// The form of the login: the numbers of its controls and the measures by which they are placed.

#include "platform/ui/Wnd.h"

namespace loginform
{

enum Control {
    UserEdit = 1443,
    UserLabel = 4826,
    PasswordEdit = 1058,
    PasswordLabel = 1200,
    SavePasswordCheck = 1445,
    HostList = 1444,
    HostLabel = 4830,
    FastestCheck = 4421,
    RegisterLabel = 1789,
    SpeedTestLabel = 1873,
    ProgressBar = 1725,
    SettingsCommand = 1447,
    SettingsButton = 220,
    CloseButton = 367,
    FirstTypeButton = 364,
    StatusLabel = 1225,
    KindLabel = 1201,
    KindList = 1446,
    BranchList = 1878,
    VerifyList = 1896,
    SaveAccountCheck = 1894,
    EncryptAccountCheck = 1893,
    AccountBox = 370,
    TradePasswordEdit = 371,
    SecondPasswordEdit = 373,
    VerifyInput = 222,
    KeyButton = 368,
    CheckPicture = 1226,
    SecondPasswordLabel = 1227,
    VerifyLabel = 1228,
    HelpButton = 226,
    OtherButton = 218,
    SystemCheckButton = 227,
    SoftKeyButton = 221,
    SoftKeyboard = 1229,
    AdvancedButton = 224,
    PosterPage = 633,
    LogoLink = 1230,
    FirstHelpLink = 1231, // two that the edition names
};

constexpr int width = 500;
constexpr int margin = 30;
constexpr int labelWidth = 72;
constexpr int fieldLeft = margin + labelWidth;
constexpr int fieldWidth = 230;
constexpr int sideLeft = fieldLeft + fieldWidth + 16;
constexpr int rowHeight = 34;
constexpr int linkLabelHeight = 20; // with room for the underline
constexpr int boxHeight = 24;
constexpr int gap = 6;

inline CRect Box(int left, int top, int boxWidth, int height = boxHeight) { return { left, top, left + boxWidth, top + height }; }
inline CRect LabelBox(int top) { return Box(margin, top + 5, labelWidth, 16); }
inline CRect SideLinkBox(int top) { return Box(sideLeft, top + 5, 90, linkLabelHeight); }

inline void Put(CWnd& control, const CRect& place)
{
    control.MoveWindow(place);
    control.ShowWindow(SW_SHOWNOACTIVATE);
}

void FocusWhole(CWnd& box); // with all its text selected, so that typing replaces it

} // namespace loginform

#pragma once

// The numbers that messages, handles and colours are made of.

#include <cstddef>
#include <cstdint>

using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;

// The one message of windows that code without a window sends too.
constexpr std::uint32_t WM_COMMAND = 0x0111;

// A window's number. 0 is no window; a number is never given out twice.
using HWND = std::uintptr_t;

// 0x00BBGGRR, as in the scheme files.
using COLORREF = std::uint32_t;

constexpr COLORREF RGB(int red, int green, int blue)
{
    return static_cast<COLORREF>((red & 255) | (green & 255) << 8 | (blue & 255) << 16);
}
constexpr int GetRValue(COLORREF color) { return static_cast<int>(color & 255); }
constexpr int GetGValue(COLORREF color) { return static_cast<int>(color >> 8 & 255); }
constexpr int GetBValue(COLORREF color) { return static_cast<int>(color >> 16 & 255); }

constexpr LPARAM MAKELPARAM(int low, int high)
{
    return static_cast<LPARAM>(static_cast<std::uint32_t>(low & 0xFFFF) | static_cast<std::uint32_t>(high & 0xFFFF) << 16);
}
constexpr WPARAM MAKEWPARAM(int low, int high)
{
    return static_cast<std::uint32_t>(low & 0xFFFF) | static_cast<std::uint32_t>(high & 0xFFFF) << 16;
}
template <typename Number>
constexpr int LOWORD(Number value)
{
    return static_cast<int>(static_cast<std::uint64_t>(value) & 0xFFFF);
}
template <typename Number>
constexpr int HIWORD(Number value)
{
    return static_cast<int>(static_cast<std::uint64_t>(value) >> 16 & 0xFFFF);
}

// Signed halves: mouse positions left of or above the window are negative.
template <typename Number>
constexpr int GET_X_LPARAM(Number value)
{
    return static_cast<std::int16_t>(LOWORD(value));
}
template <typename Number>
constexpr int GET_Y_LPARAM(Number value)
{
    return static_cast<std::int16_t>(HIWORD(value));
}

// Message boxes: what they offer, and the button that was chosen.
enum MessageBoxFlag : std::uint32_t {
    MB_OK = 0,
    MB_OKCANCEL = 1,
    MB_YESNOCANCEL = 3,
    MB_YESNO = 4,
    MB_ICONERROR = 0x10,
    MB_ICONQUESTION = 0x20,
    MB_ICONWARNING = 0x30,
    MB_ICONINFORMATION = 0x40,
    MB_DEFBUTTON2 = 0x100,
    MB_TOPMOST = 0x40000,
};
enum DialogAnswer { IDOK = 1, IDCANCEL = 2, IDABORT = 3, IDRETRY = 4, IDIGNORE = 5, IDYES = 6, IDNO = 7 };

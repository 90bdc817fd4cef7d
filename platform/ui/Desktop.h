#pragma once

// The desktop around the program: its clipboard, its sounds, its notification area.

#include "platform/ui/Gdi.h"

#include <memory>
#include <string>
#include <string_view>

class CWnd;

// ---- Clipboard

bool SetClipboardText(std::string_view text);      // GBK
std::string GetClipboardText();                    // empty when it holds something else
void WatchClipboard(CWnd* window, bool on = true); // gets WM_CLIPBOARDUPDATE whenever the contents changed, also by other programs

// A wave file, without waiting for its end; a beep and false where nothing plays it.
bool PlaySoundFile(std::string_view path);

// ---- Notification area

class CTrayIcon
{
public:
    CTrayIcon();
    ~CTrayIcon(); // takes it away
    CTrayIcon(const CTrayIcon&) = delete;
    CTrayIcon& operator=(const CTrayIcon&) = delete;

    // The owner gets the message for each click: lParam WM_LBUTTONDOWN, WM_LBUTTONDBLCLK or WM_RBUTTONUP, wParam the id.
    // False where the desktop has no such area.
    bool Create(CWnd* owner, std::uint32_t message, const CBitmap& picture, std::string_view tip, std::uintptr_t id = 1);
    void SetTip(std::string_view tip);
    void SetPicture(const CBitmap& picture);

private:
    struct Native;
    std::unique_ptr<Native> m_native;
};

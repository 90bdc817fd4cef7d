#pragma once

// A real browser inside a window, with scripts; in a dialog template its class is "Browser". Its engine is loaded with the
// first page. Where the engine can't start or a page doesn't come, the window says so and the program goes on.
//
// Keys and mouse pass PreTranslateMessage of this window and its parents like any other input. A page can't close its
// window or refuse to be left, start a program, download or pick a file, ask more than a few questions in a row, and shows
// no script errors. One on the disk has its parts from beside it and from the web, but reads no file. An archive (.mht) runs
// no scripts.

#include "platform/ui/Wnd.h"

#include <functional>
#include <optional>

// Where a page wants to go. Files are named by their path, all else by its address with percent codes.
struct BrowserLink
{
    std::string address;
    int standing = 0;
    bool isOfPage = false;                  // else the program itself opens it
    std::string GetReadableAddress() const; // the percent codes as GBK text
};

class CBrowser : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    void SetScrollBars(bool on);
    void SetTimeLimit(unsigned milliseconds); // for the first sign of a page

    // What a page may do is its standing, a number that the owner gives a meaning. Pages of different standing never share a view of the
    // engine, so none can lead on, or come back, in the name of another. A page that names no coding is taken as Chinese: GBK, or UTF-8
    // where it is that.
    void Navigate(std::string_view addressOrPath, int standing = 0);
    void GoBack();
    void GoForward();
    void Stop();
    void Refresh();

    bool IsBusy() const;
    bool WaitUntilShown(unsigned milliseconds = 30000); // before a picture is taken; false when no page came
    std::string GetAddress() const;
    std::string GetTitle() const;
    std::string GetFailure() const; // what the window says in place of a page
    bool IsTextFieldActive() const; // typed characters belong to the page
    bool HasSelection() const;      // text that the user has marked

    // Asked before every navigation, also of frames and new windows, while the engine waits: it decides, and opens and closes nothing.
    // The link has the standing of the page that asks; the answer is that of the page it leads to. None: onVetoed gets the link.
    std::function<std::optional<int>(const BrowserLink& link)> admit;

    // These run from a posted message: they may open dialogs and destroy the browser.
    std::function<void(const BrowserLink& link)> onVetoed;
    std::function<void(const BrowserLink& link)> onNewWindow; // unset: the page opens in this window
    std::function<void(std::string_view text)> onStatusText;  // the address of the link under the mouse
    std::function<void(bool isLoaded)> onDone;
};

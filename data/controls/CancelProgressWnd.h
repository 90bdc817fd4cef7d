#pragma once

// What long computations show while they run: a text, a bar and a button to call it off. CLongWork opens it.

#include "data/controls/ColorProgressCtrl.h"
#include "platform/ui/KeyGuard.h"

#include <optional>
#include <string>
#include <string_view>

class CCancelProgressWnd : public CWnd
{
public:
    explicit CCancelProgressWnd(CWnd* parent = nullptr, std::string_view title = {}, bool smooth = true);
    ~CCancelProgressWnd() override;

    // The main window takes no input until this one goes.
    int GoModal(std::string_view title = "Progress", bool smooth = false);

    void SetRange(int lower, int upper, int step);
    int SetStep(int step);
    int SetPos(int position); // the position before
    int StepIt();
    [[gnu::format(printf, 2, 3)]] void SetText(const char* format, ...);

    // Handles what waits. True once the user called it off, or the program ends.
    bool PumpMessages(bool escapeCancels = true);
    bool DestroyWindow();

    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnCancel();
    void OnClose() { OnCancel(); }

private:
    enum { CancelButton = 10, MessageLine = 11, Bar = 501 };
    bool Build(CWnd* parent, std::string_view title, bool smooth);
    void ShowIt();
    bool TakeEscape(const MSG& message);

    CStatic m_text;
    CColorProgressCtrl m_bar;
    CButton m_cancel;
    std::string m_title;
    bool m_isModal = false;
    HWND m_disabled = 0; // the main window
    std::optional<CKeysForLater> m_pageKeys;
    bool m_isCancelled = false;
    bool m_escapeCancels = true;
    int m_position = 0;
    int m_percent = 0;
    int m_step = 1;
    int m_lower = 0;
    int m_upper = 100;
};

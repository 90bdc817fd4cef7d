/*
 * Enter starts, pauses or resumes the measurement, while closing merely hides the window, so a
 * running count and its timer go on behind it.
 */
#pragma once

// A stopwatch for the bytes of the quote links.

#include "data/frame/ModelessDialogs.h"

#include <ctime>

class CTrafficStatsDlg : public CDialog, public OutlivesLogin
{
public:
    static constexpr int IDD = 11000;
    explicit CTrafficStatsDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    enum Control { StartButton = 32923, ResetButton, StartLabel, EndLabel, InLabel, OutLabel };
    static constexpr int RefreshTimer = 1;

    bool OnInitDialog() override;
    void OnOK() override { OnStart(); }
    void OnCancel() override { ShowWindow(SW_HIDE); }

    DECLARE_MESSAGE_MAP()

private:
    void OnStart();
    void OnReset();
    void OnTimer(std::uintptr_t);
    void Refresh();

    bool m_isRunning = false;
    bool m_isStarted = false;
    // A reset sets both times to the same moment, so the elapsed time is zero until a tick moves
    // the end.
    std::time_t m_startTime = 0;
    std::time_t m_endTime = 0;
    std::uint32_t m_savedIn = 0; // over a pause
    std::uint32_t m_savedOut = 0;
};

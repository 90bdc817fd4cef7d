#pragma once

// What the dialogs of screening and of the back-tests have in common: their result stands beside controls that the user may change
// afterwards, and over night. The status then says that it is older.

#include "data/controls/ColorLabel.h"
#include "data/frame/ModelessDialogs.h"

#include <initializer_list>

class CResultDlg : public CDialog, public OutlivesLogin
{
public:
    static constexpr int LastDayPicker = 1238; // where there are days to choose

    using CDialog::CDialog;
    bool OnInitDialog() override;
    // A span that reached to the newest day reaches to today, unless the user chose an earlier end.
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

protected:
    virtual std::string ReadSettings() const = 0; // all that a result depends on
    std::string ReadControls(std::initializer_list<int> ids) const;

    bool HasOtherSettings() const { return ReadSettings() != m_settings; } // than the last run
    void KeepSettings() { m_settings = ReadSettings(); }                   // a run begins
    void ShowResult(std::string_view words);                               // of that run
    bool HasResult() const { return !m_result.empty(); }                   // on the screen
    void ShowStatus(std::string_view words);                               // of anything else
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    CColorLabel m_status;
    int m_newestDay = 0; // at the last login

private:
    void FollowSettings();

    std::string m_settings;
    std::string m_result; // empty: the status tells something else
};

#pragma once

// A message that closes itself after some seconds and shows how many are left.

#include "data/controls/ColorLabel.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"

#include <optional>

class CAutoCloseMsgDlg : public CDialog
{
public:
    static constexpr int IDD = 625;
    explicit CAutoCloseMsgDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::string message;
    int secondsLeft = 60; // 0: it stays until the user closes it

protected:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override { return CKeysForLater::IsTooEarly(*message) || CDialog::PreTranslateMessage(message); }
    void OnTimer(std::uintptr_t timer);
    DECLARE_MESSAGE_MAP()

private:
    CColorLabel m_countdown;
    CColorLabel m_text;
    std::optional<CKeysForLater> m_pageKeys; // it comes by itself
};

/*
 * A modeless dialog that owns its marquee and keeps the state of a drag between mouse messages.
 * Callers use Create, and then drive it through the messages in its map.
 */
#pragma once

// Rolling information in a small window of its own.

#include "data/controls/FlatButtons.h"
#include "data/info/tickers/RollInfo.h"
#include "platform/ui/Bars.h"
#include "platform/ui/Dialog.h"

class CRollInfoWnd : public CDialog
{
public:
    static constexpr int IDD = 562;
    enum ControlId { MarqueeId = 199, SettingsButton = 1592, CloseButton = 1754 };

    explicit CRollInfoWnd(CWnd* parent) : CDialog(IDD, parent) {}
    // Tests m_marquee as well, since OnInitDialog can stop early without one while the window
    // itself exists.
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent) && m_marquee; }

    bool OnInitDialog() override;
    // Empty so that Enter does not close the window.
    void OnOK() override {}
    void OnCancel() override;

    DECLARE_MESSAGE_MAP()

private:
    void RestorePlace();
    void Arrange();

    LRESULT OnSettingsChanged(WPARAM, LPARAM);
    LRESULT OnTitlesReady(WPARAM content, LPARAM);
    LRESULT OnItemClick(WPARAM kind, LPARAM number);
    void OnSettings();
    void OnCloseButton() { OnCancel(); }
    void OnSize(unsigned, int, int) { Arrange(); }
    bool OnEraseBkgnd(CDC* dc);
    void OnMouseMove(unsigned, CPoint at);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonUp(unsigned, CPoint);

    MarqueePtr m_marquee;
    CIconPushButton m_settings, m_close;
    CToolTipCtrl m_tips;
    // Where the button went down, in client coordinates.
    CPoint m_grabbedAt;
    bool m_isSizing = false;
    // The state last applied to the window, kept to notice when the setting differs.
    bool m_isOnTop = false;
};

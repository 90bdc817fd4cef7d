#pragma once

// Waits, with a bar and a button to call it off, until the quotes or statistics of many instruments are fresh: for what
// computes over a whole market.

#include "data/controls/ColorProgressCtrl.h"
#include "data/quote/RefreshQueue.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"

#include <initializer_list>
#include <optional>

class CRefreshQuotesDlg : public CDialog
{
public:
    enum Answer { Incomplete = 100 }; // the host fell silent or the link broke; beside IDOK and IDCANCEL
    CRefreshQuotesDlg(CWnd* parent, CQuoteRefreshQueue& queue, std::vector<std::int16_t> indexes, std::initializer_list<RefreshKind> kinds);

protected:
    bool OnInitDialog() override;
    void OnCancel() override;
    void OnTimer(std::uintptr_t timer);
    LRESULT OnRefreshed(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    CQuoteRefreshQueue& m_queue;
    const std::vector<std::int16_t> m_indexes; // the caller's list may change while messages are handled
    const std::vector<RefreshKind> m_kinds;
    int m_openJobs = 0;
    bool m_isOver = false;
    const bool m_isOverPage; // not over a dialog that asks for the quotes
    std::optional<CKeysForLater> m_pageKeys;
    CColorProgressCtrl m_progress;
};

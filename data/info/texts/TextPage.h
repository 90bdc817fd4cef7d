#pragma once

// What the pages of basic data and of notices have in common: their place among the pages, their requests, typed keys.

#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"
#include "platform/ui/View.h"

class CTextPage : public CView, public InstrumentView
{
public:
    ~CTextPage() override { g_viewList.RemoveView(this); }

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;

protected:
    struct Kind
    {
        const char* name;
        const char* title;
        int toolBar;
        WindowKind requests;
    };
    explicit CTextPage(const Kind& kind) : m_kind(kind) {}

    bool OffersKeys(const MSG& message); // to the keyboard wizard
    void BeginRequest(int tag);          // replies to all before it no longer count
    Asker GetAsker() const { return { m_requestId, m_requestTag }; }
    bool IsWantedReply(int channel) const;

private:
    const Kind m_kind;
    std::uint16_t m_requestId = 0;
    int m_requestTag = 0;
    bool m_isWizardOpen = false;
};

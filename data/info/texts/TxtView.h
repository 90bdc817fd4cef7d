/*
 * Declares the page and its nested CContent, which fills in the hooks of the text component. The
 * page owns the content, the list to step through and the request number; the content refers back
 * to the page for its requests, its title and its neighbours. Messages and commands arrive at the
 * page and are passed down to the content.
 */
#pragma once

// "基本资料" (F10): the host's texts about an instrument, or the finance summary, with steps to its neighbours.

#include "data/pages/BrowseSteps.h"
#include "data/info/texts/F10TextComponent.h"
#include "data/info/texts/TextPage.h"

class CTxtView : public CTextPage
{
public:
    CTxtView() : CTextPage({ .name = "Txt", .title = "基本资料", .toolBar = 9, .requests = KindF10View }) {}

    // And shows its current instrument. Another page may have stepped through the list to it.
    void SetBrowseList(const BrowseList& list, int steppedTo);
    CF10TextComponent& GetContent() { return m_content; }

    int GetCurrentStock() override { return m_content.GetCurrentCodeIndex(); }
    bool ShowInstrument(int index) override;
    GridRowList GetSteppingRows() override { return m_steps.GetList(); }
    // Once the page shows another instrument than the one stepped to, the remembered index no
    // longer counts.
    int GetSteppedTo() override { return GetCurrentStock() == m_steppedTo ? m_steppedTo : -1; }
    void GoOnFrom(int stock, const GridRowList&) override;
    void RenumberInstruments(const Numbering& numberOf) override;
    void OnMarketsChanged() override;
    bool RefreshLook() override;

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    class CContent : public CF10TextComponent
    {
    public:
        explicit CContent(CTxtView& page) : CF10TextComponent(FinanceSummarySource, 0, &InfoSearchWords), m_page(page) {}

        using CF10TextComponent::HasStrip;
        using CF10TextComponent::IsExtended;
        void StepSource(int by);

        DECLARE_MESSAGE_MAP()

    private:
        // The page numbers the requests, so that its IsWantedReply can tell a late reply from the
        // latest one.
        void BeginRequest(RequestTag tag) override { m_page.BeginRequest(tag); }
        Asker GetAsker() override { return m_page.GetAsker(); }
        ButtonRows MeasureButtons(int clientWidth) const override;
        void OnLoaded(const CodeRecord* code) override;
        std::string GetClosingLines() const override;
        void OnButtonsPlaced(int firstRowEnd) override;
        void DrawStrip(CDC& dc) override;

        void OnLButtonDown(unsigned keys, CPoint at);
        void OnBack();

        CTxtView& m_page;
        CColorTextButton m_back;
        // Right end of the row with the back button, set in OnButtonsPlaced and read by DrawStrip.
        int m_buttonsEnd = 0;
        // Set at each drawing of the strip and tested by OnLButtonDown, so clicks go by what was
        // last drawn.
        CRect m_neighbourBoxes[2];
    };

    // The values index m_neighbours and the boxes, and place the boxes one below the other, so
    // they must stay 0 and 1.
    enum Neighbour { Previous, Next };
    void FindNeighbours();
    bool TakesKey(int key);
    void OnEnter();

    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height) { m_content.MoveWindow(0, 0, width, height); }
    void OnSetFocus(CWnd*) { m_content.GetText().SetFocus(); }
    LRESULT OnCodeChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnReply(WPARAM channel, LPARAM);

    // Built before the members below, so its constructor may keep the reference to the page but
    // not use them through it.
    CContent m_content { *this };
    CBrowseSteps m_steps;
    // -1 stands for no neighbour.
    int m_neighbours[2] = { -1, -1 };
    int m_steppedTo = -1;
};

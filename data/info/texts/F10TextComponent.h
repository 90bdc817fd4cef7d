#pragma once

// An instrument's basic data from the host: sources at the left, a button for each category, the chosen text below. The page
// "基本资料" and the unit of layouts both show this window; each says how it asks and what it adds.

#include "data/controls/FlatButtons.h"
#include "data/ids/PageReload.h"
#include "data/info/texts/ReaderEdit.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/LostWindowReplies.h"
#include "data/quote/ReplyRecords.h"

#include <array>
#include <optional>

constexpr int FinanceSummarySource = -1;

void CreateTextTabFont(CFont& font); // the user's for texts, no larger than fits tabs whose size is fixed

class CF10TextComponent : public CWnd
{
public:
    static constexpr int MostCategories = 40;
    enum ControlId { TextId = 209, FirstCategoryId = 1500, LastCategoryId = 1550, BackId = 1551, WindowId = 34022 };
    enum RequestTag { CategoriesTag = 155, TextTag = 156, AllTextsTag = 159 };

    bool Create(CWnd* parent);
    void ShowInstrument(const ShellCode& code);      // from the source that was chosen last
    void Reload(PageReload reason = NewInstruments); // a text that is whole stays where only the link was away
    void OnReply();                                  // to the last request
    void AskAgain();                                 // the page or the link has dropped what was asked
    bool IsWaiting() const { return m_wanted.has_value(); }
    void ApplyLook();

    int GetCurrentCodeIndex() const;
    int GetCategory() const { return m_category; }
    void StepCategory(int by);
    CReaderEdit& GetText() { return m_text; }

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;

    DECLARE_MESSAGE_MAP()

protected:
    CF10TextComponent(int firstSource, int category, std::vector<std::string>* searchWords);

    struct ButtonRows
    {
        int width; // of a button
        int room;  // for a row
        int left;  // no row begins before this
        int shift; // from the middle
    };
    virtual void BeginRequest(RequestTag tag) = 0; // replies to all before it no longer count
    virtual Asker GetAsker() = 0;                  // the same for a repeated request: whichever reply comes first is the answer
    virtual ButtonRows MeasureButtons(int clientWidth) const = 0;
    virtual void OnLoaded(const CodeRecord*) {}                // null: there is no such instrument
    virtual std::string GetClosingLines() const { return {}; } // below a text that is complete
    virtual void OnButtonsPlaced(int /* firstRowEnd */) {}     // 0: there are none
    virtual void DrawStrip(CDC& dc);

    bool HasStrip() const { return m_hasStrip; }
    bool IsExtended() const { return m_code.market > Shanghai; }
    int GetSource() const { return m_source; }
    int GetCategoryCount() const { return static_cast<int>(m_categories.size()); }
    static void DrawBox(CDC& dc, const CRect& box, std::string_view text, COLORREF color);

    void OnSource(int id);
    void OnLButtonDown(unsigned keys, CPoint at);

    static constexpr int ButtonHeight = 25, BoxPadding = 4;

private:
    bool IsOnline() const;
    void Ask(RequestTag tag);
    void Send();
    bool RequestCategories(); // false: nothing was sent
    bool RequestText();
    bool RequestAllTexts();
    void OnTimer(std::uintptr_t);
    void TakeCategories();
    void TakeText();
    void SearchAllTexts();
    void OpenFoundCategory();

    void LayoutCategoryButtons();
    struct Tab
    {
        CRect box;
        std::string text;
        int source; // -1: it only names the instrument
    };
    std::vector<Tab> GetTabs();

    void OnCategoryCommand(int id);
    void OnUpdateSource(CCmdUI* ui) { ui->SetCheck(ui->m_nID == SourceCommand(m_source)); }
    static int SourceCommand(int source);
    void OnInstrumentCommand(int id);
    void OnUpdateMark(CCmdUI* ui);
    LRESULT OnCodeChanged(WPARAM, LPARAM);
    void OnSize(unsigned, int, int) { LayoutCategoryButtons(); }
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();

    const int m_firstSource;
    int m_source = 0;
    ShellCode m_code { "", 0 };
    bool m_hasStrip = false; // the host is asked

    std::optional<RequestTag> m_wanted;
    CLostWindowReplies m_lostReplies;
    bool m_areCategoriesReady = false;
    std::vector<F10CategoryEntry> m_categories; // a copy: others ask for other instruments
    int m_category;
    std::string m_received;

    CFont m_font;
    CReaderEdit m_text;
    std::array<CColorTextButton, MostCategories> m_buttons;
};

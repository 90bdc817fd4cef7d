// GridScript.dll: a pane in place of the quote grid that shows the table of an XML file.
//
//     <table>
//         <row code="600000" market="1" 名称="某某银行" 评级="增持"/>
//     </table>
//
// Each attribute is a column. With "code" and "market" a row stands for an instrument.

#include "modules/api/ModuleCallbacks.h"
#include "modules/api/OutsideWindows.h"
#include "modules/common/Markup.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Lists.h"

#include <algorithm>

namespace
{

// The host calls in through IScriptGridWnd, and the pane answers with messages posted to its
// parent window.
class CScriptGridWnd : public CListCtrl, public IScriptGridWnd
{
public:
    void Notify(int message, int) override { m_notice = static_cast<std::uint32_t>(message); }
    void SetColors(const PaneColors& colors) override
    {
        SetBkColor(colors.background);
        SetTextBkColor(colors.background);
        SetTextColor(colors.text);
    }
    void Place(int left, int top, int right, int bottom, int) override
    {
        MoveWindow(CRect(left, top, right, bottom));
        // An empty or inverted rectangle hides the pane.
        ShowWindow(right > left && bottom > top ? SW_SHOW : SW_HIDE);
    }
    int ShowFile(const std::string& path, int) override
    {
        m_path = path;
        Refresh(1, 0);
        return GetItemCount() > 0;
    }
    int LoadPage(const std::string& path, const DomainInstrument*, int) override { return ShowFile(path, 1); }
    void Scroll(int, int position, int) override { EnsureVisible(position); }
    int GetRowCount(int) override { return GetItemCount(); }
    void Activate(int) override { SetFocus(); }
    // Reads the file again at each tick; Refresh stops early while the text is the same.
    void Tick(int) override { Refresh(1, 0); }
    void Refresh(int, int) override;
    int GetCurrentInstrument(short* market, char* code) override;

    DECLARE_MESSAGE_MAP()

private:
    enum Notice { MenuWanted = 1, Moved = 2 };

    void Fill();
    std::string ValueOf(int row, std::string_view column) const;
    // Posts the number given to Notify, with the notice in wParam and the value in lParam. Until
    // Notify is called the number is 0, which is WM_NULL and has no effect.
    void Tell(Notice notice, int value) { GetParent()->PostMessage(m_notice, notice, value); }
    void OnRightClick(NMHDR*, LRESULT*) { Tell(MenuWanted, 0); }
    // A double click and Enter both reach the parent as a press of Enter.
    void OnOpen(NMHDR*, LRESULT*) { GetParent()->PostMessage(WM_KEYDOWN, VK_RETURN); }
    // With no row selected GetNextItem gives -1, which is told as row 0.
    void OnChosen(NMHDR*, LRESULT*) { Tell(Moved, std::max(0, GetNextItem(-1, LVNI_SELECTED))); }

    std::uint32_t m_notice = 0;
    std::string m_path;
    std::string m_markup; // that shows
    TextTable m_table;
};

// The list control sends these notifications to its parent; reflection brings them back to be
// handled here.
BEGIN_MESSAGE_MAP(CScriptGridWnd, CListCtrl)
    ON_NOTIFY_REFLECT(NM_RCLICK, OnRightClick)
    ON_NOTIFY_REFLECT(NM_DBLCLK, OnOpen)
    ON_NOTIFY_REFLECT(NM_RETURN, OnOpen)
    ON_NOTIFY_REFLECT(LVN_ITEMCHANGED, OnChosen)
END_MESSAGE_MAP()

// The selection stays while the file is the same.
void CScriptGridWnd::Refresh(int, int)
{
    std::string markup = ReadMarkupFile(m_path);
    if (markup == m_markup)
        return;
    // Kept before it is parsed, so a text that ReadXml refuses is tried once, not at each tick,
    // and shows as an empty table.
    m_markup = std::move(markup);
    const auto document = ReadXml(m_markup);
    m_table = document ? MakeTable(*document) : TextTable();
    Fill();
}

// Builds columns and rows anew from m_table, which Refresh must have set before.
void CScriptGridWnd::Fill()
{
    constexpr int columnWidth = 120;
    DeleteAllItems();
    while (GetColumnCount())
        DeleteColumn(0);
    std::vector<std::string> shown = m_table.columns;
    // Only the copy loses "market"; m_table keeps it for GetCurrentInstrument.
    std::erase(shown, "market");
    for (const std::string& column : shown) {
        // The first row decides for the whole column: "+3.5%" or an empty cell aligns right, "增持"
        // left. The test for rows comes before ValueOf, which does not check its row.
        const bool isFigure =
            column != "code" && !m_table.rows.empty() && ValueOf(0, column).find_first_not_of("+-.%0123456789") == std::string::npos;
        InsertColumn(GetColumnCount(), column == "code" ? "代码" : column, isFigure ? LVCFMT_RIGHT : LVCFMT_LEFT, columnWidth);
    }
    for (int row = 0; row < std::ssize(m_table.rows); ++row) {
        InsertItem(row, "");
        // Cells are fetched by column name because positions differ once "market" is gone: with
        // code, market, 名称 in the file, 名称 is 1 here but 2 in m_table.
        for (int column = 0; column < std::ssize(shown); ++column)
            SetItemText(row, column, ValueOf(row, shown[static_cast<size_t>(column)]));
    }
    // The rebuilt list starts at its first row, and the change reaches OnChosen like one made by
    // the user.
    SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
}

// A column the table lacks gives a place equal to the number of columns, so a row no longer than
// that answers with an empty string. The row itself must exist.
std::string CScriptGridWnd::ValueOf(int row, std::string_view column) const
{
    const auto place = static_cast<size_t>(std::ranges::find(m_table.columns, column) - m_table.columns.begin());
    const std::vector<std::string>& cells = m_table.rows[static_cast<size_t>(row)];
    return place < cells.size() ? cells[place] : std::string();
}

// Answers 0 and leaves both outputs untouched when no row is selected or the row lacks a code or
// market. Otherwise code must point to room for 100 bytes.
int CScriptGridWnd::GetCurrentInstrument(short* market, char* code)
{
    constexpr size_t codeRoom = 100;
    const int row = GetNextItem(-1, LVNI_SELECTED);
    if (row < 0 || ValueOf(row, "code").empty() || ValueOf(row, "market").empty())
        return 0;
    *market = static_cast<short>(text::ToInt(ValueOf(row, "market")));
    text::SetField(code, codeRoom, ValueOf(row, "code"));
    return 1;
}

void* NewXMLFunc(HWND parent)
{
    auto pane = std::make_unique<CScriptGridWnd>();
    // With a single selection, GetNextItem can find no more than one selected row. If Create
    // fails, the unique_ptr deletes the pane.
    if (!pane->Create(WS_CHILD | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, {}, CWnd::FromHandle(parent), 0))
        return nullptr;
    pane->SetExtendedStyle(LVS_EX_FULLROWSELECT);
    // The caller now owns the pane and gives it back to DelXMLFunc. The cast comes before the
    // change to void*, because with two bases the interface may lie at another address than the
    // object, and DelXMLFunc casts back to the interface.
    return static_cast<IScriptGridWnd*>(pane.release());
}

void DelXMLFunc(void* pane) { delete static_cast<IScriptGridWnd*>(pane); }

// A table of a file needs neither folders nor quotes.
int XMLFunc_Init(const char*, const char*, const char*, int) { return 1; }
int XMLFunc_RegisterCallBack(ModuleDataCallback, ModuleCommandCallback) { return 1; }
int XMLFunc_Uninit() { return 1; }

using modules::Export;
const modules::CRegistration registration("GridScript.dll",
    {
        Export("XMLFunc_Init", XMLFunc_Init),
        Export("XMLFunc_RegisterCallBack", XMLFunc_RegisterCallBack),
        Export("XMLFunc_Uninit", XMLFunc_Uninit),
        Export("NewXMLFunc", NewXMLFunc),
        Export("DelXMLFunc", DelXMLFunc),
    });

} // namespace

/*
 * Loads and shows the texts of one instrument, piece by piece, under a strip with source tabs and
 * category buttons. ShowInstrument asks for the categories; their reply fills the buttons and asks
 * for the text of the chosen one, and each full piece asks for the next until the text is
 * complete. m_wanted names the one request whose reply is awaited: OnReply uses it to pick the
 * handler, and the timer repeats it when the reply seems lost. A search that fails in the open
 * text can fetch all texts and open the first category that has the word.
 */
#include "data/info/texts/F10TextComponent.h"

#include "data/controls/ColorScheme.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/ids/TextCommands.h"
#include "data/pages/CodeMarks.h"
#include "data/quote/F10Texts.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"

#include <algorithm>
#include <utility>

namespace
{

// The two rows of tabs end at 4 + 20 + 21 = 45 and the line is drawn at 60 - 7 = 53, so both stay
// above the text.
constexpr int textLeft = 16, textTop = 60, lineAboveText = 7;
constexpr int tabLeft = 8, tabTop = 4, tabHeight = 21, noticeHeight = 28;

} // namespace

BEGIN_MESSAGE_MAP(CF10TextComponent, CWnd)
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_LBUTTONDOWN()
    ON_MESSAGE(WM_INFO_CODE_CHANGED, OnCodeChanged)
    ON_COMMAND_RANGE(FirstCategoryId, LastCategoryId, OnCategoryCommand)
    ON_COMMAND_RANGE(CommandCapitalChanges, CommandLastTextSource, OnSource)
    ON_UPDATE_COMMAND_UI_RANGE(CommandCapitalChanges, CommandLastTextSource, OnUpdateSource)
    ON_COMMAND_RANGE(CommandOwnerBlocks, CommandOwnerBlocks, OnInstrumentCommand)
    ON_COMMAND_RANGE(CommandAddToBlock, CommandRemoveFromBlocks, OnInstrumentCommand)
    ON_COMMAND_RANGE(CommandRemoveMark, CommandLastMark, OnInstrumentCommand)
    ON_UPDATE_COMMAND_UI_RANGE(CommandRemoveMark + 1, CommandLastMark, OnUpdateMark)
END_MESSAGE_MAP()

CF10TextComponent::CF10TextComponent(int firstSource, int category, std::vector<std::string>* searchWords)
    : m_firstSource(firstSource), m_category(category), m_text(searchWords)
{}

bool CF10TextComponent::Create(CWnd* parent)
{
    m_text.SetInfoColors(false);
    m_text.onNotFound = [this] { SearchAllTexts(); };
    if (!CWnd::Create("CF10HideWnd", "hidef10wnd", WS_CHILD | WS_VISIBLE, CRect(), parent, WindowId) || !m_text.Create(this, TextId))
        return false;
    // The ids run on without a gap: OnCategoryCommand turns an id back into a category by
    // subtracting FirstCategoryId. The buttons stay hidden until the layout shows them.
    int id = FirstCategoryId;
    for (CColorTextButton& button : m_buttons)
        button.Create("", WS_CHILD | BS_OWNERDRAW, CRect(), this, id++);
    ApplyLook();
    return true;
}

void CreateTextTabFont(CFont& font)
{
    constexpr size_t textFont = 2; // of the user's fonts
    constexpr int most = 14;
    const FontSetting& wanted = g_settings.fonts[textFont];
    // Windows reads a negative height as that of the characters and a positive one as that of the
    // cell, so both signs are limited: -20 becomes -14.
    font.CreateFont(std::clamp(wanted.height, -most, most), wanted.weight, wanted.name);
}

void CF10TextComponent::ApplyLook()
{
    CreateTextTabFont(m_font);
    SetFont(&m_font); // also that of the buttons
    m_text.ApplyLook();
    // Comes after the new font, since the tabs are measured with it.
    LayoutCategoryButtons();
}

bool CF10TextComponent::OnCmdMsg(int id, int code, CCmdUI* ui) { return CWnd::OnCmdMsg(id, code, ui) || m_text.OnCmdMsg(id, code, ui); }

// ---- Loading

int CF10TextComponent::GetCurrentCodeIndex() const { return g_stockTable->GetCodeIndex(m_code.code, m_code.market); }

bool CF10TextComponent::IsOnline() const { return g_quoteProtocol && (IsExtended() ? g_bDsConnected : g_bHqConnected); }

LRESULT CF10TextComponent::OnCodeChanged(WPARAM, LPARAM)
{
    ShowInstrument(TxtViewCode);
    return 0;
}

void CF10TextComponent::ShowInstrument(const ShellCode& code)
{
    // TxtViewSource keeps the choice as it is; only this copy is fitted to the sources that the
    // host offers.
    m_source = std::clamp(TxtViewSource, m_firstSource, std::max(g_HostOptions.sourceCount - 1, 0));
    m_code = code;
    m_areCategoriesReady = false;
    m_categories.clear();
    m_text.ShowText(code.code.empty() ? "请用键盘精灵选择您要查看资料的品种.按TAB键或点右键切换其它类型的基本资料." : "");

    const CodeRecord* record = g_stockTable->FindCodeRecord(code.code, code.market);
    // Takes code and market as the table has them. Without a record the given code stays, and
    // there is neither a strip nor a request.
    if (record)
        m_code = { std::string(text::Field(record->code)), record->market };
    m_hasStrip = record && m_source != FinanceSummarySource && IsOnline();
    if (m_hasStrip) {
        Ask(CategoriesTag);
    } else {
        // Drops an open request: the categories are gone, and the timer would otherwise repeat a
        // text request that has no entry to read from.
        m_wanted.reset();
        if (record && !IsOnline())
            m_text.ShowText(IsExtended() ? "扩展行情未连接,无法获取该品种的资料。" : "行情未连接,无法获取该品种的资料。");
    }
    LayoutCategoryButtons();
    OnLoaded(record);
}

void CF10TextComponent::Reload(PageReload reason)
{
    // When the link comes back, what is already complete stays on the screen; any other reason, or
    // a half loaded text, starts over. The code is copied because ShowInstrument overwrites
    // m_code.
    const bool isWhole = m_source == FinanceSummarySource || (m_areCategoriesReady && !IsWaiting());
    if (reason != LinkIsBack || !isWhole)
        ShowInstrument(ShellCode(m_code));
}

void CF10TextComponent::Ask(RequestTag tag)
{
    BeginRequest(tag);
    m_wanted = tag;
    Send();
}

void CF10TextComponent::Send()
{
    // Needs m_wanted to be set: an empty one would end up in RequestAllTexts. A request that can't
    // go out is reported to m_lostReplies as false, and m_wanted stays set so that it can be
    // repeated.
    const auto request = m_wanted == CategoriesTag ? &CF10TextComponent::RequestCategories
        : m_wanted == TextTag                      ? &CF10TextComponent::RequestText
                                                   : &CF10TextComponent::RequestAllTexts;
    const auto asking = ::Ask(GetAsker());
    m_lostReplies.Asked(*this, IsOnline() && (this->*request)());
}

void CF10TextComponent::AskAgain()
{
    if (m_wanted)
        Send();
}

bool CF10TextComponent::RequestCategories()
{
    const auto request = IsExtended() ? &CQuoteProtocol::RequestExtF10Categories : &CQuoteProtocol::RequestF10Categories;
    return (*g_quoteProtocol.*request)(m_code.code, m_code.market, m_source) != 0;
}

bool CF10TextComponent::RequestText()
{
    const F10CategoryEntry& entry = m_categories[static_cast<size_t>(m_category)];
    // Goes on where the pieces so far end: with 300 of 1000 bytes received, it asks for 700 from
    // the entry's offset + 300. m_received grows only when a reply is taken, so a repeat asks for
    // the same piece.
    const auto received = static_cast<int>(m_received.size());
    const auto offset = static_cast<int>(std::int64_t { entry.offset } + received);
    const auto request = IsExtended() ? &CQuoteProtocol::RequestExtF10Text : &CQuoteProtocol::RequestF10Text;
    const std::string_view file = text::Field(entry.file);
    return (*g_quoteProtocol.*request)(m_code.code, m_code.market, m_category, file, offset, entry.length - received, m_source) != 0;
}

bool CF10TextComponent::RequestAllTexts() { return g_quoteProtocol->RequestF10Search(m_code.code, m_code.market) != 0; }

void CF10TextComponent::OnTimer(std::uintptr_t)
{
    if (m_lostReplies.IsLost(*this, IsWaiting(), IsExtended() ? 1 : 0))
        AskAgain();
}

void CF10TextComponent::OnReply()
{
    // Cleared before the handlers run, because they may ask for more and set m_wanted again.
    const std::optional<RequestTag> tag = std::exchange(m_wanted, {});
    if (tag == CategoriesTag)
        TakeCategories();
    else if (tag == TextTag && !m_categories.empty())
        TakeText();
    else if (tag == AllTextsTag)
        OpenFoundCategory();
}

void CF10TextComponent::TakeCategories()
{
    IsExtended() ? g_quoteProtocol->DecodeExtF10Categories() : g_quoteProtocol->DecodeF10Categories();
    const auto categories = g_quoteProtocol->GetF10Categories();
    m_categories.assign(categories.begin(), categories.end());
    m_areCategoriesReady = true;
    LayoutCategoryButtons();
    // Keeps the category from the previous instrument where it exists, else opens the first. With
    // an empty list this does nothing, and the strip says that there is no data.
    OnCategoryCommand(FirstCategoryId + m_category);
}

void CF10TextComponent::OnCategoryCommand(int id)
{
    if (m_categories.empty() || !IsOnline()) // the text that is there stays
        return;
    m_category = id - FirstCategoryId < GetCategoryCount() ? id - FirstCategoryId : 0;
    for (CColorTextButton& button : m_buttons)
        button.SetChecked(button.GetDlgCtrlID() == FirstCategoryId + m_category);
    // Within this window the focus goes to the text; another window keeps it.
    if (IsChild(GetFocus()))
        m_text.SetFocus();
    m_received.clear();
    m_text.ShowText("");
    Ask(TextTag);
}

void CF10TextComponent::StepCategory(int by)
{
    // Wraps at both ends: from 0 by -1 with 5 categories gives 4. The step must not go below
    // -count.
    if (const int count = GetCategoryCount())
        OnCategoryCommand(FirstCategoryId + (m_category + by + count) % count);
}

void CF10TextComponent::TakeText()
{
    std::string chunk;
    IsExtended() ? g_quoteProtocol->DecodeExtF10Text(&chunk) : g_quoteProtocol->DecodeF10Text(&chunk);
    m_received += chunk;

    const int length = m_categories[static_cast<size_t>(m_category)].length;
    // A piece shorter than the full size is taken as the last one, even if the announced length
    // isn't reached. Nothing more is asked for once LongestF10Text is reached.
    const bool hasMore = chunk.size() == wire::CompanyTextPiece && std::ssize(m_received) < length && m_received.size() < LongestF10Text;
    if (hasMore)
        Ask(TextTag);
    // The closing lines are added to what is shown, not to m_received, whose size sets the offset
    // of the next piece.
    m_text.ShowText(m_received.empty() ? "尚未有相关资料!" : hasMore ? m_received : m_received + GetClosingLines());
}

// ---- Searching

// What the text in front lacks may stand in another category. Only of the first source can all texts be had at once.
void CF10TextComponent::SearchAllTexts()
{
    // Only one request can be open, so a search doesn't push aside a text that is still loading.
    if (!m_categories.empty() && m_source == 0 && !IsExtended() && !IsWaiting() && IsOnline())
        Ask(AllTextsTag);
}

void CF10TextComponent::OpenFoundCategory()
{
    std::string all;
    g_quoteProtocol->DecodeTextReply(&all);
    const auto found = std::ranges::find_if(
        m_categories, [&](const F10CategoryEntry& category) { return m_text.HasSearchWord(GetTextOfCategory(all, category)); });
    if (found != m_categories.end())
        OnCategoryCommand(FirstCategoryId + static_cast<int>(found - m_categories.begin()));
}

// ---- Commands

int CF10TextComponent::SourceCommand(int source) { return CommandFirstTextSource + source; }

void CF10TextComponent::OnSource(int id)
{
    TxtViewSource = id - CommandFirstTextSource;
    Reload();
}

void CF10TextComponent::OnInstrumentCommand(int id)
{
    const int index = GetCurrentCodeIndex();
    if (index < 0)
        return;
    switch (id) {
    case CommandOwnerBlocks: SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(index)); return;
    case CommandAddToBlock: OpenAddToBlockDlgFor(index); return;
    case CommandAddToFavorites: AddCodeToFavorites(index); return;
    case CommandRemoveFromBlocks: ShowWhichBlocksDlg(index); return;
    default: ChangeCodeMark(this, g_stockTable->GetCodeRecord(index), id - CommandRemoveMark);
    }
}

void CF10TextComponent::OnUpdateMark(CCmdUI* ui)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(GetCurrentCodeIndex());
    // The number of a mark is the distance of its command from CommandRemoveMark. Without a record
    // nothing is checked.
    ui->SetCheck(code && code->mark == ui->m_nID - CommandRemoveMark);
}

void CF10TextComponent::OnLButtonDown(unsigned, CPoint at)
{
    for (const Tab& tab : GetTabs()) {
        // Code and name have source -1 and can't be clicked.
        if (tab.source >= 0 && tab.box.PtInRect(at))
            return OnSource(SourceCommand(tab.source));
    }
}

// ---- The strip

// Sources where there is a choice, else code and name.
std::vector<CF10TextComponent::Tab> CF10TextComponent::GetTabs()
{
    std::vector<Tab> tabs;
    if (!m_hasStrip)
        return tabs;
    if (IsExtended() || g_HostOptions.sourceCount < 2) {
        const char* name = g_stockTable->GetNameByIndex(GetCurrentCodeIndex());
        tabs = { { {}, m_code.code, -1 }, { {}, name ? name : "", -1 } };
    } else {
        for (int source = 0; source < g_HostOptions.sourceCount; ++source)
            tabs.push_back({ {}, GetF10SourceName(source), source });
    }

    CClientDC dc(this);
    dc.SelectObject(&m_font);
    int width = 0;
    // All tabs get the width of the widest, so it must be known before the boxes are placed.
    for (const Tab& tab : tabs)
        width = std::max(width, dc.GetTextExtent(tab.text).cx + 2 * BoxPadding);
    for (int i = 0; Tab & tab : tabs) {
        // Fills column by column, two tabs to a column, with neighbours sharing a border of one
        // pixel. At a width of 60, tab 1 stands at 8, 24 and tab 2 at 67, 4.
        const CPoint corner(tabLeft + i / 2 * (width - 1), tabTop + i % 2 * (tabHeight - 1));
        tab.box = CRect(corner.x, corner.y, corner.x + width, corner.y + tabHeight);
        ++i;
    }
    return tabs;
}

void CF10TextComponent::LayoutCategoryButtons()
{
    // The last button is created last; until it exists nothing is placed.
    if (!m_buttons.back().m_hWnd)
        return;
    const CRect all = GetClientRect();
    const int top = m_hasStrip ? textTop : 0;
    m_text.MoveWindow(textLeft, top, std::max(all.right - textLeft, 0), std::max(all.bottom - top - 1, 0));

    ButtonRows rows = MeasureButtons(all.Width());
    if (const std::vector<Tab> tabs = GetTabs(); !tabs.empty())
        rows.left = std::max(rows.left, tabs.back().box.right + BoxPadding);
    // A category count that reaches fit is split into two rows, the upper one with the odd button:
    // with room for 9, 15 categories stand 8 above 7, 5 stay in one row, and of 20 only 18 are
    // shown.
    const int fit = std::max(std::min(rows.room, all.Width() - rows.left) / rows.width, 0);
    const int shown = std::min(GetCategoryCount(), 2 * fit);
    const int firstRow = GetCategoryCount() >= fit ? (shown + 1) / 2 : shown;
    // Centres the upper row, but not to the left of rows.left, which the tabs may have pushed out.
    const int left = std::max((all.Width() - rows.width * firstRow) / 2 + rows.shift, rows.left);

    for (int i = 0; CColorTextButton & button : m_buttons) {
        if (i < shown) {
            const bool isAbove = i < firstRow;
            button.SetWindowText(text::Field(m_categories[static_cast<size_t>(i)].title));
            button.MoveWindow(left + (isAbove ? i : i - firstRow) * (rows.width - 1), isAbove ? 1 : ButtonHeight, rows.width, ButtonHeight);
            button.SetBkColor(g_scheme[SchemeBackground]);
            button.SetTextColor(g_scheme[SchemeFallBar]);
            button.SetHoverBkColor(g_scheme[SchemeHighlight]);
            button.SetHoverTextColor(g_scheme[m_source >= 1 ? SchemeVolume : SchemeRise]);
        }
        // Also hides buttons left over from an instrument with more categories.
        button.ShowWindow(i++ < shown ? SW_SHOW : SW_HIDE);
    }
    OnButtonsPlaced(shown ? left + firstRow * (rows.width - 1) : 0);
    Invalidate();
}

void CF10TextComponent::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    dc.SelectObject(&m_font);
    dc.SetBkMode(TRANSPARENT);
    if (m_hasStrip)
        DrawStrip(dc);
}

void CF10TextComponent::DrawStrip(CDC& dc)
{
    const int width = GetClientRect().Width();
    dc.FillSolidRect(0, textTop - lineAboveText, width, 1, g_scheme[SchemeAxes]);
    // Tells an empty list from one that hasn't come yet.
    if (m_areCategoriesReady && m_categories.empty()) {
        dc.SetTextColor(g_scheme[SchemeText]);
        dc.DrawText("该品种无相关资料", CRect(0, 0, width, noticeHeight), DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
    const COLORREF highlight = g_scheme[m_source >= 1 ? SchemeVolume : SchemeRise];
    for (const Tab& tab : GetTabs())
        DrawBox(dc, tab.box, tab.text, tab.source == m_source ? highlight : g_scheme[SchemeAxisText]);
}

void CF10TextComponent::DrawBox(CDC& dc, const CRect& box, std::string_view text, COLORREF color)
{
    dc.Draw3dRect(box, g_scheme[SchemeAxes], g_scheme[SchemeAxes]);
    dc.SetTextColor(color);
    // DT_NOPREFIX keeps an & in a name from turning into an underline.
    dc.DrawText(text, box, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

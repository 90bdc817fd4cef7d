/*
 * Shows illustrated data about one instrument, chosen by tabs or by links of an index page.
 * Callers put the instrument into F11ViewCode and send WM_INFO_CODE_CHANGED; OnCodeChanged copies
 * it to m_code and calls Refill, which loads the script of the current entry with the new code.
 * Open decides between the two layouts by whether the index page's file exists, and the other
 * methods tell them apart by m_indexPage. In either layout ShowEntry does the loading.
 */
#include "data/info/hosted/F11View.h"

#include "data/bridge/ModuleServices.h"
#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/texts/F10TextComponent.h"
#include "data/pages/UnitView.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int F11ToolBarSet = 9;
constexpr int IndexPageId = 633, IndexPageWidth = 200;
// Room for two rows of tabs: the lower one starts at 25 and ends at 50.
constexpr int TabAreaHeight = 54;

std::string Folder() { return g_strFiguresPath + "qzvf11\\"; }
COLORREF Ground() { return IsLightScheme() ? RGB(255, 255, 255) : GetTheme().window; }

void ShowIllustratedData(std::string_view code, int market)
{
    // Set before the page is activated, since both Open and OnCodeChanged read it.
    F11ViewCode = { std::string(code), market };
    if (CView* page = ActivateViewByName("F11"))
        page->SendMessage(WM_INFO_CODE_CHANGED);
}

const bool registered = RegisterWindowClass<CF11View>("CF11View");

const FrameCommand showsIllustratedData(CommandIllustratedData, [](CWnd&) {
    const CodeRecord* code = RecordOf(GetLastViewCodeIndex());
    // If the instrument viewed last has no record, the one this page was last asked for is shown
    // again.
    const ShellCode shown = code ? ShellCode { std::string(text::Field(code->code)), code->market } : F11ViewCode;
    ShowIllustratedData(shown.code, shown.market);
});

const LifeStep servesModules(LifeStep::AfterSettings, 0, [] { g_moduleServices.showBasicData = ShowIllustratedData; });

} // namespace

// Neighbours share a border. Tabs that fill a row are spread over two.
F11TabPlaces PlaceF11Tabs(int count, int width)
{
    // With 10 tabs and a width of 870, (870 - 140) / 73 gives 10 in a row. As they fill it, 5 go
    // above and 5 below, starting at (870 - 365) / 2 + 8 = 260. Nine tabs would stay in one row.
    constexpr int mostWideTabs = 16, wide = 73, narrow = 62, height = 25, backWidth = 20, margins = 140, shift = 8, top = 1;
    const int tabWidth = count <= mostWideTabs ? wide : narrow;
    // A window narrower than the margins would give a negative number; 0 places no tab.
    const int inRow = std::max((width - margins) / tabWidth, 0);
    const int placed = std::min(count, 2 * inRow);
    const int inFirstRow = count >= inRow ? (placed + 1) / 2 : count;
    const int left = (width - inFirstRow * tabWidth) / 2 + shift;

    F11TabPlaces places;
    // There is an entry for each tab, so callers can index by tab. Those beyond two full rows keep
    // a default rectangle.
    places.tabs.resize(static_cast<size_t>(count));
    for (int i = 0; i < placed; ++i) {
        const bool isAbove = i < inFirstRow;
        // A step of one pixel less than the width makes the borders overlap: 260, 332, 404 and so
        // on.
        const CPoint corner(left + (isAbove ? i : i - inFirstRow) * (tabWidth - 1), isAbove ? top : height);
        places.tabs[static_cast<size_t>(i)] = { corner, CSize(tabWidth, height) };
    }
    // The back button touches the last tab of the upper row, at 260 + 4 * 72 + 73 = 621 in the
    // example. With no tab placed there is nothing to touch, and indexing with -1 must be avoided.
    const int backLeft = placed ? places.tabs[static_cast<size_t>(inFirstRow - 1)].right : width - margins - backWidth;
    places.back = { CPoint(backLeft, top), CSize(backWidth, height) };
    return places;
}

BEGIN_MESSAGE_MAP(CF11View, CHostedView)
    ON_MESSAGE(WM_INFO_CODE_CHANGED, OnCodeChanged)
    ON_MESSAGE(WM_QUOTES_REFRESHED, OnQuoteCame)
    ON_COMMAND_RANGE(FirstTab, LastTab, OnTab)
    ON_COMMAND(Back, OnBack)
END_MESSAGE_MAP()

CF11View::CF11View() : CHostedView("F11Txt", "图文资料") { ToolBarSet = F11ToolBarSet; }

void CF11View::Open()
{
    InitDataEngineOnce();
    m_pages.reset(CreateF10Wnd ? CreateF10Wnd(m_hWnd, CRect(), HostedStyle, 0) : nullptr);
    if (!m_pages) {
        TellOfMissingModule("组件创建失败!请检查文件的完整性!");
        // Posted, so that the frame closes after this call has returned. Until then the empty
        // m_pages makes Arrange and OnCodeChanged return early.
        GetParent()->PostMessage(WM_CLOSE);
        return;
    }
    // GetCurrentStock looks up m_code, so this comes before the test for an index.
    m_code = F11ViewCode;
    m_isIndex = IsIndexRecord(RecordOf(GetCurrentStock()));
    if (files::Exists(Folder() + "qzvf11_gg.htm"))
        CreateIndexPage();
    else
        CreateTabs();
}

void CF11View::Close()
{
    m_indexPage.reset();
    m_pages.reset();
}

std::vector<CF11View::Tab> CF11View::ReadTabs()
{
    constexpr size_t longestName = 20, longestEntry = 80;
    const std::string file = Folder() + "qzvf11.ini";
    // The mark at the start of the file tells that it is UTF-8; its lines are then converted
    // before they are split and cut, so the limits apply to the converted text.
    const bool isUtf8 = files::Read(file).value_or("").starts_with("\xEF\xBB\xBF");
    std::vector<Tab> tabs;
    // MostTabs limits the number that the file claims. No entry is skipped, so tab i comes from
    // the key numbered i + 1: "PY01" is the first tab.
    for (int number = 1; number <= std::min(ini::GetInt(file, "GP", "FLNUM"), MostTabs); ++number) {
        const std::string written = ini::GetText(file, "GP", text::Format("PY%02d", number));
        const std::string line = isUtf8 ? text::FromUtf8(written) : written;
        const std::string name = GetSubField(line, '|', 1), entry = GetSubField(line, '|', 2);
        tabs.push_back({ std::string(text::Cut(name, longestName)), std::string(text::Cut(entry, longestEntry)) });
    }
    return tabs;
}

void CF11View::CreateTabs()
{
    m_tabs = ReadTabs();
    // The buttons start with an empty rectangle and get their places in Arrange. Their numbers
    // follow the tabs, from FirstTab on, as the command range expects.
    for (size_t i = 0; i < m_tabs.size(); ++i)
        m_buttons[i].Create(m_tabs[i].name, WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), this, FirstTab + static_cast<int>(i));
    m_back.Create("退", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), this, Back);
    RefreshLook();
}

bool CF11View::RefreshLook()
{
    CreateTextTabFont(m_font);
    const auto dress = [this](CColorTextButton& button) {
        button.SetFont(&m_font);
        button.SetTextColor(IsLightScheme() ? RGB(128, 128, 128) : GetTheme().dimText);
        button.SetHoverTextColor(IsLightScheme() ? RGB(255, 0, 0) : g_scheme[SchemeRise]);
        button.SetBkColor(Ground());
        button.SetCheckedBkColor(GetTheme().chosen);
        button.SetCheckedTextColor(GetTheme().chosenText);
    };
    // The back button is created last, so its window shows that the tab buttons exist too. With an
    // index page there are none to dress.
    if (m_back.m_hWnd) {
        std::for_each_n(m_buttons.begin(), m_tabs.size(), dress);
        dress(m_back);
    }
    Invalidate();
    return true;
}

void CF11View::CreateIndexPage()
{
    m_indexPage = std::make_unique<CWebBrowser2>();
    // Links with this prefix are handed to ShowEntry, so a click on the left changes what the
    // container shows. The handler is set before the first page loads.
    m_indexPage->TakeLinks(F10LinkPrefix, [this](std::string_view entry) { ShowEntry(entry); });
    m_indexPage->Create(WS_VISIBLE, GetClientRect(), this, IndexPageId);
    LoadIndexPage();
}

void CF11View::LoadIndexPage() { m_indexPage->Navigate(Folder() + (m_isIndex ? "qzvf11_zs.htm" : "qzvf11_gg.htm")); }

void CF11View::Arrange(int width, int height)
{
    // A size may come before Open has made the container, or after that has failed.
    if (!m_pages)
        return;
    // The index page takes a fixed strip at the left, and there are no tabs to place.
    if (m_indexPage) {
        m_indexPage->MoveWindow(0, 0, IndexPageWidth, height);
        return m_pages->MoveTo(IndexPageWidth, 0, width, height, 0);
    }
    m_pages->MoveTo(0, TabAreaHeight, width, height, 0);
    const F11TabPlaces places = PlaceF11Tabs(static_cast<int>(m_tabs.size()), width);
    for (size_t i = 0; i < m_tabs.size(); ++i)
        m_buttons[i].MoveWindow(places.tabs[i]);
    m_back.MoveWindow(places.back);
}

void CF11View::OnDraw(CDC* dc) { dc->FillSolidRect(GetClientRect(), Ground()); }

int CF11View::GetCurrentStock() { return g_stockTable->GetCodeIndex(m_code.code, m_code.market); }

bool CF11View::ShowInstrument(int index)
{
    const CodeRecord* code = RecordOf(index);
    if (!code)
        return false;
    F11ViewCode = { std::string(text::Field(code->code)), code->market };
    SendMessage(WM_INFO_CODE_CHANGED);
    // Must follow the message: OnCodeChanged clears this flag, and SendMessage returns only after
    // it has run.
    m_isSteppedTo = true;
    return true;
}

LRESULT CF11View::OnCodeChanged(WPARAM, LPARAM)
{
    const CodeRecord* code = g_stockTable->FindCodeRecord(F11ViewCode.code, F11ViewCode.market);
    // An instrument that is not in the table leaves the page as it was.
    if (!code || !m_pages)
        return 0;
    m_code = F11ViewCode;
    m_isSteppedTo = false;
    // The exchange stores the new kind and yields the old one. It stands before the test for the
    // index page, so m_isIndex is kept up to date in the tab layout too. The index page loads anew
    // only when the kind changes.
    if (std::exchange(m_isIndex, IsIndexRecord(code)) != IsIndexRecord(code) && m_indexPage)
        LoadIndexPage();
    // Relies on m_code being set above, as GetCurrentStock looks up that one.
    AskForQuote(GetCurrentStock());
    g_viewList.SetViewTitle(text::Field(code->name), this);
    Refill();
    return 0;
}

bool CF11View::ShowTab(size_t tab)
{
    if (m_tabs.empty())
        return false;
    // A number past the last tab shows the first. The button is checked even if the entry then
    // fails to load.
    const size_t shown = tab < m_tabs.size() ? tab : 0;
    for (size_t i = 0; i < m_tabs.size(); ++i)
        m_buttons[i].SetChecked(i == shown);
    return ShowEntry(m_tabs[shown].entry);
}

// The tab that the user has chosen; where it has nothing about this instrument, the first that has.
void CF11View::Refill()
{
    // The entry clicked last is loaded again, now with the new code.
    if (m_indexPage) {
        ShowEntry(m_entry);
        return;
    }
    // m_chosenTab is not changed by the search below, so the next instrument is tried with the
    // user's tab first.
    if (ShowTab(m_chosenTab))
        return;
    for (size_t i = 0; i < m_tabs.size(); ++i) {
        if (ShowTab(i))
            return;
    }
    // The failed search has left the last tab checked; this puts the mark back on the chosen one.
    ShowTab(m_chosenTab);
}

bool CF11View::ShowEntry(std::string_view entry)
{
    // Refill passes m_entry itself, so the text is copied into a new string before the member is
    // overwritten. The entry is remembered even when loading fails.
    m_entry = std::string(entry);
    // The entry "abc,2" for the code 600000 loads "abc.qzv" with "600000|2"; "abc" alone passes
    // just the code.
    const std::string script = GetSubField(m_entry, ',', 1), parameter = GetSubField(m_entry, ',', 2);
    const std::string file = Folder() + script + ".qzv";
    // False if the name is refused, the file does not exist or the container cannot load it;
    // Refill takes this as a tab with nothing about the instrument.
    return files::IsSafeName(script) && files::Exists(file)
        && m_pages->Load(file, parameter.empty() ? m_code.code : m_code.code + "|" + parameter, "InitContainer", Origin::Own);
}

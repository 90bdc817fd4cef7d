#include "data/info/web/WebPageUnit.h"

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/controls/HitTests.h"
#include "data/controls/PaintHelper.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/web/PageFiles.h"
#include "data/pages/unit/ExternUnit.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int BrowserId = 363;
constexpr int ButtonIcon = 809;
constexpr int StripHeight = 16;
constexpr std::uint32_t WM_PAGE_DATA_READY = WM_MODULE_RANKING;
enum WrittenPage { InstrumentRatings = 5, IndustryRatings = 6, DayReading = 7 };

const UnitClass<CWebPageUnit> anyPage(WEB_UNIT);
const UnitClass<CWebPageUnit2> instrumentRatings(GP_PJPAGE_UNIT), industryRatings(HY_PJPAGE_UNIT);
const UnitClass<CWebPageUnit3> observerNews(OBPAGE_UNIT);
const UnitClass<CWebPageUnit4> dayReading(ZNJPAGE_UNIT);

} // namespace

bool IsLocalPath(std::string_view address)
{
    return address.starts_with('\\') || address.starts_with('/') || (address.size() > 1 && address[1] == ':');
}

CWebPageUnit::CWebPageUnit(const UnitCreateBlock* block) : CUnit(block), m_isWritten(block->Type != WEB_UNIT) {}

void CWebPageUnit::SetUrl(std::string_view address, Origin origin)
{
    m_address = address;
    m_origin = origin;
    m_navigated.reset();
    m_isCodeDependent = m_isWritten || text::Find(address, "xxxxxx") != address.npos;
    ColorButton();
}

std::optional<InstrumentId> CWebPageUnit::GetInstrument() const { return Code ? std::optional(IdOf(*Code)) : std::nullopt; }

bool CWebPageUnit::NavigateAddress(std::string address)
{
    if (IsRectEmpty() || !m_browser)
        return false;
    ExpandUrlMacros(address, m_isCodeDependent ? Code : nullptr, m_origin);
    const bool isMissing = IsLocalPath(address) && !files::Exists(address);
    m_missingFile = isMissing && !m_isWritten ? std::string(text::Split(text::Replace(address, "/", "\\"), '\\').back()) : "";
    ShowBrowser();
    if (isMissing)
        return false;
    if (IsInstalledPage())
        PrepareWebPages();                                              // in the colours of now
    m_browser->Open(address, m_isWritten ? Origin::Outside : m_origin); // of a host's titles
    return true;
}

void CWebPageUnit::MakeWebPage(int kind, int count, const void* records)
{
    auto* page = dynamic_cast<CUnitView*>(Host);
    if (!QZV_MakeWebPage)
        return;
    // The module writes about the instrument in front, and the unit with the focus may show another one.
    const int focus = page ? std::exchange(page->FocusSlot, UnitId) : -1;
    QZV_MakeWebPage(GetWebPageNo(UnitId, HostOption), kind, count, records, 0, 0, 0, IsLightScheme());
    if (page)
        page->FocusSlot = focus;
    m_written = GetInstrument();
}

bool CWebPageUnit::ClearForeignPage(int kind)
{
    if (m_written == GetInstrument())
        return false;
    MakeWebPage(kind);
    return true;
}

bool CWebPageUnit::HasLeftItsPage() const { return m_browser && IsWebAddress(m_browser->GetAddress()); }

int CWebPageUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (StockIndex < 0 && message != WM_PAINT)
        return CUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_UNIT_PLACE:
        CUnit::ProcessMsg(message, wParam, lParam);
        Arrange();
        return 1;
    case WM_UNIT_RELOAD:
    case WM_PAINT:
        FollowInstrument();
        Paint();
        return 1;
    case WM_TIMER: OnUnitTimer(); return 1;
    case WM_PAGE_DATA_READY: OnPageDataReady(wParam, lParam); return 1;
    default:
        if (message && message == g_registeredMessages[NewsTitleReady])
            OnPageDataReady(wParam, lParam);
        return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

void CWebPageUnit::CreateWindows()
{
    m_isCreated = true;
    m_browser = std::make_unique<CWebBrowser2>();
    m_browser->hasMenu = true;
    if (!m_browser->Create(WS_VISIBLE, CRect(), Host, BrowserId))
        m_browser.reset();
    if (m_browser && !m_address.empty()) {
        if (!IsLocalPath(m_address))
            ShowWebBackgroundPage(*m_browser);
        if (!NavigateAddress(m_address))
            ShowWebBackgroundPage(*m_browser);
        else if (!m_isWritten)
            m_navigated = GetInstrument();
    }
    if (IsInLayout() && !m_isWritten && m_button.Create("", WS_CHILD | WS_VISIBLE, CRect(), Host, CommandSetWebUrl)) {
        m_button.SetIcons(ButtonIcon, ButtonIcon);
        m_button.SetDrawOption(false);
        m_button.SetTransparent(false); // behind it lies whatever the page painted last
        ColorButton();
    }
}

// An empty unit is told its page through the small button alone, so that stands out until then.
void CWebPageUnit::ColorButton()
{
    if (m_address.empty())
        m_button.SetColor(CHoverIconButton::Ground, GetTheme().accent);
    else
        m_button.SetDefaultColors();
}

// The engine starts only for a unit that shows.
void CWebPageUnit::Arrange()
{
    if (!m_isCreated && !IsRectEmpty())
        CreateWindows();
    if (!m_browser)
        return;
    const int strip = IsInLayout() ? std::min(StripHeight, Rect.Height()) : 0;
    if (m_button.m_hWnd)
        m_button.MoveWindow(Rect.left, Rect.top, std::min(StripHeight, Rect.Width()), strip);
    m_browser->MoveWindow({ Rect.left, Rect.top + strip, Rect.right, Rect.bottom });
    ShowBrowser();
}

void CWebPageUnit::ShowBrowser()
{
    m_browser->ShowWindow(IsRectEmpty() || !m_missingFile.empty() || IsPageEdited(*this) ? SW_HIDE : SW_SHOW);
}

bool CWebPageUnit::IsInstalledPage() const
{
    return !m_isWritten && BeginsWith(m_address, userfiles::WritablePath(g_strHomePath + "webs\\"));
}

// A written page has the colours of the scheme in it, one of the installation takes them from a file beside it.
void CWebPageUnit::FollowInstrument()
{
    const bool isOtherScheme = std::exchange(m_isLight, IsLightScheme()) != IsLightScheme();
    if (isOtherScheme)
        ColorButton();
    if (isOtherScheme && m_isWritten)
        m_navigated.reset();
    else if (isOtherScheme && IsInstalledPage())
        NavigateAddress(m_address);
    if (StockIndex >= 0 && m_isCodeDependent && m_navigated != GetInstrument() && NavigateCurrent())
        m_navigated = GetInstrument();
}

void CWebPageUnit::Paint()
{
    if (IsRectEmpty())
        return;
    CUnitDC dc(*this);
    if (IsPageEdited(*this))
        DrawCenteredNotice(&dc, LocalRect, EditedPageNotice);
    else if (!m_missingFile.empty())
        DrawCenteredNotice(&dc, LocalRect, "找不到文件 " + m_missingFile);
    if (StockIndex < 0 || !IsInLayout())
        return;
    const int left = m_button.m_hWnd ? StripHeight : 0;
    CPaintHelper::GradientFillRect(&dc, { left, 0, LocalRect.right, StripHeight }, RGB(128, 128, 128), RGB(64, 64, 64), true);
}

// ---- The pages that the run module writes

bool CQuotePageUnit::WritePage(int kind)
{
    MakeWebPage(kind);
    m_writtenAt = GetSecondsOfDay();
    return CWebPageUnit::NavigateCurrent();
}

void CQuotePageUnit::OnUnitTimer()
{
    constexpr int freshSeconds = 60;
    const int now = GetSecondsOfDay();
    if (g_viewList.ActiveView() != Host || IsRectEmpty() || !IsHqConnected() || std::abs(now - m_writtenAt) < freshSeconds)
        return;
    if (GetBrowser() && GetBrowser()->HasSelection()) // the user is about to copy it
        return;
    m_writtenAt = now; // a silent host is asked no sooner either
    RequestPageData();
}

CWebPageUnit2::CWebPageUnit2(const UnitCreateBlock* block) : CQuotePageUnit(block) { SetQueryFlag(block->Type == HY_PJPAGE_UNIT); }

int CWebPageUnit2::GetPageKind() const { return m_isIndustry ? IndustryRatings : InstrumentRatings; }

bool CWebPageUnit2::NavigateCurrent()
{
    if (IsRectEmpty())
        return false;
    RequestPageData();
    return WritePage(GetPageKind());
}

// The page shows at once, and again with the quotes of now: until they are asked for, those of an industry are old or missing.
void CWebPageUnit2::RequestPageData()
{
    const auto isIndustry = [](const CodeBlockRecord& block) { return block.blockId >= BlockIndustry && block.blockId < BlockConcept; };
    const auto blocks = GetCodeBlocks(StockIndex, true);
    const auto industry = std::ranges::find_if(blocks, isIndustry);
    IndexList described { static_cast<std::int16_t>(StockIndex) };
    if (m_isIndustry && industry != blocks.end())
        described = GetCategoryCodes(industry->blockId, CategoryBlocks);
    if (CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue)
        queue->AddJob(Host->m_hWnd, WM_PAGE_DATA_READY, static_cast<WPARAM>(GetPageKind()), StockIndex, RefreshQuotes, described);
}

void CWebPageUnit2::OnPageDataReady(WPARAM page, LPARAM asker)
{
    if (static_cast<int>(page) == GetPageKind() && asker == StockIndex)
        WritePage(GetPageKind());
}

void CWebPageUnit3::OnUnitTimer()
{
    if (!HasLeftItsPage() && std::exchange(m_generation, g_observerPageGeneration) != g_observerPageGeneration)
        CWebPageUnit::NavigateCurrent();
}

bool CWebPageUnit4::NavigateCurrent()
{
    if (IsRectEmpty())
        return false;
    if (!IsHqConnected())
        return CWebPageUnit::NavigateCurrent();
    RequestPageData();
    return true;
}

void CWebPageUnit4::RequestPageData()
{
    const std::int16_t indexes[] = { static_cast<std::int16_t>(StockIndex) };
    CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue;
    if (!queue || !Code)
        return;
    queue->AddJob(0, 0, 0, 0, RefreshQuotes, indexes); // it is there when the file comes
    queue->AddJob(Host->m_hWnd, WM_PAGE_DATA_READY, 0, 0, RefreshInstrumentXml, indexes, ReplacesItsKind, text::Field(Code->code));
}

void CWebPageUnit4::OnPageDataReady(WPARAM, LPARAM) { WritePage(DayReading); }

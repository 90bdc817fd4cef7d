// A window of the report engine: with the script page that the layout names, or with a page about the instrument.

#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/info/links/LinkSettings.h"
#include "data/layouts/components/WindowAdapter.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/StockTable.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr const char* PageEntry = "InitContainer";

bool HasReportEnginePages() { return GetEditionNumber("Version", "ReportEnginePages") != 0; }
bool IsServiceUser() { return g_tradeAccounts.rights == ServiceUserRights; }
bool WantsTradeLogin() { return TC_GetJyStatus && !IsServiceUser() && !g_oemOptions.NoJY && !IsTradeSignedIn(); }

// The page is loaded without waiting for it.
void FetchDataFile(const std::string& path)
{
    InfoFileRequest request {};
    text::SetField(request.path, path);
    text::SetField(request.kind, "xml");
    int answerLength = 0;
    INFO_CarryoutFunc(WriteInfoFile, &request, sizeof request, nullptr, &answerLength, 0);
}

std::string PrepareDataFile(const CodeRecord& code)
{
    constexpr int stockPagesColumn = 9528;
    constexpr int freshMinutes = 10;
    if (WantsTradeLogin())
        return g_strUserPath + "nojy.xml";
    if (!IsServiceUser() && !IsColumnCached(stockPagesColumn))
        return g_strUserPath + "noright.xml";
    const std::string folder = g_strUserPath + "info_cache\\";
    const std::string path = files::SafePath(folder, "stock_" + std::string(text::Field(code.code)) + ".xml");
    if (!path.empty() && !IsFileRecent(path, freshMinutes) && files::CreateFolder(folder))
        FetchDataFile(path);
    return path;
}

class CComponentContainer : public CComponentWnd
{
public:
    ~CComponentContainer() override
    {
        if (Container)
            DestroyF10Wnd(Container);
    }

    void SetStock(const CodeRecord& code)
    {
        if (!Container || !ScriptName.empty() || !HasReportEnginePages())
            return;
        StockCode = text::Field(code.code);
        StockMarket = code.market;
        asksForLogin = WantsTradeLogin();
        const InfoFile page = FindInfoFile("graphts.qzv", Origin::Own);
        Container->Load(page.path, PrepareDataFile(code), PageEntry, page.origin);
    }

    // Who has done as the page asked sees the instrument's own.
    void OnTick()
    {
        if (!asksForLogin || WantsTradeLogin())
            return;
        if (const CodeRecord* code = g_stockTable->FindCodeRecord(StockCode, StockMarket))
            SetStock(*code);
    }

    std::string ScriptName; // without its extension

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*)
    {
        InitDataEngineOnce(); // a script page may ask for its tables
        Container = CreateF10Wnd ? CreateF10Wnd(m_hWnd, CRect(), WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0) : nullptr;
        if (!Container)
            ReportFailedComponent(*this);
        return 0;
    }

    void OnSize(unsigned, int width, int height)
    {
        if (!Container)
            return;
        // The name comes out of a layout's file, which anybody may have written, and the script along with it.
        if (files::IsSafeName(ScriptName) && !std::exchange(ScriptLoaded, true))
            Container->Load(g_strFiguresPath + "py\\" + ScriptName + ".qzv", {}, PageEntry, Origin::Outside);
        Container->MoveTo(0, 0, width, height - 1, 0);
        Invalidate();
    }

    bool OnEraseBkgnd(CDC* dc)
    {
        const CRect all = GetClientRect();
        dc->FillSolidRect(all, g_scheme[SchemeBackground]);
        dc->FillSolidRect(0, all.bottom - 1, all.right, 1, g_scheme[SchemeAxes]);
        return true;
    }

    IF10Wnd* Container = nullptr; // its module deletes it
    bool ScriptLoaded = false;
    std::string StockCode;
    int StockMarket = -1;
    bool asksForLogin = false;
};
BEGIN_MESSAGE_MAP(CComponentContainer, CComponentWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

class CContainerAdapter : public CWindowAdapter<CComponentContainer>
{
public:
    using CWindowAdapter::CWindowAdapter;
    void SetStock(const CodeRecord& code) override { m_component.SetStock(code); }
    int ProcessMsg(std::uint32_t message, WPARAM, LPARAM) override
    {
        if (message == WM_TIMER)
            m_component.OnTick();
        return 0;
    }
    void SetParamText(std::string_view name) override { m_component.ScriptName = name; }
    std::string GetParamText() const override { return m_component.ScriptName; }
};

const AdapterClass<CContainerAdapter> registered(CWCT_UNIT);

} // namespace

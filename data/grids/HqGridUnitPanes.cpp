// What stands in place of the quote grid, or beside it: pages of outside modules, and a list of what belongs to a row.

#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "modules/api/OutsideWindows.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "data/grids/list/GlhqUnit.h"

#include <utility>

namespace
{

constexpr int readRows = 1;

PaneColors GetPaneColors()
{
    const CPriceColors live(false); // a pane dims them itself, row by row
    return { g_scheme[SchemeGridBackground], g_scheme[SchemeText], g_scheme[SchemeGridLines], g_scheme[SchemeGridSelection],
        g_scheme[SchemeGridRise], g_scheme[SchemeGridFall], g_scheme[SchemeGridLevel], "宋体", 14 };
}

// Downloads a page of the host, unless the copy here is less than ten minutes old.
void FetchScriptPage(const std::string& file, const std::string& path)
{
    constexpr int freshMinutes = 10;
    constexpr int plainFile = 3;
    if (g_shell.downloadFile && !IsFileRecent(path, freshMinutes))
        g_shell.downloadFile(plainFile, "xml/" + file, path);
}

} // namespace

// Makes the window for pages of outside modules. That happens when the first one is opened, since most users never open any.
void CHqGridUnit::MakePane()
{
    if (m_isEmbedded)
        return;
    if (m_paneKind == DomainPage && !m_domainPane) {
        InitDataEngineOnce();
        if (!m_desk && CreateIndicatorDeskInstance && CreateDomainGridWnd) {
            m_desk = CreateIndicatorDeskInstance();
            const std::string own = g_strTemplatePath + "adv_user\\UserIndex_0.ini";
            if (m_desk && !ProcessLoadIndex(m_desk, g_strFiguresPath + "adv\\HQIndex.ini", g_strFiguresPath + "adv\\SysIndex_0.xml", own)) {
                m_desk->Release();
                DeleteIndicatorDeskInstance(std::exchange(m_desk, nullptr));
            }
        }
        if (m_desk)
            m_domainPane = CreateDomainGridWnd(m_desk, Host->m_hWnd, Host->m_hWnd, {}, WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0);
        if (m_domainPane)
            m_domainPane->Notify(WM_GRID_PANENOTICE, 0);
    } else if (ShowsScriptPage() && !m_scriptPane && NewXMLFunc) {
        m_scriptPane = static_cast<IScriptGridWnd*>(NewXMLFunc(Host->m_hWnd));
        if (m_scriptPane)
            m_scriptPane->Notify(WM_GRID_PANENOTICE, 0);
    }
}

void CHqGridUnit::DeletePanes()
{
    if (m_scriptPane && DelXMLFunc)
        DelXMLFunc(m_scriptPane);
    if (m_domainPane && DeleteDomainGridWnd)
        DeleteDomainGridWnd(m_domainPane);
    if (m_desk && DeleteIndicatorDeskInstance) {
        m_desk->Release();
        DeleteIndicatorDeskInstance(m_desk);
    }
    m_scriptPane = nullptr;
    m_domainPane = m_pane = nullptr;
    m_desk = nullptr;
}

void CHqGridUnit::ShowPage(const std::string& file)
{
    constexpr unsigned tick = 20000;
    if (!m_pane || file.empty())
        return;
    m_pane->SetColors(GetPaneColors());
    if (m_paneKind == DomainPage) {
        const std::vector<DomainInstrument> instruments = GetPaneInstruments();
        m_pane->LoadPage(g_strHomePath + "dg\\" + file, instruments.data(), static_cast<int>(instruments.size()));
    } else {
        const std::string path = g_strUserPath + "xml_cache\\" + file;
        FetchScriptPage(file, path);
        m_scriptPane->ShowFile(path, 1);
    }
    OnGridMoved();
    Host->SetTimer(GridPaneTimer, tick);
}

std::vector<DomainInstrument> CHqGridUnit::GetPaneInstruments() const
{
    std::vector<DomainInstrument> found;
    for (const int stock : m_grid.GetStockList(true)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        if (!code)
            continue;
        DomainInstrument one { .market = code->market };
        text::SetField(one.code, text::Field(code->code));
        found.push_back(one);
    }
    return found;
}

// Shows the same analysis page again, for the instruments of the new category.
void CHqGridUnit::HandOverInstruments()
{
    if (m_paneKind == DomainPage && m_pane)
        ShowPage(GetTabSetPageFile(m_tabSet, m_page));
}

int CHqGridUnit::GetPaneStock() const
{
    constexpr size_t longestCode = 100;
    short market = -1;
    char code[longestCode] = {};
    return m_pane && m_pane->GetCurrentInstrument(&market, code) ? g_stockTable->GetCodeIndex(text::Field(code), market) : -1;
}

void CHqGridUnit::OnPaneNotice(WPARAM kind, LPARAM value)
{
    constexpr WPARAM menuWanted = 1, moved = 2;
    if (kind == menuWanted) {
        CPoint at;
        GetCursorPos(&at);
        Host->ScreenToClient(&at);
        ShowRowMenu(at);
    } else if (kind == moved) {
        m_horizontal->SetPos(static_cast<int>(value), true);
    }
}

// ---- The list beside the grid

void CHqGridUnit::ShowListGrid(bool isShown)
{
    if (!m_listGrid || isShown == m_showsListGrid)
        return;
    m_showsListGrid = isShown;
    LayOut();
    Host->Invalidate();
}

// Lists what belongs to the current row, once the user has stayed on it for a moment.
void CHqGridUnit::UpdateListGrid()
{
    const int stock = m_grid.GetCurrentStock();
    if (!m_listGrid || !m_showsListGrid || stock == m_listedStock)
        return;
    m_listedStock = stock;
    m_listGrid->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(stock), 0);
    m_listGrid->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
}

// After a new login the list forgets its instrument. The next tick of the timer gives it the current one.
void CHqGridUnit::Renumber(const std::function<int(int before)>& numberOf)
{
    m_grid.Renumber(numberOf);
    if (!m_listGrid)
        return;
    m_listedStock = -1;
    m_listGrid->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(m_listedStock), 0);
    m_listGrid->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
}

int CHqGridUnit::GetStockBeside() const
{
    const CGlhqUnit* list = GetListGrid();
    return list && m_listedStock == m_grid.GetCurrentStock() ? list->GetLitStock() : -1;
}

int CHqGridUnit::GetMeantStock() const
{
    const int beside = GetStockBeside();
    return beside >= 0 ? beside : GetCurrentStock();
}

bool CHqGridUnit::OnListMouse(std::uint32_t message, LPARAM lParam)
{
    const CPoint at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
    if (!m_listGrid || !m_showsListGrid || !m_listGrid->Rect.PtInRect(at))
        return false;
    m_isAutoPageOn = false; // the next row of the grid would bring another list
    m_listGrid->ProcessMsg(message, 0, lParam);
    return true;
}

// ReportKit.dll and QzvTopicReport.dll: the windows of analysis pages.

#include "modules/reportkit/DeskWnd.h"
#include "modules/reportkit/PageValues.h"
#include "modules/reportkit/ReportWnd.h"
#include "modules/reportkit/Sessions.h"
#include "modules/reportkit/TopicWnd.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

namespace
{

// Shared by the windows of both libraries registered at the end. CReportWnd keeps the command
// pointer that it gets when it is opened, so RegisterCallBack has to run before a window is
// created.
CMarketReader g_market;
ModuleCommandCallback g_command = nullptr;

// The command goes two ways: to SetCallbackFunc together with the query, and into g_command for
// the windows here. Note that SetCallbackFunc takes the two in the opposite order.
int RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query)
{
    SetCallbackFunc(query, command);
    g_market.Use(data);
    g_command = command;
    return 1;
}

// The string belongs to the caller and must exist; the same pointer comes back.
std::string* GetThisMoudleVersion(std::string* version)
{
    *version = "1.00";
    return version;
}

// The terminal's configuration lies in its install folder, and so do the tables.
int InitDataEngin(const std::string& cacheFolder, const std::string& configuration)
{
    // The + 1 keeps the backslash at the end: "C:\Desk\cfg.ini" gives "C:\Desk\". File names can
    // then be appended directly.
    StartDataEngine(configuration.substr(0, text::FindLast(configuration, '\\') + 1), cacheFolder, configuration);
    return 1;
}

int UnInitDataEngin()
{
    StopDataEngine();
    return 1;
}

// ---- Pages

// A page is a topic, of which the parameter chooses one table, or a text.
class CF10Wnd : public IF10Wnd
{
public:
    // Both windows get the same place and id, as only one of them is to be seen at a time. The
    // topic starts hidden, whatever the style says, until Load has found out what the page is. If
    // either window fails, the whole object is given up by CreateF10Wnd.
    bool Open(HWND parent, const CRect& rect, std::uint32_t style, int id)
    {
        m_topic.hasTabs = false;
        CWnd* page = CWnd::FromHandle(parent);
        return m_window.Open(style, rect, page, id, g_command) && m_topic.Open(style & ~WS_VISIBLE, rect, page, id);
    }
    // Both are moved, the hidden one too, so that Load can switch between them without a new
    // layout.
    void MoveTo(int left, int top, int right, int bottom, int) override
    {
        m_window.MoveWindow(CRect(left, top, right, bottom));
        m_topic.MoveWindow(CRect(left, top, right, bottom));
    }
    // The topic window tries the path first, and only what it refuses goes to the report window.
    // The answer tells whether there is something to show: for a topic its content, for other
    // pages the result of CReportWnd::Load.
    int Load(const std::string& path, const std::string& parameter, const std::string&, Origin origin) override
    {
        // Built anew for each load, so the texts show the quote and finance figures of this moment
        // and do not follow the market afterwards.
        const CPageValues values(g_market, GetEngineInstallFolder(), parameter);
        const bool isTopic = m_topic.Load(path);
        m_topic.ShowWindow(isTopic ? SW_SHOW : SW_HIDE);
        m_window.ShowWindow(isTopic ? SW_HIDE : SW_SHOW);
        // The parameter goes along unchanged because it may also be the path of a data file. The
        // report window uses the values only during this call and keeps no pointer to them.
        if (!isTopic)
            return m_window.Load(path, origin, parameter, &values);
        m_topic.SetSubject(parameter);
        // For the subject "600000|2" the text filled in is "2", which selects the table; the code
        // goes to the topic with the subject above.
        m_topic.ShowGrid(text::ToInt(values.FillIn("{参数}")));
        return m_topic.HasContent();
    }

private:
    CReportWnd m_window;
    CTopicWnd m_topic { g_market, g_command };
};

// The caller owns the window and gives it back to DestroyF10Wnd. Ownership is released only after
// Open has succeeded; otherwise the unique_ptr deletes the half made object and the caller gets
// null.
IF10Wnd* CreateF10Wnd(HWND parent, const CRect& rect, std::uint32_t style, int id)
{
    auto window = std::make_unique<CF10Wnd>();
    return window->Open(parent, rect, style, id) ? window.release() : nullptr;
}
void DestroyF10Wnd(IF10Wnd* window) { delete window; }

void PopF10WndAsModalDlg(const std::string& title, int width, int height, const std::string& script, const std::string& parameter)
{
    // A local object is enough, since RunModal returns only when the dialog has been closed. It
    // has to outlive that loop, which works on its members.
    CReportWnd window;
    // The position does not matter, because RunModal centers the window.
    if (!window.Open(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, CRect(0, 0, width, height), CWnd::GetActiveWindow(), 0, g_command))
        return;
    window.SetWindowText(title);
    // Without page values, names in braces stay in the text as written. A failed load needs no
    // handling: the window then shows a notice in place of the page. A parameter that names a file
    // overrides Origin::Own.
    window.Load(script, Origin::Own, parameter);
    window.RunModal();
}

class CTopicReportWnd : public ITopicReportWnd
{
public:
    bool Open(HWND parent, const CRect& rect, std::uint32_t style, int id)
    {
        return m_window.Open(style, rect, CWnd::FromHandle(parent), id);
    }

    // The parameter is the number of the table to begin with.
    int Show(const std::string& definition, const std::string&, const std::string& parameter, int isDeep) override
    {
        // A deep page keeps the subject that was set before; any other page starts without one.
        // This comes before Load so that the new definition does not meet the old subject.
        if (!isDeep)
            m_window.SetSubject({});
        const bool isTopic = m_window.Load(definition);
        m_window.ShowGrid(text::ToInt(parameter));
        return isTopic;
    }
    // Without refresh only the subject is set, and no refill is asked for here. A host can thus
    // set the instrument first and load a page afterwards.
    void SetInstrument(const std::string& code, int refresh) override
    {
        m_window.SetSubject(code);
        if (refresh)
            m_window.Refill();
    }
    void MoveTo(const CRect& rect, int repaint) override { m_window.MoveWindow(rect, repaint != 0); }
    // Whatever the command and its texts are, the answer is to refresh the figures.
    int Command(int, const std::string&, const std::string&) override
    {
        m_window.RefreshFigures();
        return 1;
    }

private:
    CTopicWnd m_window { g_market, g_command };
};

ITopicReportWnd* CreateTopicReportWnd(HWND parent, const CRect& rect, std::uint32_t style, int id)
{
    auto window = std::make_unique<CTopicReportWnd>();
    return window->Open(parent, rect, style, id) ? window.release() : nullptr;
}
void DeleteTopicReportWnd(ITopicReportWnd* window) { delete window; }

// ---- Indicator desk

IIndicatorDesk* CreateIndicatorDeskInstance() { return new CDeskFigures; }
void DeleteIndicatorDeskInstance(IIndicatorDesk* desk) { delete desk; }

bool ProcessLoadIndex(
    IIndicatorDesk* desk, const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes)
{
    // The cast is not checked at run time. It holds because a desk comes from
    // CreateIndicatorDeskInstance, which makes nothing but CDeskFigures; the two window creators
    // below count on the same.
    return desk && static_cast<CDeskFigures*>(desk)->Load(quoteIndexes, systemIndexes, userIndexes);
}

// Gives null without a desk or when the window can't be created. The scheme is set only once the
// window exists. The caller owns the result and hands it to Delete3X1TWnd.
I3X1Wnd* Creat3X1TWnd(IIndicatorDesk* desk, const std::string& scheme, const std::string& userScheme, int, int, HWND parent,
    const CRect& rect, std::uint32_t style, int id)
{
    if (!desk)
        return nullptr;
    auto window = std::make_unique<CDeskWnd>(*static_cast<CDeskFigures*>(desk), g_market, g_command);
    if (!window->Open(style, rect, CWnd::FromHandle(parent), id))
        return nullptr;
    window->SetScheme(scheme, userScheme);
    return window.release();
}
void Delete3X1TWnd(I3X1Wnd* window) { delete window; }

// The page around it opens the instrument.
class CDomainGrid : public CValueGrid
{
    DECLARE_MESSAGE_MAP()

private:
    // A double click and the Return key both reach the parent as a Return key. The message is
    // posted, not sent, so the grid is done with its own notification before the parent reacts.
    void OnOpen(NMHDR*, LRESULT*) { GetParent()->PostMessage(WM_KEYDOWN, VK_RETURN); }
};

// Reflected notifications let the grid handle its own events, so the parent needs no entry for
// them.
BEGIN_MESSAGE_MAP(CDomainGrid, CValueGrid)
    ON_NOTIFY_REFLECT(NM_DBLCLK, OnOpen)
    ON_NOTIFY_REFLECT(NM_RETURN, OnOpen)
END_MESSAGE_MAP()

// All figures of the desk for the instruments that a quote grid would show.
class CDomainGridWnd : public IDomainGridWnd
{
public:
    explicit CDomainGridWnd(const CDeskFigures& desk) : m_desk(desk) {}

    bool Open(HWND parent, const CRect& rect, std::uint32_t style, int id)
    {
        if (!m_grid.Create(style | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, rect, CWnd::FromHandle(parent), id))
            return false;
        m_grid.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        return true;
    }
    void Notify(int, int) override {}
    void SetColors(const PaneColors& colors) override
    {
        m_grid.SetBkColor(colors.background);
        m_grid.SetTextBkColor(colors.background);
        m_grid.SetTextColor(colors.text);
        m_grid.SetLook({ colors.rise, colors.fall, colors.level });
    }
    // "dg_cfg_比率.xml" shows the group "比率"; a page that names none shows all figures.
    int LoadPage(const std::string& path, const DomainInstrument* instruments, int count) override
    {
        // Only the name in the path counts; the file itself is not opened here. The folder goes
        // first, then the ending from the last dot on, then the prefix.
        std::string group = path.substr(text::FindLast(path, '\\') + 1);
        group = group.substr(0, group.rfind('.'));
        if (constexpr std::string_view ofPages = "dg_cfg_"; group.starts_with(ofPages))
            group.erase(0, ofPages.size());
        std::vector<DeskIndex> columns = m_desk.Indexes();
        const auto isOther = [&group](const DeskIndex& index) { return index.group != group; };
        // When no figure belongs to the group, the columns stay complete. Erasing without this
        // test would leave a grid without columns.
        if (!std::all_of(columns.begin(), columns.end(), isOther))
            std::erase_if(columns, isOther);
        std::vector<MarketInstrument> shown;
        for (int i = 0; i < count; ++i) {
            MarketInstrument instrument;
            // An instrument that the market doesn't know is left out, so positions in the list can
            // differ from those in the caller's array: of three with the second unknown, the third
            // is at index 1.
            if (g_market.FindInstrument(text::Field(instruments[i].code), instruments[i].market, instrument))
                shown.push_back(std::move(instrument));
        }
        m_grid.SetColumns(std::move(columns));
        m_grid.SetInstruments(std::move(shown), g_market);
        return 1;
    }
    void Scroll(int, int position, int) override { m_grid.EnsureVisible(position); }
    void Place(int left, int top, int right, int bottom, int) override
    {
        m_grid.MoveWindow(CRect(left, top, right, bottom));
        // An empty rectangle is how the host hides the grid: with right equal to left it
        // disappears, and the next real size brings it back.
        m_grid.ShowWindow(right > left && bottom > top ? SW_SHOW : SW_HIDE);
    }
    int GetRowCount(int) override { return m_grid.GetItemCount(); }
    void Activate(int) override { m_grid.SetFocus(); }
    // Returns 0 and leaves both outputs untouched when no row is current. Otherwise the caller's
    // buffer for the code must have room for 100 characters.
    int GetCurrentInstrument(short* market, char* code) override
    {
        const MarketInstrument* current = m_grid.Current();
        if (!current)
            return 0;
        *market = current->market;
        text::SetField(code, 100, current->code);
        return 1;
    }
    void Refresh(int, int) override { m_grid.Refresh(g_market); }

private:
    // Only a reference: the desk has to outlive the window. LoadPage takes its own copy of the
    // indexes, so figures loaded into the desk later appear with the next page.
    const CDeskFigures& m_desk;
    CDomainGrid m_grid;
};

IDomainGridWnd* CreateDomainGridWnd(IIndicatorDesk* desk, HWND parent, HWND, const CRect& rect, std::uint32_t style, int id)
{
    if (!desk)
        return nullptr;
    auto window = std::make_unique<CDomainGridWnd>(*static_cast<CDeskFigures*>(desk));
    return window->Open(parent, rect, style, id) ? window.release() : nullptr;
}
void DeleteDomainGridWnd(IDomainGridWnd* window) { delete window; }

// Scripts, and windows that nobody opens.
int Nothing() { return 0; }

using modules::Export;
// Callers ask for these functions by their text, so spellings such as "GetThisMoudleVersion" and
// "Creat3X1TWnd" belong to the interface and must not be corrected. The functions behind them may
// be renamed freely.
const modules::CRegistration registration("ReportKit.dll", {
    Export("RegisterCallBack", RegisterCallBack), Export("GetThisMoudleVersion", GetThisMoudleVersion), Export("AddPyScriptPath", Nothing),
    Export("InitDataEngin", InitDataEngin), Export("UnInitDataEngin", UnInitDataEngin), Export("ReloadDataEnginCfg", Nothing), Export("SaveCWCacheInfo", Nothing),
    Export("DoCWCacheOption", Nothing), Export("CreateF10Wnd", CreateF10Wnd), Export("DestroyF10Wnd", DestroyF10Wnd),
    Export("PopF10WndAsModalDlg", PopF10WndAsModalDlg), Export("CreateIndicatorDeskInstance", CreateIndicatorDeskInstance),
    Export("DeleteIndicatorDeskInstance", DeleteIndicatorDeskInstance), Export("ProcessLoadIndex", ProcessLoadIndex),
    Export("Creat3X1TWnd", Creat3X1TWnd), Export("Delete3X1TWnd", Delete3X1TWnd), Export("CreateDomainGridWnd", CreateDomainGridWnd),
    Export("DeleteDomainGridWnd", DeleteDomainGridWnd), Export("CreateIniReportWnd", Nothing), Export("DestroyIniReportWnd", Nothing),
    Export("CreatePyGridWnd", Nothing), Export("DestroyPyGridWnd", Nothing),
});
// This library exports no registration of its own. Its windows use the same g_market and
// g_command, which are set through RegisterCallBack of ReportKit.dll.
const modules::CRegistration topics("QzvTopicReport.dll", {
    Export("CreateTopicReportWnd", CreateTopicReportWnd), Export("DeleteTopicReportWnd", DeleteTopicReportWnd),
});

} // namespace

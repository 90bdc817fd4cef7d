#include "data/info/web/ReportPages.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkOpener.h"
#include "data/info/ReportSearchDlg.h"
#include "data/info/web/PageFiles.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/UrlEncoder.h"
#include "modules/common/Markup.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/WebAddress.h"
#include "platform/web/SitePasswordDlg.h"
#include "platform/web/WebRequest.h"

#include <utility>

namespace
{

const char* PatternOf(CsvReportKind kind) { return kind == ResearchList ? "meta_wenxbg.dat" : "meta_wenxxx.dat"; }

// Commas between fields become bars; those between quotes stay, and the quotes become blanks.
void MarkFields(std::string& list)
{
    bool isQuoted = false;
    for (char& byte : list) {
        if (byte == '"') {
            isQuoted = !isQuoted;
            byte = ' ';
        } else if (byte == ',' && !isQuoted) {
            byte = '|';
        } else if (byte == '\r' || byte == '\n') {
            isQuoted = false;
        }
    }
}

std::string MakeRow(CsvReportKind kind, std::string_view line, const char* style)
{
    enum Field { Code = 1, Name, Date, Title = 5, Source, Seventh, Eighth, ReportFile };
    const auto field = [line](Field number) { return GetSubField(line, '|', number); };
    const auto plain = [&](Field number) {
        return text::Format("<td align=\"left\" class=%s > %s </td>\r\n", style, EscapeHtml(field(number)).c_str());
    };
    const auto link = [&](const char* page, Field file, const std::string& label) {
        const std::string name = CUrlEncoder::Encode(text::Trim(field(file)));
        return text::Format("<td align=\"left\" class=%s ><A href=\"%s/YCPJ/%s%s\">%s</A></td>\r\n", style,
            EscapeHtml(g_oemOptions.WenxHttp).c_str(), page, EscapeHtml(name).c_str(), label.c_str());
    };

    std::string row = "<TR>\r\n" + plain(Code) + plain(Name) + plain(Date);
    const std::string title = EscapeHtml(field(Title));
    if (kind == ResearchList) {
        row += link("YCPJYW.aspx?wjs=", ReportFile, title) + plain(Source) + plain(Seventh) + plain(Eighth);
    } else {
        constexpr char icon[] = "<IMG boder:none border=0 height=16 width=16 src=\"图标PDF.bmp\">";
        row += link("GetContentWithHeader.aspx?bmlb=gpgg&istext=yes&wj=", Seventh, title) + plain(Source);
        row += link("GetContentWithHeader.aspx?bmlb=gpgg&istext=no&wj=", Eighth, icon);
    }
    return row + "</TR>\r\n";
}

// ---- The main frame's three requests

enum ReportRequest { SearchReports = 0, ReportsOfHoldings = 1, NoticesOfHoldings = 2 };
constexpr int MostCodesAsked = 100;

// The trade client keeps how much the account may ask for.
ZxCacheHead ReadLimits()
{
    ZxCacheHead limits {};
    LoadZxCacheAccounts({}, &limits);
    return limits;
}

int OrUsual(int limit)
{
    constexpr int usual = 5;
    return limit > 0 ? limit : usual;
}

void SearchReportsOfCode(CWnd& frame)
{
    CReportSearchDlg dialog(&frame);
    if (dialog.DoModal() != IDOK || dialog.code.empty())
        return;
    const std::string address = text::Format("%s/YCPJ/YJBGByCodes.aspx?codes=%s&topcount=%d", g_oemOptions.WenxHttp.c_str(),
        CUrlEncoder::Encode(dialog.code).c_str(), OrUsual(ReadLimits().listedReports));
    OpenLink(&frame, address, LinkInWindow);
}

std::string AddressOfList(CsvReportKind kind)
{
    const ZxCacheHead limits = ReadLimits();
    const bool isResearch = kind == ResearchList;
    std::vector<ShellServices::TradeCode> held = GetCachedHoldings();
    const int most = std::min(OrUsual(isResearch ? limits.heldForReports : limits.heldForNotices), MostCodesAsked);
    held.resize(std::min(held.size(), static_cast<size_t>(most)));
    std::string codes;
    for (const ShellServices::TradeCode& holding : held)
        codes += (codes.empty() ? "" : ",") + CUrlEncoder::Encode(holding.code);
    return text::Format("%s/YCPJ/%s?codes=%s&topcount=%d", g_oemOptions.WenxHttp.c_str(),
        isResearch ? "ReportList.aspx" : "NoticeList.aspx", codes.c_str(), OrUsual(isResearch ? limits.reports : limits.notices));
}

bool MakeListPage(CsvReportKind kind)
{
    std::optional<std::string> list = FetchUrlToMemory(AddressOfList(kind));
    files::Copy(g_strHomePath + "webs\\" + PatternOf(kind), g_strUserPath + PatternOf(kind), false);
    files::Copy(g_strHomePath + "webs\\pages.css", g_strUserPath + "pages.css");
    WriteSchemeStyle(g_strUserPath);
    return list && BuildCsvReportPage(kind, std::move(*list), g_strUserPath);
}

bool HasReportSite() { return IsWebAddress(g_oemOptions.WenxHttp); }

LRESULT OnReportRequest(CWnd& frame, WPARAM request, LPARAM)
{
    static bool isBusy = false; // windows live on while the site answers
    if (request > NoticesOfHoldings || std::exchange(isBusy, true))
        return 0;
    if (HasReportSite() && request == SearchReports)
        SearchReportsOfCode(frame);
    else if (HasReportSite() && MakeListPage(request == ReportsOfHoldings ? ResearchList : NoticeList))
        OpenLink(g_strUserPath + "meta_wenx.htm");
    else if (g_state.isFrameRunning)
        ShowMessageBox(frame.m_hWnd, "取数据失败!", MB_ICONERROR);
    isBusy = false;
    return 0;
}

const FrameMessageHandler opensReports(WM_OPEN_REPORT_SEARCH, OnReportRequest);
const FrameCommand searchesReports(
    CommandReportSearch, [](CWnd& frame) { OnReportRequest(frame, SearchReports, 0); }, {}, HasReportSite);
const MenuEntry searchEntry(CommandReportSearch, "研报检索", CommandNews);

} // namespace

std::optional<std::string> FetchUrlToMemory(const std::string& address)
{
    constexpr int ok = 200;
    const auto isWanted = [] { return g_state.isFrameRunning; };
    std::string signedIn = address;
    WebAnswer answer = FetchFromWeb(address, isWanted);
    for (CSitePasswordDlg ask; answer.status == WebNeedsLogin || answer.status == ProxyNeedsLogin;) {
        ask.isForProxy = answer.status == ProxyNeedsLogin;
        ask.site = GetSite(address);
        if (ask.DoModal() != IDOK)
            return {};
        if (ask.isForProxy)
            SetProxyLogin(ask.user, ask.password);
        else
            signedIn = std::string(address).insert(address.find("//") + 2, UrlEncode(ask.user) + ":" + UrlEncode(ask.password) + "@");
        answer = FetchFromWeb(signedIn, isWanted);
    }
    if (answer.status != ok || answer.body.empty() || !answer.hasLength)
        return {};
    return answer.body;
}

bool BuildCsvReportPage(CsvReportKind kind, std::string list, const std::string& folder)
{
    constexpr size_t codeLength = 6;
    MarkFields(list);
    const std::string pattern = ReadMarkupFile(folder + PatternOf(kind));
    if (!files::Replace(folder + "meta_wenx.tmp", list) || pattern.empty())
        return false;
    const std::vector<std::string_view> lines = text::Split(list, '\n');
    std::string rows;
    for (size_t i = 1, row = 0; i < lines.size(); ++i) {
        const std::string_view line = text::TrimRight(lines[i], "\r");
        if (GetSubField(line, '|', 1).size() == codeLength)
            rows += MakeRow(kind, line, row++ % 2 ? "lb6" : "lb5");
    }
    if (rows.empty())
        rows = "<TR><td colspan=7>持仓品种没有相关内容</td></TR>\r\n";
    return files::Replace(folder + "meta_wenx.htm", text::Replace(pattern, "@@@BODY@@@", rows));
}

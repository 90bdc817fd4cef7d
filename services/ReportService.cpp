#include "services/ReportService.h"

#include "modules/api/ReportTables.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int PapersOfCode = 6;

constexpr const char* reportTitles[PapersOfCode] = {
    "季报点评:业绩符合预期", "调研纪要:订单饱满,产能爬坡", "深度报告:行业地位稳固", "中报点评:费用率下降", "跟踪报告:新业务起步", "首次覆盖",
};
constexpr const char* noticeTitles[PapersOfCode] = {
    "董事会决议公告", "季度报告", "股东大会通知", "半年度报告", "权益分派实施公告", "年度报告",
};
constexpr const char* houses[] = { "东岭证券", "南浦证券", "西川证券", "北辰证券" };
constexpr const char* authors[] = { "研究一部", "研究二部", "行业研究部" };
constexpr const char* ratings[] = { "买入", "增持", "中性", "增持", "买入" };

bool IsCode(std::string_view code) { return code.size() == 6 && code.find_first_not_of("0123456789") == code.npos; }

ServiceReply Page(const std::string& title, const std::string& body)
{
    constexpr char style[] =
        "body{margin:20px 28px;font:14px/1.9 'WenQuanYi Zen Hei Mono',sans-serif;color:#1C2733;background:#fff}h1{font-size:18px}"
        "td{padding:3px 20px 3px 0;white-space:nowrap;border-bottom:1px solid #E3E8ED}a{color:#1668C4;text-decoration:none}"
        "small{color:#5D6B7A}";
    return { .body =
                 text::Format("<!DOCTYPE html><title>%s</title><style>%s</style><h1>%s</h1>%s<p><small>本地演示站点,内容均为虚构。</small>",
                     title.c_str(), style, title.c_str(), body.c_str()),
        .type = "text/html; charset=gbk" };
}

std::string MakeHex(const std::string& text)
{
    std::string digits;
    for (const char c : text)
        digits += text::Format("%02X", static_cast<unsigned char>(c));
    return digits;
}

// A PDF file without a typeface and a table of positions: who shows it has the one and finds the other.
ServiceReply Document(const std::string& title, const std::string& body)
{
    const std::string page = "BT /F 18 Tf 56 760 Td <" + MakeHex(title) + "> Tj /F 11 Tf 0 -36 Td <" + MakeHex(body) + "> Tj ET";
    return { .body = "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n"
                     "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>endobj\n"
                     "4 0 obj<</Length "
            + std::to_string(page.size()) + ">>stream\n" + page
            + "\nendstream endobj\n"
              "5 0 obj<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/GBK-EUC-H/DescendantFonts[6 0 R]>>endobj\n"
              "6 0 obj<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/DW 1000"
              "/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>>>endobj\ntrailer<</Root 1 0 R>>\n",
        .type = "application/pdf" };
}

} // namespace

struct CReportService::Paper
{
    std::string code, name, date, file;
    const char *report, *notice, *house, *author, *rating;
};

CReportService::CReportService(CServiceHost& host, const std::string& tableFolder)
{
    enum Field { Id, Code, Name, Fields };
    const std::string table = files::Read(tableFolder + std::to_string(SecurityTable) + ".txt").value_or("");
    for (const std::string_view line : text::Split(table, '\n')) {
        if (const auto cells = text::Split(line, '\t'); cells.size() >= Fields && IsCode(cells[Code]))
            m_names.emplace(cells[Code], cells[Name]);
    }
    host.Serve("/YCPJ/ReportList.aspx", [this](const ServiceRequest& request) { return ListReports(request); });
    host.Serve("/YCPJ/NoticeList.aspx", [this](const ServiceRequest& request) { return ListNotices(request); });
    host.Serve("/YCPJ/YJBGByCodes.aspx", [this](const ServiceRequest& request) { return ShowReportsOfCode(request); });
    host.Serve("/YCPJ/YCPJYW.aspx", [this](const ServiceRequest& request) { return ShowPaper(request.Get("wjs"), Report); });
    host.Serve("/YCPJ/GetContentWithHeader.aspx", [this](const ServiceRequest& request) {
        return ShowPaper(request.Get("wj"), request.Get("istext") == "no" ? NoticeAsPrinted : Notice);
    });
}

CReportService::Paper CReportService::MakePaper(const std::string& code, int number) const
{
    constexpr int daysApart = 23;
    const int seed = text::ToInt(code) + number;
    const int date = AddDays(clocks::Today(), -(number * daysApart + text::ToInt(code) % daysApart));
    const auto named = m_names.find(code);
    return { code, named == m_names.end() ? code : named->second, text::Format("%d-%02d-%02d", date / 10000, date / 100 % 100, date % 100),
        text::Format("%s_%d", code.c_str(), number), reportTitles[number], noticeTitles[number], houses[seed % std::ssize(houses)],
        authors[seed % std::ssize(authors)], ratings[seed % std::ssize(ratings)] };
}

// The newest first.
std::vector<CReportService::Paper> CReportService::FindPapers(const ServiceRequest& request) const
{
    const std::string asked = request.Get("codes");
    std::vector<Paper> papers;
    for (const std::string_view code : text::Split(asked, ',')) {
        for (int number = 0; IsCode(code) && number < PapersOfCode; ++number)
            papers.push_back(MakePaper(std::string(code), number));
    }
    std::ranges::stable_sort(papers, std::greater(), &Paper::date);
    papers.resize(std::min<size_t>(papers.size(), std::max(text::ToInt(request.Get("topcount")), 0)));
    return papers;
}

ServiceReply CReportService::ListReports(const ServiceRequest& request) const
{
    std::string list = "代码,名称,日期,类别,标题,机构,作者,评级,文件\r\n";
    for (const Paper& paper : FindPapers(request))
        list += text::Format("%s,%s,%s,公司研究,\"%s\",%s,%s,%s,%s\r\n", paper.code.c_str(), paper.name.c_str(), paper.date.c_str(),
            paper.report, paper.house, paper.author, paper.rating, paper.file.c_str());
    return { .body = list };
}

ServiceReply CReportService::ListNotices(const ServiceRequest& request) const
{
    std::string list = "代码,名称,日期,类别,标题,来源,文本,原文\r\n";
    for (const Paper& paper : FindPapers(request))
        list += text::Format("%s,%s,%s,公司公告,\"%s\",交易所,%s,%s\r\n", paper.code.c_str(), paper.name.c_str(), paper.date.c_str(),
            paper.notice, paper.file.c_str(), paper.file.c_str());
    return { .body = list };
}

ServiceReply CReportService::ShowReportsOfCode(const ServiceRequest& request) const
{
    std::string rows;
    for (const Paper& paper : FindPapers(request))
        rows += text::Format("<tr><td>%s<td>%s<td><a href=\"YCPJYW.aspx?wjs=%s\">%s</a><td>%s<td>%s\r\n", paper.date.c_str(),
            paper.name.c_str(), paper.file.c_str(), paper.report, paper.house, paper.rating);
    return Page("研究报告", rows.empty() ? "<p>没有该品种的研究报告。" : "<table>" + rows + "</table>");
}

// "600000_2"
ServiceReply CReportService::ShowPaper(const std::string& file, PaperKind kind) const
{
    const auto parts = text::Split(file, '_');
    const int number = parts.size() == 2 ? text::ToInt(parts[1]) : -1;
    if (number < 0 || number >= PapersOfCode || !IsCode(parts[0]))
        return { .status = ServiceReply::NotFound };
    const Paper paper = MakePaper(std::string(parts[0]), number);
    const std::string subject = paper.name + "(" + paper.code + ") ";
    constexpr char notice[] = "本公司及董事会全体成员保证公告内容真实、准确、完整。";
    if (kind == NoticeAsPrinted)
        return Document(subject + paper.notice, paper.date + "  " + notice);
    if (kind == Notice)
        return Page(subject + paper.notice, "<p>" + paper.date + "<p>" + notice);
    return Page(subject + paper.report,
        text::Format("<p>%s %s %s<p>公司经营稳健,主营业务保持增长。给予“%s”评级。<p>风险提示:需求不及预期,原材料价格波动。",
            paper.date.c_str(), paper.house, paper.author, paper.rating));
}

/*
 * Builds complete HTML pages in GBK, dark or light, from a heading and a body. MakeTitlePage turns
 * each record into a paragraph and hands them to MakePlainPage, which adds the head, the style and
 * the heading. Texts of the records are escaped on the way into a line, since the finished body is
 * put into the page as it is.
 */
#include "modules/common/TitlePage.h"

#include "platform/base/Text.h"
#include "platform/base/WebAddress.h"

#include <algorithm>

namespace
{

struct PageColors
{
    const char* ground;
    const char* text;
    const char* dim;
    const char* link;
    const char* line;
};
constexpr PageColors darkPage { "#0F1216", "#C8D0DA", "#7D8896", "#4C9DF0", "#171C22" };
constexpr PageColors lightPage { "#F4F6F8", "#1C2733", "#5D6B7A", "#1668C4", "#E3E8ED" };

// A page is written anew for each instrument. With scroll anchors, the browser pushes one that follows a short page out of its margins.
constexpr char style[] = "html{overflow-anchor:none}"
                         "body{margin:0;padding:8px 12px;background:%s;color:%s;font:13px/22px 'WenQuanYi Zen Hei Mono',sans-serif}"
                         "h1{margin:0 0 6px;font-size:14px}table{white-space:nowrap}th{text-align:left;font-weight:400}"
                         "td{padding-left:24px;text-align:right}"
                         "p{margin:0;border-bottom:1px solid %s;white-space:nowrap;overflow:hidden;text-overflow:ellipsis}"
                         "span{margin-right:12px;color:%s}a{color:%s;text-decoration:none}a:hover{text-decoration:underline}";

// An address that IsPlainWebAddress refuses leaves the title without a link, and a folder that is
// no date leaves out the span.
std::string TitleLine(const TitleRecord& record)
{
    const std::string title = EscapeHtml(text::Field(record.text));
    const std::string_view address = text::Field(record.address);
    const std::string date = DateText(record.folder);
    std::string line = "<p>";
    if (!date.empty())
        line += "<span>" + date + "</span>";
    line += IsPlainWebAddress(address) ? "<a href=\"" + EscapeHtml(address) + "\">" + title + "</a>" : title;
    return line + "</p>\r\n";
}

} // namespace

// 20261225 splits into 2026, 12 and 25. Zero and other numbers out of these ranges give an empty
// text.
std::string DateText(int date)
{
    const int year = date / 10000, month = date / 100 % 100, day = date % 100;
    const bool isDate = year >= 1990 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
    return isDate ? text::Format("%04d-%02d-%02d", year, month, day) : std::string();
}

bool IsPlainWebAddress(std::string_view address)
{
    constexpr std::string_view ownHosts[] = { "qzvwx.test", "q.test", "qzvf.test", "qzv-notices.test" };
    // The port is cut off before comparing, so "q.test:80" counts as "q.test" too.
    const std::string site = GetSite(address);
    return !site.empty() && std::ranges::count(ownHosts, std::string_view(site).substr(0, site.find(':'))) == 0;
}

std::string EscapeHtml(std::string_view text)
{
    std::string safe;
    for (size_t i = 0; i < text.size();) {
        // A character of several bytes is copied whole and never looked at byte by byte.
        const size_t bytes = text::CharBytes(text, i);
        const char character = bytes == 1 ? text[i] : 0;
        switch (character) {
        case '&': safe += "&amp;"; break;
        case '<': safe += "&lt;"; break;
        case '>': safe += "&gt;"; break;
        case '"': safe += "&quot;"; break;
        case '\'': safe += "&#39;"; break;
        default: safe += text.substr(i, bytes);
        }
        i += bytes;
    }
    return safe;
}

// The caller must have escaped the texts within the body; only the heading is escaped here. An
// empty body, as from a list without titles, gets a line that says so.
std::string MakePlainPage(std::string_view heading, std::string_view body, bool isLight)
{
    const PageColors& colors = isLight ? lightPage : darkPage;
    // The colours follow the order of the "%s" in the style, which differs from that of the
    // fields: the line's colour comes before the dim one and the link's.
    const std::string head = "<!DOCTYPE html>\r\n<html><head><meta charset=\"gbk\"><title>" + EscapeHtml(heading) + "</title><style>"
        + text::Format(style, colors.ground, colors.text, colors.line, colors.dim, colors.link)
        + (isLight ? "" : ":root{color-scheme:dark}") + "</style></head><body>\r\n<h1>" + EscapeHtml(heading) + "</h1>\r\n";
    return head + std::string(body.empty() ? "<p><span>暂无内容</span></p>\r\n" : body) + "</body></html>\r\n";
}

std::string MakeTitlePage(std::string_view heading, std::span<const TitleRecord> titles, bool isLight)
{
    std::string lines;
    for (const TitleRecord& title : titles)
        lines += TitleLine(title);
    return MakePlainPage(heading, lines, isLight);
}

/*
 * Shows a page in one of three children that fill the window: rich text, a table or cards. Load
 * picks the file, recognizes its format by its content, fills one child and hides the other two;
 * where there is nothing to read, a notice takes the page's place. Links from text and cards meet
 * in Follow, which hands them to the host with the origin that Load has noted. The same window
 * serves as a child or, through RunModal, as a dialog.
 */
#include "modules/reportkit/ReportWnd.h"

#include "modules/api/ModuleRequests.h"
#include "modules/common/Markup.h"
#include "modules/reportkit/PageValues.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Lists.h"
#include "platform/ui/RichEdit.h"

namespace
{

enum Child { TextChild = 1, TableChild = 2, CardsChild = 3 };
constexpr int widestColumn = 360, characterWidth = 6;

// What pages say that the installation knows by their names alone.
struct KnownPage
{
    // In lower case, because NoticeOf compares it with the end of the lowered path.
    std::string_view file;
    const char* notice;
};
constexpr KnownPage knownPages[] = {
    { "nojy.xml", "请先登录交易,再查看该品种的资料。" },
    { "noright.xml", "您的权限不够,不能查看该品种的资料。" },
    { "userproinfo.py", "产品权限页面由券商提供,当前安装中没有此页面。请向您的券商查询已开通的产品。" },
};

const char* NoticeOf(std::string_view path)
{
    const std::string lower = text::Lower(path);
    for (const KnownPage& page : knownPages) {
        if (lower.ends_with(page.file))
            return page.notice;
    }
    return "暂无内容";
}

// "1136.0亿", "-3.2%", but no date.
bool IsFigure(std::string_view text)
{
    // Skips one sign, as the bool counts as 0 or 1. "-3.2%" leaves "3.2%" and is a figure;
    // "2024-05-01" still has a dash and is not.
    const std::string_view digits = text.substr(text.starts_with('-') || text.starts_with('+'));
    return text.empty() || text == "--"
        || (!digits.empty() && digits[0] >= '0' && digits[0] <= '9' && digits.find_first_of("-/:") == std::string_view::npos);
}

bool IsFile(const std::string& path) { return !path.empty() && files::Exists(path) && !files::IsFolder(path); }

} // namespace

BEGIN_MESSAGE_MAP(CReportWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_CLOSE()
    ON_WM_ERASEBKGND()
    ON_NOTIFY(EN_LINK, TextChild, OnLink)
END_MESSAGE_MAP()

bool CReportWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id, ModuleCommandCallback command)
{
    m_command = command;
    m_cards.onChosen = [this](const std::string& link) { Follow(link); };
    return Create("ReportWnd", "", style, rect, parent, id)
        && m_text.Create(
            WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_READONLY | ES_AUTOVSCROLL, GetClientRect(), this, TextChild)
        && m_table.Create(WS_CHILD | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS, GetClientRect(), this, TableChild)
        && m_cards.Open(GetClientRect(), this, CardsChild);
}

bool CReportWnd::Load(const std::string& page, Origin origin, const std::string& parameter, const CPageValues* values)
{
    const auto filled = [values](const std::string& piece) { return values ? values->FillIn(piece) : piece; };
    // The parameter is either the path of a data file or a subject such as "600000|2"; only an
    // existing file makes it the former.
    const bool showsData = IsFile(parameter);
    // Noted before anything is shown, since Follow passes it on with each link. A data file counts
    // as Outside, whatever the caller says of the page.
    m_origin = showsData ? Origin::Outside : origin;
    const std::string& file = showsData ? parameter : page;
    const std::string text = IsFile(file) ? ReadMarkupFile(file) : std::string();
    if (text.empty()) {
        ShowNotice(NoticeOf(parameter.empty() ? page : parameter));
        return false;
    }
    // Asked before ReadXml, because well-formed HTML could pass as XML too and end up as a table.
    if (IsHtml(text)) {
        ShowOnly(m_text);
        m_text.SetWindowText("");
        // Each piece is filled in by itself, so a name in braces must not be split by a change of
        // format.
        for (const HtmlPiece& piece : ReadHtml(text))
            m_text.AppendText(filled(piece.text), { .bold = piece.isBold, .link = piece.link });
        m_text.SetSel(0, 0);
        return true;
    }
    if (const auto document = ReadXml(text)) {
        // Cards and tables are not given the page values; braces in them are not filled in here.
        if (document->name == "cards") {
            m_cards.Show(*document);
            ShowOnly(m_cards);
        } else {
            ShowTable(MakeTable(*document));
        }
        return true;
    }
    ShowOnly(m_text);
    m_text.SetWindowText(filled(text));
    return true;
}

void CReportWnd::ShowNotice(std::string_view notice)
{
    ShowOnly(m_text);
    m_text.SetWindowText("");
    m_text.AppendText(notice, { .color = GetTheme().dimText });
}

// The child is recognized by its address. Anything but one of the three would hide them all.
void CReportWnd::ShowOnly(const CWnd& child)
{
    for (CWnd* each : std::initializer_list<CWnd*> { &m_text, &m_table, &m_cards })
        each->ShowWindow(each == &child ? SW_SHOW : SW_HIDE);
}

void CReportWnd::ShowTable(const TextTable& table)
{
    // Drawing stays off while the list is rebuilt. No return may come before it is switched on
    // again below.
    m_table.SetRedraw(false);
    m_table.DeleteAllItems();
    while (m_table.GetColumnCount() > 0)
        m_table.DeleteColumn(0);
    for (size_t i = 0; i < table.columns.size(); ++i) {
        // Reads a cell of each row for each column after the first, so MakeTable has to give
        // complete rows. One cell that is no figure puts the whole column to the left.
        const bool hasFigures =
            i > 0 && std::all_of(table.rows.begin(), table.rows.end(), [i](const auto& row) { return IsFigure(row[i]); });
        m_table.InsertColumn(m_table.GetColumnCount(), table.columns[i], hasFigures ? LVCFMT_RIGHT : LVCFMT_LEFT);
    }
    for (const auto& row : table.rows) {
        const int item = m_table.InsertItem(m_table.GetItemCount(), row.empty() ? std::string() : row[0]);
        for (size_t i = 1; i < row.size(); ++i)
            m_table.SetItemText(item, static_cast<int>(i), row[i]);
    }
    for (int i = 0; i < m_table.GetColumnCount(); ++i) {
        const int title = static_cast<int>(m_table.GetColumnText(i).size()) * characterWidth + 20;
        m_table.SetColumnWidth(i, LVSCW_AUTOSIZE);
        // A title of 4 bytes needs 4 * 6 + 20 = 44 pixels, the least width. One of 60 bytes needs
        // 380, more than widestColumn; the max then raises the upper bound, as clamp requires
        // bounds in order.
        m_table.SetColumnWidth(i, std::clamp(m_table.GetColumnWidth(i), title, std::max(title, widestColumn)));
    }
    m_table.SetRedraw(true);
    ShowOnly(m_table);
}

void CReportWnd::RunModal()
{
    // Set before the loop starts: OnClose and PreTranslateMessage behave differently while it is
    // true.
    m_isModal = true;
    CenterWindow(GetParent());
    ShowWindow(SW_SHOW);
    RunModalLoop();
    m_isModal = false;
}

bool CReportWnd::PreTranslateMessage(MSG* message)
{
    if (!m_isModal || message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
        return CWnd::PreTranslateMessage(message);
    // Takes the same way out as the close button, through OnClose.
    PostMessage(WM_CLOSE);
    return true;
}

void CReportWnd::OnSize(unsigned, int width, int height)
{
    m_text.MoveWindow(0, 0, width, height);
    m_table.MoveWindow(0, 0, width, height);
    m_cards.MoveWindow(0, 0, width, height);
}

void CReportWnd::OnClose()
{
    // Only the loop ends here; the window object still belongs to the caller of RunModal.
    if (m_isModal)
        EndModalLoop(IDCANCEL);
    else
        DestroyWindow();
}

bool CReportWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().window);
    return true;
}

void CReportWnd::OnLink(NMHDR* header, LRESULT*)
{
    const auto* link = reinterpret_cast<const ENLINK*>(header);
    // The control reports other mouse messages over a link as well; only releasing the left button
    // follows it.
    if (link->msg == WM_LBUTTONUP)
        Follow(link->target);
}

// The terminal decides what becomes of an address.
void CReportWnd::Follow(std::string link)
{
    // The command takes pointers to characters that aren't const, hence this buffer and the link
    // passed by value. Both last only until the call returns.
    char code[1] = {};
    if (m_command)
        m_command(code, 0, link.data(), static_cast<long>(link.size()), ModuleOpenLink, 0, static_cast<unsigned long>(m_origin));
}

/*
 * Shows a copy of all drawn lines in a list and lets the user edit or delete them there. Row
 * numbers and positions in m_copy must stay equal, so a deletion or an edit is made in both. The
 * store is untouched until OnOK, which adds lines that reached the file meanwhile, hands the copy
 * over and saves it. Cancel simply drops the copy.
 */
#include "data/charts/lines/DrawLineBrowseDlg.h"

#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/charts/lines/DrawToolDlg.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

namespace
{

constexpr int BrowseTemplate = 808;

std::string FormatTool(const DrawLineRecord& line) { return line.isDeleted ? "已经删除" : FindDrawTool(line.tool).label; }

std::string FormatAnchors(const DrawLineRecord& line)
{
    // IsValidPeriod does not accept the period of intraday lines, so it is let through by a test
    // of its own.
    if (line.isDeleted || line.tool == DrawToolMeasure || (!IsValidPeriod(line.period) && line.period != IntradayLinePeriod))
        return {};
    std::string anchors;
    for (int k = 0; k < FindDrawTool(line.tool).anchors; ++k) {
        const std::string value = FormatLineValue(line, static_cast<double>(line.GetAnchor(k).value));
        anchors += text::Format("定位%d:值:%s/时:%s;", k + 1, value.c_str(), FormatAnchorTime(line, k).c_str());
    }
    return anchors;
}

// The headers and FillRow both run through this table, so a new column needs only an entry here.
// The width is the least a column gets.
constexpr struct
{
    const char* title;
    int width;
    std::string (*format)(const DrawLineRecord&);
} columns[] = {
    { "证券", 60, FormatLineInstrument },
    { "指标", 120, FormatLineIndicator },
    { "周期", 60, FormatLinePeriod },
    { "类型", 80, FormatTool },
    { "定位值", 320, FormatAnchors },
};
constexpr int columnCount = static_cast<int>(std::size(columns));

} // namespace

BEGIN_MESSAGE_MAP(CDrawLineBrowseDlg, CDialog)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_BN_CLICKED(EditButton, OnEdit)
    ON_BN_CLICKED(DeleteAllButton, OnDeleteAll)
    ON_NOTIFY(NM_DBLCLK, LineList, OnDoubleClick)
END_MESSAGE_MAP()

CDrawLineBrowseDlg::CDrawLineBrowseDlg(CWnd* parent)
    : CDialog(BrowseTemplate, parent), m_copy(g_drawLines.GetRecords().begin(), g_drawLines.GetRecords().end())
{}

void CDrawLineBrowseDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, LineList, m_list); }

bool CDrawLineBrowseDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (int i = 0; i < columnCount; ++i)
        m_list.InsertColumn(i, columns[i].title, LVCFMT_LEFT, columns[i].width);
    // Keeps the list from repainting for each row and each measured column; it must be switched on
    // again below.
    m_list.SetRedraw(false);
    for (int row = 0; row < static_cast<int>(m_copy.size()); ++row)
        FillRow(m_list.InsertItem(row, {}));
    // No text is cut: three anchors need more room than two.
    for (int i = 0; i < columnCount; ++i) {
        // Autosize measures the cells and not the header, so the next line brings a column with
        // short or no texts back to its least width.
        m_list.SetColumnWidth(i, LVSCW_AUTOSIZE);
        m_list.SetColumnWidth(i, std::max(m_list.GetColumnWidth(i), columns[i].width));
    }
    m_list.SetRedraw(true);
    ShowCount();
    return true;
}

void CDrawLineBrowseDlg::FillRow(int row)
{
    for (int i = 0; i < columnCount; ++i)
        m_list.SetItemText(row, i, columns[i].format(m_copy[static_cast<size_t>(row)]));
}

void CDrawLineBrowseDlg::ShowCount() { SetWindowText(text::Format("画线浏览(共%d个)", static_cast<int>(m_copy.size()))); }

int CDrawLineBrowseDlg::GetChosenRow()
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        ShowMessageBox(m_hWnd, "请在列表中进行选择!", MB_ICONWARNING);
    return row;
}

void CDrawLineBrowseDlg::OnDelete()
{
    const int row = GetChosenRow();
    if (row < 0)
        return;
    m_copy.erase(m_copy.begin() + row);
    m_list.DeleteItem(row);
    // The selection goes to the row that moved up, so Delete can be pressed again at once. After
    // row 4 of 5 rows is gone, min(4, 3) picks row 3, the new last one.
    if (!m_copy.empty())
        m_list.SetItemState(std::min(row, m_list.GetItemCount() - 1), LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowCount();
}

void CDrawLineBrowseDlg::OnEdit()
{
    const int row = GetChosenRow();
    if (row < 0)
        return;
    CDrawToolDlg dialog(this);
    dialog.SetRecord(m_copy[static_cast<size_t>(row)]);
    if (dialog.DoModal() != IDOK)
        return;
    // The record keeps its position in the copy, so only this row has to be written again.
    m_copy[static_cast<size_t>(row)] = dialog.GetRecord();
    FillRow(row);
}

void CDrawLineBrowseDlg::OnDeleteAll()
{
    // The second button, No, is the default. Even after Yes only the copy is emptied, and Cancel
    // still keeps the lines.
    if (ShowMessageBox(m_hWnd, "确认要删除所有画线吗?", MB_ICONWARNING | MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    m_copy.clear();
    m_list.DeleteAllItems();
    ShowCount();
}

void CDrawLineBrowseDlg::OnOK()
{
    if (g_drawLines.GetCount() > 0) {
        // Taken before ReadAnew, which may exchange the store's records for those of the file.
        const CDrawLineStore known = g_drawLines;
        g_drawLines.ReadAnew();
        // Without this, ReplaceAll would drop the new lines. If the store knew A and B, the user
        // deleted B and the file now holds A, B and C, only C is added: B is known and does not
        // come back.
        std::ranges::copy_if(g_drawLines.GetRecords(), std::back_inserter(m_copy),
            [&known](const DrawLineRecord& line) { return known.Find(line) < 0; }); // drawn on another terminal meanwhile
        // m_copy is given away here and no longer matches the rows, so the dialog has to end now.
        g_drawLines.ReplaceAll(std::move(m_copy));
        g_drawLines.SaveOrWarn(m_hWnd);
    }
    EndDialog(IDOK);
}

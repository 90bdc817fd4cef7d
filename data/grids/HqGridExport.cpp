// The grid as a file: its texts separated by tabs, or its picture.

#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PagePicture.h"
#include "data/pages/PageServices.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

// A table program would take a code for a number and drop its leading zeros.
std::string CellOf(const GridRow& row, int column, bool asSheet)
{
    const GridCell cell = GetCellValue(row, column);
    const std::string shown(text::Trim(GetExportText(row, column, cell)));
    return asSheet && (column == CodeColumn || column == 130) ? "=\"" + shown + "\"" : shown;
}

} // namespace

// All columns of the list, also those that don't fit into the window.
std::string CHqGrid::MakeExportText(bool asSheet, bool allRows) const
{
    std::string lines;
    for (const int column : columnIds)
        lines += GetColumnTitle(column, false) + '\t';
    lines += "\r\n";
    const int first = allRows ? 0 : firstRow;
    const int end = allRows ? GetRowCount() : firstRow + pageRows;
    GridRow row, pair;
    for (int position = first; position < end; ++position) {
        if (!ReadRow(position - firstRow, row, pair))
            continue;
        for (const int column : columnIds)
            lines += CellOf(row, column, asSheet) + '\t';
        lines += "\r\n";
    }
    return lines;
}

bool CHqGrid::WriteExportFile(const std::string& path, bool asSheet, bool allRows) const
{
    return files::Replace(path, MakeExportText(asSheet, allRows));
}

void CHqGrid::Export()
{
    CWnd* window = host.GetWindow();
    ExportChoice choice;
    if (!AskExport(window, host.GetCategoryTitle(), choice, true))
        return;
    bool isWritten = false;
    if (choice.format == ExportChoice::Picture) {
        isWritten = SavePagePicture(*window, choice.path);
    } else {
        constexpr int oldestQuotes = 300; // seconds
        if (choice.allRows)
            RefreshAllQuotesIfDue(oldestQuotes);
        isWritten = WriteExportFile(choice.path, choice.format == ExportChoice::Sheet, choice.allRows);
    }
    if (!isWritten) {
        ShowMessageBox(window->m_hWnd, "文件创建错误!\n" + files::LastErrorText(), MB_ICONWARNING);
        return;
    }
    if (ShowMessageBox(window->m_hWnd, "导出成功,是否打开此文件?", MB_OKCANCEL | MB_ICONQUESTION) == IDOK && g_shell.open)
        g_shell.open(choice.path);
}

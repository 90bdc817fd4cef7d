/*
 * Gathers cells in memory and writes them out as one sheet. ExportGrid asks for a path, copies the
 * grid cell by cell, and SaveAs picks the writer from the extension. Both writers hand over
 * complete bytes to files::Replace, so the user's file is touched only at the last step.
 */
#include "qzvframe/common/ExcelExport.h"

#include "modules/qzvctrl/GridCtrl.h"
#include "modules/reportkit/Query.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"
#include "qzvframe/common/QzvPane.h"

#include <xlsxwriter.h>

namespace
{

constexpr char FileFilter[] = "Excel文件 (*.xls)|*.xls|Excel文件 (*.xlsx)|*.xlsx||";

} // namespace

void CExcelExport::SetCellText(int row, int column, std::string_view text)
{
    // Positions below 1 are dropped, since row - 1 would index before the start.
    if (row < 1 || column < 1)
        return;
    // Both resizes only ever grow, and rows may differ in length: setting row 3, column 2 in an
    // empty table makes three rows, of which the first two hold no cells.
    m_rows.resize(std::max<size_t>(m_rows.size(), row));
    std::vector<SheetCell>& cells = m_rows[row - 1];
    cells.resize(std::max<size_t>(cells.size(), column));
    cells[column - 1] = { text::Replace(text, "\r\n", "\n"), {} };
}

void CExcelExport::SetCellValue(int row, int column, std::string_view text)
{
    SetCellText(row, column, text);
    // The guard is repeated because SetCellText returns silently for a bad position, and the cell
    // would not exist here.
    if (row >= 1 && column >= 1)
        m_rows[row - 1][column - 1].number = NumberIn(text);
}

bool CExcelExport::SaveAs(std::string_view path, std::string& failure) const
{
    // Compared in lower case, so "A.XLSX" counts too. Any other extension gets the bytes of
    // MakeSheet.
    if (text::Lower(path).ends_with(".xlsx"))
        failure = WriteZippedWorkbook(path);
    else
        failure = files::Replace(path, MakeSheet(m_sheetName, m_rows)) ? std::string() : files::LastErrorText();
    return failure.empty();
}

std::string CExcelExport::WriteZippedWorkbook(std::string_view path) const
{
    // The library writes straight into its file, so it gets one beside the user's.
    const std::string draft = std::string(path) + ".part";
    // Making an empty draft first shows whether the place can be written, while LastErrorText can
    // still tell why.
    if (!files::Replace(draft, {}))
        return files::LastErrorText();

    lxw_workbook* book = workbook_new(files::NativePath(draft).c_str());
    lxw_worksheet* sheet = book ? workbook_add_worksheet(book, text::ToUtf8(m_sheetName).c_str()) : nullptr;
    bool isWhole = sheet;
    // The first cell that fails ends both loops through isWhole.
    for (lxw_row_t row = 0; isWhole && row < m_rows.size(); ++row) {
        for (lxw_col_t column = 0; isWhole && column < m_rows[row].size(); ++column) {
            const auto& [text, number] = m_rows[row][column];
            isWhole = LXW_NO_ERROR
                == (number ? worksheet_write_number(sheet, row, column, *number, nullptr)
                           : worksheet_write_string(sheet, row, column, text::ToUtf8(text).c_str(), nullptr));
        }
    }
    // The close stands before isWhole in the condition, so the book is closed and released even
    // when a cell has failed.
    isWhole = book && workbook_close(book) == LXW_NO_ERROR && isWhole;

    // The draft is read and deleted before the outcome is judged, so a failure goes through the
    // same cleanup.
    const std::optional<std::string> bytes = files::Read(draft);
    files::Delete(draft);
    if (!isWhole || !bytes)
        return "无法生成工作簿";
    return files::Replace(path, *bytes) ? std::string() : files::LastErrorText();
}

void ExportGrid(CWnd* owner, const CGridCtrl& grid, bool isFetching, std::string_view fileName, std::string_view sheetName)
{
    if (isFetching)
        return ShowNotice(owner, "正在提取数据,请在提取完成后再导出!");
    // Kept as a plain handle, because owner may no longer be usable when the dialog returns.
    const HWND ownerWindow = owner->m_hWnd;
    CFileDialog dialog(false, "xls", fileName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, FileFilter, owner);
    if (dialog.DoModal() != IDOK || !IsWindow(ownerWindow)) // the page may have been closed meanwhile
        return;

    CExcelExport book(sheetName);
    for (int row = 0; row < grid.GetRowCount(); ++row) {
        for (int column = 0; column < grid.GetColumnCount(); ++column) {
            // Headings stay text even where they look like numbers. A left-aligned "000001" keeps
            // its zeros, which a number would lose. DT_LEFT is zero, so the whole format is
            // compared instead of one bit.
            const bool isText = row < grid.GetFixedRowCount() || grid.GetItem(row, column)->format == DT_LEFT;
            const auto set = isText ? &CExcelExport::SetCellText : &CExcelExport::SetCellValue;
            (book.*set)(row + 1, column + 1, grid.GetItemText(row, column));
        }
    }
    if (std::string failure; !book.SaveAs(dialog.GetPathName(), failure))
        ShowNotice(owner, "数据导出失败!\n" + failure);
}

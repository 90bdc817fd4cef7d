#pragma once

// A table as a workbook of one sheet.

#include "platform/base/Sheet.h"

#include <string>
#include <string_view>
#include <vector>

class CGridCtrl;
class CWnd;

class CExcelExport
{
public:
    explicit CExcelExport(std::string_view sheetName) : m_sheetName(sheetName) {}

    void SetCellText(int row, int column, std::string_view text);  // both count from 1
    void SetCellValue(int row, int column, std::string_view text); // a number where the text reads as one

    // The extension chooses the form. False, with the reason, leaves an older file as it was.
    bool SaveAs(std::string_view path, std::string& failure) const;

private:
    std::string WriteZippedWorkbook(std::string_view path) const; // the reason of a failure

    std::string m_sheetName;
    std::vector<std::vector<SheetCell>> m_rows;
};

// The command "数据导出": asks for a file, writes every cell of the grid into it, and tells of a failure. While figures are on
// their way it says so instead. What the grid aligns to the left are names, codes and texts; all else may be numbers.
void ExportGrid(CWnd* owner, const CGridCtrl& grid, bool isFetching, std::string_view fileName, std::string_view sheetName);

/*
 * Writes a picture or the contents of a list to a file, and reports success as 1 and failure as 0.
 */
#include "modules/common/ViewFiles.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Gdi.h"
#include "platform/ui/Lists.h"

int SaveToBMPFile(const CBitmap& picture, const std::string& path)
{
    const bool isNamed = text::Lower(path).ends_with(".bmp"); // the layer takes the format from the name
    return isNamed && picture.SaveFile(path);
}

int ListCtrl2Txt(const CListCtrl& list, const std::string& path)
{
    std::string lines;
    const int columns = list.GetColumnCount();
    // Titles and rows differ only in where a cell's text comes from, so both go through here:
    // trimmed cells, tabs between them, and a line end after the last.
    const auto add = [&](const auto& textOf) {
        for (int column = 0; column < columns; ++column)
            lines += std::string(text::Trim(textOf(column))) + (column + 1 < columns ? "\t" : "\r\n");
    };
    add([&](int column) { return list.GetColumnText(column); });
    for (int row = 0; row < list.GetItemCount(); ++row)
        add([&](int column) { return list.GetItemText(row, column); });
    return files::Replace(path, lines);
}

#include "data/grids/TableCell.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/PriceText.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/NumberText.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int ExportDecimals = 3;

TableCell MakeMissingCell()
{
    TableCell cell;
    cell.shown = { .text = "--", .color = g_scheme[SchemeAxisText], .isMissing = true };
    return cell;
}

TableCell MakeShortenedCell(double value, std::string (*format)(double), COLORREF color)
{
    if (!HasValue(value))
        return MakeMissingCell();
    TableCell cell = MakeTextCell(std::string(text::Trim(format(value))), color, false);
    cell.shown.number = value;
    cell.exported = FormatDecimals(value, 0);
    return cell;
}

} // namespace

TableCell MakeTextCell(std::string text, COLORREF color, bool isLeft)
{
    TableCell cell;
    cell.exported = text;
    cell.shown = { .text = std::move(text), .color = color, .isLeft = isLeft };
    return cell;
}

TableCell MakeCodeCell(std::string code)
{
    TableCell cell = MakeTextCell(std::move(code), g_scheme[SchemeGridName]);
    cell.isCode = true;
    return cell;
}

TableCell MakeNameCell(const CodeRecord& code, int category)
{
    TableCell cell = MakeTextCell(std::string(text::Field(code.name)), GetCodeBlockColor(&code, g_scheme[SchemeGridName], category));
    cell.named = &code;
    return cell;
}

TableCell MakeNumberCell(double value, int decimals, COLORREF color, bool withPercent)
{
    if (!HasValue(value))
        return MakeMissingCell();
    TableCell cell;
    cell.shown = { .text = FormatFloatFixed(value, decimals) + (withPercent ? "%" : ""), .number = value, .color = color };
    cell.exported = FormatDecimals(value, std::max(decimals, ExportDecimals));
    return cell;
}

TableCell MakeSignedCell(double value, int decimals, bool withPercent)
{
    TableCell cell = MakeNumberCell(value, decimals, GetUpDownColor(value, 0), withPercent);
    if (cell.shown.text.find_first_not_of(" 0.%") == std::string::npos)
        cell.shown.color = g_scheme[SchemeGridLevel];
    return cell;
}

TableCell MakeVolumeCell(double volume) { return MakeShortenedCell(volume, FormatMoney, g_scheme[SchemeGridVolume]); }

TableCell MakeAmountCell(double amount) { return MakeShortenedCell(amount, FormatAmount, g_scheme[SchemeGridValue]); }

#pragma once

// "样式选择": which of indicators, sectors and periods run down the grid, and which across it.

#include "platform/ui/Dialog.h"

enum GridStyle { PeriodsDown, SectorsDownByIndicator, SectorsDownByPeriod, IndicatorsDown };

class CDataWndStyle : public CDialog
{
public:
    CDataWndStyle(CWnd* parent, int style) : CDialog(StyleDialog, parent), Style(style) {}

    int Style;

private:
    static constexpr int StyleDialog = 2729;
    static constexpr int FirstStyleButton = 3089;

    void DoDataExchange(CDataExchange* exchange) override { DDX_Radio(exchange, FirstStyleButton, Style); }
};

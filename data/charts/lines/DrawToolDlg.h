#pragma once

// The properties of one drawn line: where it is bound, its values, its pen or its text. The pen becomes that of new lines.

#include "data/charts/lines/TextToolDlg.h"
#include "data/controls/ColorLists.h"
#include "data/records/DrawLineRecord.h"

class CDrawToolDlg : public CNoteStyleDlg
{
public:
    enum {
        StyleBox = 2015,
        WidthBox = 2016,
        ToolText = 2017,
        CodeText = 2018,
        IndicatorText = 2019,
        PeriodText = 2020,
        ColorButton = 2021,
        DefaultCheck = 2022,
        TextEdit = 2023,
        FirstValueEdit = 2024,
        FirstTimeText = 2030,
    };

    explicit CDrawToolDlg(CWnd* parent = nullptr);

    void SetRecord(const DrawLineRecord& line);
    const DrawLineRecord& GetRecord() const { return m_record; }

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void OnDefaultCheck();
    DECLARE_MESSAGE_MAP()

private:
    void FillControls();
    void EnableControls();
    bool TakeNote();
    void TakePen();

    CColorComboBox m_styleBox, m_widthBox;
    DrawLineRecord m_record {};
    int m_anchorCount = 0; // 0: no line that could be edited
    bool m_useDefault;
    int m_style, m_width;
    std::string m_text;
};

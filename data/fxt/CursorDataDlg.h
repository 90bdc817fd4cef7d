#pragma once

// The small window that lists the figures of the bar at the K-line chart's cursor.

#include "data/controls/ColorLabel.h"
#include "data/fxt/BarText.h"
#include "platform/ui/Dialog.h"

#include <array>

constexpr std::uint32_t WM_DATAWND_UPDATE = 5134; // wParam 1 empties the fields, else they are filled from the record

class CCursorDataDlg : public CDialog
{
public:
    static constexpr int IDD = 452;
    enum Control {
        TimeLabel = 1352,
        ValueLabel = 1353,
        AmountLabel = 1841,
        TurnoverLabel = 1934,
        SharesLabel = 1935,
        TimeText = 1354,
        ValueText,
        OpenText,
        HighText,
        LowText,
        CloseText,
        VolumeText,
        AmountText,
        ChangeText,
        RangeText,
        TurnoverText,
        SharesText,
    };

    CCursorDataDlg(CWnd* host, int unitId, const BarTextRecord* texts);

    void ShowAtKeptPlace(const CRect& chart); // its panes on the screen: until the user has moved the window, it lies over them
    void KeepPlace() const;
    void SetLastRows(const char* turnoverLabel, bool hasShares); // no label: the instrument has no such row

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT OnUpdate(WPARAM isEmptied, LPARAM);
    LRESULT OnNcHitTest(CPoint) { return HTCAPTION; }
    void OnSysCommand(unsigned command, LPARAM);
    bool OnEraseBkgnd(CDC* dc);
    const CBrush* OnCtlColor(CDC* dc, CWnd* control, unsigned kind);

private:
    void Fill(const BarTextRecord& texts);
    void Put(int id, std::string_view shown);
    void Put(int id, std::string_view shown, COLORREF color);

    CWnd* m_host;
    int m_unitId;
    const BarTextRecord* m_texts;
    CBrush m_ground;
    CPoint m_openedAt;
    struct Field
    {
        CColorLabel label;
        COLORREF color = CLR_INVALID;
    };
    std::array<Field, SharesText - TimeText + 1> m_fields;
};

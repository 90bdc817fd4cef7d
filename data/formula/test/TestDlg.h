#pragma once

// What the dialogs of the back-tests share: period, span and target, and a run with its progress, its status and its stop.

#include "data/controls/ColorProgressCtrl.h"
#include "data/controls/LongWork.h"
#include "data/formula/select/ResultDlg.h"
#include "data/formula/test/TestedBars.h"
#include "data/store/table/StockTable.h"

class CTestDlg : public CResultDlg
{
public:
    enum {
        StartPicker = 1237,
        EndPicker = LastDayPicker,
        ResultList = 1398,
        PeriodCombo = 1401,
        TargetCombo = 1402,
        ProgressBar = 1406,
        StatusLabel = 1409,
    };

    CTestDlg(int templateId, CWnd* parent);
    bool Create(CWnd* frame) { return CDialog::Create(m_templateId, frame); }

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnCancel() override; // stops a run, else closes
    // A run, or a dialog above this one, counts on the old numbers.
    bool CanStay() const override { return m_isIdle && IsWindowEnabled(); }
    DECLARE_MESSAGE_MAP()

protected:
    bool IsIdle() const { return m_isIdle; }
    TestSpan GetSpan() const;

    // Before the checks: a refused test leaves an earlier one's results in the table, and must not pass for done.
    void ShowNoTest();
    // Each tells the user what is wrong.
    bool CheckDates();
    bool CheckPeriodAndData(const IndexList& instruments);
    bool Refuse(std::string_view why, std::uint32_t icon = MB_ICONINFORMATION); // false

    // Each step counts its tests in m_testsDone, and asks m_work.GoOn between two tests. The refresh tells whether to go on. True when
    // all steps were done.
    bool RunTest(std::int64_t steps, std::int64_t tests, const std::function<void(std::int64_t step)>& step,
        const std::function<bool()>& refreshQuotes = {});
    virtual void UpdateControls() = 0; // a run has begun or ended
    virtual void ShowProgress();

    static constexpr COLORREF RunningColor = RGB(255, 0, 0);
    static constexpr COLORREF DoneColor = RGB(0, 0, 255);
    void ShowStatus(COLORREF color, std::string_view words);
    // Names the formulas that gave no result, and those that knew more than anybody could at the time.
    void ShowDone(COLORREF color, std::string words, int kind, std::span<const int> formulas);

    CListCtrl m_list;
    CComboBox m_periods;
    CComboBox m_targets;
    CColorProgressCtrl m_progress;
    CLongWork m_work;
    std::int64_t m_testsDone = 0;

private:
    void SetIdle(bool isIdle);
    void OnSysColorChange();

    CDateTimeCtrl m_start;
    CDateTimeCtrl m_end;
    COLORREF m_statusColor = 0;
    std::int64_t m_tests = 0;
    bool m_isIdle = true;
    bool m_isStopAsked = false;
};

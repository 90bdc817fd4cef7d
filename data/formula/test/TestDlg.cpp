/*
 * Runs a back-test for the dialogs derived from it and keeps their controls in step with it.
 * RunTest announces the run, refreshes the quotes if asked, lets m_work take the steps and then
 * reports the end. OnCancel stops a run in progress and closes an idle dialog. Messages are
 * handled meanwhile, so the window may be gone after a question, the refresh or the run, and is
 * checked again before its controls are used.
 */
#include "data/formula/test/TestDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/controls/PaintHelper.h"
#include "data/formula/indicators/DescFormDlg.h"
#include "data/formula/select/ScreeningDlg.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Clock.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr COLORREF NoticeColor = RGB(240, 0, 0);
constexpr COLORREF StoppedColor = RGB(132, 0, 0);
// The bar counts in thousandths, whatever the number of tests.
constexpr int ProgressEnd = 1000;
constexpr int UsualDays = 365;

} // namespace

BEGIN_MESSAGE_MAP(CTestDlg, CResultDlg)
    ON_WM_SYSCOLORCHANGE()
END_MESSAGE_MAP()

CTestDlg::CTestDlg(int templateId, CWnd* parent)
    : CResultDlg(templateId, parent), m_work(this, [this](const CLongWork::Progress&) { ShowProgress(); })
{}

void CTestDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, ResultList, m_list);
    DDX_Control(exchange, PeriodCombo, m_periods);
    DDX_Control(exchange, TargetCombo, m_targets);
    DDX_Control(exchange, ProgressBar, m_progress);
    DDX_Control(exchange, StartPicker, m_start);
    DDX_Control(exchange, EndPicker, m_end);
    DDX_Control(exchange, StatusLabel, m_status);
}

bool CTestDlg::OnInitDialog()
{
    CResultDlg::OnInitDialog();
    ShowDates(m_start, m_end, AddDays(GetMarketToday(), -UsualDays), GetMarketToday());
    FillPeriodCombo(m_periods);
    m_progress.SetRange32(0, ProgressEnd);
    ShowStatus(NoticeColor, "测试前,请确保下载的日线数据完整.");
    return true;
}

void CTestDlg::OnCancel()
{
    // Only asks the frame to close the dialog. The cast to CWnd comes first because the pointer
    // travels as a bare number and must be of the type in which it is read.
    if (m_isIdle)
        return PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
    // The flag covers a stop during the refresh of the quotes, before m_work runs; Stop ends the
    // steps themselves.
    m_isStopAsked = true;
    m_work.Stop();
}

TestSpan CTestDlg::GetSpan() const { return { m_periods.GetCurSel(), m_start.GetDate(), m_end.GetDate() }; }

// Equal dates pass, for a test of a single day.
bool CTestDlg::CheckDates() { return m_start.GetDate() <= m_end.GetDate() || Refuse("起始日期应在终至日期之前!"); }

bool CTestDlg::CheckPeriodAndData(const IndexList& instruments)
{
    const int slot = m_periods.GetCurSel();
    if (!IsScreeningSlot(slot))
        return Refuse("暂不支持此周期,请选择其它周期!");
    // The window is checked last, as it may have closed while the data were being looked at.
    return CheckLocalData(instruments, !IsDaysSlot(slot)) && IsWindow(m_hWnd);
}

bool CTestDlg::Refuse(std::string_view why, std::uint32_t icon)
{
    ShowMessageBox(m_hWnd, why, icon);
    return false;
}

bool CTestDlg::RunTest(
    std::int64_t steps, std::int64_t tests, const std::function<void(std::int64_t)>& step, const std::function<bool()>& refreshQuotes)
{
    // A new login closes the dialog, and may have done so behind a question.
    if (!IsWindow(m_hWnd) || !CheckNoWorkRuns(m_hWnd))
        return false;
    m_tests = tests;
    m_testsDone = 0;
    m_isStopAsked = false;
    KeepSettings();
    ShowProgress();
    ShowStatus(RunningColor, "正在进行测试...");
    // Before the refresh, so that the button already stops the run during it.
    SetIdle(false);
    // Without a refresh nothing changes; one that returns false counts as a stop. Adding to the
    // flag keeps a stop that the user asked for in the meantime.
    m_isStopAsked |= refreshQuotes && !refreshQuotes();
    // Only now: the window of the refresh hands the keys to the frame, and Esc must stop the run.
    if (IsWindow(m_hWnd))
        GotoDlgCtrl(GetDlgItem(IDCANCEL));

    const bool isDone = !m_isStopAsked && IsWindow(m_hWnd) && m_work.Run(steps, step) == CLongWork::Done;
    if (!IsWindow(m_hWnd))
        return false;
    // Steps may have counted fewer tests than announced, and a finished run must still show them
    // all.
    if (isDone)
        m_testsDone = tests;
    ShowProgress();
    // After ShowProgress, since an interrupted run empties the bar instead of leaving it part of
    // the way.
    m_progress.SetPos(isDone ? ProgressEnd : 0);
    if (!isDone)
        ShowStatus(StoppedColor, "测试中断!");
    SetIdle(true);
    return isDone;
}

void CTestDlg::ShowNoTest()
{
    m_testsDone = 0;
    ShowProgress();
    ShowStatus(StoppedColor, "本次没有测试!");
}

void CTestDlg::ShowProgress()
{
    // Limited to the announced number, and 0 before any run: 300 of 1200 tests put the bar at 250.
    // Dividing as doubles keeps the fraction.
    m_progress.SetPos(m_tests > 0 ? static_cast<int>(static_cast<double>(std::min(m_testsDone, m_tests)) / m_tests * ProgressEnd) : 0);
}

void CTestDlg::ShowStatus(COLORREF color, std::string_view words)
{
    m_statusColor = color;
    CResultDlg::ShowStatus(words);
    OnSysColorChange();
}

void CTestDlg::ShowDone(COLORREF color, std::string words, int kind, std::span<const int> formulas)
{
    constexpr std::pair<FormulaStatus, const char*> faults[] = {
        { FaultyFormula, "不能通过编译,没有测试!" },
        { UsesFutureData, "用到未来数据,收益不可信!" },
    };
    // The status holds flags, so one formula can be named in both warnings. Numbers without a
    // formula are passed over.
    for (const auto& [fault, warning] : faults) {
        std::string codes;
        for (const int number : formulas) {
            const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number);
            if (formula && formula->status & fault)
                codes += (codes.empty() ? "" : "、") + formula->code;
        }
        words += codes.empty() ? "" : " 注意:" + codes + warning;
    }
    ShowStatus(color, words);
    ShowResult(words);
}

void CTestDlg::OnSysColorChange()
{
    constexpr int whiteOnDark = 45; // per cent: pure blue and dark red can't be read there
    const COLORREF onDark = CPaintHelper::MixColors(RGB(255, 255, 255), whiteOnDark, m_statusColor);
    // m_statusColor keeps the colour as given, so a change of theme can work out the shown one
    // afresh.
    m_status.SetTextColor(GetTheme().isDark ? onDark : m_statusColor);
}

void CTestDlg::SetIdle(bool isIdle)
{
    // Set before UpdateControls, where derived dialogs may ask IsIdle.
    m_isIdle = isIdle;
    SetDlgItemText(IDCANCEL, isIdle ? "关闭" : "中止测试");
    EnableDlgItem(IDOK, isIdle);
    EnableDlgItem(PeriodCombo, isIdle);
    UpdateControls();
}

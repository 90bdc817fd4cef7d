#include "data/formula/select/ScreeningDlg.h"

#include "data/formula/indicators/FormulaRun.h"
#include "data/ids/Messages.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/ChangeRangeDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/DataChecks.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

constexpr int wholePercent = 100;
constexpr const char* advice = "选股在下载的本地数据中进行,请确保数据完整";

bool IsExtended(int index) { return index >= FirstExtendedIndex; }

// Nothing downloads those of extended markets.
bool LacksMinutes(int index)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    return IsExtended(index) && !(code && files::Exists(GetMinuteFileName(code->market, text::Field(code->code))));
}

} // namespace

bool CheckLocalData(const IndexList& instruments, bool needsMinutes)
{
    if (needsMinutes) {
        const auto lacking = std::ranges::count_if(instruments, LacksMinutes);
        if (lacking == std::ssize(instruments)) {
            ShowMessageBox(0, "暂不支持此周期,请选择其它周期!");
            return false;
        }
        const std::string question = text::Format("范围中有%d个品种没有本地的分钟线,不参加计算,\n仍旧继续吗?", static_cast<int>(lacking));
        return (lacking == 0 || ShowMessageBox(0, question, MB_OKCANCEL | MB_ICONQUESTION) == IDOK)
            && CheckMin5DataComplete(LocalHistory::Minutes);
    }
    return (std::ranges::all_of(instruments, IsExtended) || CheckMin5DataComplete())
        && (std::ranges::none_of(instruments, IsExtended) || CheckMin5DataComplete(LocalHistory::ExtendedDays));
}

BEGIN_MESSAGE_MAP(CScreeningDlg, CResultDlg)
    ON_BN_CLICKED(RunButton, OnRun)
    ON_BN_CLICKED(RunIntoBlockButton, OnRunIntoBlock)
    ON_BN_CLICKED(ChangeRangeButton, OnChangeRange)
END_MESSAGE_MAP()

CScreeningDlg::CScreeningDlg(int templateId, CWnd* frame)
    : CResultDlg(templateId, frame), m_work(this, [this](const CLongWork::Progress& progress) { ShowProgress(progress); })
{}

void CScreeningDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, StatusLabel, m_status);
    DDX_Control(exchange, ProgressBar, m_bar);
}

bool CScreeningDlg::OnInitDialog()
{
    CResultDlg::OnInitDialog();
    m_status.FollowTextColor(&GetTheme().warning).SetText(advice);
    m_bar.SetRange(0, wholePercent);
    ShowDomains();
    return true;
}

void CScreeningDlg::OnCancel()
{
    if (IsRunning())
        m_work.Stop();
    else
        PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}

void CScreeningDlg::Tell(std::string_view text, std::uint32_t icon) { ShowMessageBox(m_hWnd, text, icon); }

// ---- The conditions

void CScreeningDlg::ListConditions(const std::vector<std::string>& texts, int chosen)
{
    auto* list = dynamic_cast<CListBox*>(GetDlgItem(ConditionList));
    if (!list)
        return;
    constexpr int margin = 12;
    CClientDC dc(list);
    if (const CFont* font = list->GetFont())
        dc.SelectObject(font);
    int widest = 0;
    list->ResetContent();
    for (const std::string& text : texts) {
        list->AddString(text);
        widest = std::max(widest, dc.GetTextExtent(text).cx);
    }
    list->SetHorizontalExtent(widest + margin);
    list->SetCurSel(chosen);
    EnableDlgItem(AllRadio, texts.size() > 1);
    EnableDlgItem(AnyRadio, texts.size() > 1);
}

int CScreeningDlg::GetChosenCondition() const
{
    const auto* list = dynamic_cast<const CListBox*>(GetDlgItem(ConditionList));
    return list ? list->GetCurSel() : -1;
}

// ---- The range

void CScreeningDlg::ShowDomains()
{
    const std::vector<SelectDomainRecord> domains = GetScreeningDomains();
    std::string names;
    for (const SelectDomainRecord& domain : domains)
        names.append(text::Field(domain.owner)).append(" ");
    SetDlgItemText(DomainNames, names);
    SetDlgItemInt(CandidateCount, static_cast<int>(GatherBlockCodes(domains, MostCandidates, true).size()));
}

void CScreeningDlg::OnChangeRange()
{
    CChangeRangeDlg dialog(this);
    dialog.m_choices = GetScreeningDomains();
    if (dialog.DoModal() != IDOK)
        return;
    SaveSelectDomains(dialog.m_choices);
    ShowDomains();
}

IndexList CScreeningDlg::GatherCandidates()
{
    ShowDomains(); // another dialog may have changed them
    bool hasExtendedMarket = false;
    IndexList candidates = GatherBlockCodes(GetScreeningDomains(), MostCandidates, true, &hasExtendedMarket);
    if (candidates.empty() && hasExtendedMarket && !g_bDsConnected)
        Tell("请先连接" + g_dsOptions.name + "主站!", MB_ICONWARNING);
    else if (candidates.empty())
        Tell("请选定选股范围!或选股范围中没有品种!", MB_ICONWARNING);
    return candidates;
}

// ---- The run

std::string CScreeningDlg::ReadSettings() const
{
    return ReadControls({ DomainNames, ConditionList, AnyRadio, AdjustCheck }) + std::to_string(m_newestDay);
}

void CScreeningDlg::OnRun()
{
    if (!CheckNoWorkRuns(m_hWnd))
        return;
    m_block = GetUserBlockName(ConditionBlock);
    m_clearsBlock = true;
    Run();
}

void CScreeningDlg::OnRunIntoBlock()
{
    CAddToBlockDlg dialog(this);
    if (!CheckNoWorkRuns(m_hWnd) || dialog.DoModal() != IDOK)
        return;
    m_block = GetUserBlockName(dialog.Picked + FirstOwnBlock);
    m_clearsBlock = true;
    AddCodesToBlockAsk(dialog.Picked, m_clearsBlock);
    Run();
}

void CScreeningDlg::Run()
{
    m_isBusy = true;
    ShowNoResult(""); // that of an earlier run isn't this one's
    RunScreening();
    m_isBusy = false;
    if (!HasResult() && IsWindow(m_hWnd))
        ShowNoResult("选股没有完成!");
}

void CScreeningDlg::ShowNoResult(std::string_view status)
{
    SetDlgItemText(HitCount, "");
    m_bar.SetPos(0);
    ShowStatus(status);
}

std::vector<HWND> CScreeningDlg::DisableControls()
{
    std::vector<HWND> disabled;
    GetDlgItem(IDCANCEL)->SetFocus();
    for (CWnd* control = GetFirstChild(); control; control = control->GetNextSibling()) {
        const bool staysOn = control->GetDlgCtrlID() == IDCANCEL || control == &m_bar || dynamic_cast<CStatic*>(control);
        if (staysOn || !control->IsWindowEnabled())
            continue;
        control->EnableWindow(false);
        disabled.push_back(control->m_hWnd);
    }
    return disabled;
}

std::optional<IndexList> CScreeningDlg::Screen(
    const IndexList& candidates, const std::function<bool(const CodeRecord&)>& isHit, std::string_view status)
{
    // A new login closes the dialog, and may have done so behind a question or the refresh.
    if (!IsWindow(m_hWnd) || !RefreshQuotesToScreen(OldestScreeningQuotes, std::ranges::any_of(candidates, IsExtended))
        || !IsWindow(m_hWnd))
        return std::nullopt;

    KeepSettings();
    const std::vector<HWND> disabled = DisableControls();
    SetDlgItemText(IDCANCEL, "停止选股");
    SetDlgItemText(HitCount, m_countsHitsWhileRunning ? "0" : "");
    ShowStatus(status);
    m_candidateCount = candidates.size();
    m_hitCount = 0;

    IndexList hits;
    const CLongWork::Outcome outcome = m_work.ForEach(candidates, [&](size_t position, const CodeRecord& code) {
        if (isHit(code))
            hits.push_back(candidates[position]);
        m_hitCount = hits.size();
    });
    if (!IsWindow(m_hWnd))
        return std::nullopt;

    for (const HWND control : disabled)
        FromHandle(control)->EnableWindow();
    SetDlgItemText(IDCANCEL, "关闭");
    if (outcome != CLongWork::Done)
        return std::nullopt;
    return hits;
}

void CScreeningDlg::ShowProgress(const CLongWork::Progress& progress)
{
    m_bar.SetPos(progress.Percent());
    if (m_countsHitsWhileRunning)
        ShowHitCount();
}

void CScreeningDlg::ShowHitCount()
{
    const double share = static_cast<double>(m_hitCount) * wholePercent / static_cast<double>(std::max<size_t>(m_candidateCount, 1));
    SetDlgItemText(HitCount, m_hitCount ? text::Format("%zu/%.1f%%", m_hitCount, share) : "0");
}

void CScreeningDlg::TellOfGivenUp(bool hasGivenUp)
{
    if (hasGivenUp && IsWindow(m_hWnd))
        Tell("有的条件公式计算量太大,算不出的品种视为不满足该条件!", MB_ICONWARNING);
}

void CScreeningDlg::StoreHits(const IndexList& hits, std::string_view warning)
{
    m_hitCount = hits.size();
    ShowHitCount();
    ShowResult("选股完毕." + std::string(warning));
    const int block = FindUserBlockByName(m_block);
    if (block < 0)
        return Tell("选股入的板块已被删除或改名,结果没有存入板块!", MB_ICONWARNING);
    AddCodesToBlock(hits, block - FirstOwnBlock, { .showsInGrid = true, .clearsFirst = m_clearsBlock });
}

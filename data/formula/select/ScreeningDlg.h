#pragma once

// What the dialogs of condition, custom, combined and plug-in screening have in common: the range of instruments, the run with
// its bar and stop button, and the block that takes the hits. Their templates hold the controls that are named here.

#include "data/controls/ColorProgressCtrl.h"
#include "data/controls/LongWork.h"
#include "data/formula/select/ResultDlg.h"
#include "data/formula/select/SelectDomains.h"

#include <optional>

class CScreeningDlg : public CResultDlg
{
public:
    enum SharedControl {
        RunButton = 1109,
        ProgressBar = 1110,
        CandidateCount = 1111,
        HitCount = 1112,
        RunIntoBlockButton = 1113,
        StatusLabel = 1114,
        DomainNames = 1370,
        ChangeRangeButton = 1605,
    };
    // Of those with a list of conditions.
    enum ListControl {
        AddButton = 1100,
        DeleteButton = 1101,
        AllRadio = 1102,
        AnyRadio = 1103,
        ConditionList = 1105,
        LoadButton = 1107,
        SaveButton = 1108,
        AdjustCheck = 1336,
    };

    CScreeningDlg(int templateId, CWnd* frame);
    bool Create(CWnd* frame) { return CDialog::Create(GetTemplateId(), frame); }
    bool IsRunning() const { return m_work.IsRunning(); }
    // A run, also one that still asks, and a dialog above this one count on the old numbers.
    bool CanStay() const override { return !m_isBusy && IsWindowEnabled(); }

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override; // stops a run, else closes
    DECLARE_MESSAGE_MAP()

protected:
    virtual void RunScreening() = 0;
    std::string ReadSettings() const override;

    // The steps of a run. When there are no candidates, the user has been told why. Screen returns nothing when the run was stopped.
    IndexList GatherCandidates();
    std::optional<IndexList> Screen(const IndexList& candidates, const std::function<bool(const CodeRecord&)>& isHit,
        std::string_view status = "正在进行选股,请稍等... ");
    void StoreHits(const IndexList& hits, std::string_view warning = {}); // in the block that was chosen before the run
    void TellOfGivenUp(bool hasGivenUp);                                  // a condition that would take too long

    void ListConditions(const std::vector<std::string>& texts, int chosen);
    int GetChosenCondition() const; // -1
    void SetCombineMode(bool isAnyEnough) { CheckRadioButton(AllRadio, AnyRadio, isAnyEnough ? AnyRadio : AllRadio); }
    bool IsAnyEnough() const { return IsDlgButtonChecked(AnyRadio); }

    void Tell(std::string_view text, std::uint32_t icon = MB_ICONINFORMATION);

    bool m_countsHitsWhileRunning = true; // not where a ranking decides afterwards

private:
    void OnRun();
    void OnRunIntoBlock();
    void Run();
    void OnChangeRange();
    void ShowDomains();
    void ShowHitCount();
    void ShowNoResult(std::string_view status);
    void ShowProgress(const CLongWork::Progress& progress);
    std::vector<HWND> DisableControls();

    CColorProgressCtrl m_bar;
    CLongWork m_work;
    std::string m_block = {}; // its name: the user may delete and move blocks while a run goes on
    bool m_clearsBlock = true;
    bool m_isBusy = false;
    size_t m_candidateCount = 0;
    size_t m_hitCount = 0;
};

// Each tells the user what is wrong.
bool CheckLocalData(const IndexList& instruments, bool needsMinutes);

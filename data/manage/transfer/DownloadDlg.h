#pragma once

// The after-hours download: which data, of which instruments and days.

#include "data/controls/ColorLabel.h"
#include "data/controls/ColorProgressCtrl.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/manage/transfer/HistoryDownload.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"

#include <optional>

class CDownloadDlg : public CDialog
{
public:
    static constexpr int IDD = 532;
    explicit CDownloadDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    ~CDownloadDlg() override;

    enum Control {
        AddButton = 25,
        RemoveButton = 35,
        ProgressBar = 501,
        StatusLabel = 1224,
        FromPicker = 1237,
        ToPicker = 1238,
        TextsCheck = 1412,
        IntradayCheck = 1413,
        DayCheck = 1414,
        AllCheck = 1415,
        MinuteCheck = 1418,
        ExtendedCheck = 1419,
        NoteLabel = 1726,
        InstrumentList = 1732,
        BetweenLabel = 1737,
        Tabs = 32954,
    };

    bool m_isAutomatic = false; // fetches the missing day bars at once, and closes
    bool m_hasFetched = false;  // files may have changed

    bool OnInitDialog() override;
    void OnOK() override;     // starts, or cancels
    void OnCancel() override; // not while it runs

    DECLARE_MESSAGE_MAP()

private:
    void OnTabChange(NMHDR*, LRESULT*);
    void OnAddCodes();
    void OnRemoveCodes();
    void OnAllCodes();

    void ShowTab(DownloadItem item);
    void KeepDates();
    void EnableControls();
    void SetEverything(DownloadItem item, bool isEverything);
    bool IsWanted(int item) const;

    std::string FindFault() const;
    bool AskForTextSource(int& source);
    void StartDownload();
    void ShowProgress(const CHistoryDownload::Progress& progress);
    void ShowEnd(std::string_view status);
    void LeaveToUser();
    void OnEnd(bool isComplete);

    std::array<DownloadOrder::Item, DownloadItemCount> m_items; // also those that aren't ticked
    DownloadItem m_shown = DayBars;
    std::optional<CKeysForLater> m_pageKeys; // it runs by itself

    CTabCtrl m_tabs;
    CInstrumentListCtrl m_list;
    CDateTimeCtrl m_from, m_to;
    CColorLabel m_status;
    CColorProgressCtrl m_progress;
    CHistoryDownload m_download;
};

// Asks, while connected, and runs the download of the missing day bars. True when the user accepted.
bool OfferDayDataDownload(CWnd* owner, std::string_view question);

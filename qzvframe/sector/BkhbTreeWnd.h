#pragma once

// The indicator pane of the window that sets sectors side by side: each indicator has report periods or dates of its own.

#include "qzvframe/sector/ReportType.h"
#include "qzvframe/sector/Reqi.h"
#include "qzvframe/sector/SectorTreePane.h"

class CBkhbDataWnd;

// One column of the comparison.
struct ComparedValue
{
    const SysIndicatorRec* indicator = nullptr;
    std::string parameter; // a report period or a date

    std::string Heading() const;
    bool operator==(const ComparedValue&) const = default;
};

class CBkhbTreeWnd : public CSectorTreePane
{
public:
    explicit CBkhbTreeWnd(const CBkWnd& sectors);
    void SetDataPane(CBkhbDataWnd& dataPane) { m_dataPane = &dataPane; }

    void FetchData();
    void NewTemplate();

    std::vector<ComparedValue> GetColumns() const;  // those of one indicator stand together
    void RemoveColumn(const ComparedValue& column); // an indicator goes with its last one

private:
    struct ChosenIndicator
    {
        const SysIndicatorRec* indicator;
        std::vector<std::string> parameters; // never empty
    };

    void ChooseIndicator(const SysIndicatorRec& indicator) override;
    void ApplyTemplate(const tagMyBoard& board) override;
    tagMyBoard MakeTemplate() const override;
    void OnAnswered() override;

    void AddDefaultParameter(const SysIndicatorRec& indicator);
    void AskForPeriods(const SysIndicatorRec& indicator);
    void AskForDate(const SysIndicatorRec& indicator);
    bool AddParameter(const SysIndicatorRec& indicator, const std::string& parameter); // false: it has this one already

    CBkhbDataWnd* m_dataPane = nullptr;
    std::vector<ChosenIndicator> ChosenSys;

    // The dialogs open as they were last left.
    CReportType::QuarterFlags m_lastQuarters {};
    CReqi::Choice m_lastDate;
};

#pragma once

// What the indicator panes of both sector windows share: they ask for one indicator after the other, and keep the figures.

#include "qzvframe/common/IndicatorTreePane.h"
#include "qzvframe/sector/BkWnd.h"

using PeriodValues = std::map<std::string, std::string>; // value texts by report period or date

struct IndicatorRequest
{
    std::string Key;
    std::string ValueField;
    std::string SectorField;
    std::string PeriodField;
    std::string Query;
    std::vector<FilterPair> Filters;
    std::map<std::string, PeriodValues> Values; // by sector key; an answer fills these places and adds none
};

class CSectorTreePane : public CIndicatorTreePane
{
public:
    // Figures are found by what they are, never by where they stand: the user may change any choice at any time.
    const PeriodValues* FindValues(std::string_view indicator, const std::string& sector) const; // null: not asked for
    std::string ValueOf(std::string_view indicator, const std::string& sector, const std::string& period) const;

    bool IsFetching() const { return RequestIndex < Requests.size(); }
    void DropResults(); // and those that are still to come

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

protected:
    CSectorTreePane(const Setup& setup, std::string sysIndexPath, std::string templatePath, unsigned answerMessage, const CBkWnd& sectors);

    const CBkWnd& Sectors() const { return m_sectors; }
    bool CheckChoices(bool hasIndicators); // false: the user was told what is missing

    // For all chosen sectors.
    IndicatorRequest MakeRequest(const SysIndicatorRec& indicator, const std::string& periodField, std::span<const std::string> periods,
        std::vector<std::string> conditions) const;
    void StartRequests(std::vector<IndicatorRequest> requests); // in place of those that are under way
    virtual void OnAnswered() = 0;                              // after each; IsFetching tells whether more will come

private:
    void SendCurrentRequest();
    void ReadAnswer();

    unsigned m_answerMessage;
    const CBkWnd& m_sectors;
    CReportLink m_link;
    std::vector<IndicatorRequest> Requests;
    size_t RequestIndex = 0;
    std::string m_failures; // a line for each indicator that could not be read
};

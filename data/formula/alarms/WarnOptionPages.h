#pragma once
// What the radar looks for and where, and how radar and alarms call the user. Each page works on a copy until OK.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/PropertySheet.h"

class CWarnNoticePage : public CPropertyPage
{
public:
    using CPropertyPage::CPropertyPage;

    DECLARE_MESSAGE_MAP()

protected:
    void ExchangeNotice(CDataExchange* exchange, int& opensList, int& sound, std::span<char> soundFile);

private:
    void OnBrowse();
    void OnListen();
};

class COtherWarnPage : public CWarnNoticePage
{
public:
    static constexpr int IDD = 584;
    COtherWarnPage() : CWarnNoticePage(IDD) {}

    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override { g_alarms.radar = m_radar; }

private:
    RadarSettings m_radar = g_alarms.radar;
};

class COtherWarn2Page : public CWarnNoticePage
{
public:
    static constexpr int IDD = 585;
    COtherWarn2Page() : CWarnNoticePage(IDD) {}

    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override { g_alarms.options = m_options; }

private:
    ConditionAlarmOptions m_options = g_alarms.options;
};

class CWarnInfoPage : public CPropertyPage
{
public:
    static constexpr int IDD = 586;
    CWarnInfoPage() : CPropertyPage(IDD) {}

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    void Fill();
    void OnScope(int radio);
    void OnAdd();
    void OnDelete();
    void OnClear();

    CIconListCtrl m_list;
    int m_scope = g_alarms.options.radarScope <= ScopeOwnList ? g_alarms.options.radarScope : +ScopeFavorites;
    std::vector<WarnStockItem> m_items = g_alarms.radarOwnList;
};

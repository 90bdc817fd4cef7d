/*
 * Declares two modal dialogs that share no state: a large one for hosts, proxy and relay, and a
 * small one that holds a single radio choice. The large one keeps its edits in members of its own,
 * and SaveSettings reports by its result whether storing them worked.
 */
#pragma once

#include "data/controls/ColorLabel.h"
#include "data/controls/HoverIconButton.h"
#include "data/quote/HostTable.h"
#include "modules/utilkit/Network.h"
#include "platform/ui/Dialog.h"

#include <array>
#include <memory>
#include <string>

// How this machine reaches its hosts: which ones the user prefers, and the proxy or relay on the way to them.
class CCommSettingsDlg : public CDialog
{
public:
    explicit CCommSettingsDlg(CWnd* parent = nullptr);

    // Public, so that the caller can set both before DoModal; left alone, they are off.
    int showTradeCentres = 0;
    int offerLoginMode = 0;

    enum Control {
        QuoteList = 1450,
        InformationList = 1463,
        ExtendedList = 1473,
        AdvancedList = 1477,
        TradeList = 1452,
        CreditList = 1472,
        FuturesList = 1483,
        AdviserList = 1484,
        FindFastestCheck = 4421,
        AutoInformationCheck = 1413,
        AutoExtendedCheck = 4422,
        AutoQjCheck = 4423,
        LoginModeButton = 1935,
        AreaLabel = 2047,
        AreaName = 2048,
        AreaButton = 1936,
        ProxyCheck = 1455,
        FirstProxyKind = 1456,
        ProxyAddress = 1466,
        ProxyPort = 1459,
        ProxyUser = 1460,
        ProxyPassword = 1461,
        RelayCheck = 1820,
        RelayButton = 1905,
        TestButton = 1904,
        SpecialNetCheck = 1821,
    };

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;
    DECLARE_MESSAGE_MAP()

private:
    // Tables comes last and so is the count, 5, which sizes the array in m_tables. A new list goes
    // before it.
    enum Table { Quotes, Information, Extended, Advanced, Trade, Tables };
    struct HostChoice;
    // HostChoice is still incomplete here, which the declaration of a static array allows. The
    // source that defines the array must define the struct first.
    static const HostChoice choices[8];

    void LoadTables();
    void ShowWhatIsThere();
    void Arrange();
    void FillHostCombo(const HostChoice& choice);
    void SelectPrimaryHosts();
    void EnableHostControls();
    void EnableProxyAuth();
    void ShowProxyButtons();

    void OnFindFastest();
    void OnAutoExtended();
    void OnAutoQj();
    void OnLoginMode();
    void OnArea();
    void ShowArea();
    void OnProxy();
    void OnProxyKind();
    void OnRelay();
    void ChooseRelay();
    void TestProxy();
    ProxySettings GetProxySettings() const;
    bool SaveSettings();

    CHoverIconButton m_loginMode;
    CColorLabel m_area;
    // Null until the tables are allocated, so whatever reads them must run after that.
    std::unique_ptr<std::array<HostTable, Tables>> m_tables;
    int m_isHongKongAccount = 0;
    int m_useProxy = 0;
    unsigned m_proxyPort = 0;
    std::string m_proxyAddress, m_proxyUser, m_proxyPassword;
    int m_proxyKind = -1;
    int m_autoInformation = 0, m_findFastest = 0, m_useRelay = 0, m_specialNet = 0, m_autoExtended = 0, m_autoQj = 0;
};

// Whether the trade account may trade or only look.
class CLoginModeDlg : public CDialog
{
public:
    static constexpr int IDD = 794;
    static constexpr int FirstMode = 1373;
    explicit CLoginModeDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool OnInitDialog() override;
    void OnOK() override;
    // DDX_Radio takes the first button of the group and exchanges a zero-based index: m_mode 1 is
    // the second button, not control 1.
    void DoDataExchange(CDataExchange* exchange) override { DDX_Radio(exchange, FirstMode, m_mode); }

private:
    int m_mode = 0;
};

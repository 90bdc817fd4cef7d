/*
 * Edits which hosts the program connects to and whether it goes through a proxy or a relay. The
 * dialog works on its own copies of the host tables and on members filled at opening; OnOK moves
 * both into the shared settings, and SaveSettings writes them to three ini files. The relay chosen
 * is an exception, as ChooseRelay puts it into g_ProxySettings at once. Filling, showing, placing
 * and storing the host lists all loop over the one array of choices. At the end stand the small
 * dialog for the login mode and the command that opens the settings from a frame.
 */
#include "data/login/CommSettingsDlg.h"

#include "data/controls/ChooseOneDlg.h"
#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/LoginEdition.h"
#include "data/login/NetAreaDlg.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/HostLists.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteConnection.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"
#include "platform/base/Secrets.h"
#include "platform/ui/Theme.h"

#include <thread>
#include <unistd.h>

constexpr int QuoteLabel = 1877, InformationLabel = 1368, ExtendedLabel = 1369, AdvancedLabel = 1730;
constexpr int TradeLabel = 1729, CreditLabel = 1731, FuturesLabel = 1732, AdviserLabel = 1733;
constexpr int ProxyAddressLabel = 1469, ProxyPortLabel = 1468, ProxyUserLabel = 1464, ProxyPasswordLabel = 1465;

BEGIN_MESSAGE_MAP(CCommSettingsDlg, CDialog)
    ON_BN_CLICKED(FindFastestCheck, OnFindFastest)
    ON_BN_CLICKED(AutoExtendedCheck, OnAutoExtended)
    ON_BN_CLICKED(AutoQjCheck, OnAutoQj)
    ON_BN_CLICKED(LoginModeButton, OnLoginMode)
    ON_BN_CLICKED(AreaButton, OnArea)
    ON_BN_CLICKED(ProxyCheck, OnProxy)
    ON_BN_CLICKED(FirstProxyKind, OnProxyKind)
    ON_BN_CLICKED(FirstProxyKind + 1, OnProxyKind)
    ON_BN_CLICKED(FirstProxyKind + 2, OnProxyKind)
    ON_BN_CLICKED(RelayCheck, OnRelay)
    ON_BN_CLICKED(RelayButton, ChooseRelay)
    ON_BN_CLICKED(TestButton, TestProxy)
END_MESSAGE_MAP()

static const bool registered = RegisterWindowClass<CCommSettingsDlg>("CCommSettingsDlg"); // the main frame opens it, too

// A list of hosts, its label, and the table's field that keeps the choice. Trade centres of four types share a table.
struct CCommSettingsDlg::HostChoice
{
    int list;
    int label;
    Table table;
    int hostType; // -1: all
    // A pointer to member, so that one loop can serve lists that share a table but keep their
    // choices in different fields.
    std::int16_t HostTable::*chosen;
};
// Arrange stacks the visible rows in this order, and relies on the quote list being first. For the
// trade table the type is also an index into hasType in ShowWhatIsThere, so it must stay within 0
// to 3.
const CCommSettingsDlg::HostChoice CCommSettingsDlg::choices[8] = {
    { QuoteList, QuoteLabel, Quotes, -1, &HostTable::primaryHost },
    { InformationList, InformationLabel, Information, -1, &HostTable::primaryHost },
    { ExtendedList, ExtendedLabel, Extended, -1, &HostTable::primaryHost },
    { AdvancedList, AdvancedLabel, Advanced, -1, &HostTable::primaryHost },
    { TradeList, TradeLabel, Trade, 0, &HostTable::primaryHost },
    { CreditList, CreditLabel, Trade, 1, &HostTable::xyPrimaryHost },
    { FuturesList, FuturesLabel, Trade, 2, &HostTable::qhPrimaryHost },
    { AdviserList, AdviserLabel, Trade, 3, &HostTable::ucPrimaryHost },
};

namespace
{

// In the order of the three radio buttons: the index of the checked one is used as the kind and
// stored as SockType.
enum ProxyKind { Socks4, Socks5, Http };
constexpr int proxyLabels[] = { ProxyAddressLabel, ProxyPortLabel };
constexpr int userLabels[] = { ProxyUserLabel, ProxyPasswordLabel };
constexpr int hostGroup = 1301, netGroup = 1302;
// Everything below the hosts, down to OK and Cancel. Arrange moves just these, so a control added
// to that part of the template has to be listed here, or it stays behind when the rest moves.
constexpr int networkControls[] = { netGroup, CCommSettingsDlg::ProxyCheck, CCommSettingsDlg::FirstProxyKind,
    CCommSettingsDlg::FirstProxyKind + 1, CCommSettingsDlg::FirstProxyKind + 2, ProxyAddressLabel, CCommSettingsDlg::ProxyAddress,
    ProxyPortLabel, CCommSettingsDlg::ProxyPort, ProxyUserLabel, CCommSettingsDlg::ProxyUser, ProxyPasswordLabel,
    CCommSettingsDlg::ProxyPassword, CCommSettingsDlg::RelayCheck, CCommSettingsDlg::RelayButton, CCommSettingsDlg::TestButton,
    CCommSettingsDlg::SpecialNetCheck, IDOK, IDCANCEL };
// The column beside the hosts, from top to bottom.
constexpr int sideControls[] = { CCommSettingsDlg::FindFastestCheck, CCommSettingsDlg::AutoInformationCheck,
    CCommSettingsDlg::AutoExtendedCheck, CCommSettingsDlg::AutoQjCheck, CCommSettingsDlg::LoginModeButton };

bool Asks(CWnd& dialog, const std::string& question)
{
    // Cancel is the default button, so pressing Enter without reading leaves things as they were.
    return ShowMessageBox(dialog.m_hWnd, question, MB_OKCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2) == IDOK;
}

bool OffersQueryLogin()
{
    constexpr int otherUpgrades = 7;
    return g_loginEdition.offersQueryLogin && g_mainConfig.upgradeInformation != otherUpgrades && g_tradeAccounts.hasFeatures;
}

} // namespace

constexpr int dialogTemplate = 1449;

CCommSettingsDlg::CCommSettingsDlg(CWnd* parent)
    : CDialog(dialogTemplate, parent), m_tables(std::make_unique<std::array<HostTable, Tables>>())
{}

void CCommSettingsDlg::DoDataExchange(CDataExchange* exchange)
{
    constexpr int longestText = 99;
    DDX_Check(exchange, ProxyCheck, m_useProxy);
    DDX_Text(exchange, ProxyPort, m_proxyPort);
    DDV_MinMaxUInt(exchange, m_proxyPort, 0, 65535);
    DDX_Text(exchange, ProxyPassword, m_proxyPassword);
    DDV_MaxChars(exchange, m_proxyPassword, longestText);
    DDX_Text(exchange, ProxyUser, m_proxyUser);
    DDV_MaxChars(exchange, m_proxyUser, longestText);
    DDX_Text(exchange, ProxyAddress, m_proxyAddress);
    DDV_MaxChars(exchange, m_proxyAddress, longestText - 1);
    // Gives the index of the checked button counted from FirstProxyKind, or -1 if none is checked,
    // which GetProxySettings raises to 0.
    DDX_Radio(exchange, FirstProxyKind, m_proxyKind);
    DDX_Check(exchange, AutoInformationCheck, m_autoInformation);
    DDX_Check(exchange, FindFastestCheck, m_findFastest);
    DDX_Check(exchange, RelayCheck, m_useRelay);
    DDX_Check(exchange, SpecialNetCheck, m_specialNet);
    DDX_Check(exchange, AutoExtendedCheck, m_autoExtended);
    DDX_Check(exchange, AutoQjCheck, m_autoQj);
}

// ---- Opening

void CCommSettingsDlg::LoadTables()
{
    auto& tables = *m_tables;
    LoadUserHostLists({ .quotes = &tables[Quotes],
        .information = &tables[Information],
        .trade = &tables[Trade],
        .extended = &tables[Extended],
        .withPrimaries = true,
        .path = EditionFile(),
        .tradeFromDefinitions = true });
    // The host in use may differ from the one the file names, and the table just loaded may be
    // shorter than the one in use, hence the clamping.
    tables[Quotes].primaryHost = ClampHostIndex(tables[Quotes], HqHosts.primaryHost);
    tables[Advanced] = L2Hosts;
    // Kept in a member because SaveSettings has to put the extended table back where it was taken
    // from. A Hong Kong account alone is not enough: without hosts in SsDsHosts the ordinary
    // extended table is edited.
    m_isHongKongAccount = SsDsHosts.count > 0 && (HasL2Account() || g_UserRights.hongKong);
    if (m_isHongKongAccount)
        tables[Extended] = SsDsHosts;
    else if (g_mainConfig.hasFixedExtendedHost)
        tables[Extended] = DsHosts;
}

bool CCommSettingsDlg::OnInitDialog()
{
    // Comes first, since what is shown and what the lists contain both depend on the tables.
    LoadTables();
    const ProxySettings& proxy = g_ProxySettings;
    m_useProxy = proxy.hasProxy;
    m_proxyKind = proxy.sockType;
    m_proxyPort = static_cast<unsigned>(proxy.proxyPort);
    m_proxyAddress = text::Field(proxy.proxyAddress);
    m_proxyUser = text::Field(proxy.proxyUser);
    m_proxyPassword = text::Field(proxy.proxyPassword);
    m_useRelay = proxy.useRelay;
    m_specialNet = g_bUseSpecNet;
    m_autoInformation = g_mainConfig.connectsInformation;
    m_autoExtended = g_mainConfig.usesExtendedMarkets;
    m_findFastest = g_mainConfig.findsFastestHost;
    // Counts as on where the key is missing.
    m_autoQj = ini::GetInt(SystemCommonFile(), "Other", "UseQJ", 1) != 0;

    const std::string extended = g_dsOptions.name;
    SetDlgItemText(AutoExtendedCheck, "自动连接" + extended + "主站");
    SetDlgItemText(ExtendedLabel, extended + "主站:");
    if (!g_oemOptions.QJSysName.empty())
        SetDlgItemText(AutoQjCheck, "启用" + g_oemOptions.QJSysName);
    m_area.SubclassDlgItem(AreaName, this);
    ShowArea();
    m_loginMode.SubclassDlgItem(LoginModeButton, this);
    m_loginMode.SetFlat(false);
    for (const int text : { CHoverIconButton::HotText, CHoverIconButton::Text, CHoverIconButton::FocusText })
        m_loginMode.SetColor(text, GetTheme().accent);
    // From here the order matters. Visibility is settled first because Arrange, at the end, closes
    // the gaps of what is hidden. The base copies the members into the controls, so they are all
    // set above, and the enabling calls after it work from the same members.
    ShowWhatIsThere();
    SelectPrimaryHosts();
    CDialog::OnInitDialog();
    EnableHostControls();
    EnableProxyAuth();
    ShowProxyButtons();
    Arrange();
    return true;
}

void CCommSettingsDlg::ShowWhatIsThere()
{
    const auto show = [this](std::initializer_list<int> ids, bool isThere) {
        for (const int id : ids)
            ShowDlgItem(id, isThere);
    };
    const HostTable& trade = (*m_tables)[Trade];
    bool hasType[4] = {};
    // Finds out which kinds of trade centre exist at all. Hosts of types 0, 0 and 2 leave the
    // trade and futures lists visible and hide the credit and adviser lists. Types outside 0 to 3
    // are passed over, as they would index beyond hasType.
    for (int i = 0; i < trade.count; ++i) {
        if (trade.hostType[i] >= 0 && trade.hostType[i] < 4)
            hasType[trade.hostType[i]] = true;
    }
    for (const HostChoice& choice : choices) {
        // showTradeCentres is read here, while the dialog opens, so a caller has to set it before
        // DoModal.
        if (choice.table == Trade)
            show({ choice.list, choice.label }, showTradeCentres && hasType[choice.hostType]);
    }
    // With no other kind beside it, the first list needs no more than the general name.
    if (!hasType[1] && !hasType[2] && !hasType[3])
        SetDlgItemText(TradeLabel, "交易中心:");

    const bool isOrdinaryEdition = !g_state.isHongKongEdition && !g_state.isFuturesEdition && !g_state.hasRiskLevels;
    show({ InformationList, InformationLabel, AutoInformationCheck }, g_mainConfig.usesInformationHost);
    show({ ExtendedList, ExtendedLabel }, g_state.hasExtendedMarkets);
    show({ AdvancedList, AdvancedLabel }, HasAdvancedQuotes());
    show({ AutoExtendedCheck }, g_state.hasExtendedMarkets && isOrdinaryEdition);
    show({ AutoQjCheck }, GetEditionNumber("Other", "HasQJ") != 0);
    show({ LoginModeButton }, offerLoginMode && OffersQueryLogin());
    show({ AreaLabel, AreaName, AreaButton }, g_customCommands.GetAreaCount() > 0);
    show({ RelayCheck }, g_mainConfig.hasRelay);
}

// What is there moves together; below the hosts follows the network.
void CCommSettingsDlg::Arrange()
{
    // In client coordinates, which MoveWindow expects for a child; GetWindowRect gives screen
    // coordinates.
    const auto rectOf = [this](int id) {
        CRect place;
        GetDlgItem(id)->GetWindowRect(&place);
        ScreenToClient(&place);
        return place;
    };
    const auto isShown = [this](int id) { return (GetDlgItem(id)->GetStyle() & WS_VISIBLE) != 0; }; // also before the dialog is
    const auto moveTo = [&](int id, int top) {
        const CRect place = rectOf(id);
        GetDlgItem(id)->MoveWindow(place.left, top, place.Width(), place.Height());
    };
    // Both are measured before anything moves; the group's old bottom is needed later for the
    // shift.
    const CRect group = rectOf(hostGroup), first = rectOf(QuoteList);
    // The template's own spacing sets the row height: lists at 40 and 66 give 26. It has to be
    // taken before the loop moves the information list.
    const int step = rectOf(InformationList).top - first.top;
    int hosts = first.top, side = first.top;
    for (const HostChoice& choice : choices) {
        if (!isShown(choice.list))
            continue;
        // Keeps the label at the offset from its list that the template gives the quote label. The
        // quote row comes first and lands where it already is, so measuring it again for later
        // rows gives the same offset.
        moveTo(choice.label, hosts + rectOf(QuoteLabel).top - rectOf(QuoteList).top);
        moveTo(choice.list, hosts);
        hosts += step;
    }
    if (isShown(AreaButton)) {
        // Centres the text on the row: a list 24 high and a label 16 high give 4.
        const int lower = (first.Height() - rectOf(AreaLabel).Height()) / 2;
        moveTo(AreaLabel, hosts + lower);
        moveTo(AreaName, hosts + lower);
        moveTo(AreaButton, hosts);
        hosts += step;
    }
    for (const int id : sideControls) {
        if (!isShown(id))
            continue;
        // Centred on the row in the same way, with each control's own height.
        moveTo(id, side + (first.Height() - rectOf(id).Height()) / 2);
        side += step;
    }
    // The longer column decides. The shift is negative when rows are missing: a new bottom of 200
    // against an old one of 250 gives -50, so the network part moves up by 50 and the window gets
    // 50 shorter.
    const int bottom = std::max(hosts, side) + 4, down = bottom - group.bottom;
    GetDlgItem(hostGroup)->MoveWindow(group.left, group.top, group.Width(), bottom - group.top);
    for (const int id : networkControls)
        moveTo(id, rectOf(id).top + down);
    CRect whole;
    GetWindowRect(&whole);
    MoveWindow(whole.left, whole.top, whole.Width(), whole.Height() + down);
    CenterWindow();
}

void CCommSettingsDlg::FillHostCombo(const HostChoice& choice)
{
    auto* list = static_cast<CComboBox*>(GetDlgItem(choice.list));
    const HostTable& table = (*m_tables)[static_cast<size_t>(choice.table)];
    list->ResetContent();
    // If the table's chosen host is filtered out by type or area, the first row is selected
    // instead.
    int chosen = 0;
    for (int i = 0; i < table.count; ++i) {
        if ((choice.hostType >= 0 && table.hostType[i] != choice.hostType)
            || !g_customCommands.IsHostInArea(g_currentArea, text::Field(table.areas[i])))
            continue;
        const int row = list->AddString(text::Field(table.name[i]));
        // Filtering makes rows and table indexes differ, so each row carries its index. With hosts
        // of types 0, 1, 0, 1 in the table, the credit list's two rows carry 1 and 3. Whoever
        // reads a selection has to take this number, not the row.
        list->SetItemData(row, static_cast<std::uintptr_t>(i));
        if (i == table.*choice.chosen)
            chosen = row;
    }
    // An empty list gets no selection, which TestProxy and OnOK both check for.
    list->SetCurSel(list->GetCount() ? chosen : -1);
    DropWideEnough(*list);
}

void CCommSettingsDlg::SelectPrimaryHosts()
{
    for (const HostChoice& choice : choices)
        FillHostCombo(choice);
}

void CCommSettingsDlg::EnableHostControls()
{
    for (const HostChoice& choice : choices) {
        // Follows the member, not the check box, so the member has to be up to date before the
        // call.
        EnableDlgItem(choice.list, !m_findFastest);
        EnableDlgItem(choice.label, !m_findFastest);
    }
}

// ---- Hosts

void CCommSettingsDlg::OnFindFastest()
{
    UpdateData(true);
    // Only switching off is questioned. The box has already changed when the click arrives, so a
    // refusal has to set back both the member and the box.
    if (!m_findFastest
        && !Asks(*this,
            "为保障连接顺畅,建议保留[登录时查找最快的主站]的设置,\r\n如果取消此选项,在交易高峰期可能会出现连接异常.\r\n\r\n您确定取消此选项,采用人工选择主站的方式吗?")) {
        m_findFastest = 1;
        CheckDlgButton(FindFastestCheck, 1);
    }
    EnableHostControls();
}

void CCommSettingsDlg::OnAutoExtended()
{
    const std::string name = g_dsOptions.name;
    // Here it is switching on that is questioned. The member is left alone, since OnOK reads the
    // box again.
    if (!IsDlgButtonChecked(AutoExtendedCheck)
        || Asks(*this,
            "自动连接" + name + "主站后，您将可以得到" + name
                + "的相关行情。\r\n但自动连接可能会造成进入程序稍慢且占用稍多的系统资源。\r\n如果您没有这方面的行情信息需求，不建议选择自动连接。\r\n\r\n确定打开此选项吗?"))
        return;
    CheckDlgButton(AutoExtendedCheck, 0);
}

void CCommSettingsDlg::OnAutoQj() { ShowMessageBox(m_hWnd, "设置后,下次重新登录本软件才生效", MB_ICONINFORMATION); }
void CCommSettingsDlg::OnLoginMode() { CLoginModeDlg(this).DoModal(); }

void CCommSettingsDlg::OnArea()
{
    if (CNetAreaDlg(this).DoModal() != IDOK)
        return;
    ShowArea();
    // The area is one of the filters in FillHostCombo, so every list has to be filled anew.
    SelectPrimaryHosts();
}

void CCommSettingsDlg::ShowArea()
{
    // An area that isn't found leaves the label as it is.
    if (const NetworkArea* area = g_customCommands.FindArea(g_currentArea))
        m_area.SetText(area->name).SetTextColor(GetTheme().warning);
}

// ---- Proxy and relay

void CCommSettingsDlg::EnableProxyAuth()
{
    // The casts give the list a single type; a braced list that mixes enumerators with ints can't
    // be looped over.
    for (const int id :
        { int(FirstProxyKind), FirstProxyKind + 1, FirstProxyKind + 2, int(ProxyAddress), int(ProxyPort), proxyLabels[0], proxyLabels[1] })
        EnableDlgItem(id, m_useProxy);
    // SOCKS4 has no login with a password, so these fields are for the other two kinds.
    for (const int id : { int(ProxyUser), int(ProxyPassword), userLabels[0], userLabels[1] })
        EnableDlgItem(id, m_useProxy && m_proxyKind != Socks4);
}

void CCommSettingsDlg::ShowProxyButtons()
{
    ShowDlgItem(TestButton, m_useRelay || m_useProxy);
    // With a single relay there is nothing to choose; ChooseRelay draws the same line.
    ShowDlgItem(RelayButton, m_useRelay && g_ProxySettings.relayCount > 1);
}

void CCommSettingsDlg::OnProxy()
{
    UpdateData(true);
    EnableProxyAuth();
    ShowProxyButtons();
}

void CCommSettingsDlg::OnProxyKind()
{
    // Has to come before the UpdateData(false) below, which writes all members to the controls and
    // would otherwise replace fresh typing with older values.
    UpdateData(true);
    EnableProxyAuth();
    constexpr unsigned httpPort = 80, socksPort = 1080;
    // A click on a kind replaces the port, even one typed by hand: 80 for Http, 1080 for both
    // SOCKS kinds.
    m_proxyPort = m_proxyKind == Http ? httpPort : socksPort;
    UpdateData(false);
}

void CCommSettingsDlg::OnRelay()
{
    UpdateData(true);
    // Switching on is confirmed first and then leads straight to the choice of a relay; a refusal
    // takes back the member and the box together.
    if (m_useRelay
        && !Asks(*this,
            "绿色代理通道适用于办公网内由于上网端口限制不能使用本软件的情况,\r\n如果通过代理上网的话,在打开绿色通道时,也需要设置代理服务器地址,\r\n绿色代理方式会造成网络延时,如不是万不得己,请不要选用.\r\n如果使用后不能连接主站,请关闭此选项.\r\n确定使用吗?")) {
        m_useRelay = 0;
        CheckDlgButton(RelayCheck, 0);
    } else if (m_useRelay)
        ChooseRelay();
    ShowProxyButtons();
}

void CCommSettingsDlg::ChooseRelay()
{
    ProxySettings& proxy = g_ProxySettings;
    if (proxy.relayCount < 2)
        return;
    CChooseOneDlg dialog(this);
    dialog.m_prompt = "请选择合适的绿色通道服务器:";
    dialog.m_choice = proxy.relayChosen;
    // A relay without a description is listed by its address.
    for (int i = 0; i < proxy.relayCount; ++i)
        dialog.AddItem(text::Field(proxy.relayDesc[i][0] ? proxy.relayDesc[i] : proxy.relayAddress[i]));
    dialog.DoModal();
    // No choice, -1, becomes the first relay. GetProxySettings copies the number from here and
    // SaveSettings writes it to the file.
    proxy.relayChosen = static_cast<std::uint8_t>(std::max(dialog.m_choice, 0));
}

ProxySettings CCommSettingsDlg::GetProxySettings() const
{
    // Starts from the shared settings so that what has no member here, such as the relays and the
    // one chosen, is carried along.
    ProxySettings settings = g_ProxySettings;
    settings.hasProxy = m_useProxy;
    settings.sockType = static_cast<std::uint8_t>(std::max(m_proxyKind, 0));
    settings.proxyPort = static_cast<std::int32_t>(m_proxyPort);
    text::SetField(settings.proxyAddress, text::Trim(m_proxyAddress)); // it may have been pasted with a blank
    text::SetField(settings.proxyUser, m_proxyUser);
    text::SetField(settings.proxyPassword, m_proxyPassword);
    settings.useRelay = m_useRelay;
    return settings;
}

// On a thread of its own, for a proxy may take seconds to say no; the dialog waits, and stays painted.
void CCommSettingsDlg::TestProxy()
{
    const auto* list = static_cast<CComboBox*>(GetDlgItem(QuoteList));
    if (list->GetCurSel() < 0) {
        ShowMessageBox(m_hWnd, "没有选中行情主站", MB_ICONERROR);
        return;
    }
    if (!UpdateData(true))
        return;
    HostTable& hosts = (*m_tables)[Quotes];
    // Tests the host selected now, which may not be saved yet; the number comes from the row's
    // data, as the rows may be filtered.
    hosts.primaryHost = static_cast<std::int16_t>(list->GetItemData(list->GetCurSel()));
    const std::string address(text::Field(hosts.address[hosts.primaryHost]));
    const int port = hosts.port[hosts.primaryHost];
    // A copy made from the controls' current values, so the test needs no OK first and
    // g_ProxySettings stays unchanged.
    const ProxySettings settings = GetProxySettings();
    // -1 while the test runs, then 0 or 1. It is atomic because the thread writes it while the
    // loop below reads it.
    std::atomic<int> isConnected = -1;
    // The thread refers to this function's locals, so the function must not return before the
    // join.
    std::thread test([&] {
        char status[256] = {};
        int socket = -1;
        const int result = DirectConnect(&socket, settings, address.c_str(), port, GetTickCount(), status);
        // Only whether the connection came about matters, so the socket is closed at once.
        if (result)
            close(socket);
        isConnected = result != 0;
    });
    // The loop goes on handling messages, so without this the user could press OK or start a
    // second test while the first is still running.
    EnableWindow(false);
    while (isConnected < 0) {
        if (g_shell.pumpMessages)
            g_shell.pumpMessages();
        // Keeps the waiting from taking up a whole processor, yet is short enough for painting to
        // go on smoothly.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    test.join();
    EnableWindow(true);
    ShowMessageBox(m_hWnd, isConnected ? "测试结果:通过代理连接成功." : "测试结果:通过代理不能连接到当前行情主站.",
        isConnected ? MB_ICONINFORMATION : MB_ICONWARNING);
}

// ---- The end

void CCommSettingsDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    for (const HostChoice& choice : choices) {
        const auto* list = static_cast<CComboBox*>(GetDlgItem(choice.list));
        // A list without a selection leaves the table's earlier choice as it was.
        if (list->GetCurSel() >= 0)
            (*m_tables)[static_cast<size_t>(choice.table)].*choice.chosen = static_cast<std::int16_t>(list->GetItemData(list->GetCurSel()));
    }
    // Must come before SaveSettings, which takes the kind of proxy and the relay from the shared
    // settings rather than from the members.
    g_ProxySettings = GetProxySettings();
    g_bUseSpecNet = m_specialNet;
    g_mainConfig.connectsInformation = m_autoInformation;
    g_mainConfig.usesExtendedMarkets = m_autoExtended;
    g_mainConfig.findsFastestHost = m_findFastest;
    // A failure only brings a warning: the shared settings have changed by now and hold for this
    // run, so the dialog closes all the same.
    if (!SaveSettings())
        ShowMessageBox(m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
    EndDialog(IDOK);
}

bool CCommSettingsDlg::SaveSettings()
{
    const auto& tables = *m_tables;
    const std::string main = EditionFile(), user = UserCommonFile(), system = SystemCommonFile();
    // One batch for each file, opened before the first write to it and committed together at the
    // end.
    ini::CBatch mainBatch(main), userBatch(user), systemBatch(system);
    ini::SetInt(system, "Other", "NLB", m_findFastest);
    ini::SetInt(system, "Other", "UseDS", m_autoExtended);
    ini::SetInt(system, "Other", "UseQJ", m_autoQj);
    ini::SetInt(user, "PROXY", "HasProxy", m_useProxy);
    ini::SetInt(user, "PROXY", "SockType", g_ProxySettings.sockType);
    ini::SetInt(user, "PROXY", "ProxyPort", static_cast<int>(m_proxyPort));
    ini::SetText(user, "PROXY", "ProxyIP", m_proxyAddress);
    ini::SetText(user, "PROXY", "ProxyUser", m_proxyUser);
    // Goes through secrets::Protect before it reaches the file; an empty password is written as
    // empty, which still tells that there is none.
    ini::SetText(user, "PROXY", "ProxyPass", m_proxyPassword.empty() ? std::string() : secrets::Protect(m_proxyPassword));
    ini::SetInt(user, "QZVPROXY", "buse", m_useRelay);
    ini::SetInt(user, "QZVPROXY", "Primary", g_ProxySettings.relayChosen);
    ini::SetInt(user, "Other", "UseSpecNet", m_specialNet);
    HqHosts = tables[Quotes];
    // Only the choice goes back, since nothing else in this table is edited here.
    L2Hosts.primaryHost = tables[Advanced].primaryHost;
    // The same flag as in LoadTables, so the table returns to the place it came from.
    HostTable& extended = m_isHongKongAccount ? SsDsHosts : DsHosts;
    extended = tables[Extended];
    auto information = std::make_unique<HostTable>(tables[Information]), trade = std::make_unique<HostTable>(tables[Trade]);
    ini::SetInt(main, "Other", "AutoConnectIn", m_autoInformation);
    // The extended hosts go along only if they came from the user's lists. For a Hong Kong account
    // or a fixed host LoadTables replaced them with a shared table, and writing that would
    // overwrite the user's own list.
    SaveUserHostLists({ .quotes = &HqHosts,
        .information = information.get(),
        .trade = trade.get(),
        .extended = m_isHongKongAccount || g_mainConfig.hasFixedExtendedHost ? nullptr : &DsHosts,
        .withPrimaries = true,
        .path = main });
    ini::SetInt(main, "OTHERHOST", "L2PrimaryHost", L2Hosts.primaryHost);
    // This table is left out of the lists above, so its choice is written separately.
    if (m_isHongKongAccount)
        ini::SetInt(main, "OTHERHOST", "SSDSPrimaryHost", SsDsHosts.primaryHost);
    // Stops at the first failure, so that the error text OnOK shows next belongs to the file that
    // failed.
    return mainBatch.Commit() && userBatch.Commit() && systemBatch.Commit();
}

// ---- The login mode

bool CLoginModeDlg::OnInitDialog()
{
    // Any number but 0 counts as 1. Set before the base call, which brings it to the controls.
    m_mode = ini::GetInt(UserCommonFile(), "Other", "CXMode") != 0;
    return CDialog::OnInitDialog();
}

void CLoginModeDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    // Written and put into effect at once, so cancelling the settings dialog behind this one
    // doesn't take it back.
    ini::SetInt(UserCommonFile(), "Other", "CXMode", m_mode == 1);
    g_mainConfig.queryOnlyTrade = m_mode == 1;
    EndDialog(IDOK);
}

static const FrameCommand showsCommSettings(CommandCommSettings, [](CWnd& frame) {
    CCommSettingsDlg settings(&frame);
    // Set before DoModal, because the trade lists are shown or hidden while the dialog opens.
    settings.showTradeCentres = 1;
    settings.DoModal();
});

// The login in the gallery, in each of its uses.

#include "data/login/CommSettingsDlg.h"
#include "data/login/ExtHostConnectDlg.h"
#include "data/login/LoginDlg.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/ui/Gallery.h"

#include <utility>

namespace
{

constexpr const char* group = "登录";

// Folders of its own, so that looking changes nothing.
class CShownInstallation
{
public:
    // The members have saved the old folders, options and hook before this body runs, so it may
    // overwrite the globals freely.
    CShownInstallation()
    {
        SetFolders(m_folder, m_folder);
        files::CreateFolder(m_folder);
        // The hosts that have an address here point to the local machine, so a login tried from
        // the gallery does not reach a real one.
        files::Replace(m_folder + "Revazez.dll",
            "[HQHOST]\r\nHostNum=2\r\nHostName01=上海电信主站\r\nIPAddress01=127.0.0.1\r\nHostName02=北京联通主站\r\nIPAddress02=127.0.0.1\r\n"
            "[DSHOST]\r\nHostNum=1\r\nHostName01=扩展行情主站\r\n[INFOHOST]\r\nInfo=1\r\nHostNum=1\r\nHostName01=资讯主站\r\n"
            "[QZVPROXY]\r\nHasQzvProxy=1\r\nIP=127.0.0.1\r\n[Other]\r\nUserGuideBtURL=http://www.quelmar.test\r\n");
        files::Replace(m_folder + "uioptions.dll", "[EMBUI]\r\n");
        // Read after the folders are switched and the file is written, so that the options come
        // from the scratch folder.
        LoadOemUiOptions(g_oemOptions);
        g_completeTradeAccounts = [](TradeAccountTables& tables) {
            tables.kinds = { { FundAccount, "" }, { CustomerNumber, "" } };
            tables.branches = { { "00001", 1, "北京建国门外大街证券营业部" }, { "00002", 2, "上海南京西路证券营业部" } };
            tables.verifyModes = { { 0, "验证码" }, { 2, "动态口令" } };
        };
    }
    // Puts back what the constructor replaced, and also g_loginType, which ShowLogin sets after
    // construction.
    ~CShownInstallation()
    {
        g_completeTradeAccounts = std::exchange(m_complete, {});
        g_loginType = m_type;
        g_oemOptions = m_options;
        files::DeleteFolder(m_folder);
        SetFolders(m_home, m_user);
    }

private:
    const std::string m_folder = files::UserDataFolder() + "gallery\\", m_home = g_strHomePath, m_user = g_strUserPath;
    const int m_type = g_loginType;
    const OemUiOptions m_options = g_oemOptions;
    std::function<void(TradeAccountTables&)> m_complete = g_completeTradeAccounts;
};

// The installation is declared before the dialog and so outlives it: the dialog is destroyed while
// the scratch folders still exist.
void ShowLogin(CWnd& owner, int type, int startup, int tradeOnly)
{
    const CShownInstallation installation;
    g_loginType = type;
    CLoginDlg login(&owner);
    login.startupMode = startup;
    login.tradeLoginOnly = tradeOnly;
    login.DoModal();
}

// The pages differ in the login type, in startupMode and in tradeLoginOnly, in this order of the
// arguments.
const GalleryPage trade =
    GalleryPage::Popup(group, "行情与交易", { 540, 480 }, [](CWnd& owner) { ShowLogin(owner, QuotesAndTrade, 1, 0); });
const GalleryPage quotes = GalleryPage::Popup(group, "独立行情", { 540, 400 }, [](CWnd& owner) { ShowLogin(owner, QuotesOnly, 1, 0); });
const GalleryPage again = GalleryPage::Popup(group, "重新连接", { 540, 400 }, [](CWnd& owner) { ShowLogin(owner, QuotesOnly, 0, 0); });
const GalleryPage tradeAlone =
    GalleryPage::Popup(group, "只登录交易", { 540, 400 }, [](CWnd& owner) { ShowLogin(owner, QuotesAndTrade, 0, 1); });
const GalleryPage settings = GalleryPage::Popup(group, "通讯设置", { 560, 440 }, [](CWnd& owner) {
    const CShownInstallation installation;
    // Must follow the installation, or the settings would be read from the real folders.
    ReadMainConfig();
    CCommSettingsDlg(&owner).DoModal();
});
const GalleryPage second = GalleryPage::Popup(group, "扩展行情主站", { 480, 280 }, [](CWnd& owner) {
    const CShownInstallation installation;
    // The dialog dereferences slot 1 of g_quoteConnections, so it gets a connection of its own.
    // The former pointer is put back before this local goes out of scope. autoConnect stays 0, so
    // nothing connects until the button is pressed.
    CQuoteConnection link(1);
    CQuoteConnection* const before = std::exchange(g_quoteConnections[1], &link);
    CExtHostConnectDlg(&owner).DoModal();
    g_quoteConnections[1] = before;
});

} // namespace

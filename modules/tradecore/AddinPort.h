#pragma once

// The paper client as the host of AddinHost.dll: it loads the add-in, serves it, and runs its features. One at a time.

#include "modules/api/Addin.h"
#include "modules/tradecore/AddinControls.h"
#include "modules/tradecore/BrokerLink.h"
#include "platform/base/Modules.h"

class CAddinPort : public addin::IAddinPort, public addin::ITcGUIUtility, public addin::ITcComm
{
public:
    CAddinPort(std::string_view cacheFolder, std::string_view profileFolder, CBrokerLink::Service broker);
    virtual ~CAddinPort();

    void Load(); // without the library there are no features
    const std::vector<addin::IFeatureEntry*>& GetFeatures() const { return m_features; }

    // For an account whose password was right: runs the features of the login, then those that run by themselves, and wipes the
    // password. Empty, or what went wrong.
    static CBrokerLink::Session MakeSession(std::string_view account, std::string_view password);
    std::string SignIn(CBrokerLink::Session session);
    void SignOut();

    void ShowMenu(CWnd& owner, CPoint screen);
    void RunFeature(addin::IFeatureEntry& entry); // as the user chose it
    std::optional<std::string> QueryConnectionInfo(addin::IFeatureEntry& entry);

    // For the add-in.
    const char* GetCacheDirectory() override { return m_cacheFolder.c_str(); }
    const char* GetProfileDirectory() override { return m_profileFolder.c_str(); }
    int EncodeText(char*, int length) override { return length; } // the text never leaves the process
    bool PreTranslateForeign(HWND, MSG*) override { return false; }
    bool FilterMessage(HWND, std::uint32_t, WPARAM, LPARAM, LRESULT*) override { return false; }
    HWND GetMainWindow() override;
    void NoteUserActivity() override {} // a paper account is never locked
    void SetBusy(bool isBusy) override { m_isBusy = isBusy; }
    bool IsBusy() override { return m_isBusy; }
    int GetBrokerId(const char*) override { return 0; }
    const char* GetBrokerTag() override { return "paper"; }
    void* GetModule(const char* name) override;
    addin::IControl* CreateControl(
        const char* className, HWND parent, const CRect& rect, int id, std::uint32_t style, const char* text) override;
    void DestroyControl(addin::IControl* control) override;
    IXmlDocument* GetHostConfig() override { return m_config.get(); }
    addin::ITcUser* GetAccount() override { return m_session ? m_link.MakeUser(m_session) : nullptr; }
    addin::IReply* GetReply(WPARAM id) override { return m_link.TakeReply(id); }
    int MessageBox(const char* text, const char* caption, std::uint32_t flags, int, int) override;
    addin::ITcClient* CreateSession(int, int, int) override { return m_link.MakeClient(std::make_shared<BrokerSession>()); }

private:
    std::string RunAtLogin(addin::IFeatureEntry& entry); // both: empty, or what went wrong
    std::string RunByItself(addin::IFeatureEntry& entry);

    const std::string m_cacheFolder;
    const std::string m_profileFolder;
    CBrokerLink m_link;
    CBrokerLink::Session m_session;
    std::unique_ptr<IXmlDocument> m_config;
    std::vector<std::unique_ptr<CAddinControl>> m_controls;
    HMODULE m_library = nullptr;
    addin::IAddin* m_addin = nullptr;
    std::vector<addin::IFeatureEntry*> m_features;
    std::set<addin::IFeatureEntry*> m_passedAtLogin;
    bool m_isBusy = false;
};

/*
 * Loads an add-in library and plays the host for it, with a paper account in place of a real
 * broker. Load must come first, as it fills the list of features that signing in and the menu work
 * on. A feature that runs without a dialog gets a CRun as its context: it sends requests through
 * the source of m_link, and the port then takes the replies one by one and hands them back until
 * none is left. The current account is kept in m_session, and an empty failure text means success
 * throughout.
 */
#include "modules/tradecore/AddinPort.h"

#include "platform/ui/App.h"
#include "platform/ui/Menu.h"

#include <utility>

using namespace addin;

namespace
{

constexpr char Caption[] = "模拟交易";

constexpr char HostConfig[] = R"(<Config><Classification>
    <ITEM qstag="paper" ClassificationName="模拟交易">
        <Site><ITEM Name="本机" Address="localhost" Port="0" HostType="3"/></Site>
    </ITEM>
</Classification></Config>)";

constexpr char SessionDocument[] = R"(<Session>
    <ConnectInfo INetIP="127.0.0.1"/>
    <ServerStatus VipHost="NO"/>
    <ServerOption IsHasIcntr="YES"/>
</Session>)";

// A place for the result makes the entry hand out its object; RunFeature passes null there for a
// dialog. The cast is unchecked, so Feature must match the kind of the entry. If nothing was made,
// the callers find the result empty.
template <typename Feature>
Held<Feature> MakeFeature(IFeatureEntry& entry)
{
    IFeature* made = nullptr;
    entry.Run(nullptr, nullptr, &made);
    return Held<Feature>(static_cast<Feature*>(made));
}

// One run of a feature object in the session that is signed in.
class CRun final : public IRunContext, public INotification
{
public:
    CRun(CBrokerLink& link, const CBrokerLink::Session& session) : m_link(link), m_source(link.MakeSource(session)) {}
    // Replies that the feature left behind must not turn up in the next run, as all runs share one
    // link.
    ~CRun() { m_link.DropReplies(); }

    // Doesn't wait: 0 stands for no more replies and ends the loops of the callers. The id is kept
    // for TakeReply.
    bool NextReply() { return (replyId = m_link.TakeRunContextReply().value_or(0)) != 0; }

    ISource* OpenChannel(IFeature*) override { return GetSource(); }
    // There is no window to post to. The message number is kept, and RunByItself passes it to
    // OnMessage with each reply.
    HWND Register(IFeature*, std::uint32_t wanted, WPARAM) override
    {
        message = wanted;
        return CBrokerLink::RunContextHandle;
    }
    void GetJobArguments(int* first, int* second) override { *first = *second = 0; }
    void Done(IFeature*) override {}
    void ReportError(int, const char* text) override { failure = text; }
    // An error without text needs a substitute, since an empty failure would count as success.
    void ReportFailedReply(IReply* reply) override { failure = *reply->GetErrorText() ? reply->GetErrorText() : "未知错误"; }
    ISource* GetSource() override { return m_source.get(); }
    IReply* TakeReply() override { return m_link.TakeReply(replyId); }

    WPARAM replyId = 0;
    std::uint32_t message = 0;
    std::string failure;

private:
    CBrokerLink& m_link;
    std::shared_ptr<ISource> m_source;
};

} // namespace

CAddinPort::CAddinPort(std::string_view cacheFolder, std::string_view profileFolder, CBrokerLink::Service broker)
    : m_cacheFolder(cacheFolder), m_profileFolder(profileFolder), m_link(std::move(broker)), m_config(ParseXmlDocument(HostConfig))
{}

CAddinPort::~CAddinPort()
{
    // The add-in's code lives in the library, so it has to be shut down and detached before the
    // library is freed.
    if (m_addin) {
        m_addin->Shutdown();
        m_addin->Attach(nullptr, nullptr, nullptr);
    }
    FreeLibrary(m_library);
}

void CAddinPort::Load()
{
    if (!m_library)
        m_library = LoadLibrary("AddinHost.dll");
    const auto getObject = GetProcAddressAs<GetAddinObject>(m_library, "Addin_GetObject");
    if (!getObject)
        return;
    m_addin = getObject();
    m_addin->Attach(this, nullptr, nullptr);
    // Asked twice: first without a buffer for the number of features, then to fill the list of
    // that size.
    m_features.resize(static_cast<size_t>(m_addin->GetFeatures(nullptr, 0)));
    m_addin->GetFeatures(m_features.data(), static_cast<int>(m_features.size()));
}

// ---- The login

CBrokerLink::Session CAddinPort::MakeSession(std::string_view account, std::string_view password)
{
    auto session = std::make_shared<BrokerSession>();
    session->account = account;
    session->password = password;
    session->document = ParseXmlDocument(SessionDocument);
    session->isOpen = true;
    return session;
}

std::string CAddinPort::SignIn(CBrokerLink::Session session)
{
    // Clears the session and the ticks of the account before, so nothing of them mixes with the
    // new one.
    SignOut();
    m_session = std::move(session);
    std::string failure;
    for (IFeatureEntry* entry : m_features)
        if (entry->GetKind() == LoginKind && failure.empty())
            failure = RunAtLogin(*entry);
    // Done before either return, after a failed login too. Only the login features run while the
    // password is there.
    m_session->WipePassword();
    if (m_session->answered.contains(broker::ProductInfo)) // the login of some users brings the products
        return failure;

    // Also after a failure: the rights of the account before must not stay.
    for (IFeatureEntry* entry : m_features)
        if (const std::string why = entry->GetKind() == AutoRunKind ? RunByItself(*entry) : ""; failure.empty())
            failure = why;
    // Every self-running feature has had its turn by now, but only the first failure is reported.
    return failure;
}

void CAddinPort::SignOut()
{
    m_session.reset();
    m_passedAtLogin.clear();
}

std::string CAddinPort::RunAtLogin(IFeatureEntry& entry)
{
    CRun run(m_link, m_session);
    const Held<ILoginFeature> feature = MakeFeature<ILoginFeature>(entry);
    int result = feature ? feature->Start(&run) : StepDone;
    // Ends when the feature is done or gives up, or when no reply is left. In the last case the
    // result is still StepGoesOn, and the entry gets no tick.
    while (result == StepGoesOn && run.NextReply())
        result = feature->OnReply(&run, &run);
    if (result == StepDone)
        m_passedAtLogin.insert(&entry);
    return run.failure;
}

std::string CAddinPort::RunByItself(IFeatureEntry& entry)
{
    CRun run(m_link, m_session);
    const Held<IAutoRunFeature> feature = MakeFeature<IAutoRunFeature>(entry);
    if (feature)
        feature->Start(&run);
    while (run.NextReply()) {
        // The feature keeps a refusal to itself.
        if (const std::string why = m_link.PeekError(run.replyId); !why.empty())
            run.failure = why;
        feature->OnMessage(run.message, run.replyId, 0);
    }
    return run.failure;
}

// ---- The menu

// The features of the login need the password, so they can't be chosen; a tick shows that they were passed.
void CAddinPort::ShowMenu(CWnd& owner, CPoint screen)
{
    CMenu menu;
    // Ids start at 1 because the menu returns 0 when nothing is chosen; the index is therefore the
    // id less 1.
    int id = 0, kindBefore = DialogKind;
    for (IFeatureEntry* entry : m_features) {
        const int kind = entry->GetKind();
        // The exchange stands first so that it runs for every entry; a separator comes where a
        // dialog is followed by another kind.
        if (std::exchange(kindBefore, kind) == DialogKind && kind != DialogKind)
            menu.AppendMenu(MF_SEPARATOR);
        // Dialogs can be opened without an account, while self-running and service features need a
        // session.
        const bool canRun = kind == DialogKind || (kind != LoginKind && m_session);
        const unsigned flags = (canRun ? MF_ENABLED : MF_GRAYED) | (m_passedAtLogin.contains(entry) ? MF_CHECKED : MF_UNCHECKED);
        menu.AppendMenu(flags, ++id, entry->GetFeatureTitle());
    }
    if (const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD, screen.x, screen.y, &owner))
        RunFeature(*m_features[static_cast<size_t>(chosen - 1)]);
}

// Checks kind and session again, as it can be called without the menu. A login feature does
// nothing here.
void CAddinPort::RunFeature(IFeatureEntry& entry)
{
    const auto tell = [this](const std::string& text, std::uint32_t icon) { MessageBox(text.c_str(), Caption, icon, 0, 0); };
    if (entry.GetKind() == DialogKind) {
        entry.Run(nullptr, nullptr, nullptr);
        m_link.DropReplies(); // those that the dialog didn't wait for
    } else if (entry.GetKind() == AutoRunKind && m_session) {
        const std::string failure = RunByItself(entry);
        tell(failure.empty() ? "已获取用户产品信息。" : failure, failure.empty() ? MB_ICONINFORMATION : MB_ICONWARNING);
    } else if (entry.GetKind() == ServiceKind && m_session) {
        const std::string rights = QueryConnectionInfo(entry).value_or("--");
        tell(text::Format("帐号: %s\r\n资讯权限: %s", m_session->account.c_str(), rights.c_str()), MB_ICONINFORMATION);
    }
}

std::optional<std::string> CAddinPort::QueryConnectionInfo(IFeatureEntry& entry)
{
    const Held<IServiceFeature> service = MakeFeature<IServiceFeature>(entry);
    if (!service || !m_session)
        return {};
    service->AttachHost(nullptr, nullptr);
    // The key borrows the account text from the session, which must stay in place during the call.
    const ConnectionKey key { m_session->kind, m_session->account.c_str() };
    ConnectionInfo info {};
    int code = 0;
    if (!service->QueryConnectionInfo(&key, nullptr, &info, &code, nullptr) || info.length == 0)
        return {};
    // Built from the length, not up to a zero byte, and limited to the size of the field in case
    // the length says more.
    return std::string(info.text, std::min<size_t>(info.length, sizeof info.text));
}

// ---- For the add-in

HWND CAddinPort::GetMainWindow() { return GetMainWnd() ? GetMainWnd()->m_hWnd : 0; }

void* CAddinPort::GetModule(const char* name)
{
    // Each interface is a separate base with its own address, so the cast has to happen before the
    // pointer loses its type.
    if (std::string_view(name) == GuiModule)
        return static_cast<ITcGUIUtility*>(this);
    return std::string_view(name) == CommModule ? static_cast<ITcComm*>(this) : nullptr;
}

IControl* CAddinPort::CreateControl(const char* className, HWND parent, const CRect& rect, int id, std::uint32_t style, const char* text)
{
    CWnd* dialog = CWnd::FromHandle(parent);
    auto control = dialog ? CAddinControl::Make(className, *dialog, rect, id, style, text) : nullptr;
    // The port owns the control and the add-in only borrows it until DestroyControl. Growth of the
    // vector moves the owning pointers, not the controls, so earlier addresses stay valid.
    return control ? m_controls.emplace_back(std::move(control)).get() : nullptr;
}

void CAddinPort::DestroyControl(IControl* control)
{
    // A pointer that isn't in the list, null included, removes nothing.
    std::erase_if(m_controls, [control](const auto& own) { return own.get() == control; });
}

int CAddinPort::MessageBox(const char* text, const char* caption, std::uint32_t flags, int, int)
{
    return CWnd().MessageBox(text, caption, flags);
}

#include "modules/tradecore/BrokerLink.h"

#include "modules/common/Markup.h"
#include "modules/shieldcrt/LiteXml.h"

using namespace addin;

namespace
{

void Wipe(std::string& secret)
{
    explicit_bzero(secret.data(), secret.size());
    secret.clear();
}

void CopyText(char* buffer, int size, std::string_view text)
{
    if (buffer && size > 0)
        text::SetField(buffer, static_cast<size_t>(size), text);
}

void CopyElement(const XmlElement& element, IXmlDocument& document, XmlNode* parent)
{
    XmlNode* node = document.AddChild(parent, element.name.c_str(), XNODE_ELEMENT, XADD_ALWAYS);
    for (const auto& [name, value] : element.values)
        document.SetAttr(node, name.c_str(), value.c_str());
    if (!element.text.empty())
        document.SetNodeText(node, element.text.c_str());
    for (const XmlElement& child : element.children)
        CopyElement(child, document, node);
}

} // namespace

std::unique_ptr<IXmlDocument> ParseXmlDocument(std::string_view text)
{
    auto document = std::make_unique<CLiteXml>();
    if (const std::optional<XmlElement> root = ReadXml(text))
        CopyElement(*root, *document, nullptr);
    return document;
}

BrokerSession::BrokerSession() : document(std::make_unique<CLiteXml>()) {}

void BrokerSession::WipePassword() { Wipe(password); }

// ---- What add-ins hold. An object with Release owns itself until then.

class CBrokerLink::CJob final : public ITcJob
{
public:
    CJob(CBrokerLink& link, Session session) : m_link(link), m_session(std::move(session)), m_id(++link.m_lastId) {}
    ~CJob()
    {
        for (auto& [field, value] : m_fields)
            Wipe(value);
    }

    void Release() override { delete this; }
    void SetKind(int) override {}
    void SetFunction(int function) override { m_function = function; }
    void SetText(int field, const char* text, bool) override { m_fields[field] = text; }
    void SetInt(int field, int value) override { m_fields[field] = std::to_string(value); }
    WPARAM GetId() override { return m_id; }
    void Submit(HWND window, std::uint32_t message, LPARAM tag, int) override
    {
        m_link.Send(m_session, m_id, m_function, m_fields, { window, message, tag });
    }

private:
    CBrokerLink& m_link;
    const Session m_session;
    const WPARAM m_id;
    int m_function = -1;
    BrokerFields m_fields;
};

class CBrokerLink::CClient final : public ITcClient
{
public:
    CClient(CBrokerLink& link, Session session) : m_link(link), m_session(std::move(session)) {}

    void Release() override { delete this; }

    // There is one broker, and he answers at once.
    void SetClassification(const char*) override {}
    void SetBroker(int, const char*) override {}
    void SetBalancing(int) override {}
    void SetHostType(int) override {}
    void SetTimeout(int) override {}

    void AddHost(const char*, const char* address, std::uint16_t, int, int) override { m_session->hosts.emplace_back(address); }
    void SelectHost(int index) override { m_session->chosenHost = index; }
    void SetAccount(int, const char* account, const char*, const char*) override { m_session->account = account; }
    void Connect(HWND, HWND window, std::uint32_t message, LPARAM tag, int) override
    {
        m_session->isOpen = m_link.Send(m_session, ++m_link.m_lastId, BrokerRequest::Connect, {}, { window, message, tag });
    }
    void Close(HWND, HWND, std::uint32_t, LPARAM, int) override { m_session->isOpen = false; }
    ITcJob* CreateJob(int, int) override { return m_session->isOpen ? new CJob(m_link, m_session) : nullptr; }

    int GetSessionKind() override { return m_session->kind; }
    int GetState() override { return m_session->state; }
    int GetMode() override { return m_session->mode; }
    int GetLoginType() override { return m_session->kind; }
    void CopyPassword(char* buffer, int size) override { CopyText(buffer, size, m_session->password); }
    const char* GetAccountText() override { return m_session->account.c_str(); }
    const char* GetUserCode() override { return GetAccountText(); }
    const char* GetUserId() override { return GetAccountText(); }
    bool HasMarket(int market) override { return m_session->markets.contains(market); }
    IXmlDocument* GetDocument() override { return m_session->document.get(); }

private:
    CBrokerLink& m_link;
    const Session m_session;
};

class CBrokerLink::CSource final : public ISource
{
public:
    CSource(CBrokerLink& link, const Session& session) : m_client(link, session) {}

    ITcClient* GetSession() override { return new CClient(m_client); }
    ITcJob* CreateJob(int first, int second) override { return m_client.CreateJob(first, second); }
    int GetState() override { return m_client.GetState(); }
    const char* GetUserCode() override { return m_client.GetUserCode(); }

private:
    CClient m_client;
};

class CBrokerLink::CUser final : public ITcUser
{
public:
    CUser(CBrokerLink& link, const Session& session) : m_client(link, session) {}

    void Release() override { delete this; }
    ITcJob* CreateJob(int first, int second) override { return m_client.CreateJob(first, second); }

private:
    CClient m_client;
};

class CBrokerLink::CReply final : public IReply
{
public:
    CReply(CSource source, int function, BrokerAnswer answer)
        : m_source(std::move(source)), m_function(function), m_answer(std::move(answer))
    {}

    void Release() override { delete this; }
    int GetFunction() override { return m_function; }
    int GetErrorKind() override { return m_answer.errorKind; }
    int GetErrorCode() override { return m_answer.errorCode; }
    const char* GetErrorText() override { return m_answer.errorText.c_str(); }
    ISource* GetSource() override { return &m_source; }
    void Rewind() override { FirstRow(); }
    void FirstRow() override { m_rowsTaken = 0; }
    bool NextRow() override { return ++m_rowsTaken <= m_answer.rows.size(); }
    void GetReplyField(int field, char* buffer, int size, int) override
    {
        const bool hasRow = m_rowsTaken > 0 && m_rowsTaken <= m_answer.rows.size();
        CopyText(buffer, size, hasRow ? std::string_view(m_answer.rows[m_rowsTaken - 1][field]) : "");
    }

private:
    CSource m_source;
    const int m_function;
    BrokerAnswer m_answer;
    size_t m_rowsTaken = 0;
};

// ---- The link

ITcClient* CBrokerLink::MakeClient(Session session) { return new CClient(*this, std::move(session)); }
ITcUser* CBrokerLink::MakeUser(Session session) { return new CUser(*this, session); }
std::shared_ptr<ISource> CBrokerLink::MakeSource(Session session) { return std::make_shared<CSource>(*this, session); }

bool CBrokerLink::Send(const Session& session, WPARAM id, int function, const BrokerFields& fields, const Destination& to)
{
    BrokerAnswer answer = m_service({ *session, function, fields });
    const bool isDone = answer.errorKind == 0;
    if (isDone)
        session->answered.insert(function);
    m_replies[id].reset(new CReply({ *this, session }, function, std::move(answer)));
    if (to.window == 0 || to.window == RunContextHandle)
        m_forRunContext.push_back(id);
    else
        PostMessage(to.window, to.message, id, to.tag);
    return isDone;
}

IReply* CBrokerLink::TakeReply(WPARAM id)
{
    auto waiting = m_replies.extract(id);
    return waiting ? waiting.mapped().release() : nullptr;
}

std::optional<WPARAM> CBrokerLink::TakeRunContextReply()
{
    if (m_forRunContext.empty())
        return {};
    const WPARAM id = m_forRunContext.front();
    m_forRunContext.pop_front();
    return id;
}

std::string CBrokerLink::PeekError(WPARAM id) const
{
    const auto found = m_replies.find(id);
    return found != m_replies.end() && found->second->GetErrorKind() != 0 ? found->second->GetErrorText() : "";
}

void CBrokerLink::DropReplies()
{
    m_replies.clear();
    m_forRunContext.clear();
}

#pragma once

// Sessions, jobs and replies as add-ins get them. Behind them stands a function that answers at once; its replies wait here
// until they are fetched.

#include "modules/api/AddinHosting.h"
#include "modules/api/BrokerJobs.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

using BrokerFields = std::map<int, std::string>;

struct BrokerSession
{
    BrokerSession();
    ~BrokerSession() { WipePassword(); }
    void WipePassword();

    std::string account;
    std::string password; // only while the login's features run
    int kind = broker::RegisteredUser;
    int state = 0;
    int mode = 0;
    std::set<int> markets;
    std::set<int> answered; // functions
    std::unique_ptr<IXmlDocument> document;

    std::vector<std::string> hosts; // their addresses
    int chosenHost = 0;
    bool isOpen = false;
};

struct BrokerRequest
{
    static constexpr int Connect = 0; // in place of a function

    const BrokerSession& session;
    int function;
    const BrokerFields& fields;

    std::string_view Get(int field) const { return fields.contains(field) ? std::string_view(fields.at(field)) : ""; }
};

struct BrokerAnswer
{
    int errorKind = 0; // 0: done
    int errorCode = 0;
    std::string errorText;
    std::vector<BrokerFields> rows;
};

class CBrokerLink
{
public:
    using Service = std::function<BrokerAnswer(const BrokerRequest& request)>;
    using Session = std::shared_ptr<BrokerSession>;
    static constexpr HWND RunContextHandle = static_cast<HWND>(-1); // no window has it

    explicit CBrokerLink(Service service) : m_service(std::move(service)) {}

    // All that they give must be released before the link goes.
    addin::ITcClient* MakeClient(Session session);
    addin::ITcUser* MakeUser(Session session);
    std::shared_ptr<addin::ISource> MakeSource(Session session);

    addin::IReply* TakeReply(WPARAM id);         // null: there is none, or it was taken
    std::optional<WPARAM> TakeRunContextReply(); // the id of the next one that goes to no window
    std::string PeekError(WPARAM id) const;      // empty for a reply that is none
    void DropReplies();

private:
    class CClient;
    class CJob;
    class CReply;
    class CSource;
    class CUser;

    struct Destination
    {
        HWND window;
        std::uint32_t message;
        LPARAM tag;
    };
    bool Send(const Session& session, WPARAM id, int function, const BrokerFields& fields, const Destination& to); // true: done

    Service m_service;
    WPARAM m_lastId = 0;
    std::map<WPARAM, addin::Held<addin::IReply>> m_replies;
    std::deque<WPARAM> m_forRunContext;
};

std::unique_ptr<IXmlDocument> ParseXmlDocument(std::string_view text); // an empty one where the text isn't well-formed

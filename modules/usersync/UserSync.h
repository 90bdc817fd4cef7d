#pragma once

// The account service of advanced quotes: it checks a user, keeps his session alive and takes the notices that he writes.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct ProxySettings;
struct UserHostRecord;

// A notice as its editor hands it over.
struct [[gnu::packed]] PendingNoticeRecord
{
    static constexpr int GroupCount = 10;

    std::uint8_t group; // of users, from 1: the level of their trade accounts
    char reserved1[20];
    std::int32_t lastDay; // yyyymmdd
    char source[31];
    char content[6006];
};
static_assert(sizeof(PendingNoticeRecord) == 6062 && offsetof(PendingNoticeRecord, content) == 56);

class IUserSync
{
public:
    virtual ~IUserSync() = default;

    virtual void SetProxy(const ProxySettings& settings) = 0;
    virtual void SetUserHost(const UserHostRecord& host, int type) = 0; // where the service is found
    virtual void SetClientInfo(std::string_view clientName, int shanghaiPush, int shenzhenPush) = 0;

    struct Verification
    {
        bool isReached = false; // else the service did not answer, and nothing is known of the user
        int result = 0;         // 1: the user may come in; see GetLastMessage for the rest
        int value = 0;
        int mayRunProgram = 0; // his rights include this one
    };
    virtual Verification Verify(std::string_view user, std::string_view password, std::string_view version, bool isFirst, int setting) = 0;
    virtual void Disconnect() = 0; // ends the session

    struct Poll
    {
        bool worked = false;
        int state = 0; // 1: the session lives
        bool isLoggedInElsewhere = false;
    };
    virtual Poll PollSession() = 0;
    virtual bool PublishNotice(std::string_view user, std::string_view password, std::string_view notice) = 0;
    virtual std::optional<PendingNoticeRecord> GetNotice(int group) = 0; // the last one for these users
    virtual std::string GetLastMessage() = 0;

    // What the session says of its user, for the quote host (the levels) and for outside modules.
    virtual void GetLevels(std::uint8_t* first, std::uint8_t* second) = 0;
    virtual void GetKinds(std::int16_t* first, std::int16_t* second) = 0;
    virtual void GetIdentity(std::int32_t* first, std::int32_t* second) = 0;
};

// The service on this machine: users stand in a file with hashes of their passwords. Without the file it can't be reached,
// so that whoever needs no account is not kept out. Each group's notice lies beside it.
std::unique_ptr<IUserSync> CreateLocalUserSync(std::string_view accountFile);
bool SetLocalAccount(std::string_view accountFile, std::string_view user, std::string_view password);

extern std::unique_ptr<IUserSync> g_userSync; // null without the service

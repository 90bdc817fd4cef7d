#include "Patcher/common/Signature.h"
#include "platform/web/Download.h"
#include "services/MemberService.h"
#include "services/UpdateService.h"
#include "tests/ReadByOthers.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

struct Services
{
    explicit Services(const CTemporaryFolder& folder, bool isClosed = false)
        : members(host, { .accountsFile = folder / "members.ini", .checkCode = "7", .isClosed = isClosed }), updates(host, folder / "v\\")
    {
        host.Start();
    }
    ~Services() { host.Stop(); }
    std::string Ask(const std::string& path)
    {
        return DownloadText(host.GetAddress() + path, { .milliseconds = 60000 }).value_or("refused");
    }

    CServiceHost host;
    CMemberService members;
    CUpdateService updates;
};

TEST(MemberService, KeepsAccountsAndOneSessionForEach)
{
    const CTemporaryFolder folder;
    std::optional<Services> services(std::in_place, folder);
    const std::pair<const char*, const char*> talk[] = {
        { "Reg?UserName=a&Password=secret", "-1" },
        { "Reg?UserName=a&Password=secret&Password2=Secret&CheckCode=7", "-2" },
        { "Reg?UserName=a&Password=secret&Password2=secret&CheckCode=804917", "-4" },
        { "Reg?UserName=a&Password=secret&Password2=secret&CheckCode=7", "0" },
        { "Reg?UserName=a&Password=other&Password2=other&CheckCode=7", "-5" },
        { "IsLogin?UserName=a&SignStr=", "-1" },
        { "ModifyPassword?UserName=a&OldPassword=other&Password=hidden&Password2=hidden", "-4" },
        { "ModifyPassword?UserName=a&OldPassword=secret&Password=hidden&Password2=hidden", "0" },
        { "Login?UserName=a&Password=", "-2|" },
        { "Login?UserName=a&Password=secret", "-3|" },
        { "Login?UserName=b&Password=hidden", "-3|" },
    };
    for (const auto& [request, reply] : talk)
        EXPECT_EQ(services->Ask(std::string("/Member/") + request), reply) << request;

    const std::string first = services->Ask("/Member/Login?UserName=a&Password=hidden").substr(2);
    const std::string second = services->Ask("/Member/Login?UserName=a&Password=hidden").substr(2);
    services.emplace(folder, true); // a new start throws nobody out
    EXPECT_EQ(services->Ask("/Member/IsLogin?UserName=a&SignStr=" + first), "-1");
    EXPECT_EQ(services->Ask("/Member/IsLogin?UserName=a&SignStr=" + second), "0");
    EXPECT_EQ(services->Ask("/Member/Login?UserName=a&Password=hidden"), "-1|");
    const std::string kept = *files::Read(folder / "members.ini");
    EXPECT_TRUE(kept.find("hidden") == kept.npos && kept.find(second) == kept.npos);
    EXPECT_FALSE(IsReadByOthers(folder / "members.ini"));
}

TEST(UpdateService, HandsOutNothingButItsVersion)
{
    const CTemporaryFolder folder;
    files::CreateFolder(folder / "v");
    files::Replace(folder / "v\\a", "content");
    files::Replace(folder / "private", "key");
    std::filesystem::create_symlink(folder.Native() / "private", folder.Native() / "v/link");
    Services services(folder);
    EXPECT_EQ(services.Ask("/check.aspx?ver=1"), "0"); // not signed yet
    EXPECT_EQ(services.Ask("/DownLoad/a"), "content");
    for (const char* name : { "..%2Fprivate", "..%5Cprivate", "link", "" })
        EXPECT_EQ(services.Ask(std::string("/DownLoad/") + name), "refused") << name;
    EXPECT_NE(SignVersion(folder / "v\\", "2", "no key"), "");
    EXPECT_NE(SignVersion(folder / "v\\", "beta", MakeSigningKeys().privateKey), "") << "newer than none";
}

} // namespace

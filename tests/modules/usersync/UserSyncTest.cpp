/*
 * Logs users in against a temporary accounts file and passes notices through it. Accounts are
 * written first by SetLocalAccount and then consulted through services made by
 * CreateLocalUserSync. The first test keeps one service throughout, while the second makes a new
 * one for each publishing and each reading, so a notice has to outlive the object that took it.
 */
#include "modules/usersync/UserSync.h"
#include "tests/ReadByOthers.h"
#include "tests/TemporaryFolder.h"

TEST(LocalUserSync, KnowsUsersByTheirPasswords)
{
    CTemporaryFolder folder;
    const auto file = folder / "accounts.ini";
    // The service is made before the file exists and must still find the account written later.
    const auto service = CreateLocalUserSync(file);
    EXPECT_FALSE(service->Verify("ann", "secret", "5.81", false, 0).isReached); // no file: nothing is known

    ASSERT_TRUE(SetLocalAccount(file, "ann", "secret"));
    EXPECT_FALSE(SetLocalAccount(file, "a=b", "secret"));
    EXPECT_EQ(files::Read(file)->find("secret"), std::string::npos);
    EXPECT_FALSE(IsReadByOthers(file));
    const struct
    {
        const char* user;
        const char* password;
        int result;
    } cases[] = { { "ann", "secret", 1 }, { "ann", "Secret", 0 }, { "bob", "secret", 0 }, { "", "", 0 } };
    for (const auto& [user, password, result] : cases) {
        const auto verification = service->Verify(user, password, "5.81", false, 0);
        // A wrong password still counts as reached: the accounts were consulted, and result alone
        // tells whether they matched.
        EXPECT_TRUE(verification.isReached) << user;
        EXPECT_EQ(verification.result, result) << user;
        EXPECT_EQ(service->GetLastMessage().empty(), result == 1) << user;
        EXPECT_EQ(service->PollSession().worked, result == 1) << user;
    }
}

TEST(LocalUserSync, KeepsTheLastNoticeOfEachGroup)
{
    CTemporaryFolder folder;
    const auto file = folder / "accounts.ini";
    ASSERT_TRUE(SetLocalAccount(file, "ann", "secret"));
    const auto publish = [&](int group, int lastDay, const char* content, const char* password = "secret",
                             size_t size = sizeof(PendingNoticeRecord)) {
        PendingNoticeRecord notice {};
        notice.group = static_cast<std::uint8_t>(group);
        notice.lastDay = lastDay;
        text::SetField(notice.content, content);
        const auto service = CreateLocalUserSync(file);
        const bool isPublished = service->PublishNotice("ann", password, { reinterpret_cast<const char*>(&notice), size });
        EXPECT_EQ(service->GetLastMessage().empty(), isPublished);
        return isPublished;
    };
    const auto read = [&](int group) {
        const auto notice = CreateLocalUserSync(file)->GetNotice(group);
        return notice ? std::string(text::Field(notice->content)) : "none";
    };
    EXPECT_TRUE(publish(5, 20261231, "first"));
    EXPECT_TRUE(publish(5, 20261231, "second"));
    EXPECT_TRUE(publish(10, 20261231, "other"));
    EXPECT_FALSE(publish(5, 20261231, "stranger", "Secret"));
    // Month 13 makes this no date.
    EXPECT_FALSE(publish(5, 20261331, "no day"));
    EXPECT_FALSE(publish(5, 20261231, " "));
    EXPECT_FALSE(publish(5, 20261231, "cut", "secret", 60));
    // Group 10 was taken above, so 0 and 11 lie just outside.
    for (const int group : { 0, 11 })
        EXPECT_FALSE(publish(group, 20261231, "nobody")) << group;
    // The refused notices must not have replaced "second"; group 1 never got one.
    EXPECT_EQ(read(5) + read(10) + read(1), "secondothernone");
}

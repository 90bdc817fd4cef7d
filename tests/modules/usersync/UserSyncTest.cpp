#include "modules/usersync/UserSync.h"
#include "tests/TemporaryFolder.h"

TEST(LocalUserSync, KnowsUsersByTheirPasswords)
{
    CTemporaryFolder folder;
    const auto file = folder / "accounts.ini";
    const auto service = CreateLocalUserSync(file);
    EXPECT_FALSE(service->Verify("ann", "secret", "5.81", false, 0).isReached); // no file: nothing is known

    ASSERT_TRUE(SetLocalAccount(file, "ann", "secret"));
    EXPECT_FALSE(SetLocalAccount(file, "a=b", "secret"));
    EXPECT_EQ(files::Read(file)->find("secret"), std::string::npos);
    const struct
    {
        const char* user;
        const char* password;
        int result;
    } cases[] = { { "ann", "secret", 1 }, { "ann", "Secret", 0 }, { "bob", "secret", 0 }, { "", "", 0 } };
    for (const auto& [user, password, result] : cases) {
        const auto verification = service->Verify(user, password, "5.81", false, 0);
        EXPECT_TRUE(verification.isReached) << user;
        EXPECT_EQ(verification.result, result) << user;
        EXPECT_EQ(service->GetLastMessage().empty(), result == 1) << user;
        EXPECT_EQ(service->PollSession().worked, result == 1) << user;
    }
}

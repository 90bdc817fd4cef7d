// The members of an index that is not computed here are known to the broker's module.

#include "data/bridge/ModuleEntries.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// 2 bytes of count, 406 members of 11 and 4 reserved give the 4472 that the assert checks.
struct [[gnu::packed]] MembersReply
{
    std::int16_t count;
    struct [[gnu::packed]] Member
    {
        std::uint8_t market;
        char code[6];
        char reserved[4];
    } members[406];
    char reserved[4];
};
static_assert(sizeof(MembersReply) == 4472);

std::vector<std::int16_t> AskForMembers(std::string_view index)
{
    constexpr int membersRequest = 2;
    char asked[80] {};
    text::SetField(asked, index);
    MembersReply reply {};
    int length = 0;
    // Without the broker's module, or when it refuses, the index simply has no members.
    if (!QS_GN || !QS_GN(membersRequest, asked, sizeof asked, &reply, &length, 0))
        return {};
    std::vector<std::int16_t> found;
    // The count comes from outside, so it is held to the 406 places of the reply; zero or less
    // gives an empty list.
    for (int i = 0; i < std::min<int>(int { reply.count }, std::size(reply.members)); ++i) {
        // Looked up by code alone; one the table does not know is dropped.
        if (const int member = g_stockTable->GetCodeIndexAnyMarket(text::Field(reply.members[i].code)); member >= 0)
            found.push_back(static_cast<std::int16_t>(member));
    }
    return found;
}

const LifeStep offersMembers(LifeStep::AfterSettings, 0, [] { g_shell.outsideIndexMembers = AskForMembers; });

} // namespace

// Questions that outside modules put to the program, some of which the information client answers.

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleServices.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/LinkWindows.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Text.h"
#include "platform/ui/Wnd.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace
{

struct Query
{
    void* in;
    int inLength;
    void* out;
    int& outLength;
    long reserved;

    // What was asked, with zeros behind it where it is shorter.
    template <size_t Size>
    std::array<char, Size> Asked() const
    {
        std::array<char, Size> asked {};
        if (in && inLength > 0)
            std::memcpy(asked.data(), in, std::min(Size, static_cast<size_t>(inLength)));
        return asked;
    }
    template <typename Record>
    bool Give(const Record& answer) const
    {
        if (out)
            std::memcpy(out, &answer, sizeof answer);
        return out != nullptr;
    }
};

template <typename Value, size_t Size>
Value At(const std::array<char, Size>& record, size_t offset)
{
    Value value;
    std::memcpy(&value, record.data() + offset, sizeof value);
    return value;
}

// ---- Keyboard wizard

long RunKeyWizard(const Query& query)
{
    KeyWizardChoice choice {};
    if (!query.Give(choice))
        return 0;
    query.outLength = sizeof choice;
    KeyWizardCall call;
    std::memcpy(&call, query.Asked<sizeof call>().data(), sizeof call);
    const CodeRecord* chosen = g_moduleServices.runKeyWizard ? g_moduleServices.runKeyWizard(call) : nullptr;
    if (!chosen)
        return 0;
    text::SetField(choice.code, text::Field(chosen->code));
    choice.market = chosen->market;
    return query.Give(choice);
}

constexpr size_t wizardRoom = 278;

// Their number and their global indexes: as many as are wanted and the answer has room for.
long MatchKeyWizard(const Query& query)
{
    constexpr size_t typedSize = 20, marketAt = 21, countAt = 23;
    constexpr std::int32_t mostWanted = 8000;
    constexpr std::int32_t mostGiven = (wizardRoom - sizeof(std::int32_t)) / sizeof(std::int16_t);
    const auto asked = query.Asked<countAt + sizeof(std::int32_t)>();
    const std::int32_t wanted = std::min(At<std::int32_t>(asked, countAt), mostWanted);
    if (query.in && query.inLength >= static_cast<int>(asked.size()))
        std::memcpy(static_cast<char*>(query.in) + countAt, &wanted, sizeof wanted);

    const std::int32_t most = std::clamp(wanted, 0, mostGiven);
    IndexList matches;
    if (g_moduleServices.matchKeyWizard)
        matches = g_moduleServices.matchKeyWizard(text::Field(asked.data(), typedSize), At<std::int8_t>(asked, marketAt), most);
    const std::int32_t count = std::min(static_cast<std::int32_t>(matches.size()), most);
    std::array<char, wizardRoom> answer {};
    std::memcpy(answer.data(), &count, sizeof count);
    if (count > 0)
        std::memcpy(answer.data() + sizeof count, matches.data(), static_cast<size_t>(count) * sizeof matches[0]);
    query.Give(answer);
    return 1;
}

// The text and the key of one match.
long DescribeWizardItem(const Query& query)
{
    constexpr size_t textSize = 255;
    const auto asked = query.Asked<2 * sizeof(std::int32_t)>();
    std::array<char, wizardRoom> answer {};
    if (g_moduleServices.describeWizardItem) {
        const auto [text, key] =
            g_moduleServices.describeWizardItem(At<std::int32_t>(asked, 0), At<std::int32_t>(asked, sizeof(std::int32_t)));
        text::SetField(answer.data(), textSize, text);
        text::SetField(answer.data() + textSize, wizardRoom - textSize, key);
    }
    query.Give(answer);
    return 1;
}

// ---- Rights, basic data

long MayRunFunction(const Query& query)
{
    constexpr size_t longest = 254;
    if (!query.in || query.inLength <= 0 || !g_customCommands.GetCount() || !g_hMainWnd || !g_moduleServices.mayRunFunction)
        return 1;
    const std::string_view asked = text::Field(static_cast<const char*>(query.in), std::min(longest, static_cast<size_t>(query.inLength)));
    auto fields = text::Split(asked, '|');
    fields.resize(3);
    const CustomCommandEntry* command = g_customCommands.FindByFields(text::Trim(fields[0]), text::Trim(fields[1]), text::Trim(fields[2]));
    return !command || g_moduleServices.mayRunFunction(command->code);
}

long ShowBasicData(const Query& query)
{
    constexpr size_t codeAt = 2, codeSize = 18;
    const auto asked = query.Asked<codeAt + codeSize>();
    if (g_moduleServices.showBasicData)
        g_moduleServices.showBasicData(text::Field(asked.data() + codeAt, codeSize), At<std::uint16_t>(asked, 0));
    if (CWnd* front = g_moduleServices.activePage ? CWnd::FromHandle(g_moduleServices.activePage().window) : nullptr)
        front->SetFocus();
    return 1;
}

// ---- The information client

long CarryOut(const Query& query)
{
    constexpr int forModules = 2;
    INFO_CarryoutFunc(forModules, query.in, query.inLength, query.out, &query.outLength, query.reserved);
    return 1;
}

long CallRemote(const Query& query)
{
    constexpr size_t textAt = 12, lastAt = 1812;
    auto asked = query.Asked<lastAt + sizeof(std::int32_t)>();
    const auto last = At<std::int32_t>(asked, lastAt);
    asked[lastAt] = '\0'; // the text ends before it
    INFO_PY_RemoteCall(At<std::int32_t>(asked, 0), At<std::int32_t>(asked, 4), asked.data() + textAt, At<std::int32_t>(asked, 8), last);
    return 1;
}

long GetRemoteResult(const Query& query)
{
    INFO_PY_GetRemoteCallResult(query.out, &query.outLength, 0);
    return 1;
}

long AskTitles(const Query& query)
{
    constexpr size_t firstAt = 10, secondAt = 17, secondEnd = 25;
    const auto asked = query.Asked<31>();
    const std::string first(text::Field(asked.data() + firstAt, secondAt - firstAt)),
        second(text::Field(asked.data() + secondAt, secondEnd - secondAt));
    INFO_PY_GetCJZXTitle(At<std::int32_t>(asked, 0), At<std::int32_t>(asked, 4), At<std::uint8_t>(asked, 8), At<std::uint8_t>(asked, 9),
        first.c_str(), second.c_str(), At<std::int16_t>(asked, 25), At<std::int16_t>(asked, 27), At<std::int16_t>(asked, 29));
    return 1;
}

long GetTitles(const Query& query) { return INFO_PY_GetCJZXTitleResult(query.out, &query.outLength, 0); }

long AskContent(const Query& query)
{
    const auto asked = query.Asked<22>();
    INFO_PY_GetCJZXContent(At<std::int32_t>(asked, 0), At<std::int32_t>(asked, 4), At<std::int16_t>(asked, 8), At<std::int16_t>(asked, 10),
        At<std::int32_t>(asked, 12), At<std::int32_t>(asked, 16), At<std::int16_t>(asked, 20));
    return 1;
}

long GetContent(const Query& query) { return INFO_PY_GetCJZXContentResult(query.out); }

struct Answer
{
    int kind;
    long (*give)(const Query& query);
};
constexpr Answer answers[] = {
    { ModuleRunKeyWizard, RunKeyWizard }, { 12, CarryOut }, { 13, MayRunFunction }, { 14, CallRemote }, { 15, GetRemoteResult }, { 16, AskTitles }, { 17, GetTitles },
    { 18, AskContent }, { 19, GetContent }, { 20, MatchKeyWizard }, { 21, DescribeWizardItem }, { 22, ShowBasicData },
};

} // namespace

long OnModuleQuery(int kind, void* in, int inLength, void* out, int& outLength, long reserved)
{
    for (const Answer& answer : answers) {
        if (answer.kind == kind)
            return answer.give({ in, inLength, out, outLength, reserved });
    }
    return 0;
}

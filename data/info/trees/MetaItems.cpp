/*
 * Loads the menu items of the information pages and decides which of them the user gets to see;
 * also words the user's level and looks up a branch's phone number. Load takes the level and
 * rights first, then fills items either from the outside module or from the [Meta] section of the
 * information settings. Only items from the file pass through IsListed, which combines branch,
 * level and rights.
 */
#include "data/info/trees/MetaItems.h"

#include "data/bridge/OutsideModules.h"
#include "data/info/links/LinkSettings.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/StoreFiles.h"
#include "modules/api/NewsClient.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

namespace
{

constexpr int mostItems = 300;

// Of "account-level".
std::string LevelOf(std::string_view account)
{
    // "8801-3" gives "3"; text without a dash is returned whole.
    const size_t dash = text::Find(account, '-');
    return std::string(dash == account.npos ? account : account.substr(dash + 1));
}

std::string AsLine(const std::string& text, bool asHtml)
{
    // Empty text stays empty, so no blank list entry appears.
    return asHtml && !text.empty() ? "<li>" + EscapeHtml(text) + "</li>\r\n" : text;
}

} // namespace

void CMetaItems::Load(bool isSecondPart)
{
    // Level and rights must be in place before ReadItems, because IsListed tests each item against
    // them.
    m_level = GetUserLevel();
    LoadRights();
    items.clear();
    origin = g_oemOptions.HasMetaCJZX ? Origin::Outside : FindInfoSettings().origin; // the information client's come from its site
    if (!g_oemOptions.HasMetaCJZX)
        return ReadItems(isSecondPart);
    // The vector serves as a buffer of 300 entries and is then cut to the number returned. The
    // clamp keeps a negative or too large result from breaking the resize.
    items.resize(mostItems);
    items.resize(static_cast<size_t>(std::clamp(INFO_GetMetaItem(items.data(), mostItems), 0, mostItems)));
}

void CMetaItems::LoadRights()
{
    constexpr size_t mostRights = 1000;
    // With the option off the buffer is empty, the count is 0 and m_rights ends up cleared.
    std::vector<ZxCacheRecord> records(g_oemOptions.MetaRightFromZXCookie ? mostRights : 0);
    const int count = records.empty() ? 0 : std::clamp<int>(LoadZxCacheAccounts(records), 0, mostRights);
    m_rights.clear();
    for (const ZxCacheRecord& record : std::span(records).first(static_cast<size_t>(count)))
        m_rights.emplace_back(static_cast<int>(record.column), record.isAllowed != 0);
}

void CMetaItems::ReadItems(bool isSecondPart)
{
    enum Field { Id, Kind, Parent, Level, Column, Fields };
    const std::string file = FindInfoSettings().path;
    const int count = std::clamp(ini::GetInt(file, "Meta", "Num"), 0, mostItems);
    const int split = std::clamp(g_infoProviders.meta2StartMeta, 0, count);
    const bool isSplit = g_oemOptions.HasMetaTree2;

    // Keys count from 1. With 10 items and a split at 4, the first part reads 1 to 4 and the
    // second 5 to 10; without a second tree either call reads all 10.
    for (int n = isSplit && isSecondPart ? split + 1 : 1; n <= (isSplit && !isSecondPart ? split : count); ++n) {
        const auto read = [&](const char* key) { return ini::GetText(file, "Meta", key + std::to_string(n)); };
        const std::string info = read("Info");
        std::vector<std::string_view> fields = text::Split(info, ',');
        // Makes exactly five fields, so a short line yields empty ones instead of an access past
        // the end. The fields are views into info, which has to outlive them.
        fields.resize(Fields);
        const auto number = [&fields](Field field) { return static_cast<std::int16_t>(text::ToInt(text::Trim(fields[field]))); };

        META_ITEM_INFO item { .id = number(Id),
            .kind = static_cast<std::int8_t>(number(Kind)),
            .parent = number(Parent),
            .level = static_cast<std::int8_t>(number(Level)),
            .column = std::max<std::int16_t>(number(Column), 0) };
        text::SetField(item.name, read("Name"));
        text::SetField(item.address, read("Url"));
        text::SetField(item.branches, text::Trim(read("YYB")));
        if (IsListed(item))
            items.push_back(item);
    }
}

bool CMetaItems::IsListed(const META_ITEM_INFO& item) const
{
    const std::string_view branches = text::Field(item.branches);
    const auto names = [branches](const std::string& branch) { return branches.find(branch) != branches.npos; };
    // A negative level hides the item. An empty branch list or "0000" admits every branch;
    // otherwise the user's branch is sought in four digits, 12 as "0012".
    if (item.level < 0 || !(branches.empty() || names("0000") || names(text::Format("%04d", static_cast<int>(g_loginRecord.branch)))))
        return false;
    const int threshold = g_oemOptions.HintCannotUseMinMetaRight;
    // An item the user may not use can still be listed, unless filtering is on. With a threshold
    // of 5, one of level 3 is listed and one of level 6 is not; a threshold of 0 or less lists
    // them all.
    return IsItemAllowed(item) || (!g_oemOptions.FilterMetaRightByZjzh && (threshold <= 0 || item.level < threshold));
}

bool CMetaItems::IsItemAllowed(const META_ITEM_INFO& item) const
{
    // This option overrides the rights by column: only level 0 and the user's own level match, so
    // a higher level does not include the lower ones.
    if (GetEditionNumber("Version", "MetaExactLevel"))
        return item.level == 0 || item.level == m_level;
    // Levels decide when rights are not in use, or when none were loaded and the option tolerates
    // that.
    if (!g_oemOptions.MetaRightFromZXCookie || (g_oemOptions.MetaNoRightCanShowList && m_rights.empty()))
        return m_level >= item.level;
    // A column without a record is refused; with several records the first one decides.
    const auto right = std::ranges::find(m_rights, static_cast<int>(item.column), &std::pair<int, bool>::first);
    return right != m_rights.end() && right->second;
}

LevelText GetLevelText(bool asHtml)
{
    if (!IsTradeSignedIn()) {
        // Without a trade login the level can only come from the cache, and with no user level at
        // all the text asks for a login.
        if (GetUserLevel() <= 0)
            return { AsLine("未知级别,请登录交易", asHtml), false };
        OtCacheRecord cached {};
        LoadOtCacheRecord(cached);
        const std::string level = LevelOf(text::Field(cached.text));
        return { level.empty() ? "" : AsLine("缓存级别:" + level, asHtml) };
    }

    const std::string level = LevelOf(g_tradeAccounts.rights);
    std::string lines = level.empty() ? "" : AsLine("当前级别:" + level, asHtml);
    // In HTML a level such as "A,B" replaces the plain line with a sentence that names B as the
    // kind of client and A as the service. Without a comma, or with nothing before it, the plain
    // line stays.
    if (const size_t comma = text::Find(level, ','); asHtml && comma != level.npos && comma > 0)
        lines = text::Format("<li>您当前的级别为<font color=#ff0000>%s</font>客户，享受的是%s<font color=#ff0000>%s</font>服务</li>\r\n",
            EscapeHtml(level.substr(comma + 1)).c_str(), EscapeHtml(g_brokerName).c_str(), EscapeHtml(level.substr(0, comma)).c_str());
    if (const std::string phone = GetBranchPhone(g_loginRecord.branch); !phone.empty())
        lines += AsLine((asHtml ? "营业部电话: " : " 营业部电话: ") + phone, asHtml);
    return { lines };
}

std::string GetBranchPhone(int branch)
{
    constexpr int mostBranches = 10000;
    constexpr size_t phoneField = 3;
    const std::string file = FindInfoSettings().path;
    // Counts down, so the highest-numbered line for a branch wins. The cap bounds the loop when
    // the file states a huge number, and 0 or less skips it.
    for (int n = std::min(ini::GetInt(file, "yyb", "num"), mostBranches); n >= 1; --n) {
        const std::string line = ini::GetText(file, "yyb", "yyb" + std::to_string(n));
        // The line starts with the branch number: "12|a|b|555" gives "555" for branch 12. A
        // matching line with fewer than four fields ends the search with an empty result.
        if (const auto fields = text::Split(line, '|'); !line.empty() && text::ToInt(line) == branch)
            return fields.size() > phoneField ? std::string(fields[phoneField]) : std::string();
    }
    return {};
}

#include "data/quote/TradeAccounts.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Base.h"
#include "platform/base/Modules.h"
#include "platform/base/Secrets.h"

namespace
{

constexpr const char* defaultNames[] = { "深Ａ股东", "沪Ａ股东", "深Ｂ股东", "沪Ｂ股东", "深圳国债期货", "上海国债期货", "地方柜台",
    "商品期货", "资金帐号", "客户号", "深沪合一", "交易帐号", "三板Ａ股", "三板美元", "三板港币", "开放式基金", "深圳回购帐号",
    "上海回购帐号", "主板帐号", "三板帐号", "期货帐号", "郑州期货帐号", "上海期货帐号", "大连期货帐号", "客户卡号", "银行帐号", "",
    "客户号(行情)", "试用帐号", "用户名", "", "", "昵称", "身份证", "手机号", "内部员工号", "体验帐号" };
constexpr size_t longestAccount = 30;

std::vector<std::string> g_recentAccounts;

// What the broker's definitions say, where there is a trade client to sign in to.
void ReadDefinitions(TradeAccountTables& tables)
{
    if (!LoadLibrary("TradeCore.dll"))
        return;
    using GetInfo = int(const char* broker, const char* path, WtDefInfo* info, int isSwitched, int);
    const auto getInfo = GetProcAddressAs<GetInfo*>(LoadLibrary("TradeAid.dll"), "GetWtDefInfoFromXML");
    const auto info = std::make_unique<WtDefInfo>();
    if (!getInfo || !getInfo(tables.brokerKey.c_str(), (g_strHomePath + "eTrade.xml").c_str(), info.get(), 0, 0) || info->isForOthers == 1)
        return;
    for (int i = 0; i < std::clamp<int>(info->count, 0, WtDefInfo::Room); ++i)
        tables.kinds.push_back({ info->kind[i], std::string(text::Field(info->name[i])) });
    for (int i = 0; i < std::clamp<int>(info->branchCount, 0, WtDefInfo::BranchRoom); ++i) {
        const auto& branch = info->branches[i];
        tables.branches.push_back({ std::string(text::Field(branch.code)), branch.id, std::string(text::Field(branch.name)), branch.kind });
    }
    const auto offer = [&tables](int mode, std::string_view caption) {
        if (!caption.empty())
            tables.verifyModes.push_back({ mode, std::string(caption) });
    };
    offer(0, text::Field(info->lastText));
    for (int i = 0; i < static_cast<int>(std::size(info->texts)); ++i)
        offer(i + 1, text::Field(info->texts[i]));
    tables.hasSecondPassword = info->hasSecondPassword != 0;
    tables.fixedAccountLength = info->accountLength;
    tables.hasFeatures = std::ranges::any_of(info->features, [](std::uint8_t feature) { return feature != 0; });
}

void AddServiceKinds(std::vector<TradeAccountTables::Kind>& kinds, int edition)
{
    const auto& offered = g_serviceKinds;
    const bool isSecond = edition == 2;
    if (offered.quoteCustomer)
        kinds.push_back({ QuoteCustomer, "" });
    if (offered.trial)
        kinds.push_back({ TrialAccount, isSecond ? "注册用户" : offered.serviceNames ? "用户帐号" : "" });
    if (offered.userName)
        kinds.push_back({ UserNameAccount, isSecond ? "客服帐号" : offered.serviceNames ? "投资顾问" : "" });
}

int FindKind(int code)
{
    const auto& kinds = g_tradeAccounts.kinds;
    const auto found = std::ranges::find(kinds, code, &TradeAccountTables::Kind::code);
    return found == kinds.end() ? -1 : static_cast<int>(found - kinds.begin());
}

} // namespace

void LoadAccountKinds(bool addServiceKinds, int edition)
{
    constexpr size_t roomForServiceKinds = 90;
    auto& tables = g_tradeAccounts;
    tables.kinds.clear();
    tables.branches.clear();
    tables.verifyModes.clear();
    tables.hasSecondPassword = tables.hasFeatures = false;
    tables.fixedAccountLength = 0;
    if (g_serviceKinds.onlyUserAccounts)
        tables.kinds.push_back({ UserNameAccount, "用户帐号" });
    else
        ReadDefinitions(tables);
    if (addServiceKinds && !tables.kinds.empty() && tables.kinds.size() < roomForServiceKinds)
        AddServiceKinds(tables.kinds, edition);
    if (g_completeTradeAccounts)
        g_completeTradeAccounts(tables);
    for (auto& kind : tables.kinds) {
        if (kind.name.empty() && kind.code >= 0 && kind.code < static_cast<int>(std::size(defaultNames)))
            kind.name = defaultNames[kind.code];
    }
    if (tables.kindIndex < 0 || tables.kindIndex >= static_cast<int>(tables.kinds.size()))
        tables.kindIndex = 0;
}

int IsQuoteUserAccountKind(int kind)
{
    return (kind >= QuoteCustomer && kind <= UserNameAccount) || (kind >= FirstPersonalAccount && kind <= LastPersonalAccount);
}

int FindDefaultAccountKindIndex()
{
    const int customer = FindKind(CustomerNumber);
    return customer >= 0 ? customer : FindKind(FundAccount);
}

int FindAccountKind28Index() { return FindKind(TrialAccount); }

const std::vector<std::string>& GetRecentAccounts() { return g_recentAccounts; }

void AddRecentAccount(std::string_view account)
{
    const std::string text(text::Cut(account, longestAccount));
    if (text.empty())
        return;
    std::erase(g_recentAccounts, text);
    g_recentAccounts.insert(g_recentAccounts.begin(), text);
    g_recentAccounts.resize(std::min(g_recentAccounts.size(), MostRecentAccounts));
}

void ReadRecentAccounts()
{
    g_recentAccounts.clear();
    const auto stored = secrets::Reveal(ini::GetText(UserCommonFile(), "OTHER", "Accounts"));
    if (!stored || stored->empty())
        return;
    for (const auto account : text::Split(*stored, '\n')) {
        if (!account.empty() && g_recentAccounts.size() < MostRecentAccounts)
            g_recentAccounts.emplace_back(text::Cut(account, longestAccount));
    }
}

void SaveRecentAccounts(bool wanted)
{
    if (!wanted || g_recentAccounts.empty()) {
        ini::DeleteKey(UserCommonFile(), "OTHER", "Accounts");
        return;
    }
    std::string all;
    for (const auto& account : g_recentAccounts)
        all += (all.empty() ? "" : "\n") + account;
    if (const std::string hidden = secrets::Protect(all); !hidden.empty())
        ini::SetText(UserCommonFile(), "OTHER", "Accounts", hidden);
}

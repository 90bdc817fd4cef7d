#include "modules/tradecore/PaperBroker.h"

#include "platform/base/Files.h"

#include <utility>

using namespace broker;

namespace
{

constexpr char Rights[] = "1,2,3"; // the columns of information that every paper account may read
constexpr char WrongPassword[] = "用户帐号或密码错误!";

BrokerAnswer Refuse(std::string why) { return { .errorKind = 1, .errorCode = -1, .errorText = std::move(why) }; }
BrokerAnswer Give(BrokerFields row) { return { .rows = { std::move(row) } }; }

BrokerAnswer Connect(const BrokerSession& session)
{
    return session.chosenHost >= 0 && session.chosenHost < std::ssize(session.hosts) ? BrokerAnswer() : Refuse("没有可用的交易主站!");
}

// The one product runs for the present year.
BrokerAnswer ListProducts()
{
    constexpr int yearInDate = 10000;
    const std::string year = std::to_string(clocks::Today() / yearInDate);
    const std::string product = std::to_string(ValidProductRow), dictionary = std::to_string(DictionaryRow);
    std::vector<BrokerFields> rows = {
        { { RowKindField, product }, { ProductNameField, "模拟交易" }, { PowerCodesField, "WT,CX" },
            { BeginDateField, year + "0101" }, { EndDateField, year + "1231" } },
        { { RowKindField, dictionary }, { PowerCodeField, "WT" }, { PowerNameField, "委托" } },
        { { RowKindField, dictionary }, { PowerCodeField, "CX" }, { PowerNameField, "查询" } },
    };
    return { .rows = std::move(rows) };
}

} // namespace

bool IsAccountName(std::string_view account)
{
    const auto isAllowed = [](char sign) { return (sign >= '0' && sign <= '9') || (sign >= 'a' && sign <= 'z'); };
    return !account.empty() && std::ranges::all_of(text::Lower(account), isAllowed);
}

BrokerAnswer CPaperBroker::operator()(const BrokerRequest& request) const
{
    CPaperBook book;
    const bool isSignedIn = m_signedIn.IsOpen() && request.session.account == m_signedIn.GetAccount();
    switch (request.function) {
    case BrokerRequest::Connect: return Connect(request.session);
    case broker::SignUp: return SignUp(request);
    case broker::ChangePassword: return ChangePassword(request);
    case Authenticate: return Open(book, request) ? Give({ { RightsField, Rights } }) : Refuse(WrongPassword);
    case UserLevel:
        if (!Open(book, request))
            return Refuse(WrongPassword);
        return Give({ { LevelCodeField, std::to_string(m_level) }, { LevelNameField, "模拟用户" }, { LevelRightsField, Rights } });
    case ProductInfo: return isSignedIn ? ListProducts() : Refuse("请先登录!");
    case Diagnosis: return isSignedIn ? BrokerAnswer() : Refuse("请先登录!");
    default: return Refuse("模拟交易不支持此功能!");
    }
}

BrokerAnswer CPaperBroker::SignUp(const BrokerRequest& request) const
{
    const std::string account(request.Get(AccountField));
    if (!IsAccountName(account))
        return Refuse("用户帐号只能由字母和数字组成!");
    CPaperBook book;
    if (book.Create(m_folder, account, request.Get(PasswordField)))
        return {};
    return Refuse(CPaperBook::Exists(m_folder, account) ? "该用户帐号已经存在!" : "用户帐号不能存盘!\n" + files::LastErrorText());
}

BrokerAnswer CPaperBroker::ChangePassword(const BrokerRequest& request) const
{
    CPaperBook other;
    if (!Open(other, request))
        return Refuse(WrongPassword);
    CPaperBook& book = text::EqualNoCase(other.GetAccount(), m_signedIn.GetAccount()) ? m_signedIn : other;
    return book.SetPassword(request.Get(NewPasswordField)) ? BrokerAnswer() : Refuse("新密码不能存盘!\n" + files::LastErrorText());
}

bool CPaperBroker::Open(CPaperBook& book, const BrokerRequest& request) const
{
    return book.Open(m_folder, request.session.account, request.Get(PasswordField)) == CPaperBook::Opened::Done;
}

/*
 * Asks a web service whether it knows a user. ExpandUserMacros prepares the address, and
 * VerifyPassportUser fetches an address, looks for the mark of success and otherwise boils the
 * page down to a reason in plain text.
 */
#include "data/login/PassportCheck.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Text.h"
#include "platform/web/WebRequest.h"

namespace
{

// The reason stands in a page or a note of tags; without them it is what the user should read.
std::string PlainText(std::string_view page)
{
    std::string plain;
    bool isTag = false;
    for (size_t at = 0; at < page.size();) {
        // Goes by whole characters, so that one of several bytes is copied in one piece:
        // "<b>No</b> entry" gives "No entry".
        const size_t bytes = text::CharBytes(page, at);
        if (page[at] == '<')
            isTag = true;
        else if (page[at] == '>')
            isTag = false;
        else if (!isTag)
            plain += page.substr(at, bytes);
        at += bytes;
    }
    constexpr size_t longest = 255;
    return std::string(text::Cut(text::Trim(plain), longest));
}

} // namespace

std::string ExpandUserMacros(std::string_view address, std::string_view user, std::string_view password)
{
    std::string expanded = text::Replace(address, "qzv_username", UrlEncode(user));
    expanded = text::Replace(expanded, "qzv_md5password", MD5_Text(password));
    return text::Replace(expanded, "qzv_password", UrlEncode(password));
}

int VerifyPassportUser(std::string_view address, std::string& answer, const std::function<bool()>& isWanted)
{
    const WebAnswer came = FetchFromWeb(address, isWanted);
    if (came.IsGood() && came.body.find("<result>1</result>") != std::string::npos)
        return 1;
    // A body that survives the way from UTF-8 and back unchanged counts as UTF-8 and is converted;
    // another is used as it came.
    const bool isUtf8 = text::ToUtf8(text::FromUtf8(came.body)) == came.body;
    // The mark of refusal goes before the tags do, or its "0" would be left in the reason.
    answer =
        came.IsGood() ? PlainText(text::Replace(isUtf8 ? text::FromUtf8(came.body) : came.body, "<result>0</result>", "")) : std::string();
    if (answer.empty())
        answer = came.IsGood() ? "用户名或密码不正确!" : "用户验证服务没有响应,请稍后再试!";
    return 0;
}

#include "LoginPad/MemberDialog.h"

#include "platform/base/Text.h"

#include <thread>

namespace
{

constexpr std::uint32_t WM_REPLY_READY = WM_APP;

} // namespace

BEGIN_MESSAGE_MAP(CMemberDialog, CSkinDialog)
    ON_MESSAGE(WM_REPLY_READY, OnReplyReady)
    ON_CONTROL_RANGE(EN_MAXTEXT, FirstEdit, LastEdit, OnCut)
END_MESSAGE_MAP()

CMemberDialog::CMemberDialog(int templateId, SkinPicture ground, LauncherSettings settings)
    : CSkinDialog(templateId, ground), m_settings(std::move(settings))
{}

void CMemberDialog::ExchangeField(CDataExchange* exchange, int id, std::string& value)
{
    DDX_Text(exchange, id, value);
    DDV_MaxChars(exchange, value, LongestField);
}

// Both fields of a new password are cut alike, and its owner would log in with the whole.
void CMemberDialog::OnCut(int) { SetDlgItemText(StatusLabel, text::Format("最多%d个字符", LongestField)); }

void CMemberDialog::Send(std::string url, std::string_view status)
{
    m_focusBefore = GetFocus() ? GetFocus()->m_hWnd : 0;
    EnableForm(false);
    SetFocus();
    SetDlgItemText(StatusLabel, status);

    std::promise<std::optional<std::string>> reply;
    m_reply = reply.get_future();
    std::thread([window = m_hWnd, url = std::move(url), reply = std::move(reply)]() mutable {
        reply.set_value(CHttpClient::Get(url));
        ::PostMessage(window, WM_REPLY_READY);
    }).detach();
}

LRESULT CMemberDialog::OnReplyReady(WPARAM, LPARAM)
{
    const std::optional<std::string> reply = m_reply.get();
    SetDlgItemText(StatusLabel, "");
    EnableForm(true);
    GotoDlgCtrl(FromHandle(m_focusBefore)); // what is typed next replaces a wrong password
    if (reply)
        OnReply(*reply);
    else
        Tell("无法连接会员服务器，请检查网络或稍后再试");
    return 0;
}

// Edits and links are what Tab reaches; the close link is not among them.
void CMemberDialog::EnableForm(bool on)
{
    for (CWnd* control = GetFirstChild(); control; control = control->GetNextSibling()) {
        if (control->GetStyle() & WS_TABSTOP)
            control->EnableWindow(on);
    }
}

void CMemberDialog::Tell(std::string_view text) { MessageBox(text, m_settings.title); }

void CMemberDialog::TellCode(std::string_view code, std::span<const CodeText> texts, std::string_view otherwise)
{
    const auto found = std::ranges::find(texts, code, &CodeText::code);
    if (const std::string_view text = found == texts.end() ? otherwise : found->text; !text.empty())
        Tell(text);
}

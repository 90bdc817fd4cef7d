#include "addinhost/SignUpDialog.h"

namespace
{

using enum CSignUpDialog::Control;

constexpr int OptionalHeight = 310; // pixels
constexpr size_t ShortestName = 4, MobileDigits = 11;
constexpr int NoLimit = 0;

#define SAMPLE_ADDRESS "name@example.com"

constexpr struct
{
    int id;
    int limit;
} edits[] = {
    { AccountEdit, 32 }, { NameEdit, 32 }, { MobileEdit, MobileDigits }, { EmailEdit, NoLimit }, { DocumentEdit, 32 }, { BirthdayEdit, 8 },
    { PostcodeEdit, 6 }, { AddressEdit, 256 }, { OfficePhoneEdit, 32 }, { HomePhoneEdit, 32 }, { FaxEdit, 32 },
};

constexpr COLORREF Required = RGB(225, 0, 0), OneOfBoth = RGB(0, 0, 192);
constexpr struct
{
    int id;
    COLORREF color;
} fieldLabels[] = {
    { AccountLabel, Required }, { PasswordLabel, Required }, { RepeatLabel, Required }, { NameLabel, Required },
    { MobileLabel, OneOfBoth }, { EmailLabel, OneOfBoth },
};

constexpr struct
{
    int id;
    const char* text;
} helpLabels[] = {
    { AccountHelp, "请输入4-32个字符的用户账号。" },
    { PasswordHelp, "请输入6-20个字符的密码。" },
    { RepeatHelp, "请重新输入密码。" },
    { NameHelp, "请输入4-32个字符的用户姓名。" },
    { ContactHelp, "移动电话和电子邮箱任填一项即可，也可同时填写，邮箱格式：" SAMPLE_ADDRESS },
    { DocumentHelp, "请输入32字符以内的证件号码。" },
    { BirthdayHelp, "请输入数字形式生日，例如 19800101。" },
    { PostcodeHelp, "请输入6位邮政编码。" },
    { AddressHelp, "请输入您的联系地址。" },
    { OfficePhoneHelp, "请输入您的办公电话，多个以\";\"(分号)隔开。" },
    { HomePhoneHelp, "请输入您的家庭电话，多个以\";\"(分号)隔开。" },
    { FaxHelp, "请输入您的传真电话，多个以\";\"(分号)隔开。" },
};

void FillBox(CComboBox& box, std::initializer_list<const char*> items, const char* chosen)
{
    for (const char* item : items)
        box.AddString(item);
    box.SetCurSel(box.FindStringExact(-1, chosen));
}

bool IsPhoneKey(WPARAM key)
{
    if (key == VK_BACK || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE)
        return true;
    return ((key >= '0' && key <= '9') || key == VK_OEM_1 || key == VK_OEM_MINUS) && !IsKeyDown(VK_SHIFT);
}

bool IsEmailAddress(std::string_view address)
{
    const size_t at = text::Find(address, '@');
    return at != std::string_view::npos && text::Find(address, '.', at) != std::string_view::npos;
}

// The first button is 男, which the broker counts as 1; 女 is 0.
int SexNumber(int button) { return button < 0 ? -1 : 1 - button; }

} // namespace

BEGIN_MESSAGE_MAP(CSignUpDialog, CAccountDialog)
    ON_BN_CLICKED(AdvancedCheck, OnAdvanced)
    ON_BN_CLICKED(SignUpButton, OnSignUp)
    ON_BN_CLICKED(CancelButton, OnCancel)
    ON_CONTROL(EN_MAXTEXT, PasswordEdit, OnPasswordCut)
    ON_CONTROL(EN_MAXTEXT, RepeatEdit, OnPasswordCut)
END_MESSAGE_MAP()

CSignUpDialog::CSignUpDialog(const HostContext& context) : CAccountDialog({ Template, CodeEdit, CodePlace, broker::SignUp }, context) {}

void CSignUpDialog::DoDataExchange(CDataExchange* exchange)
{
    m_passwordEdit.Replace(GetHost(), *this, PasswordEdit);
    m_repeatEdit.Replace(GetHost(), *this, RepeatEdit);
    for (const auto& label : fieldLabels)
        m_labels[label.id].Replace(GetHost(), *this, label.id);
    for (const auto& label : helpLabels)
        m_labels[label.id].Replace(GetHost(), *this, label.id);

    DDX_Control(exchange, DocumentTypeBox, m_documentType);
    DDX_Control(exchange, EducationBox, m_education);
    DDX_Radio(exchange, MaleButton, m_sex);
    for (const auto& [id, limit] : edits) {
        DDX_Text(exchange, id, m_texts[id]);
        if (limit != NoLimit)
            DDV_MaxChars(exchange, m_texts[id], limit);
    }
}

bool CSignUpDialog::OnInitDialog()
{
    CAccountDialog::OnInitDialog();
    FillBox(m_documentType, { "身份证", "军官证", "士兵证", "回乡证", "户口本", "外国护照", "警官证", "其他证件" }, "身份证");
    FillBox(m_education, { "博士", "硕士", "本科", "大专", "中专", "高中", "初中一下", "其他" }, "本科");
    for (const auto& [id, color] : fieldLabels)
        m_labels[id].SetTextColor(color);
    for (const auto& [id, text] : helpLabels)
        m_labels[id].SetText(text);
    m_passwordEdit.SetMaxLength(LongestPassword);
    m_repeatEdit.SetMaxLength(LongestPassword);
    Unfold(false);
    return true;
}

bool CSignUpDialog::TranslateInput(MSG* message)
{
    const CWnd* focus = GetFocus();
    const int id = focus ? focus->GetDlgCtrlID() : 0;
    const bool isInPhoneField = id == OfficePhoneEdit || id == HomePhoneEdit || id == FaxEdit;
    return (isInPhoneField && message->message == WM_KEYDOWN && !IsPhoneKey(message->wParam)) || CAccountDialog::TranslateInput(message);
}

// ---- The optional section

void CSignUpDialog::OnAdvanced() { Unfold(IsDlgButtonChecked(AdvancedCheck) != 0); }

// In the template's order the section reaches from its group to the separator; what follows moves with the lower edge.
void CSignUpDialog::Unfold(bool isUnfolded)
{
    if (isUnfolded == m_isUnfolded)
        return;
    m_isUnfolded = isUnfolded;
    const int growth = isUnfolded ? OptionalHeight : -OptionalHeight;

    CWnd* item = GetDlgItem(OptionalGroup);
    for (; item->GetDlgCtrlID() != CodeLabel; item = item->GetNextSibling()) {
        item->ShowWindow(isUnfolded ? SW_SHOWNOACTIVATE : SW_HIDE);
        item->EnableWindow(isUnfolded);
    }
    CRect rect;
    for (; item; item = item->GetNextSibling()) {
        item->GetWindowRect(&rect);
        ScreenToClient(&rect);
        rect.OffsetRect(0, growth);
        item->MoveWindow(rect);
    }
    GetWindowRect(&rect);
    rect.bottom += growth;
    MoveWindow(rect);
    CenterWindow();
    Invalidate();
}

// ---- Signing up

void CSignUpDialog::OnSignUp()
{
    if (IsAwaitingReply() || !UpdateData())
        return;
    if (CheckAccount() && CheckPassword() && CheckPerson() && CheckCode())
        Connect("");
    else
        WipePasswords();
}

bool CSignUpDialog::CheckAccount()
{
    const std::string& account = m_texts[AccountEdit];
    if (account.empty())
        return Refuse(AccountEdit);
    return account.size() >= ShortestName || Refuse(AccountEdit, "您的输入的用户账号不能小与 4 位！");
}

bool CSignUpDialog::CheckPassword()
{
    CTypedPassword repeat;
    m_passwordEdit.GetText(m_password);
    m_repeatEdit.GetText(repeat);
    const std::string_view password = m_password.View();
    if (password.empty())
        return Refuse(PasswordEdit);
    if (password.size() < ShortestPassword)
        return Refuse(PasswordEdit, text::Format("对不起，您的密码不能小与 %d 位！", ShortestPassword));
    if (repeat.View().empty())
        return Refuse(RepeatEdit);
    return repeat.View() == password || RefuseRepeat(m_repeatEdit, RepeatEdit, "您两次输入的密码不一致，请重新输入！");
}

bool CSignUpDialog::CheckPerson()
{
    const std::string& mobile = m_texts[MobileEdit];
    const std::string& email = m_texts[EmailEdit];
    if (m_texts[NameEdit].size() < ShortestName)
        return Refuse(NameEdit);
    if (!mobile.empty() && mobile.size() < MobileDigits)
        return Refuse(MobileEdit, "请输入11位完整手机号");
    if (mobile.empty() && email.empty())
        return Refuse(MobileEdit, "请至少填写移动电话或者电子邮箱中心的一项！");
    if (!email.empty() && !IsEmailAddress(email))
        return Refuse(EmailEdit, "您输入的电子邮件格式不正确，请按照类似 \"" SAMPLE_ADDRESS "\" 的格式输入！");
    return true;
}

void CSignUpDialog::FillJob(addin::ITcJob& job)
{
    const auto setText = [&](int field, int edit) { job.SetText(field, m_texts[edit].c_str(), false); };
    setText(broker::NameField, NameEdit);
    setText(broker::AccountField, AccountEdit);
    job.SetText(broker::PasswordField, m_password.Get(), true);
    job.SetInt(broker::DocumentTypeField, m_documentType.GetCurSel() + 1);
    setText(broker::DocumentNumberField, DocumentEdit);
    job.SetInt(broker::SexField, SexNumber(m_sex));
    setText(broker::BirthdayField, BirthdayEdit);
    setText(broker::PostcodeField, PostcodeEdit);
    setText(broker::AddressField, AddressEdit);
    setText(broker::OfficePhoneField, OfficePhoneEdit);
    setText(broker::HomePhoneField, HomePhoneEdit);
    setText(broker::FaxField, FaxEdit);
    setText(broker::MobileField, MobileEdit);
    setText(broker::EmailField, EmailEdit);
    job.SetInt(broker::EducationField, m_education.GetCurSel() + 1);
}

void CSignUpDialog::ShowSuccess()
{
    const char* account = m_texts[AccountEdit].c_str();
    ShowMessage(
        text::Format("注册成功！您注册的用户名是：%s，请在“登录方式”中选择“用户帐号”进行登录。", account), "注册成功", MB_ICONINFORMATION);
}

void CSignUpDialog::OnWaiting(bool isWaiting)
{
    GetHost().SetBusy(isWaiting);
    if (isWaiting)
        GotoDlgCtrl(GetDlgItem(CodeEdit)); // the keys must not stay with a button that takes none
    EnableDlgItem(SignUpButton, !isWaiting);
}

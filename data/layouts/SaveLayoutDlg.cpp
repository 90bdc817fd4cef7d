#include "data/layouts/SaveLayoutDlg.h"

#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

constexpr int LongestName = 49;
constexpr int LongestInitials = 19;
constexpr int QuickCommandLength = 4;

int NumberOf(std::string_view quickCommand) { return text::ToInt(quickCommand.substr(1)); }

} // namespace

BEGIN_MESSAGE_MAP(CSaveLayoutDlg, CDialog)
    ON_EN_CHANGE(NameEdit, OnNameChanged)
END_MESSAGE_MAP()

void CSaveLayoutDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, ShortNameEdit, m_shortName);
    DDX_Control(exchange, MessageLine, m_message);
    DDX_Text(exchange, NameEdit, Name);
    DDV_MaxChars(exchange, Name, LongestName);
    DDX_Text(exchange, ShortNameEdit, ShortName);
    DDV_MaxChars(exchange, ShortName, LongestName);
    DDX_Text(exchange, QuickCommandEdit, QuickCommand);
    DDV_MaxChars(exchange, QuickCommand, QuickCommandLength);
    DDX_Check(exchange, LeavesCheck, KeyGuyToExtern);
}

bool CSaveLayoutDlg::OnInitDialog()
{
    QuickCommand = "." + FormatLayoutNumber(GetFreeLayoutNumber());
    if (const int same = FindLayoutByFile(ShortName, ScreenLayoutRecord::Custom); same >= 0 && g_layouts[same].displayName == Name) {
        EditedIndex = same;
        QuickCommand = g_layouts[same].Shortcut();
        KeyGuyToExtern = g_layouts[same].leavesForInstrument;
    }
    CDialog::OnInitDialog();
    m_isFilled = true;
    m_shortName.SetFilter(FilterName);
    SetWindowText(Title);
    if (g_state.traditionalChinese)
        m_message.SetText("注意:版面的名字请用英文或数字.");
    return true;
}

void CSaveLayoutDlg::OnNameChanged()
{
    if (m_isFilled)
        SetDlgItemText(
            ShortNameEdit, text::Upper(CFilterEdit::KeepAllowed(FilterName, GetPYStr(GetDlgItemText(NameEdit), LongestInitials))));
}

template <typename Fits>
bool CSaveLayoutDlg::HasOtherLayout(Fits fits) const
{
    for (int i = 0; i < std::ssize(g_layouts); ++i) {
        if (i != EditedIndex && g_layouts[i].kind == ScreenLayoutRecord::Custom && fits(g_layouts[i]))
            return true;
    }
    return false;
}

const char* CSaveLayoutDlg::FindMistake() const
{
    if (QuickCommand.empty())
        return "快捷命令为空，请重新输入！";
    // Files and the list find their names in any letter case.
    const auto hasSameName = [this](const ScreenLayoutRecord& other) {
        return text::EqualNoCase(other.shortName, ShortName) || text::EqualNoCase(other.displayName, Name);
    };
    if (HasOtherLayout(hasSameName))
        return "名字或存盘简称有重复,请重新输入!";
    if (ShortName.empty() || Name.empty())
        return "名字为空，请重新输入！";
    if (!files::IsSafeName(ShortName + ".sp"))
        return "存盘简称不能用作文件名,请重新输入!";
    if (QuickCommand.size() != QuickCommandLength)
        return "快捷命令长度不匹配!格式为.0??";
    if (QuickCommand[0] != '.')
        return "快捷命令格式错误!格式为.0??";
    const int number = NumberOf(QuickCommand);
    if (number < 1 || number > MostCustomLayouts)
        return "快捷命令数字范围不对!格式为.0??";
    if (HasOtherLayout([number](const ScreenLayoutRecord& other) { return other.number == number; }))
        return "已有版面用此快捷命令!";
    return nullptr;
}

void CSaveLayoutDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    Name = std::string(text::Trim(Name));
    ShortName = std::string(text::Trim(ShortName));
    if (const char* mistake = FindMistake())
        m_message.SetTextColor(RGB(255, 0, 0)).SetText(mistake);
    else
        EndDialog(IDOK);
}

ScreenLayoutRecord CSaveLayoutDlg::GetLayout() const
{
    return { .shortName = ShortName, .displayName = Name, .number = NumberOf(QuickCommand), .leavesForInstrument = KeyGuyToExtern };
}

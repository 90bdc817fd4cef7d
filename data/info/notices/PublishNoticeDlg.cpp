/*
 * Lets a user of the editor level write a notice for one group and hands it to the session watch
 * as the raw bytes of a record. The command opens the dialog only while the quote link is up, the
 * watch runs and nothing else is being published. OnOK checks the input and fills the public
 * notice, which the command reads after the modal loop has ended with IDOK.
 */
#include "data/info/notices/PublishNoticeDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/SessionWatch.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

// The position in the list gives the number that is sent: OnOK adds 1 to it, so the third entry
// goes out as group 3. Reordering changes who gets a notice.
constexpr const char* groups[] = {
    "普通用户", "体验用户", "VIP用户", "核心用户", "超级用户/总编", "用户组6", "用户组7", "用户组8", "用户组9", "用户组10",
};
constexpr int EditorLevel = 5;
constexpr int LongestContent = 2000;
constexpr size_t LongestImport = 6000;

bool IsEditor() { return GetUserLevel() == EditorLevel; }

// The session watch carries it to the user service.
void PublishNotice(CWnd& frame)
{
    if (!IsEditor())
        return;
    if (!g_bHqConnected || !g_sessionWatch.IsRunning())
        ShowMessageBox(frame.m_hWnd, "脱机状态下不能发布!", MB_ICONWARNING);
    else if (g_sessionWatch.IsPublishing())
        ShowMessageBox(frame.m_hWnd, "通告正在发布中,请稍侯再试!", MB_ICONWARNING);
    else if (CPublishNoticeDlg dialog(&frame); dialog.DoModal() == IDOK)
        g_sessionWatch.PublishNotice({ reinterpret_cast<const char*>(&dialog.notice), sizeof dialog.notice });
}

const FrameCommand publishes(CommandPublishNotice, PublishNotice, {}, IsEditor);
const MenuEntry publishEntry(CommandPublishNotice, "发布通告", CommandHostNotice);

} // namespace

BEGIN_MESSAGE_MAP(CPublishNoticeDlg, CDialog)
    ON_BN_CLICKED(ImportButton, OnImport)
END_MESSAGE_MAP()

bool CPublishNoticeDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_group.SubclassDlgItem(GroupCombo, this);
    m_content.SubclassDlgItem(ContentEdit, this);
    m_lastDay.SubclassDlgItem(LastDayPicker, this);
    m_source.SubclassDlgItem(SourceEdit, this);
    for (const char* group : groups)
        m_group.AddString(group);
    m_group.SetCurSel(0);
    m_content.LimitText(LongestContent);
    // Keeps one byte of the field for a terminating zero.
    m_source.LimitText(sizeof notice.source - 1);
    SetDateTimeCtrlRange(m_lastDay);
    m_lastDay.SetDate(AddDays(clocks::Today(), 1));
    return true;
}

void CPublishNoticeDlg::OnImport()
{
    CFileDialog ask(true, "txt", {}, OFN_HIDEREADONLY, "文本文件(*.txt)|*.txt|所有文件(*.*)|*.*||", this);
    if (ask.DoModal() == IDOK)
        Import(ask.GetPathName());
}

// A file may be longer than a notice: it is loaded whole, so that the editor can choose what to leave out.
void CPublishNoticeDlg::Import(const std::string& file)
{
    CFile source(file, CFile::modeRead);
    if (!source.IsOpen())
        return;
    std::string bytes(LongestImport + 1, '\0');
    // Shrinks the buffer to what was read, so a short file brings no zero bytes along.
    bytes.resize(source.Read(bytes.data(), bytes.size()));
    // The wider limit lets up to 6000 bytes in. Lowering it again doesn't cut what is loaded, so
    // OnOK has to measure the text itself.
    m_content.LimitText(LongestImport);
    m_content.SetWindowText(text::Cut(bytes, LongestImport));
    m_content.LimitText(LongestContent);
}

void CPublishNoticeDlg::OnOK()
{
    const std::string content = m_content.GetWindowText();
    if (m_group.GetCurSel() < 0)
        return;
    // An import can leave 2001 to 6000 bytes here. The dialog then stays open, with notice
    // untouched, until the text is cut.
    if (content.size() > LongestContent) {
        ShowMessageBox(m_hWnd, text::Format("通告内容不能超过%d个字节,现有%zu个字节!", LongestContent, content.size()), MB_ICONWARNING);
        return;
    }
    notice.group = static_cast<std::uint8_t>(m_group.GetCurSel() + 1);
    notice.lastDay = m_lastDay.GetDate();
    text::SetField(notice.source, m_source.GetWindowText());
    text::SetField(notice.content, content);
    CDialog::OnOK();
}

/*
 * A modal prompt that closes with IDOK once the trimmed name is neither empty nor among
 * ExistingNames. The caller fills that list before DoModal and reads Name afterwards.
 */
#include "qzvframe/common/DlgSaveBoard.h"

#include "platform/base/Text.h"
#include "qzvframe/common/QzvPane.h"

namespace
{

constexpr int SaveBoardDialog = 2731;
constexpr int NameEdit = 3085;

} // namespace

CDlgSaveBoard::CDlgSaveBoard(CWnd* parent) : CDialog(SaveBoardDialog, parent) {}

void CDlgSaveBoard::DoDataExchange(CDataExchange* exchange) { DDX_Text(exchange, NameEdit, Name); }

bool CDlgSaveBoard::OnInitDialog()
{
    CenterWindow(m_pParentWnd->GetTopLevelParent());
    return CDialog::OnInitDialog();
}

void CDlgSaveBoard::OnOK()
{
    UpdateData();
    // Trimmed before both checks, so padding can't get round the duplicate test.
    Name = std::string(text::Trim(Name));
    if (Name.empty())
        ShowNotice(this, "模式板名称不能为空!");
    else if (std::ranges::find(ExistingNames, Name) != ExistingNames.end())
        ShowNotice(this, "该模式板名称已存在，请重新命名!");
    else
        EndDialog(IDOK);
}

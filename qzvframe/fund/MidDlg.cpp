#include "qzvframe/fund/MidDlg.h"

#include "platform/base/Text.h"
#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/fund/FundIds.h"

namespace
{

constexpr char ExpressionTip[] = "逻辑关系运算式";
constexpr int Gap = 8;

} // namespace

BEGIN_MESSAGE_MAP(CMidDlg, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_COMMAND_RANGE(CommandFetch, CommandManageIndicators, OnOwnersCommand)
    ON_COMMAND_RANGE(CommandUnion, CommandIntersection, OnJoin)
END_MESSAGE_MAP()

int CMidDlg::OnCreate(CREATESTRUCT*)
{
    m_buttons.Create(this, { { CommandFetch, "提取数据" }, { CommandExport, "数据导出" }, { CommandManageIndicators, "指标管理" } });
    m_expression.Create(PaneStyle, {}, this, ExpressionEditId);
    m_expression.SetTipText(ExpressionTip);
    m_union.Create("并集", PaneStyle | BS_RADIOBUTTON, {}, this, CommandUnion);
    m_intersection.Create("交集", PaneStyle | BS_RADIOBUTTON, {}, this, CommandIntersection);
    for (CWnd* control = GetFirstChild(); control; control = control->GetNextSibling())
        control->SetFont(&PaneFont());
    m_union.SetCheck(BST_CHECKED);
    return 0;
}

void CMidDlg::OnSize(unsigned, int width, int)
{
    const int radioWidth = CheckMarkWidth + PaneTextWidth(m_union.GetWindowText()) + Gap;
    const int left = m_buttons.GetRight();
    const int right = std::max(left, width - 2 * radioWidth - Gap);
    m_expression.MoveWindow(left, ButtonMargin, right - left, ButtonHeight);
    m_union.MoveWindow(right + Gap, ButtonMargin, radioWidth, ButtonHeight);
    m_intersection.MoveWindow(right + Gap + radioWidth, ButtonMargin, radioWidth, ButtonHeight);
}

std::string CMidDlg::GetExpression() const
{
    const std::string expression(text::Trim(m_expression.GetWindowText()));
    return expression == ExpressionTip ? std::string() : expression;
}

void CMidDlg::JoinAnew(int conditionCount)
{
    m_conditionCount = conditionCount;
    OnJoin(CommandUnion);
}

void CMidDlg::OnJoin(int id)
{
    CheckRadioButton(CommandUnion, CommandIntersection, id);
    if (m_conditionCount == 0)
        return;
    std::vector<std::string> terms;
    for (int row = 1; row <= m_conditionCount; ++row)
        terms.push_back(text::Format("#%d", row));
    m_expression.SetWindowText(JoinTexts(terms, id == CommandIntersection ? " and " : " or "));
}

/*
 * Adds the user's own indicators to the shared indicator tree and turns what is picked there into
 * conditions of the editor pane. User indicators are handled here, system ones go through the base
 * class and come back by ChooseIndicator. The live panes are listed in g_panes so that a change to
 * the user's list reaches all of them.
 */
#include "qzvframe/fund/IndexWnd.h"

#include "qzvframe/common/FramePaths.h"
#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/fund/FundIds.h"
#include "qzvframe/fund/ModifyParemWnd.h"

namespace
{

constexpr CIndicatorTreePane::Setup FundSetup {
    .className = "CIndexWnd",
    .kind = BoardKind::Fund,
    .tabBarId = IndexTabBarId,
    .indicatorsCommand = CommandIndicatorsTab,
    .templatesCommand = CommandTemplatesTab,
    .indicatorTreeId = IndicatorTreeId,
    .templateTreeId = TemplateTreeId,
    .searchFieldId = IndexSearchId,
    .indicatorActivated = 3027,
    .indicatorSelected = 3028,
    .templateActivated = 3029,
    .templateSelected = 3030,
    .searchPicked = 3031,
};

// Holds plain pointers without owning them: the constructor adds a pane and the destructor takes
// it out.
std::vector<CIndexWnd*> g_panes;

} // namespace

BEGIN_MESSAGE_MAP(CIndexWnd, CIndicatorTreePane)
    ON_WM_CREATE()
END_MESSAGE_MAP()

CIndexWnd::CIndexWnd(CModifyParemWnd& editor)
    : CIndicatorTreePane(FundSetup, JJSysIndexPath, JJUserTemplatePath), m_editor(editor),
      m_userIndicators(UserIndicatorList::Open(JJUserIndexPath))
{
    g_panes.push_back(this);
}

CIndexWnd::~CIndexWnd() { std::erase(g_panes, this); }

int CIndexWnd::OnCreate(CREATESTRUCT* how)
{
    // The base class goes first, because the folder below is added to its tree.
    CIndicatorTreePane::OnCreate(how);
    m_userGroup = IndicatorTree().AddFolder(nullptr, "我的指标");
    FillUserGroup();
    if (const std::string failure = m_userIndicators->TakeReadFailure(); !failure.empty())
        MessageBox(failure, "读取Py脚本文件错误", MB_ICONERROR);
    return 0;
}

void CIndexWnd::RefreshUserIndicators()
{
    for (CIndexWnd* pane : g_panes) {
        // A pane is listed from its construction on, before it has a window or a tree to fill.
        if (!IsWindow(pane->m_hWnd))
            continue;
        pane->FillUserGroup();
        for (const std::string& name : pane->m_editor.ChosenUser()) {
            if (!pane->m_userIndicators->Find(name))
                pane->m_editor.DeleteCondition(name);
        }
    }
}

void CIndexWnd::FillUserGroup()
{
    TListTree& tree = IndicatorTree();
    // Always takes the first child until none is left, so no handle of a deleted item is used to
    // step on.
    while (HTREEITEM item = tree.GetChildItem(m_userGroup))
        tree.DeleteItem(item);
    for (const UserIndicator& indicator : m_userIndicators->GetAll())
        tree.AddItem(m_userGroup, indicator.Name);
    tree.SetOpenList(m_userGroup);
}

void CIndexWnd::ActivateItem(HTREEITEM item)
{
    HTREEITEM parent = item ? IndicatorTree().GetParentItem(item) : nullptr;
    // Top-level items are folders, the user's group among them, and cannot become conditions.
    if (!parent)
        return;
    if (parent != m_userGroup)
        return CIndicatorTreePane::ActivateItem(item);
    if (const UserIndicator* indicator = m_userIndicators->Find(IndicatorTree().GetItemText(item)))
        m_editor.AddUserIndicators({ indicator });
}

void CIndexWnd::ChooseIndicator(const SysIndicatorRec& indicator) { m_editor.AddSystemIndicators({ &indicator }); }

void CIndexWnd::ApplyTemplate(const tagMyBoard& board)
{
    std::vector<const SysIndicatorRec*> system;
    std::vector<const UserIndicator*> usersOwn;
    std::vector<std::string> missing;
    // All keys are looked up before the old conditions are deleted. A system indicator wins over a
    // user's one of the same name, and system conditions are added first whatever the order of the
    // keys. With one key of each kind and one unknown, two conditions result and the notice names
    // the third.
    for (const std::string& key : board.keys) {
        if (const SysIndicatorRec* indicator = FindIndicator(key))
            system.push_back(indicator);
        else if (const UserIndicator* own = m_userIndicators->Find(key))
            usersOwn.push_back(own);
        else
            missing.push_back(key);
    }
    m_editor.DeleteAllConditions();
    m_editor.AddSystemIndicators(system);
    m_editor.AddUserIndicators(usersOwn);
    if (!missing.empty())
        ShowNotice(this, "该方案中的以下指标已不存在:\n" + JoinTexts(missing, "\n"));
}

tagMyBoard CIndexWnd::MakeTemplate() const { return { .keys = m_editor.ChosenSys(), .userKeys = m_editor.ChosenUser() }; }

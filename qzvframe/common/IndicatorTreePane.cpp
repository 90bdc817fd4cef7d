/*
 * Runs two trees that share one area below a tab bar. A worker reads the indicator index and posts
 * a message; GetIndicators then takes the result over and fills the tree, or does so earlier, by
 * waiting, if someone needs the index first. Template items carry a position in m_templates, so
 * FillTemplateTree renews list and tree together. Commands and notifications have numbers from the
 * setup and are sorted out in OnCommand and WindowProc, which lead to the virtual hooks of the
 * derived pane.
 */
#include "qzvframe/common/IndicatorTreePane.h"

#include "platform/base/Files.h"
#include "qzvframe/common/DlgSaveBoard.h"

namespace
{

constexpr unsigned WM_INDICATORS_READ = WM_APP + 1;
constexpr int SearchFieldHeight = 25;
constexpr char SearchTip[] = "拼音搜索";

enum Tab { IndicatorsTab, TemplatesTab };

} // namespace

BEGIN_MESSAGE_MAP(CIndicatorTreePane, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
END_MESSAGE_MAP()

CIndicatorTreePane::CIndicatorTreePane(const Setup& setup, std::string sysIndexPath, std::string templatePath)
    : CQzvPane(setup.className), m_setup(setup), m_sysIndexPath(std::move(sysIndexPath)),
      m_templateFile(std::move(templatePath), setup.kind)
{}

CIndicatorTreePane::~CIndicatorTreePane()
{
    DestroyWindow(); // while the members that its handlers use are still there
}

int CIndicatorTreePane::OnCreate(CREATESTRUCT*)
{
    m_tabBar =
        CreateTabBar(this, m_setup.tabBarId, { { "待选指标", m_setup.indicatorsCommand }, { "我的模板", m_setup.templatesCommand } });
    m_indicatorTree = TListTree::CreatTListTree(this, {}, PaneStyle | WS_BORDER, m_setup.indicatorTreeId);
    // The tree reports to this window under these two numbers; WindowProc acts on the first.
    m_indicatorTree->SetNotify(m_hWnd, m_setup.indicatorActivated, m_setup.indicatorSelected);
    m_templateTree = TListTree::CreatTListTree(this, {}, PaneStyle | WS_BORDER, m_setup.templateTreeId);
    m_templateTree->SetNotify(m_hWnd, m_setup.templateActivated, m_setup.templateSelected);
    m_searchField.Create(PaneStyle, {}, this, m_setup.searchFieldId);
    m_searchField.SetTipText(SearchTip);
    m_searchField.SetFont(&PaneFont());
    m_searchBox.reset(CreateSearchBox(this, &SearchBoxSize, m_setup.searchPicked, 0));
    ShowTab(IndicatorsTab);

    const auto layout = m_setup.kind == BoardKind::Stock ? SysIndex::FolderPaths : SysIndex::NestedGroups;
    // Path, layout and window handle are captured by value, so the worker never touches the pane.
    // The future of std::async waits for the worker when it is destroyed, so the thread can't
    // outlive the pane.
    m_loading = std::async(std::launch::async, [path = m_sysIndexPath, layout, window = m_hWnd] {
        SysIndex index = ReadSysIndex(path, layout);
        ::PostMessage(window, WM_INDICATORS_READ);
        // The message may be handled before this return makes the future ready; get() then waits
        // for the rest. It is posted because a sent message would block the worker while the
        // window's thread waits in get().
        return index;
    });
    FillTemplateTree();
    return 0;
}

void CIndicatorTreePane::OnSize(unsigned, int width, int height) { PlaceTrees(width, height); }

void CIndicatorTreePane::PlaceTrees(int width, int height)
{
    // Without the tab bar the trees don't exist yet either, so a size that comes before OnCreate
    // is ignored.
    if (!m_tabBar)
        return;
    // At height 300 the trees reach from 22 to 275 and the search field from there to 300. At
    // height 30 the maximum keeps the bottom at 22, so the trees become empty instead of getting a
    // negative height.
    const CRect trees(0, TabBarHeight, width, std::max(TabBarHeight, height - SearchFieldHeight));
    m_tabBar->MoveWindow(0, 0, width, TabBarHeight);
    m_indicatorTree->MoveWindow(trees);
    m_templateTree->MoveWindow(trees);
    m_searchField.MoveWindow(0, trees.bottom, width, SearchFieldHeight);
}

void CIndicatorTreePane::ShowTab(int tab)
{
    m_tabBar->SetCurLabel(tab);
    // Shown without activation, so that changing tabs, also from a search, doesn't activate the
    // tree.
    m_indicatorTree->ShowWindow(tab == IndicatorsTab ? SW_SHOWNOACTIVATE : SW_HIDE);
    m_templateTree->ShowWindow(tab == TemplatesTab ? SW_SHOWNOACTIVATE : SW_HIDE);
}

// ---- Messages. Each kind of window has numbers of its own for them, so they can't stand in the map.

bool CIndicatorTreePane::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // The low word is the command or control id, the high word the notification code. Only the
    // search field needs the code checked; its other notifications go to the base class.
    const int id = LOWORD(wParam);
    if (id == m_setup.indicatorsCommand)
        ShowTab(IndicatorsTab);
    else if (id == m_setup.templatesCommand)
        ShowTab(TemplatesTab);
    else if (id == m_setup.searchFieldId && HIWORD(wParam) == EN_CHANGE)
        OnSearchChanged();
    else
        return CQzvPane::OnCommand(wParam, lParam);
    return true;
}

LRESULT CIndicatorTreePane::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_INDICATORS_READ) {
        GetIndicators();
    } else if (message == m_setup.indicatorActivated) {
        ActivateItem(reinterpret_cast<HTREEITEM>(wParam));
    } else if (message == m_setup.templateActivated) {
        // A notification without an item gives null here and does nothing.
        if (const tagMyBoard* board = TemplateOf(reinterpret_cast<HTREEITEM>(wParam)))
            ApplyTemplate(*board);
    } else if (message == m_setup.searchPicked) {
        OnSearchPicked(PickedName(wParam));
    } else {
        // The two selection numbers aren't handled above, so they pass through here; a derived
        // pane that wants them must take them before calling this method.
        return CQzvPane::WindowProc(message, wParam, lParam);
    }
    return 0;
}

bool CIndicatorTreePane::PreTranslateMessage(MSG* message)
{
    const bool isSearchKey = message->message == WM_KEYDOWN && message->hwnd == m_searchField.m_hWnd;
    // The search box sees each message first, before Escape and Return are treated below.
    const bool isTaken = m_searchBox && m_searchBox->FilterMessage(message);
    if (isSearchKey && message->wParam == VK_ESCAPE) {
        m_searchField.SetWindowText({});
        // Called directly to hide the list, whatever the search box made of the key.
        OnSearchChanged();
        return true;
    }
    // Return in the search field ends here even if the search box had no use for it.
    return isTaken || (isSearchKey && message->wParam == VK_RETURN) || CQzvPane::PreTranslateMessage(message);
}

// ---- Indicators

const SysIndex& CIndicatorTreePane::GetIndicators()
{
    // get() leaves the future invalid, so the tree is filled once, whether the posted message or
    // an early caller comes first. The index must be in m_index before Fill, because m_items keeps
    // pointers into it; replacing m_index later would leave them dangling.
    if (m_loading.valid()) {
        m_index = m_loading.get();
        m_items.Fill(m_index, *m_indicatorTree, m_searchBox.get());
    }
    return m_index;
}

const SysIndicatorRec* CIndicatorTreePane::GetSelectedIndicator() const { return m_items.IndicatorOf(m_indicatorTree->GetSelectedItem()); }

void CIndicatorTreePane::ActivateItem(HTREEITEM item)
{
    if (const SysIndicatorRec* indicator = m_items.IndicatorOf(item))
        ChooseIndicator(*indicator);
}

void CIndicatorTreePane::OnSearchChanged()
{
    if (!m_searchBox)
        return;
    const std::string typed = m_searchField.GetWindowText();
    // Text equal to the tip counts as nothing typed.
    if (typed.empty() || typed == SearchTip)
        return m_searchBox->Hide();

    // The names reach the search box when the tree is filled, so a search during loading has to
    // wait for that.
    GetIndicators();
    CRect field;
    m_searchField.GetWindowRect(&field);
    m_searchBox->Search(typed, field.TopLeft(), false);
}

void CIndicatorTreePane::OnSearchPicked(std::string_view key)
{
    if (key.empty())
        return;
    // The tab is changed first, so that the item is shown in a visible tree.
    if (HTREEITEM item = m_items.ItemOf(key)) {
        ShowTab(IndicatorsTab);
        m_indicatorTree->GoToItem(item);
    }
    // Cleared even if the key has no item, ready for the next search.
    m_searchField.SetWindowText({});
}

// ---- Templates

void CIndicatorTreePane::FillTemplateTree()
{
    m_templateTree->DeleteAllItems();
    m_templates = m_templateFile.Load();
    // The position becomes the item's data, by which TemplateOf finds the template again.
    for (size_t at = 0; at < m_templates.size(); ++at)
        m_templateTree->AddItem(nullptr, m_templates[at].name, at);
}

const tagMyBoard* CIndicatorTreePane::TemplateOf(HTREEITEM item) const
{
    // The pointer is good until the next FillTemplateTree, which replaces the vector.
    return item ? &m_templates.at(m_templateTree->GetItemData(item)) : nullptr;
}

std::vector<std::string> CIndicatorTreePane::TemplatesWith(std::string_view key) const
{
    std::vector<std::string> names;
    // Read afresh, because m_templates is only as new as the last fill and the file may have
    // changed since. A template is named once even if it holds the key several times.
    for (const tagMyBoard& board : m_templateFile.Load()) {
        if (std::ranges::count(board.keys, key) > 0)
            names.push_back(board.name);
    }
    return names;
}

void CIndicatorTreePane::SaveTemplate()
{
    // Taken before the dialog opens, so what is saved is the choice at the time of the command.
    tagMyBoard board = MakeTemplate();
    if (board.keys.empty() && board.userKeys.empty())
        return;

    CDlgSaveBoard dialog(this);
    // Loaded again here, so names that reached the file since the last fill are refused too.
    for (const tagMyBoard& existing : m_templateFile.Load())
        dialog.ExistingNames.push_back(existing.name);
    if (dialog.DoModal() != IDOK)
        return;

    board.name = dialog.Name;
    if (!m_templateFile.Add(board))
        return ShowNotice(this, "保存模板失败!\n" + files::LastErrorText());
    FillTemplateTree();
    ShowTab(TemplatesTab);
    // Takes the last template as the new one. Roots count from zero: with five templates this is
    // root 4.
    m_templateTree->GoToItem(m_templateTree->GetRoot(static_cast<int>(m_templates.size()) - 1));
}

void CIndicatorTreePane::DeleteTemplate()
{
    const tagMyBoard* board = TemplateOf(m_templateTree->GetSelectedItem());
    if (!board)
        return ShowNotice(this, "请先选择要删除的模板!");

    // Copied, because board points into m_templates, and a refill while the question is open would
    // invalidate it.
    const std::string name = board->name;
    ShowTab(TemplatesTab);
    // The pane may be destroyed while the question is open; the handle can be tested without
    // touching members.
    const HWND self = m_hWnd;
    if (GetTopLevelParent()->MessageBox("  确认要删除该模板吗?", NoticeCaption, MB_OKCANCEL | MB_ICONQUESTION) != IDOK || !IsWindow(self))
        return;
    if (!m_templateFile.Remove(name))
        return ShowNotice(this, "删除模板失败!\n" + files::LastErrorText());
    FillTemplateTree();
}

// A main frame with all that belongs to one: menu, bars on three sides, a page with a splitter.

#include "data/ids/FrameCommands.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Ui.h"

namespace
{

// Builds a small trading terminal's main frame as a child window within a gallery page. The page
// creates the frame first and then has it filled, because the menu and bars need an existing
// parent. Filling goes from menu to toolbar, side bar and status bar, and ends by opening a page
// whose frame and view are given by registered class names. The view holds a splitter with two
// lists, and both it and the side bar fit their content to the client area on each size message.
class CGalleryView : public CView
{
public:
    void OnInitialUpdate() override
    {
        // Comes before the lists, which are its children. They are created with an empty rectangle
        // and then handed over as panes.
        m_splitter.CreateHorizonal(this);
        for (int i = 0; i < 2; ++i) {
            m_lists[i].Create(LVS_REPORT | LVS_SHOWSELALWAYS | WS_CHILD | WS_VISIBLE, {}, &m_splitter, i + 1);
            constexpr const char* titles[] = { "代码", "名称", "现价", "涨幅%" };
            for (int column = 0; column < 4; ++column)
                m_lists[i].InsertColumn(column, titles[column], column > 1 ? LVCFMT_RIGHT : LVCFMT_LEFT, 76);
            for (const auto& [code, name, price, rise] : { std::array { "600000", "浦发银行", "9.86", "+1.23" },
                     { "600036", "招商银行", "35.10", "-0.42" }, { "601398", "工商银行", "5.02", "+0.20" } }) {
                // Inserting at the current count appends. The returned row is used for the
                // remaining columns.
                const int row = m_lists[i].InsertItem(m_lists[i].GetItemCount(), code);
                m_lists[i].SetItemText(row, 1, name);
                m_lists[i].SetItemText(row, 2, price);
                m_lists[i].SetItemText(row, 3, rise);
            }
            m_splitter.SetSplitterPane(i, &m_lists[i], false);
        }
        m_splitter.SetSplitterPos(120);
        // Size messages that came before the splitter existed were ignored, so the fitting is done
        // once by hand. The arguments are not used.
        OnSize(SIZE_RESTORED, 0, 0);
    }
    void OnSize(unsigned, int, int)
    {
        // A size message can arrive before OnInitialUpdate has created the splitter.
        if (m_splitter.m_hWnd)
            m_splitter.MoveWindow(GetClientRect());
    }
    DECLARE_MESSAGE_MAP()

private:
    CStaticSplitterWnd m_splitter;
    CListCtrl m_lists[2];
};
BEGIN_MESSAGE_MAP(CGalleryView, CView)
    ON_WM_SIZE()
END_MESSAGE_MAP()

const bool g_registered = RegisterWindowClass<CGalleryView>("CGalleryView") && RegisterWindowClass<CMDIChildWnd>("CGalleryChildFrame");

// A side bar that its tree fills.
class CGallerySide : public CControlBar
{
public:
    // Created and filled by the frame, with an empty rectangle; its size comes from OnSize.
    CTreeCtrl tree;
    void OnSize(unsigned, int, int) { tree.MoveWindow(GetClientRect()); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CGallerySide, CControlBar)
    ON_WM_SIZE()
END_MESSAGE_MAP()

class CGalleryFrame : public CMDIFrameWnd
{
public:
    void Fill()
    {
        CMenu menu;
        for (const char* title : { "系统(&S)", "报价(&Q)", "分析(&A)", "帮助(&H)" }) {
            CMenu entries;
            entries.AppendMenu(MF_STRING, 1, "连接行情主站");
            // The submenu is moved into the menu, so its entry has to be added before this.
            menu.AppendMenu(MF_STRING, std::move(entries), title);
        }
        SetMenu(std::move(menu));

        m_images.Create(16, 16);
        m_tools.Create(this);
        for (const int icon : { 4439, CommandQuotesPage, CommandIntradayPage, CommandKlinePage, 622, CommandConnect })
            m_images.AddIcon(icon);
        m_tools.GetToolBarCtrl().SetImageList(&m_images);
        // Counts the images in the list, so each button has one. The six icons give commands 10 to
        // 15, which are not the icon numbers.
        for (int i = 0; i < m_images.GetImageCount(); ++i)
            m_tools.GetToolBarCtrl().AddButton({ .command = 10 + i, .image = i });
        DockControlBar(&m_tools);

        m_side.Create(this, WS_VISIBLE, 30, CBRS_ALIGN_LEFT);
        m_side.SetThickness(130);
        m_side.SetSizable(80, 300);
        CTreeCtrl& tree = m_side.tree;
        tree.Create(TVS_HASBUTTONS | TVS_LINESATROOT | WS_CHILD | WS_VISIBLE, {}, &m_side, 1);
        HTREEITEM root = tree.InsertItem("品种");
        for (const char* name : { "上证Ａ股", "深证Ａ股", "自选股" })
            tree.InsertItem(name, root);
        // Expanding has an effect only on an item with children, so it follows the inserts.
        tree.Expand(root, TVE_EXPAND);
        DockControlBar(&m_side);

        m_status.Create(this);
        m_status.SetPanes({ { 0, 0, "就绪" }, { 0, 130, "主站已连接", RGB(31, 160, 110) }, { 0, 76, "15:00:03" } });

        // Static, so it outlives this call while the opened page remains. The two class names have
        // to match those registered above.
        static CDocTemplate page(CommandQuotesPage, "行情图", nullptr, "CGalleryChildFrame", "CGalleryView");
        page.OpenDocument(this);
    }

private:
    // Declared before the toolbar, which is given its address, and therefore destroyed after it.
    CImageList m_images;
    CToolBar m_tools;
    CGallerySide m_side;
    CStatusBar m_status;
};

const GalleryPage g_page("窗口", "主框架", { 640, 420 }, [](GalleryPanel& panel) {
    auto& frame = panel.Add<CGalleryFrame>();
    frame.Create("终端", { 0, 0, 640, 420 }, &panel, WS_CHILD | WS_VISIBLE);
    frame.Fill();
});

} // namespace

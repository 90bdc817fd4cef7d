#pragma once

// Lists with columns, trees, tabs, and the rows of small pictures that they show.

#include "platform/ui/Controls.h"

#include <memory>

// Notices that all of these send with WM_NOTIFY.
enum CommonNotice {
    NM_CLICK = -2,
    NM_DBLCLK = -3,
    NM_RETURN = -4,
    NM_RCLICK = -5,
    NM_SETFOCUS = -7,
    NM_KILLFOCUS = -8,
    NM_CUSTOMDRAW = -12,
};

// ---- Pictures of one size

enum ImageListFlag { ILC_MASK = 1, ILC_COLOR24 = 0x18, ILC_COLOR32 = 0x20 };

class CImageList
{
public:
    CImageList();
    ~CImageList();
    CImageList(CImageList&&) noexcept;
    CImageList& operator=(CImageList&&) noexcept;

    bool Create(int width, int height, unsigned flags = ILC_COLOR32, int initial = 0, int grow = 0);
    bool Create(int bitmapId, int width, int grow, COLORREF transparent); // a strip of the program's own pictures
    int Add(const CBitmap* bitmap, COLORREF transparent = 0xFFFFFFFF);    // as many as lie side by side in it; index of the first
    int AddIcon(int iconId);                                              // of the program's own, in the colour of the text around it
    int GetImageCount() const;

    struct Images;
    const std::shared_ptr<Images>& GetImages() const { return m_images; }

private:
    std::shared_ptr<Images> m_images;
};

// ---- Column header

enum HeaderFormat { HDF_LEFT = 0, HDF_RIGHT = 1, HDF_CENTER = 2, HDF_SORTDOWN = 0x200, HDF_SORTUP = 0x400 };
constexpr int HDN_ITEMCLICK = -302;
constexpr int HDN_ENDTRACK = -307;
struct NMHEADER
{
    NMHDR hdr;
    int iItem = 0;
    int iButton = 0;
};

class CHeaderCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    void SetItemText(int index, std::string_view text);
    bool GetItemRect(int index, CRect* rect) const;
};

// ---- List view

enum ListViewStyle : std::uint32_t {
    LVS_ICON = 0,
    LVS_REPORT = 1,
    LVS_TYPEMASK = 3,
    LVS_SINGLESEL = 4,
    LVS_SHOWSELALWAYS = 8,
    LVS_SORTASCENDING = 0x10,
    LVS_NOCOLUMNHEADER = 0x4000,
    LVS_NOSORTHEADER = 0x8000,
};
template <>
inline constexpr bool IsStyleFlag<ListViewStyle> = true;
enum ListViewExtendedStyle : std::uint32_t {
    LVS_EX_GRIDLINES = 1,
    LVS_EX_CHECKBOXES = 4,
    LVS_EX_FULLROWSELECT = 0x20,
};
enum ListViewFormat { LVCFMT_LEFT = 0, LVCFMT_RIGHT = 1, LVCFMT_CENTER = 2 };
enum ListViewState : unsigned { LVIS_FOCUSED = 1, LVIS_SELECTED = 2, LVIS_STATEIMAGEMASK = 0xF000 };
enum ListViewNext { LVNI_FOCUSED = 1, LVNI_SELECTED = 2 };
enum ListViewImages { LVSIL_NORMAL, LVSIL_SMALL, LVSIL_STATE };
enum ListViewWidth { LVSCW_AUTOSIZE = -1, LVSCW_AUTOSIZE_USEHEADER = -2 };
enum ListViewNotice {
    LVN_ITEMCHANGED = -101,
    LVN_COLUMNCLICK = -108,
    LVN_ITEMACTIVATE = -114,
    LVN_KEYDOWN = -155,
};
constexpr unsigned LVIF_STATE = 8;
struct NMLISTVIEW
{
    NMHDR hdr;
    int iItem = -1; // -1: beside all items
    int iSubItem = 0;
    unsigned uNewState = 0;
    unsigned uOldState = 0;
    unsigned uChanged = 0;
    CPoint ptAction;
    std::uintptr_t lParam = 0;
};
using NMITEMACTIVATE = NMLISTVIEW;
struct NMKEYDOWN
{
    NMHDR hdr;
    int wVKey = 0;
};

// Custom drawing of lists and trees: NM_CUSTOMDRAW comes before each cell and may change its colours.
struct NMCUSTOMDRAW
{
    NMHDR hdr;
    int iItem = 0;
    int iSubItem = 0;
    std::uintptr_t itemData = 0;
    COLORREF clrText = 0;
    COLORREF clrTextBk = 0;
    bool isSelected = false;
};

class CListCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    std::uint32_t SetExtendedStyle(std::uint32_t style);

    int InsertColumn(int column, std::string_view title, int format = LVCFMT_LEFT, int width = 80, int subItem = -1);
    bool DeleteColumn(int column);
    int GetColumnCount() const;
    int GetColumnWidth(int column) const;
    bool SetColumnWidth(int column, int width); // or one of ListViewWidth
    std::string GetColumnText(int column) const;
    void SetColumnText(int column, std::string_view title);
    void SetSortMark(int column, bool ascending); // -1: none
    CHeaderCtrl* GetHeaderCtrl() const;

    int GetItemCount() const;
    void SetItemCount(int count);                                     // room for so many
    int InsertItem(int index, std::string_view text, int image = -1); // its place
    bool DeleteItem(int index);
    bool DeleteAllItems();
    std::string GetItemText(int item, int subItem) const;
    bool SetItemText(int item, int subItem, std::string_view text);
    std::uintptr_t GetItemData(int item) const;
    bool SetItemData(int item, std::uintptr_t data);
    bool SetItemImage(int item, int subItem, int image);
    int GetItemImage(int item, int subItem = 0) const;
    bool GetCheck(int item) const;
    bool SetCheck(int item, bool on = true);
    bool SetItemColors(
        int item, int subItem, COLORREF text, COLORREF ground = 0xFFFFFFFF); // subItem -1: the row; 0xFFFFFFFF: the list's own

    unsigned GetItemState(int item, unsigned mask) const;
    bool SetItemState(int item, unsigned state, unsigned mask); // item -1: all
    int GetNextItem(int after, int what) const;                 // LVNI_SELECTED and the like; -1 starts and ends

    // Negative: a before b. Rows keep selection, data and checks; equal rows keep their order.
    using Compare = int (*)(LPARAM dataOfA, LPARAM dataOfB, LPARAM context);
    bool SortItems(Compare compare, LPARAM context = 0);

    int FindItem(std::string_view text, int after = -1, bool whole = true) const;
    int FindItemData(std::uintptr_t data, int after = -1) const;
    bool EnsureVisible(int item, bool partialIsEnough = false);
    int GetTopIndex() const;
    int GetCountPerPage() const;
    bool GetItemRect(int item, CRect* rect, int part = 0) const;
    bool GetSubItemRect(int item, int subItem, int part, CRect& rect) const;

    void SetImageList(const CImageList* images, int which); // shared; the height of small images is the least height of a row
    COLORREF GetBkColor() const;
    bool SetBkColor(COLORREF color);
    bool SetTextColor(COLORREF color);
    bool SetTextBkColor(COLORREF color);
};

// ---- Tree view

enum TreeViewStyle : std::uint32_t {
    TVS_HASBUTTONS = 1,
    TVS_HASLINES = 2,
    TVS_LINESATROOT = 4,
    TVS_SHOWSELALWAYS = 0x20,
    TVS_CHECKBOXES = 0x100,
    TVS_FULLROWSELECT = 0x1000,
};
template <>
inline constexpr bool IsStyleFlag<TreeViewStyle> = true;
enum TreeViewExpand { TVE_COLLAPSE = 1, TVE_EXPAND = 2, TVE_TOGGLE = 3 };
enum TreeViewState { TVIS_SELECTED = 2, TVIS_BOLD = 0x10 };
enum TreeViewNotice {
    TVN_SELCHANGING = -401,
    TVN_SELCHANGED = -402,
    TVN_ITEMEXPANDING = -405,
    TVN_ITEMEXPANDED = -406,
    TVN_KEYDOWN = -412,
};
struct TreeItem;
using HTREEITEM = TreeItem*;
inline const HTREEITEM TVI_ROOT = nullptr;
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(1);
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(2);
inline const HTREEITEM TVI_SORT = reinterpret_cast<HTREEITEM>(3);
struct NMTREEVIEW
{
    NMHDR hdr;
    int action = 0; // 1 by mouse, 2 by key; TVE_ for the expand notices
    HTREEITEM itemOld = nullptr;
    HTREEITEM itemNew = nullptr;
};

class CTreeCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    HTREEITEM InsertItem(std::string_view text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    HTREEITEM InsertItem(std::string_view text, int image, int selectedImage, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    bool DeleteItem(HTREEITEM item); // with all below it; null: all
    bool DeleteAllItems() { return DeleteItem(nullptr); }
    int GetCount() const;

    HTREEITEM GetRootItem() const;
    HTREEITEM GetChildItem(HTREEITEM item) const;
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const;
    HTREEITEM GetParentItem(HTREEITEM item) const;
    bool ItemHasChildren(HTREEITEM item) const;

    std::string GetItemText(HTREEITEM item) const;
    bool SetItemText(HTREEITEM item, std::string_view text);
    std::uintptr_t GetItemData(HTREEITEM item) const;
    bool SetItemData(HTREEITEM item, std::uintptr_t data);
    bool SetItemImage(HTREEITEM item, int image, int selectedImage);
    bool SetItemState(HTREEITEM item, unsigned state, unsigned mask);
    bool GetCheck(HTREEITEM item) const;
    bool SetCheck(HTREEITEM item, bool on = true);

    HTREEITEM GetSelectedItem() const;
    bool SelectItem(HTREEITEM item);
    bool Expand(HTREEITEM item, int how);
    bool EnsureVisible(HTREEITEM item);
    HTREEITEM HitTest(CPoint at, unsigned* flags = nullptr) const;
    bool GetItemRect(HTREEITEM item, CRect* rect, bool textOnly) const;

    void SetImageList(const CImageList* images, int which = 0);
    bool SetBkColor(COLORREF color);
    bool SetTextColor(COLORREF color);
    int SetItemHeight(int pixels);
};

// ---- Tabs: only the strip; what belongs to a tab is shown by the parent

enum TabStyle : std::uint32_t {
    TCS_BOTTOM = 2,
    TCS_BUTTONS = 0x100,
};
template <>
inline constexpr bool IsStyleFlag<TabStyle> = true;
constexpr int TCN_SELCHANGE = -551;
constexpr int TCN_SELCHANGING = -552; // answer 1: stay

class CTabCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    int GetItemCount() const;
    int InsertItem(int index, std::string_view text);
    bool DeleteAllItems();
    std::string GetItemText(int index) const;
    int GetCurSel() const;
    int SetCurSel(int index); // the one before
    bool GetItemRect(int index, CRect* rect) const;
    CSize SetItemSize(CSize size);
};

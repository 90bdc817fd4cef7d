/*
 * Lets the user pick a folder from a tree or by typing its path. BrowseForFolder runs the modal
 * box and gives back the accepted path, or an empty string when the box ends without OK. Paths use
 * backslashes inside and change to forward slashes just for the edit field. The tree stores no
 * paths: PathOf rebuilds them from the item texts, and Fill reads folders from disk as branches
 * open.
 */
#include "platform/ui/common/Folders.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

enum { TitleId = 101, TreeId = 102, PathId = 103, NewId = 104 };

class CFolderBox : public CDialog
{
public:
    CFolderBox(CWnd* parent, std::string_view title, std::string_view start)
        : CDialog(61002, parent), folder(folders::Usable(start)), m_title(title)
    {}

    std::string folder;

    bool OnInitDialog() override
    {
        SetDlgItemText(TitleId, m_title);
        m_tree.SubclassDlgItem(TreeId, this);
        m_tree.SetImageList(&folders::Signs());
        const HTREEITEM root = m_tree.InsertItem("/", 0, 0);
        Fill(root);
        m_tree.Expand(root, TVE_EXPAND);
        Show(folder);
        return true;
    }

    void OnOK() override
    {
        const std::string typed = folders::FromTyped(GetDlgItemText(PathId));
        // The field takes free text, so the check has to wait until here. A failed check leaves
        // the box open and the member folder as it was.
        if (!files::IsFolder(typed)) {
            MessageBox("没有文件夹 \"" + folders::Shown(typed) + "\"。", GetWindowText(), MB_ICONWARNING);
            return GotoDlgCtrl(GetDlgItem(PathId));
        }
        folder = typed;
        EndDialog(IDOK);
    }

    void OnChosen(NMHDR*, LRESULT*) { SetDlgItemText(PathId, folders::Shown(PathOf(m_tree.GetSelectedItem()))); }
    void OnExpanding(NMHDR* header, LRESULT*)
    {
        const auto& notice = *reinterpret_cast<NMTREEVIEW*>(header);
        // Opening an item reads its children's own subfolders, since the children themselves were
        // read one step earlier.
        if (notice.action == TVE_EXPAND)
            for (HTREEITEM child = m_tree.GetChildItem(notice.itemNew); child; child = m_tree.GetNextSiblingItem(child))
                Fill(child);
    }
    void OnNew()
    {
        const std::string made = folders::MakeFolder(this, folders::FromTyped(GetDlgItemText(PathId)));
        if (made.empty())
            return;
        const std::string name = made.substr(text::FindLast(made, '\\') + 1);
        const HTREEITEM above = m_tree.GetSelectedItem();
        m_tree.SelectItem(m_tree.InsertItem(name, 0, 0, above, TVI_SORT));
    }

    DECLARE_MESSAGE_MAP()

private:
    std::string PathOf(HTREEITEM item) const
    {
        // Built from the leaf upwards: for li below home it is "\li", then "\home\li". The root
        // has no parent, so its "/" label is left out and the root itself gives "\".
        std::string path;
        for (; item && m_tree.GetParentItem(item); item = m_tree.GetParentItem(item))
            path = "\\" + m_tree.GetItemText(item) + path;
        return path.empty() ? "\\" : path;
    }

    // One level ahead, so that an arrow shows where there is more.
    void Fill(HTREEITEM item)
    {
        // Item data 1 marks a folder as read. Without it, opening a branch again would insert its
        // children twice.
        if (m_tree.GetItemData(item))
            return;
        m_tree.SetItemData(item, 1);
        // The dot test drops "." and ".." and with them the hidden folders.
        for (const files::Entry& entry : files::Find(folders::Join(PathOf(item), "*.*")))
            if (entry.isFolder && !entry.name.starts_with('.'))
                m_tree.InsertItem(entry.name, 0, 0, item);
    }

    void Show(const std::string& path)
    {
        HTREEITEM at = m_tree.GetRootItem();
        // Goes down as far as the names match. A part that is not in the tree, such as a hidden
        // folder, ends the walk at the last item found.
        for (const std::string_view part : text::Split(path, '\\')) {
            if (part.empty())
                continue;
            Fill(at);
            HTREEITEM child = m_tree.GetChildItem(at);
            while (child && !text::EqualNoCase(m_tree.GetItemText(child), part))
                child = m_tree.GetNextSiblingItem(child);
            if (!child)
                break;
            at = child;
            // The item may end up selected without being opened, so it is read here to get its
            // arrow.
            Fill(at);
        }
        m_tree.SelectItem(at);
        // Must follow SelectItem, whose change notice makes OnChosen write the path of the item
        // reached. That is shorter than the wanted path when the walk stopped early.
        SetDlgItemText(PathId, folders::Shown(path));
    }

    std::string m_title;
    CTreeCtrl m_tree;
};

BEGIN_MESSAGE_MAP(CFolderBox, CDialog)
    ON_COMMAND(NewId, OnNew)
    ON_NOTIFY(TVN_SELCHANGED, TreeId, OnChosen)
    ON_NOTIFY(TVN_ITEMEXPANDING, TreeId, OnExpanding)
END_MESSAGE_MAP()

} // namespace

std::string BrowseForFolder(CWnd* parent, std::string_view title, std::string_view start)
{
    CFolderBox box(parent, title, start);
    return box.DoModal() == IDOK ? box.folder : std::string();
}

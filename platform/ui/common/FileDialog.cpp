/*
 * Runs the dialog for opening or saving a file and hands back the chosen path. The caller's filter
 * text becomes a list of kinds with their patterns, which go into the box with the start folder
 * before it runs. Inside, the current folder, the chosen kind and a typed pattern decide what is
 * listed, and a change of one of them rebuilds the list. OK ends the box only for a file name that
 * passes the checks; a folder or a pattern just changes the view.
 */
#include "platform/ui/common/Folders.h"

#include "platform/base/Files.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

#include <ctime>

namespace
{

enum { PlacesId = 101, UpId = 102, NewId = 103, ListId = 104, NameId = 105, KindId = 106 };

struct Kind
{
    std::string label;
    std::vector<std::string> patterns;
};

// "文本文件(*.txt)|*.txt;*.log|所有文件(*.*)|*.*||"
std::vector<Kind> ReadFilter(std::string_view filter)
{
    std::vector<Kind> kinds;
    const std::vector<std::string_view> parts = text::Split(filter, '|');
    // Label and patterns come in pairs, and the first empty label ends the text, as after the
    // closing bars. A label with no part after it is dropped.
    for (size_t i = 0; i + 1 < parts.size() && !parts[i].empty(); i += 2) {
        Kind kind { std::string(parts[i]), {} };
        for (const std::string_view pattern : text::Split(parts[i + 1], ';'))
            kind.patterns.emplace_back(text::Trim(pattern));
        kinds.push_back(std::move(kind));
    }
    // There is at least one kind after this; the index limits in DoModal and the lookups by kind
    // count on it.
    if (kinds.empty())
        kinds.push_back({ "所有文件(*.*)", { "*.*" } });
    return kinds;
}

std::string ShowSize(std::uint64_t bytes)
{
    return bytes < 1024       ? text::Format("%d 字节", static_cast<int>(bytes))
        : bytes < 1024 * 1024 ? text::Format("%.0f KB", bytes / 1024.0)
                              : text::Format("%.1f MB", bytes / 1048576.0);
}

std::string ShowTime(std::time_t time)
{
    const std::tm local = ToLocalTime(time);
    return text::Format("%04d-%02d-%02d %02d:%02d", local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min);
}

// Takes a bare name, without folders. "a.tar.gz" gives "gz"; ".profile" and "name." give nothing.
// The result points into name and must not outlive it.
std::string_view ExtensionOf(std::string_view name)
{
    const size_t dot = text::FindLast(name, '.');
    return dot == std::string_view::npos || dot == 0 ? std::string_view() : name.substr(dot + 1);
}

class CFileBox : public CDialog
{
public:
    CFileBox(CWnd* parent, bool isOpen, unsigned flags) : CDialog(61001, parent), m_isOpen(isOpen), m_flags(flags) {}

    // CFileDialog::DoModal fills these before the box runs, all but chosen. OnOK sets that one
    // before its checks, so it counts only after IDOK.
    std::string title, folder, name, extension, chosen;
    std::vector<Kind> kinds;
    int kind = 0;

    bool OnInitDialog() override
    {
        SetWindowText(!title.empty() ? title : m_isOpen ? "打开" : "另存为");
        if (!m_isOpen)
            SetDlgItemText(IDOK, "保存(&S)");
        m_places.SubclassDlgItem(PlacesId, this);
        m_list.SubclassDlgItem(ListId, this);
        m_kinds.SubclassDlgItem(KindId, this);
        m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        m_list.ModifyStyle(0, LVS_SINGLESEL);
        m_list.SetImageList(&folders::Signs(), LVSIL_SMALL);
        m_list.InsertColumn(0, "名称", LVCFMT_LEFT, 244);
        m_list.InsertColumn(1, "大小", LVCFMT_RIGHT, 80);
        m_list.InsertColumn(2, "修改时间", LVCFMT_LEFT, 128);
        for (const Kind& one : kinds)
            m_kinds.AddString(one.label);
        m_kinds.SetCurSel(kind);
        SetDlgItemText(NameId, name);
        Show(folder);
        GotoDlgCtrl(GetDlgItem(NameId));
        // The focus has been set by hand; true would let the dialog put it on its first control.
        return false;
    }

    void OnOK() override
    {
        // Enter on a folder in the list goes into it.
        if (GetFocus() == &m_list)
            if (const int item = m_list.GetNextItem(-1, LVNI_SELECTED); IsFolderRow(item))
                return Show(folders::Join(folder, m_list.GetItemText(item, 0)));

        const std::string typed = folders::FromTyped(GetDlgItemText(NameId));
        if (typed.empty())
            return;
        // A typed pattern such as *.bak takes the place of the kind's own until OnKind clears it.
        if (text::FindAnyOf(typed, "*?") != std::string::npos) {
            m_pattern = typed;
            return Show(folder);
        }
        chosen = PathOf(typed);
        if (files::IsFolder(chosen)) {
            SetDlgItemText(NameId, "");
            return Show(chosen);
        }
        if (!IsGood(chosen))
            return GotoDlgCtrl(GetDlgItem(NameId));
        EndDialog(IDOK);
    }

    void OnUp()
    {
        if (const std::string above = folders::Parent(folder); !above.empty())
            Show(above);
    }
    void OnNew()
    {
        if (const std::string made = folders::MakeFolder(this, folder); !made.empty())
            Show(made);
    }
    void OnPlace()
    {
        const int index = m_places.GetCurSel();
        // Show empties m_placePaths, so it gets a copy of the path and not a reference into that
        // list.
        if (index >= 0 && index < static_cast<int>(m_placePaths.size()))
            Show(std::string(m_placePaths[static_cast<size_t>(index)]));
    }
    void OnKind()
    {
        kind = m_kinds.GetCurSel();
        // The usual ending follows the kind, by its first pattern: *.log makes it "log", while *.*
        // leaves it alone. If the caller gave none, none is added later either.
        if (const std::string_view ending = ExtensionOf(kinds[static_cast<size_t>(kind)].patterns.front());
            !extension.empty() && ending != "*")
            extension = ending;
        m_pattern.clear();
        Show(folder);
    }
    void OnChosen(NMHDR*, LRESULT*)
    {
        if (const int item = m_list.GetNextItem(-1, LVNI_SELECTED); item >= 0 && !IsFolderRow(item))
            SetDlgItemText(NameId, m_list.GetItemText(item, 0));
    }
    void OnDouble(NMHDR*, LRESULT*)
    {
        // For a file, OnOK reads the name box, which OnChosen filled when the row was selected.
        const int item = m_list.GetNextItem(-1, LVNI_SELECTED);
        if (IsFolderRow(item))
            Show(folders::Join(folder, m_list.GetItemText(item, 0)));
        else if (item >= 0)
            OnOK();
    }

    DECLARE_MESSAGE_MAP()

private:
    // Show stores isFolder as the item data, so 1 marks a folder. An item of -1, for no selection,
    // gives false.
    bool IsFolderRow(int item) const { return item >= 0 && m_list.GetItemData(item) == 1; }

    // The name may stand in quotes; one without an ending gets the usual one.
    std::string PathOf(std::string_view typed) const
    {
        std::string path = folders::Join(folder, text::Trim(typed, "\""));
        // "report" becomes "report.txt" when the usual ending is txt, unless the bare name exists
        // already. In "v1.2" the 2 counts as an ending, so nothing is added.
        if (!extension.empty() && ExtensionOf(path.substr(text::FindLast(path, '\\') + 1)).empty() && !files::Exists(path))
            path += "." + extension;
        return path;
    }

    // Tells the user what is wrong and returns false, so that OnOK goes back to the name box. The
    // folder has to exist in both modes. With OFN_OVERWRITEPROMPT, saving over a file needs a yes,
    // and No is the default button.
    bool IsGood(const std::string& path)
    {
        const std::string shown = path.substr(text::FindLast(path, '\\') + 1);
        if (!files::IsFolder(folders::Parent(path)))
            return MessageBox("没有文件夹 \"" + folders::Shown(folders::Parent(path)) + "\"。", GetWindowText(), MB_ICONWARNING), false;
        const bool exists = files::Exists(path);
        if (m_isOpen && m_flags & OFN_FILEMUSTEXIST && !exists)
            return MessageBox("找不到文件 \"" + shown + "\"。", GetWindowText(), MB_ICONWARNING), false;
        if (!m_isOpen && m_flags & OFN_OVERWRITEPROMPT && exists)
            return MessageBox("\"" + shown + "\" 已经存在。\n要替换它吗?", GetWindowText(), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
                == IDYES;
        return true;
    }

    void Show(const std::string& wanted)
    {
        // wanted may be folder itself, so only folder is used from here on.
        folder = folders::Usable(wanted);
        m_places.ResetContent();
        m_placePaths.clear();
        // The way up from here, then the places where most things lie.
        for (std::string one = folder; !one.empty(); one = folders::Parent(one))
            AddPlace(one);
        // It may lie on the way up already; AddPlace then leaves it out.
        AddPlace(folders::Home());
        m_places.SetCurSel(0);

        // Folders are listed whatever the patterns say, so that the user can always go on into
        // them.
        std::vector<files::Entry> entries = files::Find(folders::Join(folder, "*.*"));
        std::erase_if(entries, [](const files::Entry& entry) { return entry.name.starts_with('.') || !entry.isFolder; });
        const std::vector<std::string> patterns = m_pattern.empty() ? kinds[static_cast<size_t>(kind)].patterns : std::vector { m_pattern };
        // A file that fits several patterns, such as a.txt for *.txt;*.*, is listed once: names
        // already there are passed over.
        for (const std::string& pattern : patterns)
            for (files::Entry& entry : files::Find(folders::Join(folder, pattern)))
                if (!entry.isFolder && !entry.name.starts_with('.')
                    && std::none_of(entries.begin(), entries.end(), [&](const files::Entry& other) { return other.name == entry.name; }))
                    entries.push_back(std::move(entry));
        std::stable_sort(entries.begin(), entries.end(), [](const files::Entry& a, const files::Entry& b) {
            return a.isFolder != b.isFolder ? a.isFolder : text::CompareNoCase(a.name, b.name) < 0;
        });

        m_list.DeleteAllItems();
        for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
            const files::Entry& entry = entries[static_cast<size_t>(i)];
            m_list.InsertItem(i, entry.name, entry.isFolder ? 0 : 1);
            m_list.SetItemData(i, entry.isFolder);
            m_list.SetItemText(i, 1, entry.isFolder ? "" : ShowSize(entry.size));
            m_list.SetItemText(i, 2, ShowTime(entry.modified));
        }
    }
    void AddPlace(const std::string& path)
    {
        if (std::find(m_placePaths.begin(), m_placePaths.end(), path) != m_placePaths.end())
            return;
        // Both lists grow together, as OnPlace uses the position in one as the index into the
        // other.
        m_placePaths.push_back(path);
        m_places.AddString(folders::Shown(path));
    }

    bool m_isOpen;
    unsigned m_flags;
    std::string m_pattern; // typed as a name
    std::vector<std::string> m_placePaths;
    CComboBox m_places, m_kinds;
    CListCtrl m_list;
};

BEGIN_MESSAGE_MAP(CFileBox, CDialog)
    ON_COMMAND(UpId, OnUp)
    ON_COMMAND(NewId, OnNew)
    ON_CBN_SELCHANGE(PlacesId, OnPlace)
    ON_CBN_SELCHANGE(KindId, OnKind)
    ON_NOTIFY(LVN_ITEMCHANGED, ListId, OnChosen)
    ON_NOTIFY(NM_DBLCLK, ListId, OnDouble)
END_MESSAGE_MAP()

} // namespace

CFileDialog::CFileDialog(
    bool open, std::string_view defaultExtension, std::string_view fileName, unsigned flags, std::string_view filter, CWnd* parent)
    : m_open(open), m_extension(defaultExtension), m_name(fileName), m_filter(filter), m_flags(flags), m_parent(parent)
{
    // PathOf puts in the dot itself; ".txt" would give two.
    if (m_extension.starts_with('.'))
        m_extension.erase(0, 1);
}

int CFileDialog::DoModal()
{
    CFileBox box(m_parent, m_open, m_flags);
    box.title = m_title;
    box.extension = m_extension;
    box.kinds = ReadFilter(m_filter);
    // m_filterIndex counts from 1. With two kinds, 0 gives the first and 5 the second.
    box.kind = std::clamp(m_filterIndex - 1, 0, static_cast<int>(box.kinds.size()) - 1);
    // A name may bring its folder along.
    const size_t last = text::FindLast(m_name, '\\');
    box.name = last == std::string::npos ? m_name : m_name.substr(last + 1);
    box.folder = folders::Usable(last == std::string::npos ? "" : m_name.substr(0, last));
    if (box.DoModal() != IDOK)
        return IDCANCEL;
    // m_name now brings its folder along, so another DoModal starts there.
    m_name = box.chosen;
    m_filterIndex = box.kind + 1;
    return IDOK;
}

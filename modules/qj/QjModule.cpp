// QJ.dll: a messenger with nobody at the other end. Whatever is sent comes back at once, and its windows list what went round.

#include "modules/api/QjRecords.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

#include <algorithm>

namespace
{

// An entry's place in g_qj.returned is also its row in both lists, and its id is that place plus
// one.
struct Returned
{
    int id; // of its incoming file
    // Hours, minutes and seconds in one decimal number: 93015 is listed as 09:30.
    int time;
    std::string text;
};

// Shared by all the exported functions. Init and SetLoginType fill it in before anything can be
// sent, and Uninit sets it back to empty.
struct State
{
    std::string installFolder;
    HWND host = 0;
    std::uint32_t message = 0;
    bool isSignedIn = false;
    std::vector<Returned> returned;
    // Handles, not pointers: the user may close a window at any time, so each use looks the handle
    // up again and skips a null result.
    HWND tree = 0, mainWindow = 0;
} g_qj;

std::string Folder(const char* folder) { return userfiles::WritablePath(g_qj.installFolder + folder); }
std::string FileName(std::string_view path) { return std::string(path.substr(text::FindLast(path, '\\') + 1)); }

// The notice is posted, so TransSpecialData doesn't wait for the host to handle it. Only the id
// travels; the record itself lies in the incoming file of that id.
void Deliver(int id)
{
    if (CWnd* host = CWnd::FromHandle(g_qj.host))
        host->PostMessage(g_qj.message, QjRecordArrived, id);
}

// Opening a row delivers it once more.
class CReturnedWnd : public CWnd
{
public:
    // Returns 0 if either window can't be made; the unique_ptr then deletes the half-made object.
    // On success KeepWithWindow takes the object over and the caller holds only the handle.
    static HWND Open(std::uint32_t style, const CRect& rect, CWnd* parent)
    {
        auto made = std::make_unique<CReturnedWnd>();
        CListCtrl& list = made->m_list;
        if (!made->Create("QjReturned", "QJ交流系统(本机回送)", style, rect, parent, 0)
            || !list.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL, CRect(), made.get(), ListChild))
            return 0;
        list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        list.InsertColumn(TimeColumn, "时间", LVCFMT_LEFT, TimeWidth);
        list.InsertColumn(TextColumn, "本机回送");
        // A size message that comes during Create finds no list yet and is ignored by OnSize, so
        // the first layout is done by hand here.
        made->OnSize(0, made->GetClientRect().Width(), made->GetClientRect().Height());
        made->ListNew();
        // Read before the move, which leaves the pointer empty.
        const HWND handle = made->m_hWnd;
        KeepWithWindow(std::move(made));
        return handle;
    }

    // Only the window closes; the list in the side bar leaves the key to the page.
    bool PreTranslateMessage(MSG* message) override
    {
        const bool closes = m_hWnd == g_qj.mainWindow && message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE;
        // Posted, not sent, so that the window isn't destroyed while it is still inside this call.
        if (closes)
            PostMessage(WM_CLOSE);
        return closes || CWnd::PreTranslateMessage(message);
    }

    void ListNew()
    {
        // Entries are only ever appended, so the rows already there match the first entries and
        // the rest follow: with 3 rows and 5 entries, rows 3 and 4 are added.
        for (int row = m_list.GetItemCount(); row < std::ssize(g_qj.returned); ++row) {
            const Returned& entry = g_qj.returned[static_cast<size_t>(row)];
            m_list.InsertItem(row, text::Format("%02d:%02d", entry.time / 10000, entry.time / 100 % 100));
            m_list.SetItemText(row, TextColumn, entry.text);
            m_list.EnsureVisible(row);
        }
    }

    DECLARE_MESSAGE_MAP()

private:
    enum Column { TimeColumn, TextColumn };
    static constexpr int ListChild = 1, TimeWidth = 52;

    void OnSize(unsigned, int width, int height)
    {
        if (!m_list.m_hWnd)
            return;
        m_list.MoveWindow(0, 0, width, height);
        // The text gets what the time column and a vertical scroll bar leave: of 300 pixels, with
        // a bar of 17, that is 231. In a very narrow window it keeps at least TimeWidth.
        m_list.SetColumnWidth(TextColumn, std::max(width - TimeWidth - GetSystemMetrics(SM_CXVSCROLL), TimeWidth));
    }

    void OnRowOpened(NMHDR*, LRESULT*)
    {
        if (const int row = m_list.GetNextItem(-1, LVNI_SELECTED); row >= 0)
            Deliver(g_qj.returned[static_cast<size_t>(row)].id);
    }

    CListCtrl m_list;
};

BEGIN_MESSAGE_MAP(CReturnedWnd, CWnd)
    ON_WM_SIZE()
    ON_NOTIFY(LVN_ITEMACTIVATE, ListChild, OnRowOpened)
END_MESSAGE_MAP()

std::string Describe(const QjSwapRecord& record)
{
    switch (record.type) {
    // Commas are counted, so "600000,000001," makes 2.
    case QjSwapRecord::Instruments: return text::Format("品种 %td 个", std::ranges::count(text::Field(record.text), ','));
    case QjSwapRecord::OrderForm: return "委托 " + std::string(text::Field(record.order.code));
    case QjSwapRecord::Formula: return "公式 " + FileName(text::Field(record.path));
    default: return "版面 " + FileName(text::Field(record.path));
    }
}

// A file travels with its record: the receiver gets a copy, as it was when it was sent.
bool CopyEnclosure(QjSwapRecord& record, int id)
{
    if (record.type != QjSwapRecord::Formula && record.type != QjSwapRecord::Layout)
        return true;
    // The original path is copied out first because SetField below overwrites the field it comes
    // from. Each id has a folder of its own, so two files of the same name don't collide.
    const std::string original(text::Field(record.path)), folder = Folder(QjInFolder) + std::to_string(id) + "\\";
    const std::string copy = files::SafePath(folder, FileName(original));
    text::SetField(record.path, copy);
    // The path must be shorter than the field to leave room for its closing zero; a longer one
    // fails the whole sending.
    return !copy.empty() && copy.size() < sizeof record.path && files::CreateFolder(folder) && files::Copy(original, copy);
}

// Reads the sent record, copies its enclosure, writes the incoming file, and only then lists and
// announces it, so the file is in place when the host hears of it. Any failure returns 0 before an
// entry is added, and the next sending takes the same id.
int TransSpecialData(int sentId, int)
{
    QjSwapRecord record {};
    const int id = static_cast<int>(g_qj.returned.size()) + 1;
    // The order matters: CopyEnclosure changes the path in the record, and the record written
    // afterwards must name the copy.
    if (!g_qj.isSignedIn || !CFile(Folder(QjOutFolder) + QjSwapName(sentId), CFile::modeRead).ReadRecord(record)
        || !CopyEnclosure(record, id)
        || !files::Replace(Folder(QjInFolder) + QjSwapName(id), { reinterpret_cast<const char*>(&record), sizeof record }))
        return 0;
    g_qj.returned.push_back({ id, clocks::TimeNow(), Describe(record) });
    // A window that isn't open gives null here; it catches up through ListNew when it is opened.
    for (const HWND window : { g_qj.tree, g_qj.mainWindow }) {
        if (auto* shown = dynamic_cast<CReturnedWnd*>(CWnd::FromHandle(window)))
            shown->ListNew();
    }
    Deliver(id);
    return 1;
}

// Must come first, as Folder builds every path from installFolder.
int Init(const char* installFolder, const char*, const char*)
{
    g_qj.installFolder = installFolder;
    return files::CreateFolder(Folder(QjInFolder));
}

int SetLoginType(const char*, int, HWND window, int message, int mode, int)
{
    // Kept in every mode, since Deliver needs them even when no list is placed in the host's
    // window.
    g_qj.host = window;
    g_qj.message = static_cast<std::uint32_t>(message);
    if (CWnd* host = CWnd::FromHandle(window); host && mode == QjTreeInWindow)
        g_qj.tree = CReturnedWnd::Open(WS_CHILD | WS_VISIBLE, host->GetClientRect(), host);
    return 1;
}

// Nothing leaves this machine, so any account will do.
int Login(int, const char*, const char*, int)
{
    g_qj.isSignedIn = true;
    return 1;
}

int ShowMainWnd()
{
    constexpr int width = 360, height = 300;
    // A closed window leaves a stale handle behind, so it is tested with IsWindow and a new one is
    // opened, which lists all entries again.
    const bool isNew = !IsWindow(g_qj.mainWindow);
    if (isNew)
        g_qj.mainWindow = CReturnedWnd::Open(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, CRect(0, 0, width, height), GetMainWnd());
    CWnd* window = CWnd::FromHandle(g_qj.mainWindow);
    if (!window)
        return 0;
    // Only a new window is centred; one that is still open stays where the user put it.
    if (isNew)
        window->CenterWindow(GetMainWnd());
    window->ShowWindow(SW_SHOW);
    window->SetForegroundWindow();
    return 1;
}

int Resize(HWND)
{
    CWnd* tree = CWnd::FromHandle(g_qj.tree);
    if (tree)
        tree->MoveWindow(tree->GetParent()->GetClientRect());
    return tree != nullptr;
}

// The assignment's own value is returned: the caller gets an empty string and 0.
int GetToken(char* token) { return *token = '\0'; } // no service has issued one

int Uninit()
{
    // The windows go first, because resetting the state forgets their handles and the entries that
    // their rows refer to.
    for (const HWND window : { g_qj.tree, g_qj.mainWindow }) {
        if (CWnd* shown = CWnd::FromHandle(window))
            shown->DestroyWindow();
    }
    g_qj = {};
    return 1;
}

int Nothing() { return 0; }

using modules::Export;
// Being a static object, it hands over the table during initialisation, with no call from the code
// above.
const modules::CRegistration registration("QJ.dll", {
    Export("UQJ_Init", Init), Export("UQJ_SetLoginType", SetLoginType), Export("UQJ_Login", Login), Export("UQJ_ShowMainWnd", ShowMainWnd),
    Export("UQJ_Resize", Resize), Export("UQJ_TransSpecialData", TransSpecialData), Export("UQJ_GetTgcToken", GetToken),
    Export("UQJ_Uninit", Uninit), Export("UQJ_RegisterCallBack", Nothing), Export("UQJ_PreTransMsg", Nothing), Export("UQJ_AddZqPlan", Nothing),
});

} // namespace

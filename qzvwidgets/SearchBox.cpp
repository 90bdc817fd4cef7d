#include "qzvwidgets/SearchBox.h"

#include "modules/utilkit/Pinyin.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Theme.h"
#include "qzvwidgets/MyInterface.h"
#include "qzvwidgets/PinyinConverter.h"

#include <ranges>
#include <utility>

namespace
{

constexpr int StripBitmap = 30001;
constexpr CSize StripBitmapSize { 16, 194 };
constexpr int ListId = 30002;
constexpr size_t LongestName = 127;
constexpr size_t LongestCode = 63;
constexpr int WatchTimer = 1;
constexpr unsigned WatchMilliseconds = 150;
constexpr CPinyinConverter Initials { .otherLettersUpper = false, .firstLetterOnly = true };

void DrawStrip(CDC& dc, const CRect& whole)
{
    constexpr int crossFrom = 4, crossTo = 11, captionTop = 28, captionStep = 15;
    const Theme& theme = GetTheme();
    CMyInterface::GradientFillRect(&dc, whole, theme.chosen, theme.bar, false);

    const CPen pen(PS_SOLID, 1, theme.text);
    const CPen* before = dc.SelectObject(&pen);
    dc.Line(crossFrom, crossFrom, crossTo + 1, crossTo + 1);
    dc.Line(crossTo, crossFrom, crossFrom - 1, crossTo + 1);
    dc.SelectObject(before);

    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme.dimText);
    int top = captionTop;
    for (const char* character : { "键", "盘", "精", "灵" })
        dc.TextOut(2, std::exchange(top, top + captionStep), character);
}

const Pictures pictures { { StripBitmap, StripBitmapSize, DrawStrip } };

const GalleryPage page = GalleryPage::Popup("搜索框", "拼音搜索", { 300, 260 }, [](CWnd& owner) {
    CSearchBox box(&owner, SearchBoxSize, 0, 1);
    for (const char* name : { "净利润(万元)", "净利润率(%)", "扣非净利润(万元)", "净资产收益率(%)", "每股净资产(元)" })
        box.AddItem(name);
    box.Search("j", { 20, 220 }, false);
    WaitWithoutInput([] { return false; }, 1000);
});

}

BEGIN_MESSAGE_MAP(CSearchBox, CWnd)
    ON_WM_PAINT()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_SETCURSOR()
    ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

VSearchBox* CreateSearchBox(CWnd* parent, const CSize* size, unsigned message, int mode)
{
    return std::make_unique<CSearchBox>(parent, *size, message, mode).release();
}

void DeleteSearchBox(VSearchBox* box) { delete box; }

CSearchBox::CSearchBox(CWnd* parent, CSize size, unsigned message, int mode) : m_notified(parent->m_hWnd), m_message(message), m_size(size)
{
    const CWnd* top = parent->GetTopLevelParent();
    m_focusTaker = mode == 0 && top ? top->m_hWnd : m_notified;
    CreateEx(WS_EX_NOACTIVATE, "SearchBox", {}, WS_POPUP, { CPoint(), size }, parent, 0);
    m_list.Create(this, ListId, [this] { Pick(); });
    OnSize(SIZE_RESTORED, size.cx, size.cy);
}

void CSearchBox::AddItem(std::string_view name)
{
    auto kept = std::make_shared<const std::string>(text::Cut(name, LongestName));
    m_entries.push_back(
        { std::move(kept), { text::Upper(Initials.Convert(name).substr(0, LongestCode)), pinyin::Initials(name), text::Upper(name) } });
}

bool CSearchBox::Search(std::string_view text, CPoint corner, bool onlyIfFound)
{
    const std::string typed = text::Upper(text);
    std::vector<std::shared_ptr<const std::string>> found, foundInside;
    for (const SearchEntry& entry : m_entries) {
        const auto find = [&typed](const std::string& key) { return text::Find(key, typed); };
        if (const size_t at = std::ranges::min(entry.keys | std::views::transform(find)); at != std::string::npos)
            (at == 0 ? found : foundInside).push_back(entry.name);
    }
    std::ranges::move(foundInside, std::back_inserter(found));

    const bool hasRows = !found.empty();
    m_list.SetRows(std::move(found));
    if (!IsWindowVisible() && (hasRows || !onlyIfFound))
        ShowAt(corner);
    return hasRows;
}

void CSearchBox::ShowAt(CPoint corner)
{
    const CRect screen = GetWorkArea(FromHandle(m_notified));
    const int left = std::max(screen.left, std::min(corner.x, screen.right - m_size.cx));
    const int top = std::max(screen.top, std::min(corner.y, screen.bottom) - m_size.cy);
    MoveWindow({ CPoint { left, top }, m_size });
    ShowWindow(SW_SHOWNOACTIVATE);
    BringWindowToTop();
    m_field = 0;
    SetTimer(WatchTimer, WatchMilliseconds);
}

void CSearchBox::Hide()
{
    KillTimer(WatchTimer);
    ShowWindow(SW_HIDE);
}

// The box lies above all windows, so it must not stay behind when the user turns to another field, page or program.
void CSearchBox::HideIfLeft()
{
    const CWnd* creator = FromHandle(m_notified);
    const CWnd* focus = GetFocus();
    if (!creator || !creator->IsWindowVisible() || (m_field && (!focus || focus->m_hWnd != m_field)))
        Hide();
    else if (creator->IsChild(focus))
        m_field = focus->m_hWnd;
}

void CSearchBox::OnTimer(std::uintptr_t) { HideIfLeft(); }

bool CSearchBox::FilterMessage(MSG* message)
{
    if (IsWindowVisible())
        HideIfLeft();
    if (!IsWindowVisible())
        return false;
    if (message->message == WM_MOUSEWHEEL) {
        m_list.SendMessage(WM_MOUSEWHEEL, message->wParam, message->lParam);
        return true;
    }
    if (message->message != WM_KEYDOWN)
        return false;
    switch (message->wParam) {
    case VK_RETURN: Pick(); return true;
    case VK_ESCAPE: Hide(); return true;
    case VK_UP: m_list.SelectRow(m_list.GetSelectedRow() - 1); return true;
    case VK_DOWN: m_list.SelectRow(m_list.GetSelectedRow() + 1); return true;
    default: return false;
    }
}

void CSearchBox::Pick() { Tell(m_list.GetItemText(m_list.GetSelectedRow()).c_str()); }

void CSearchBox::Tell(const char* name)
{
    // Hidden before, not to lie over a message of the creator's; and after, as emptying its field may search again.
    const HWND self = m_hWnd;
    Hide();
    ReturnFocus();
    ::SendMessage(m_notified, m_message, reinterpret_cast<WPARAM>(name));
    if (IsWindow(self))
        Hide();
}

void CSearchBox::ReturnFocus() const
{
    CWnd* taker = FromHandle(m_focusTaker);
    if (taker && !GetFocus())
        taker->SetFocus();
}

CRect CSearchBox::CloseRect() const { return { 0, 0, StripWidth, StripWidth }; }
CRect CSearchBox::DragRect() const { return { 0, StripWidth, StripWidth, GetClientRect().bottom - StripWidth }; }

void CSearchBox::OnSize(unsigned, int width, int height) { m_list.MoveWindow({ StripWidth, 1, width - 1, height - 1 }); }

void CSearchBox::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    dc.FillSolidRect(GetClientRect(), theme.bar);
    CBitmap strip;
    strip.LoadBitmap(StripBitmap);
    CMyInterface::DrawBitmap(&dc, &strip, { 1, 1 });
    dc.Draw3dRect(GetClientRect(), theme.strongLine, theme.strongLine);
}

bool CSearchBox::OnSetCursor(CWnd* window, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    if (window != this || !DragRect().PtInRect(at))
        return Default();
    SetCursor(IDC_SIZEALL);
    return true;
}

void CSearchBox::OnLButtonDown(unsigned, CPoint at)
{
    if (CloseRect().PtInRect(at))
        Tell(nullptr);
    else if (DragRect().PtInRect(at))
        SendMessage(WM_SYSCOMMAND, SC_DRAG);
}

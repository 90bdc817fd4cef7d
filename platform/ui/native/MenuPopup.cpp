/*
 * Shows pop-up menus and waits in a nested message loop until a command is chosen or the menus
 * close. MenuTracker::Run prepares the menu, opens it and handles messages until m_ended is set;
 * the popups pass their mouse, key and hide events back to the tracker, which keeps them in m_open
 * with the deepest last. End only sets the result and wakes the loop, and the destructor takes the
 * windows down. g_current keeps a second tracker from running, and g_shut tells the next one where
 * the closed menu lay, so that one click doesn't close a menu and open it again.
 */
#include "platform/ui/native/MenuPopup.h"

#include "platform/base/Text.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Loop.h"

#include <QtGui/QKeyEvent>
#include <QtGui/QScreen>
#include <QtWidgets/QApplication>

namespace
{

constexpr int ItemHeight = 23, SeparatorHeight = 7, TitleHeight = 24;
constexpr int Gutter = 26;    // for ticks and icons
constexpr int ArrowRoom = 20; // at the right, for sub-menus
constexpr int KeyGap = 24;    // between text and shortcut
constexpr int Edge = 4;
constexpr int HoverDelay = 220; // milliseconds

// Set by Run and cleared only by the destructor: until that tracker is gone, Run of another one
// returns 0.
MenuTracker* g_current = nullptr;
std::optional<QPoint> g_shut; // here lay the menu that the present click has closed

struct Parts
{
    QString text, keys;
};

Parts PartsOf(const CMenu::Item& item)
{
    const QString all = ToQt(item.text);
    const qsizetype tab = all.indexOf(QLatin1Char('\t'));
    // "Open\tCtrl+O" has its tab at 4 and gives "Open" and "Ctrl+O"; without a tab everything is
    // text.
    return tab < 0 ? Parts { all, {} } : Parts { all.left(tab), all.mid(tab + 1) };
}

int HeightOf(const CMenu::Item& item) { return item.flags & MF_SEPARATOR ? SeparatorHeight : item.isTitle ? TitleHeight : ItemHeight; }

} // namespace

// ---- One menu

MenuPopup::MenuPopup(MenuTracker& tracker, CMenu& which, int below) : QWidget(nullptr, Qt::Popup), menu(which), m_tracker(tracker)
{
    setMouseTracking(true);
    setFont(FontOf(nullptr));
    LayOut(below);
}

// Fills the columns from left to right and fixes the window's size. The places are worked out
// once, from the entries as they are now, so the owner's changes must come before the popup is
// made.
void MenuPopup::LayOut(int below)
{
    const int count = menu.GetMenuItemCount();
    const CRect screen = GetWorkArea(CWnd::FromHandle(m_tracker.GetOwner()));
    const bool isBarHigh = below > screen.top && below < screen.top + screen.Height() / 2; // else the menu finds its place above or beside
    // With a work area from 0 to 1000 and a bar that ends at 30, 1000 - 30 - 8 = 962 remain for a
    // column; without a bar it is 992, enough for 43 plain entries of 23 (989).
    const int room = screen.bottom - (isBarHigh ? below : screen.top) - 2 * Edge;
    m_places.assign(static_cast<size_t>(count), {});
    m_lines.clear();

    int x = Edge, tallest = 0;
    for (int first = 0; first < count;) {
        // A column reaches to the next break, to the number of entries that it may hold, or to the screen's end.
        int last = first, height = 0, texts = 0, keys = 0, entries = 0;
        bool hasSub = false;
        for (; last < count; ++last) {
            const CMenu::Item& item = Get(last);
            // Separators don't count towards the limit, though one that follows a full column
            // starts the next.
            const bool isFull = menu.GetItemsPerColumn() > 0 && entries >= menu.GetItemsPerColumn();
            // The first entry is taken whatever its height or flags. Without that, an entry that
            // is too high or carries a break would leave the column empty and the outer loop would
            // never advance.
            if (last > first && (item.flags & (MF_MENUBREAK | MF_MENUBARBREAK) || isFull || height + HeightOf(item) > room))
                break;
            entries += !(item.flags & MF_SEPARATOR);
            height += HeightOf(item);
            const Parts parts = PartsOf(item);
            texts = std::max(texts, look::TextWidth(font(), look::WithoutMnemonic(parts.text)));
            keys = std::max(keys, parts.keys.isEmpty() ? 0 : look::TextWidth(font(), parts.keys) + KeyGap);
            hasSub |= item.popup != nullptr;
        }
        // A text of 80 and a shortcut of 50 without sub-menus give 26 + 80 + (50 + 24) + 12 = 192.
        // The widest text and the widest shortcut may come from different entries, so the two
        // never overlap.
        const int width = std::max(100, Gutter + texts + keys + (hasSub ? ArrowRoom : 12));
        int y = Edge;
        for (int item = first; item < last; ++item) {
            m_places[static_cast<size_t>(item)] = QRect(x, y, width, HeightOf(Get(item)));
            y += HeightOf(Get(item));
        }
        tallest = std::max(tallest, y);
        x += width;
        // Lines exist only between columns, so an empty m_lines also tells StepColumn that there
        // is just one.
        if (last < count) {
            m_lines.push_back(x + 2);
            x += 5;
        }
        first = last;
    }
    // This stays the full width even where the window is cut to the screen; the difference is how
    // far Reveal can scroll.
    m_allColumns = std::max(x + Edge, 60);
    setFixedSize(std::min(m_allColumns, screen.Width()), std::max(tallest, ItemHeight) + Edge);
}

void MenuPopup::Open(QPoint at)
{
    move(at);
    show();
}

// Looks at the places as scrolled, so the answer for a resting mouse changes when the columns
// move. The margin and the gap between columns give -1.
int MenuPopup::ItemAt(QPoint at) const
{
    for (int i = 0; i < static_cast<int>(m_places.size()); ++i)
        if (RectOf(i).contains(at))
            return i;
    return -1;
}

bool IsMenuItemGrey(const CMenu::Item& item) { return item.flags & (MF_GRAYED | MF_DISABLED); }

// Grey entries pass, so the keys can light them; Take is what refuses them.
bool MenuPopup::CanChoose(int item) const { return Has(item) && !(Get(item).flags & MF_SEPARATOR) && !Get(item).isTitle; }

void MenuPopup::Choose(int item)
{
    Light(item);
    Reveal(chosen);
}

// Lights without scrolling, for the mouse: if the columns moved at once, another entry would slip
// under it. What can't be chosen puts the light out.
void MenuPopup::Light(int item)
{
    if (!CanChoose(item))
        item = -1;
    if (std::exchange(chosen, item) != item)
        update();
}

bool MenuPopup::Reveal(int item)
{
    if (!Has(item))
        return false;
    constexpr int ofNextColumn = Gutter + 12; // so that one sees it go on, and can point there
    const QRect place = RectOf(item);
    // Positive when the entry reaches too far right, negative when too far left. In a window of
    // 500 with columns of 800, an entry from 400 to 599 gives 599 + 38 - 500 = 137, and the clamp
    // allows 0 to 300. When all columns fit, the clamp leaves only 0.
    const int beyond = std::max(place.right() + ofNextColumn - width(), 0) + std::min(place.left() - ofNextColumn, 0);
    const int scrolled = std::clamp(m_scrolled + beyond, 0, m_allColumns - width());
    update();
    return std::exchange(m_scrolled, scrolled) != scrolled;
}

void MenuPopup::Step(int by)
{
    const int count = static_cast<int>(m_places.size());
    // Going up with nothing lit starts behind the end: with 5 entries, (5 - 1 + 5) % 5 = 4, the
    // last. Going down starts at -1 and reaches 0.
    int item = chosen < 0 && by < 0 ? count : chosen;
    // At most one round, so a menu of nothing but titles and separators ends the search, and an
    // empty one never gets to the division.
    for (int tries = 0; tries < count; ++tries) {
        item = (item + by + count) % count;
        if (CanChoose(item))
            return Choose(item);
    }
}

// To the entry at the same height in the column beside.
bool MenuPopup::StepColumn(int by)
{
    if (!Has(chosen) || m_lines.empty())
        return false;
    const QRect from = RectOf(chosen);
    int best = -1, distance = INT_MAX;
    for (int i = 0; i < static_cast<int>(m_places.size()); ++i) {
        const QRect to = RectOf(i);
        if (!CanChoose(i) || (by > 0 ? to.x() <= from.x() : to.x() >= from.x()))
            continue;
        // Sideways distance weighs a hundredfold, so the nearest column comes first and height
        // decides within it. From x 4 to a column at 109, the same height costs 10500 and one
        // entry lower 10523.
        const int away = std::abs(to.x() - from.x()) * 100 + std::abs(to.y() - from.y());
        if (away < distance) {
            distance = away;
            best = i;
        }
    }
    if (best >= 0)
        Choose(best);
    return best >= 0;
}

// Starts behind the given entry and comes to that one last, so pressing a letter again goes round
// all entries that share it. The count of fits goes on after the first find, because the caller
// takes an entry at once only when it is the only one.
int MenuPopup::FindLetter(QChar letter, int after, bool* isOnly) const
{
    const int count = static_cast<int>(m_places.size());
    int found = -1, fitting = 0;
    for (int step = 1; step <= count; ++step) {
        const int item = (after + step + count) % count;
        if (!CanChoose(item))
            continue;
        int at = -1;
        const QString text = look::WithoutMnemonic(PartsOf(Get(item)).text, &at);
        // The marked letter counts alone if there is one; only entries without it answer to their
        // first letter.
        const QChar own = at >= 0 ? text[at] : text.isEmpty() ? QChar() : text[0];
        if (own.toUpper() != letter.toUpper())
            continue;
        ++fitting;
        if (found < 0)
            found = item;
    }
    *isOnly = fitting == 1;
    return found;
}

// ---- Painting

static CMenu::ColorRule& Rule()
{
    static CMenu::ColorRule rule;
    return rule;
}

void CMenu::SetColorRule(ColorRule rule) { Rule() = std::move(rule); }

QColor MenuItemColor(const CMenu::Item& item, const QColor& normal)
{
    if (item.color)
        return ToQt(*item.color);
    // The rule is empty until SetColorRule is called, and calling an empty std::function throws.
    if (const auto ruled = Rule() ? Rule()(item) : std::nullopt)
        return ToQt(*ruled);
    return normal;
}

void MenuPopup::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    look::Box(painter, rect(), look::Color(GetTheme().isDark ? &Theme::bar : &Theme::window), look::Color(&Theme::strongLine), 0);
    // Scrolled columns may reach past the window's sides; the clip keeps them off the frame.
    painter.setClipRect(rect().adjusted(1, 1, -1, -1));
    for (const int x : m_lines)
        painter.fillRect(x - m_scrolled, Edge + 2, 1, height() - 2 * Edge - 4, look::Color(&Theme::line));
    // The places date from the layout while the menu may have lost entries since. Has checks
    // against both, so neither RectOf nor Get runs past its end.
    for (int item = 0; item < static_cast<int>(m_places.size()); ++item)
        if (Has(item))
            PaintItem(painter, item);
}

void MenuPopup::PaintItem(QPainter& painter, int index)
{
    const CMenu::Item& item = Get(index);
    const QRect rect = RectOf(index);
    if (item.flags & MF_SEPARATOR)
        return painter.fillRect(rect.x() + 4, rect.center().y(), rect.width() - 8, 1, look::Color(&Theme::line));

    const Parts parts = PartsOf(item);
    if (item.isTitle) {
        const QFont plain = painter.font();
        QFont bold = plain;
        bold.setBold(true);
        painter.setFont(bold);
        look::Text(painter, rect.adjusted(8, 0, -8, 0), Qt::AlignLeft | Qt::AlignVCenter, parts.text,
            MenuItemColor(item, look::Color(&Theme::accent)));
        // The painter is shared by all entries, so the plain font has to come back before the next
        // one.
        painter.setFont(plain);
        return painter.fillRect(rect.x() + 4, rect.bottom(), rect.width() - 8, 1, look::Color(&Theme::line));
    }

    const bool isGrey = IsMenuItemGrey(item), isLit = index == chosen;
    if (isLit) {
        const QColor ground = look::Color(isGrey ? &Theme::hover : &Theme::chosen);
        look::Box(painter, rect, ground, ground, 2);
    }
    // Grey wins over an entry's own colour and the rule.
    const QColor color =
        isGrey ? look::Color(&Theme::disabledText) : MenuItemColor(item, look::Color(isLit ? &Theme::chosenText : &Theme::text));
    const QRect mark(rect.x() + 5, rect.y() + (rect.height() - 16) / 2, 16, 16);
    const bool isChecked = item.flags & MF_CHECKED;
    if (item.icon) {
        // The icon takes the place of the tick, so a checked entry with an icon gets a box behind
        // it instead.
        if (isChecked)
            look::Box(painter, mark.adjusted(-2, -2, 2, 2), look::Color(&Theme::chosen), look::Color(&Theme::accent), 2);
        look::Icon(painter, mark, item.icon, color);
    } else if (isChecked && item.isRadio) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(isGrey ? color : look::Color(&Theme::accent));
        painter.drawEllipse(QRectF(mark).center(), 3, 3);
        painter.restore();
    } else if (isChecked)
        look::Tick(painter, mark, isGrey ? color : look::Color(&Theme::accent));

    const QFont plain = painter.font();
    if (item.flags & MF_DEFAULT) {
        QFont bold = plain;
        bold.setBold(true);
        painter.setFont(bold);
    }
    const QRect room = rect.adjusted(Gutter, 0, -8, 0);
    look::Text(painter, room, Qt::AlignLeft | Qt::AlignVCenter, parts.text, color, true);
    painter.setFont(plain);
    // The arrow and the shortcut share the right side; an entry with a sub-menu shows only the
    // arrow.
    if (item.popup)
        look::Arrow(painter, QRect(rect.right() - 15, rect.y(), 10, rect.height()), Qt::RightArrow,
            isGrey ? color : look::Color(&Theme::dimText), 7);
    else if (!parts.keys.isEmpty())
        look::Text(painter, room, Qt::AlignRight | Qt::AlignVCenter, parts.keys,
            isGrey ? color : MenuItemColor(item, look::Color(&Theme::dimText)));
}

// ---- Input: Qt gives everything to the deepest menu, whichever the mouse is over

void MenuPopup::mousePressEvent(QMouseEvent* event) { m_tracker.MousePressed(event->globalPosition().toPoint(), event->button()); }
void MenuPopup::mouseReleaseEvent(QMouseEvent* event) { m_tracker.MouseReleased(event->globalPosition().toPoint(), event->button()); }
void MenuPopup::mouseMoveEvent(QMouseEvent* event) { m_tracker.MouseMoved(event->globalPosition().toPoint()); }
void MenuPopup::keyPressEvent(QKeyEvent* event) { m_tracker.KeyPressed(event); }
// Also runs for windows that CloseBelow hides itself; m_closing tells the two apart.
void MenuPopup::hideEvent(QHideEvent*) { m_tracker.Hidden(this); }

// ---- All of them together

QPoint PlaceMenu(QSize size, QPoint at, unsigned flags, const CRect* keepFree)
{
    const QScreen* screen = QGuiApplication::screenAt(at);
    // A point between or outside the screens falls back to the primary one.
    const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    QPoint place = at;
    if (flags & TPM_RIGHTALIGN)
        place.rx() -= size.width();
    else if (flags & TPM_CENTERALIGN)
        place.rx() -= size.width() / 2;
    else if (at.x() + size.width() > room.right() + 1 && !keepFree)
        place.rx() = std::max(at.x() - size.width(), room.right() + 1 - size.width());
    if (flags & TPM_BOTTOMALIGN)
        place.ry() -= size.height();
    else if (flags & TPM_VCENTERALIGN)
        place.ry() -= size.height() / 2;
    else if (at.y() + size.height() > room.bottom() + 1) {
        // Turned upwards, the menu ends where the free area begins. For a point at y 900, a height
        // of 300 and a screen to 1000, it opens at 600. If there is no room above either, it goes
        // beside the area to be kept free, to the right where it fits, else to the left.
        const int above = (keepFree ? keepFree->top : at.y()) - size.height();
        if (above >= room.y())
            place.setY(above);
        else if (keepFree)
            place.setX(keepFree->right + size.width() > room.right() + 1 ? keepFree->left - size.width() : keepFree->right);
    }
    // The upper bound is applied first and the left and top edges last, so a menu larger than the
    // screen still shows its top left corner.
    return { std::max(room.x(), std::min(place.x(), room.right() + 1 - size.width())),
        std::max(room.y(), std::min(place.y(), room.bottom() + 1 - size.height())) };
}

// What lay beside the menus takes the click that closed them, and nothing that comes up there now. The press may open another menu, which
// then sees the release; the button that had opened the closed one only closes it.
static void ClickAnew(const QPointer<QWindow>& window, QPoint screen, Qt::MouseButton button, QPoint shut)
{
    const auto send = [=](QEvent::Type type, Qt::MouseButtons held) {
        constexpr int longAgo = 0; // together with the first press, this is no double click
        if (window)
            qt_handleMouseEvent(
                window, window->mapFromGlobal(screen), screen, held, button, type, QGuiApplication::keyboardModifiers(), longAgo);
    };
    const auto press = [=] {
        // Has to be set before the press is sent: its handler may call Run at once, which compares
        // the place. The release clears it, so a later click opens the menu again.
        if (button == Qt::LeftButton)
            g_shut = shut;
        send(QEvent::MouseButtonPress, button);
    };
    const auto release = [=] {
        send(QEvent::MouseButtonRelease, Qt::NoButton);
        g_shut.reset();
    };
    // Both are queued, so they run after the destructor, and in this order. If the press opens a
    // menu that waits, its loop delivers the release.
    QMetaObject::invokeMethod(qApp, press, Qt::QueuedConnection);
    QMetaObject::invokeMethod(qApp, release, Qt::QueuedConnection);
}

MenuTracker::MenuTracker(HWND owner, unsigned flags, MenuBarLink* bar) : m_owner(owner), m_flags(flags), m_bar(bar)
{
    look::Install();
    m_hover.setSingleShot(true);
    m_hover.callOnTimeout([this] {
        if (m_ended)
            return;
        // Asks for the mouse's place now, since it may have moved after the timer was started.
        MenuPopup* popup = At(QCursor::pos());
        if (!popup)
            return;
        const int item = popup->ItemAt(popup->mapFromGlobal(QCursor::pos()));
        if (popup->Reveal(item)) { // and so on while the mouse rests at the edge
            popup->Light(popup->ItemAt(popup->mapFromGlobal(QCursor::pos())));
            m_hover.start(HoverDelay);
        } else if (popup->CanChoose(item) && popup->Get(item).popup && !IsMenuItemGrey(popup->Get(item)))
            OpenSub(*popup, item, false);
        else
            CloseBelow(popup);
    });
}

// Null matches no popup, so all of them close. A tracker that Run turned away isn't g_current and
// must leave the running one registered.
MenuTracker::~MenuTracker()
{
    CloseBelow(nullptr);
    if (g_current == this)
        g_current = nullptr;
    if (m_clicked)
        ClickAnew(m_clicked, m_clickedAt, m_clickedBy, m_place);
}

MenuTracker* MenuTracker::Current() { return g_current; }

// Closes no window, since it is often called from an event of one of the popups. Run sees m_ended
// when its wait returns, which is why the loop must be woken.
void MenuTracker::End(int command)
{
    m_command = command;
    m_ended = true;
    loop::Wake();
}

// The owner may fill and change the menu before it shows.
void MenuTracker::Prepare(CMenu& menu, int place)
{
    if (m_flags & TPM_NONOTIFY || !IsWindow(m_owner))
        return;
    menu.UpdateItems(CWnd::FromHandle(m_owner));
    SendMessage(m_owner, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(&menu), MAKELPARAM(place, 0));
}

int MenuTracker::Run(CMenu& menu, const std::function<QPoint(QSize)>& place)
{
    if (g_current || loop::IsQuitting())
        return 0;
    // Taken before Prepare, because the owner's handlers run there and might open a menu
    // themselves.
    g_current = this;
    Prepare(menu, m_bar ? m_bar->title : 0);
    // Counted only after Prepare, as the owner may fill an empty menu there, or end the tracking.
    if (menu.GetMenuItemCount() == 0 || m_ended)
        return 0;
    m_open.push_back(std::make_unique<MenuPopup>(*this, menu, m_bar ? m_bar->bottom : 0));
    m_first = QCursor::pos();
    // The popup knows its size from its constructor, so the place can be found before anything
    // shows.
    m_place = place(Last()->size());
    // The click that closed the menu has hit what opened it: it stays closed.
    if (m_place == g_shut)
        return 0;
    Last()->Open(m_place);
    if (m_bar && m_bar->byKeys)
        Last()->Step(1);
    // A tracker without a window as owner may run too; one that had it stops when the window is
    // destroyed.
    const bool hadOwner = IsWindow(m_owner);
    while (!m_ended && !loop::IsQuitting() && (!hadOwner || IsWindow(m_owner)))
        loop::WaitForMessages();
    return m_command;
}

MenuPopup* MenuTracker::At(QPoint screen) const
{
    // Sub-menus overlap the menu they come from, so the deepest is asked first.
    for (auto popup = m_open.rbegin(); popup != m_open.rend(); ++popup)
        if ((*popup)->geometry().contains(screen))
            return popup->get();
    return nullptr;
}

void MenuTracker::CloseBelow(const MenuPopup* popup)
{
    // hide() calls Hidden before it returns, which would otherwise end the tracking. The former
    // value is put back, not false, in case a close runs within another.
    const bool outer = std::exchange(m_closing, true);
    while (!m_open.empty() && m_open.back().get() != popup) {
        m_open.back()->hide();
        m_open.back()->setEnabled(false);       // the rest of a double click may still be on its way to it
        m_open.back().release()->deleteLater(); // it may be the one whose event runs
        m_open.pop_back();
    }
    m_closing = outer;
}

// Closed from outside, by the window manager or another popup.
void MenuTracker::Hidden(const MenuPopup*)
{
    if (!m_closing)
        End();
}

void MenuTracker::OpenSub(MenuPopup& above, int item, bool chooseFirst)
{
    CMenu* sub = above.menu.GetSubMenu(item);
    // The sub-menu is already the deepest one open; opening it anew would only make it flicker and
    // lose its light.
    if (!sub || (m_open.size() > 1 && &Last()->menu == sub))
        return;
    CloseBelow(&above);
    above.Choose(item);
    Prepare(*sub, item);
    // Prepare ran the owner's code, which may have ended the tracking, put another sub-menu there
    // or left this one empty.
    if (m_ended || above.menu.GetSubMenu(item) != sub || sub->GetMenuItemCount() == 0)
        return;
    auto popup = std::make_unique<MenuPopup>(*this, *sub);
    const QRect beside(above.mapToGlobal(above.RectOf(item).topLeft()), above.RectOf(item).size());
    const QRect room = above.screen()->availableGeometry();
    // Overlaps the menu slightly, so the mouse crosses no gap, and starts higher by the edge, so
    // the first entry lies level with the one it belongs to.
    QPoint at(beside.right() - 1, beside.y() - Edge);
    if (at.x() + popup->width() > room.right())
        at.setX(std::max(room.x(), beside.x() - popup->width() + 2));
    at.setY(std::max(room.y(), std::min(at.y(), room.bottom() + 1 - popup->height())));
    m_open.push_back(std::move(popup));
    Last()->Open(at);
    if (chooseFirst)
        Last()->Step(1);
}

void MenuTracker::Take(MenuPopup& popup, int item)
{
    if (!popup.CanChoose(item) || IsMenuItemGrey(popup.Get(item)))
        return;
    if (popup.Get(item).popup)
        OpenSub(popup, item, true);
    else
        End(popup.Get(item).id);
}

void MenuTracker::MouseMoved(QPoint screen)
{
    // A mouse that only happens to rest where the menu opened takes nothing away from the keys.
    if (!m_mouseCounts && (QCursor::pos() - m_first).manhattanLength() <= 3)
        return;
    m_mouseCounts = true;
    MenuPopup* popup = At(screen);
    if (!popup) {
        // Over another title of the bar, this menu ends and leaves in next which one is to follow.
        if (const int title = m_bar ? m_bar->titleAt(screen) : -1; title >= 0 && title != m_bar->title) {
            m_bar->next = title;
            return End();
        }
        // With sub-menus open the light stays, as it marks the way to them.
        if (m_open.size() == 1)
            Last()->Choose(-1);
        return;
    }
    const int item = popup->ItemAt(popup->mapFromGlobal(screen));
    if (item == popup->chosen)
        return;
    popup->Light(item);
    // Each new entry starts the time again, so crossing entries quickly opens and closes nothing.
    m_hover.start(HoverDelay);
}

void MenuTracker::MousePressed(QPoint screen, Qt::MouseButton button)
{
    MenuPopup* popup = At(screen);
    if (!popup) {
        m_pressedBeside = screen; // the menu waits for the release, or that might get lost
        return;
    }
    m_mouseCounts = true;
    const int item = popup->ItemAt(popup->mapFromGlobal(screen));
    // Opens on the press, with no entry lit; the release then skips entries with a sub-menu.
    if (button == Qt::LeftButton && popup->CanChoose(item) && popup->Get(item).popup && !IsMenuItemGrey(popup->Get(item)))
        OpenSub(*popup, item, false);
}

// It may send an order, withdraw one or delete something: it waits for a click of its own.
static bool IsButton(const CWnd* window)
{
    return window && (text::EqualNoCase(window->GetClassName(), "Button") || text::EqualNoCase(window->GetClassName(), "ToolbarWindow32"));
}

void MenuTracker::MouseReleased(QPoint screen, Qt::MouseButton button)
{
    // Forgotten with this release in any case. A press beside the menus that is let go over one
    // closes nothing.
    if (const auto pressed = std::exchange(m_pressedBeside, std::nullopt); pressed && !At(screen)) {
        // Where a drag ends nothing was clicked.
        const bool isClick = (screen - *pressed).manhattanLength() < QApplication::startDragDistance();
        const QWidget* under = isClick ? QApplication::topLevelAt(screen) : nullptr;
        // For a button m_clicked stays null: the menus close and the click goes no further.
        if (under && !IsButton(CWnd::WindowFromPoint({ screen.x(), screen.y() })))
            m_clicked = under->windowHandle();
        m_clickedAt = screen;
        m_clickedBy = button;
        return End();
    }
    // The release that belongs to the click that opened the menu chooses nothing.
    if (!m_mouseCounts || (button != Qt::LeftButton && !(m_flags & TPM_RIGHTBUTTON && button == Qt::RightButton)))
        return;
    MenuPopup* popup = At(screen);
    if (!popup)
        return;
    const int item = popup->ItemAt(popup->mapFromGlobal(screen));
    if (popup->CanChoose(item) && !popup->Get(item).popup)
        Take(*popup, item);
}

void MenuTracker::KeyPressed(QKeyEvent* event)
{
    MenuPopup& popup = *Last();
    switch (event->key()) {
    case Qt::Key_Up: return popup.Step(-1);
    case Qt::Key_Down: return popup.Step(1);
    // The light is put out first so that Step counts from the end of the list, not from the entry
    // lit before.
    case Qt::Key_Home: popup.Choose(-1); return popup.Step(1);
    case Qt::Key_End: popup.Choose(-1); return popup.Step(-1);
    case Qt::Key_Return:
    case Qt::Key_Enter: return Take(popup, popup.chosen);
    case Qt::Key_Escape:
        // Back by one level: the last but one popup stays and the deepest closes.
        if (m_open.size() > 1)
            return CloseBelow(m_open[m_open.size() - 2].get());
        return End();
    case Qt::Key_Alt:
    case Qt::Key_F10: return End();
    case Qt::Key_Right:
        // Right first opens a sub-menu, then goes to the next column, and only then to the bar's
        // next title. On a grey entry with a sub-menu it does nothing.
        if (popup.CanChoose(popup.chosen) && popup.Get(popup.chosen).popup)
            return Take(popup, popup.chosen);
        if (!popup.StepColumn(1) && m_bar) {
            m_bar->step = 1;
            End();
        }
        return;
    case Qt::Key_Left:
        // Left tries the column beside, then closes one sub-menu, and from the first menu goes to
        // the bar's title before.
        if (popup.StepColumn(-1))
            return;
        if (m_open.size() > 1)
            return CloseBelow(m_open[m_open.size() - 2].get());
        if (m_bar) {
            m_bar->step = -1;
            End();
        }
        return;
    default: break;
    }
    const QString text = event->text();
    if (text.isEmpty() || !text[0].isPrint())
        return;
    bool isOnly = false;
    const int found = popup.FindLetter(text[0], popup.chosen, &isOnly);
    if (found < 0)
        return MessageBeep();
    popup.Choose(found);
    // A letter that fits one entry carries it out at once; one that fits several only moves the
    // light.
    if (isOnly)
        Take(popup, found);
}

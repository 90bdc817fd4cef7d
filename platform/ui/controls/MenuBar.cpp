/*
 * Draws a row of menu titles and opens their menus by mouse, by Alt or F10, or by Alt with a
 * title's letter. The widget owns the CMenu and the state: lit is the title shown as current,
 * isActive says that the keys go to the bar, and open is the title whose menu is showing. Open is
 * the centre: it runs one menu after another until the user chooses or leaves, then posts the
 * command to the owner. CMenuBar forwards to the widget, and TranslateMenuKey must be given the
 * key messages for the keyboard part to work.
 */
#include "platform/ui/MenuBar.h"

#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/MenuPopup.h"
#include "platform/ui/native/TextLines.h"

#include <QtGui/QMouseEvent>

namespace
{

constexpr int BarHeight = 24;
constexpr int Margin = 10; // on both sides of a title

class MenuBarWidget : public QWidget
{
public:
    // Without mouse tracking, moves would arrive only with a button held down, and titles would
    // not light up under the pointer.
    explicit MenuBarWidget(QWidget* parent) : QWidget(parent) { setMouseTracking(true); }

    CMenu menu;
    HWND owner = 0;
    bool isActive = false; // by Alt or F10: a title is lit and takes the keys
    int lit = -1;
    // Not negative only while Open is showing a menu; IsOpen relies on that.
    int open = -1;

    int Count() const { return menu.GetMenuItemCount(); }
    QString Title(int index) const { return ToQt(menu.GetMenuString(index, MF_BYPOSITION)); }
    bool CanOpen(int index) const
    {
        const CMenu::Item* item = menu.GetItem(index, MF_BYPOSITION);
        // An index out of range, such as the -1 of TitleAt, finds no entry and gives false. A
        // title without a submenu can count as one that opens.
        return item && !(item->flags & MF_SEPARATOR) && !IsMenuItemGrey(*item);
    }

    QRect RectOf(int index) const
    {
        int x = 2;
        // Places are worked out from the texts each time. With titles 50 and 60 wide, the second
        // starts at 2 + 50 = 52. Nothing is stored, so a changed menu needs only a repaint.
        for (int i = 0; i < index; ++i)
            x += WidthOf(i);
        return { x, 1, WidthOf(index), height() - 2 };
    }
    int WidthOf(int index) const
    {
        static const CFont font;
        return TextLines(menu.GetMenuString(index, MF_BYPOSITION), *font.GetFace(), {}, DT_SINGLELINE).width + 2 * Margin;
    }
    int TitleAt(QPoint at) const
    {
        for (int i = 0; i < Count(); ++i)
            if (RectOf(i).contains(at))
                return i;
        return -1;
    }

    void Light(int index, bool active)
    {
        lit = index;
        isActive = active;
        update();
    }
    void Step(int by)
    {
        // Adding Count keeps the sum from going negative: from title 0 of 5, one step left gives
        // (0 - 1 + 5) % 5 = 4. From -1, a step right gives 0. Titles that cannot open are passed
        // over, and after Count tries the light stays where it was.
        for (int tries = 0, index = lit; tries < Count(); ++tries)
            if (index = (index + by + Count()) % Count(); CanOpen(index))
                return Light(index, isActive);
    }

    // Opens a title's menu, and then those that the user goes on to.
    void Open(int index, bool byKeys)
    {
        // The bar can be destroyed while a menu is up, so no member may be touched after Run until
        // this pointer has been checked.
        const QPointer<QWidget> alive(this);
        int command = 0;
        while (alive && CanOpen(index)) {
            CMenu* sub = menu.GetSubMenu(index);
            // A title without a submenu is a command itself and is posted below like a chosen
            // entry.
            if (!sub) {
                command = menu.GetMenuItemID(index);
                break;
            }
            // The link lets the open menu find the title under a screen point. It comes back with
            // next for a title to go to directly, or step for a move to a neighbour.
            MenuBarLink link { [this](QPoint screen) { return TitleAt(mapFromGlobal(screen)); }, index,
                mapToGlobal(RectOf(index).bottomLeft()).y() + 1, byKeys };
            open = index;
            Light(index, false);
            {
                MenuTracker tracker(owner, TPM_LEFTBUTTON, &link);
                command = tracker.Run(*sub, [&](QSize size) {
                    // The title's rectangle in screen coordinates is handed over as the area to
                    // keep free, with its lower left corner as the starting point.
                    const CRect title = FromQt(QRect(mapToGlobal(RectOf(index).topLeft()), RectOf(index).size()));
                    return PlaceMenu(size, QPoint(title.left, title.bottom), 0, &title);
                });
            }
            if (!alive)
                return;
            // A move by step counts as keyboard use for the menu that opens next.
            byKeys = link.step != 0;
            // Steps wrap around, so from title 4 of 5 one step right gives 0. With neither next
            // nor step the index becomes -1, which CanOpen refuses, and the loop ends.
            index = link.next >= 0 ? link.next : link.step ? (index + link.step + Count()) % Count() : -1;
        }
        if (alive) {
            open = -1;
            Light(-1, false);
        }
        // Posting lets this function finish before the handler runs. The test above 0 drops
        // separators, missing entries and menus closed without a choice.
        if (command > 0)
            PostMessage(owner, WM_COMMAND, MAKEWPARAM(command, 0), 0);
    }

    int FindLetter(int key) const
    {
        for (int i = 0; i < Count(); ++i) {
            int at = -1;
            const QString shown = look::WithoutMnemonic(Title(i), &at);
            // The codes of letter and digit keys equal the upper case characters, so the marked
            // letter is raised before comparing. A title with no marked letter leaves at negative
            // and is passed over.
            if (at >= 0 && shown[at].toUpper().unicode() == key && CanOpen(i))
                return i;
        }
        return -1;
    }

    bool TakeKey(int key)
    {
        switch (key) {
        case VK_LEFT: Step(-1); return true;
        case VK_RIGHT: Step(1); return true;
        case VK_DOWN:
        case VK_UP:
        // Down, up and return all open the lit title. If none is lit, Open shows nothing and just
        // ends the active state.
        case VK_RETURN: Open(lit, true); return true;
        case VK_ESCAPE:
        case VK_MENU:
        case VK_F10: Light(-1, false); return true;
        default: break;
        }
        if (const int found = FindLetter(key); found >= 0) {
            Open(found, true);
            return true;
        }
        // Any other key ends the active state, and the false tells the caller that the key was not
        // used.
        Light(-1, false);
        return false;
    }

protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        // A click beside the titles passes -1, so no menu opens, but Open still clears the light
        // and the active state.
        if (event->button() == Qt::LeftButton)
            Open(TitleAt(event->position().toPoint()), false);
    }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        // While the keys have the bar, the pointer must not move the light away from the title
        // they chose.
        if (const int over = TitleAt(event->position().toPoint()); over != lit && !isActive)
            Light(over, false);
    }
    void leaveEvent(QEvent*) override
    {
        // The pointer also leaves the bar on its way into an open menu, and the title has to stay
        // lit then.
        if (!isActive && open < 0)
            Light(-1, false);
    }

    // With the characters of the pages: for Qt's own the first page would wait until it has read all fonts of the desktop.
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), look::Color(&Theme::bar));
        for (int i = 0; i < Count(); ++i) {
            const QRect place = RectOf(i);
            const CMenu::Item& item = *menu.GetItem(i, MF_BYPOSITION);
            const bool isOpen = i == open;
            QColor ground = look::Color(&Theme::bar);
            if (isOpen || (i == lit && CanOpen(i))) {
                // An open title, or one reached by keys, gets the chosen colour; one merely under
                // the pointer gets the hover colour.
                ground = look::Color(isOpen || isActive ? &Theme::chosen : &Theme::hover);
                look::Box(painter, place, ground, ground, 2);
            }
            const QColor normal = look::Color(isOpen ? &Theme::chosenText : &Theme::text);
            ItemDrawing title(painter, place.adjusted(Margin, 2, -Margin, -2), ground); // the box keeps its round corners
            title.dc.SetTextColor(FromQt(CanOpen(i) ? MenuItemColor(item, normal) : look::Color(&Theme::disabledText)));
            CRect room = FromQt(place);
            title.dc.DrawText(menu.GetMenuString(i, MF_BYPOSITION), &room, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
        }
    }
};

const ControlClass g_class(
    "MenuBar", [](const ControlSetup& how) -> QWidget* { return new MenuBarWidget(how.parent); }, nullptr);

MenuBarWidget* Widget(const CMenuBar* bar) { return Native<MenuBarWidget>(bar); }

} // namespace

bool CMenuBar::Create(CWnd* parent, int id, CWnd* owner)
{
    // The bar starts as wide as its parent's client area. Nothing here follows a later change of
    // that size.
    if (!parent || !CWnd::Create("MenuBar", {}, WS_CHILD | WS_VISIBLE, CRect(0, 0, parent->GetClientRect().Width(), BarHeight), parent, id))
        return false;
    // Commands go to the parent unless another owner is named. The handle is taken now, so the
    // owner window must already exist.
    Widget(this)->owner = (owner ? owner : parent)->m_hWnd;
    return true;
}

void CMenuBar::SetMenu(CMenu menu)
{
    if (MenuBarWidget* bar = Widget(this))
        bar->menu = std::move(menu);
    Update();
}

CMenu& CMenuBar::GetMenu()
{
    // Gives callers a reference even without a widget. This one menu is shared by all such calls,
    // so entries added to it would show up in later ones.
    static CMenu none;
    MenuBarWidget* bar = Widget(this);
    return bar ? bar->menu : none;
}

void CMenuBar::Update()
{
    if (MenuBarWidget* bar = Widget(this))
        bar->update();
}

int CMenuBar::GetBarHeight() const { return BarHeight; }

bool CMenuBar::OpenMenu(int position)
{
    MenuBarWidget* bar = Widget(this);
    if (!bar || !bar->CanOpen(position))
        return false;
    // Returns only after the menus have closed again, so true means that the title was opened, not
    // that it still is.
    bar->Open(position, true);
    return true;
}

bool CMenuBar::IsOpen() const
{
    const MenuBarWidget* bar = Widget(this);
    return bar && bar->open >= 0;
}

bool CMenuBar::TranslateMenuKey(const MSG* message)
{
    MenuBarWidget* bar = Widget(this);
    if (!bar || !bar->isVisible() || message->message < WM_KEYDOWN || message->message > WM_SYSCHAR)
        return false;
    static HWND altAlone = 0; // Alt went down, and nothing else since
    const int key = static_cast<int>(message->wParam);
    const bool isDown = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    const bool isUp = message->message == WM_KEYUP || message->message == WM_SYSKEYUP;
    // An active bar gets every key press before altAlone is touched. An Alt that ends the active
    // state is therefore not remembered, and letting it go does not light the bar again.
    if (isDown && bar->isActive)
        return bar->TakeKey(key);
    // Any other key press clears the memory, so Alt+X followed by letting go of Alt does not
    // activate the bar.
    if (isDown)
        altAlone = key == VK_MENU ? m_hWnd : 0;
    // A page may have taken a key that came between, so that the bar never saw it.
    const bool wasAltAlone = isUp && key == VK_MENU && altAlone == m_hWnd && input::LastKeyDown() == VK_MENU;
    // Shift+F10 is left out because it conventionally asks for a context menu.
    if (wasAltAlone || (isDown && key == VK_F10 && !IsKeyDown(VK_SHIFT))) {
        altAlone = 0;
        // Starting from -1, the step to the right lights the first title that can open, and Step
        // keeps the active state just set.
        bar->Light(-1, true);
        bar->Step(1);
        return true;
    }
    // Alt with a letter or digit arrives as WM_SYSKEYDOWN. Other keys, and letters that no title
    // has, return false so that they can be used elsewhere.
    if (message->message != WM_SYSKEYDOWN || key < '0' || key > 'Z')
        return false;
    const int title = bar->FindLetter(key);
    if (title < 0)
        return false;
    bar->Open(title, true);
    return true;
}

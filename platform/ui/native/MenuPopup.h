#pragma once

// The open menus: one window for each, from the first to the deepest sub-menu, worked by mouse and keys together.

#include "platform/ui/Menu.h"
#include "platform/ui/native/Style.h"

#include <QtCore/QPointer>
#include <QtCore/QTimer>
#include <QtGui/QWindow>
#include <QtWidgets/QWidget>

// The bar that a menu hangs from: the mouse and the left and right keys lead to its other titles.
struct MenuBarLink
{
    std::function<int(QPoint)> titleAt; // on the screen; -1: beside all titles
    int title = 0;
    int bottom = 0;      // of the bar on the screen: its menus leave it free
    bool byKeys = false; // the first entry is lit
    int next = -1;       // what to open instead once this menu has closed
    int step = 0;        // or the neighbour
};

class MenuTracker;

class MenuPopup : public QWidget
{
public:
    MenuPopup(MenuTracker& tracker, CMenu& menu, int below = 0);

    void Open(QPoint at); // the top left corner
    int ItemAt(QPoint at) const;
    QRect RectOf(int item) const { return m_places[static_cast<size_t>(item)].translated(-m_scrolled, 0); }
    bool Has(int item) const { return item >= 0 && item < static_cast<int>(m_places.size()) && item < menu.GetMenuItemCount(); }
    const CMenu::Item& Get(int item) const { return *menu.GetItem(item, MF_BYPOSITION); }
    bool CanChoose(int item) const;
    void Choose(int item); // lights it, in sight; -1: none
    void Light(int item);
    bool Reveal(int item); // true: the columns moved
    void Step(int by);     // to the next that can be chosen, round the ends
    bool StepColumn(int by);
    int FindLetter(QChar letter, int after, bool* isOnly) const;

    CMenu& menu;
    int chosen = -1;

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void hideEvent(QHideEvent*) override;

private:
    void LayOut(int below);
    void PaintItem(QPainter& painter, int item);

    MenuTracker& m_tracker;
    std::vector<QRect> m_places;
    std::vector<int> m_lines; // between columns
    int m_allColumns = 0;     // the screen may be narrower: then they scroll
    int m_scrolled = 0;
};

class MenuTracker
{
public:
    MenuTracker(HWND owner, unsigned flags, MenuBarLink* bar);
    ~MenuTracker();

    // Opens the menu and waits; the command, 0 for none.
    int Run(CMenu& menu, const std::function<QPoint(QSize)>& place);

    static MenuTracker* Current();
    HWND GetOwner() const { return m_owner; }
    void End(int command = 0);

    void MouseMoved(QPoint screen);
    void MousePressed(QPoint screen, Qt::MouseButton button);
    void MouseReleased(QPoint screen, Qt::MouseButton button);
    void KeyPressed(QKeyEvent* event);
    void Hidden(const MenuPopup* popup);

private:
    MenuPopup* At(QPoint screen) const;
    MenuPopup* Last() const { return m_open.back().get(); }
    void Prepare(CMenu& menu, int place);
    void OpenSub(MenuPopup& above, int item, bool chooseFirst);
    void CloseBelow(const MenuPopup* popup);
    void Take(MenuPopup& popup, int item);

    HWND m_owner;
    unsigned m_flags;
    MenuBarLink* m_bar;
    std::vector<std::unique_ptr<MenuPopup>> m_open;
    QTimer m_hover; // opens and closes sub-menus under a resting mouse
    QPoint m_first;
    QPoint m_place; // of the first menu
    std::optional<QPoint> m_pressedBeside;
    QPointer<QWindow> m_clicked; // beside the menus, which closed them
    QPoint m_clickedAt;
    Qt::MouseButton m_clickedBy = Qt::NoButton;
    bool m_mouseCounts = false; // moved or pressed since the menu opened
    bool m_closing = false;
    bool m_ended = false;
    int m_command = 0;
};

// Where a menu of that size opens, all of it on the screen: below the place or, where only there is room, above it. What is to be kept
// free may also have it beside it.
QPoint PlaceMenu(QSize size, QPoint at, unsigned flags, const CRect* keepFree);

// The colour that the entry shows in: its own, by the rule, or the theme's.
QColor MenuItemColor(const CMenu::Item& item, const QColor& normal);
bool IsMenuItemGrey(const CMenu::Item& item);

/*
 * Implements a combo box as a Qt widget that answers Win32 combo box messages and sends the
 * matching notifications. The field, an optional edit child and a popup frame holding the list
 * share one current index, m_current. While the list is open its highlight moves separately and
 * becomes current only when Close takes it. Messages arrive in AnswerComboBox, and the CComboBox
 * methods reach the widget either through such messages or directly. A parent's handler may
 * destroy the widget, so code that goes on after a notification checks a QPointer first.
 */
#include "platform/ui/native/ComboWidget.h"
#include "platform/ui/native/EditWidget.h"
#include "platform/ui/native/Loop.h"

#include <QtGui/QKeyEvent>
#include <QtGui/QScreen>
#include <QtWidgets/QApplication>
#include <QtWidgets/QScrollBar>

constexpr int ArrowWidth = 18;
// Id given to the edit child. WM_COMMAND is matched by the edit's handle, not by this number.
constexpr int EditId = 1001;

// The list inside the frame that drops down. The choice follows the mouse; a click takes it.
class DropList : public ListBoxWidget
{
public:
    DropList(QWidget* parent, ComboWidget& combo) : ListBoxWidget(parent, false, ODT_COMBOBOX, &combo), m_combo(combo)
    {
        // Without focus on the list, keys go to the popup frame, whose keyPressEvent offers them
        // to the combo.
        setFocusPolicy(Qt::NoFocus);
    }

protected:
    // An empty handler leaves the press accepted. If it were passed on, the frame's
    // mousePressEvent would close the list before the release could take the entry.
    void mousePressEvent(QMouseEvent*) override {}
    void mouseMoveEvent(QMouseEvent* event) override
    {
        // ItemAt is negative away from the entries, and then the last highlight stays. Moves
        // within the highlighted entry are skipped.
        if (const int item = ItemAt(event->position().toPoint()); item >= 0 && !IsChosen(item)) {
            ChooseOnly(item);
            SetCaret(item);
        }
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        // Releasing away from the entries leaves the list open. Close(true) takes the highlighted
        // entry, which mouseMoveEvent has kept under the pointer.
        if (ItemAt(event->position().toPoint()) >= 0)
            m_combo.Close(true);
    }
    // The combo reports choices itself from Close and ChooseByUser, so these two list callbacks do
    // nothing.
    void UserChose() override {}
    void UserActivated(int) override {}

private:
    ComboWidget& m_combo;
};

// Popup window around the list. As a Qt popup it receives the keys and the outside clicks while it
// is open, so it has to pass on what is meant for the combo or its edit.
class DropFrame : public QWidget
{
public:
    explicit DropFrame(ComboWidget& combo) : QWidget(&combo, Qt::Popup), m_combo(combo) {}

protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        // A click on the box itself closes the list and must not open it again.
        const QPoint at = m_combo.mapFromGlobal(event->globalPosition().toPoint());
        // Qt may replay the press that closed a popup to the widget below it, which would run the
        // combo's mousePressEvent and open the list again. The attribute is set only for presses
        // inside the combo, so a press elsewhere can still reach its target.
        setAttribute(Qt::WA_NoMouseReplay, m_combo.rect().contains(at));
        m_combo.Close(false);
    }
    void keyPressEvent(QKeyEvent* event) override
    {
        if (m_combo.HandleKey(event) || !m_combo.Edit())
            return;
        // A window that covers the edit takes its keys, the same way as while the list is closed.
        if (const CWnd* cover = m_combo.Edit()->GetFirstChild()) {
            // Only presses are forwarded from here, so the matching release is made by hand.
            // Handling the press may destroy the receiver, hence the QPointer test before the
            // release is sent.
            QKeyEvent release(QEvent::KeyRelease, event->key(), event->modifiers());
            const QPointer<QWidget> receiver = cover->GetWindow()->widget;
            SendAsInput(receiver, event);
            if (receiver)
                SendAsInput(receiver, &release);
        } else
            QCoreApplication::sendEvent(m_combo.Edit()->GetWindow()->widget, event);
    }
    // The combo paints itself as focused while the list is open, so it must be redrawn when the
    // frame goes.
    void hideEvent(QHideEvent*) override { m_combo.update(); }
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        look::Box(painter, rect(), look::Color(&Theme::window), look::Color(&Theme::strongLine), 0);
    }
    // One pixel on each side stays free for the border. Open allows for it by starting its height
    // at 2.
    void resizeEvent(QResizeEvent*) override { m_combo.List().setGeometry(rect().adjusted(1, 1, -1, -1)); }

private:
    ComboWidget& m_combo;
};

ComboWidget::ComboWidget(QWidget* parent, std::uint32_t style) : QWidget(parent), m_style(style)
{
    setAttribute(Qt::WA_Hover);
    setFocusPolicy(Qt::StrongFocus);
    // The frame also shows that something typed into lies in the box and has the focus.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget* before, const QWidget* now) {
        if (isAncestorOf(before) || isAncestorOf(now))
            update();
    });
    // Qt parents own both: the combo deletes the frame, and the frame deletes the list.
    m_frame = new DropFrame(*this);
    m_list = new DropList(m_frame, *this);
    m_list->isOwnerDrawn = style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE);
    m_list->hasOwnHeights = style & CBS_OWNERDRAWVARIABLE;
    FitHeight();
}

void ComboWidget::MakeEdit(CWnd& combo)
{
    // The low two bits of the style hold the kind of combo. CBS_DROPDOWNLIST has no edit, so the
    // code elsewhere tests Edit() to tell the two kinds apart.
    if ((m_style & 3) == CBS_DROPDOWNLIST)
        return;
    m_edit = std::make_unique<CEdit>();
    m_edit->Create(ES_AUTOHSCROLL | WS_VISIBLE, FromQt(EditRoom()), &combo, EditId);
    m_editHandle = m_edit->m_hWnd;
    if (auto* widget = Native<LineEditWidget>(m_edit.get())) {
        // Focus given to the combo goes on to the edit. HandleKey is installed as firstLook so
        // that list keys work there too; it returns true for keys the combo has used.
        setFocusProxy(widget);
        widget->firstLook = [this](QKeyEvent* event) { return HandleKey(event); };
    }
}

// ---- Size

void ComboWidget::FitHeight() { setFixedHeight(m_fieldHeight ? m_fieldHeight + 6 : std::max(20, fontMetrics().height() + 6)); }

// A height of 0 returns to the height taken from the font. A field height of 20 makes the widget
// 26 high; without one, a font 13 high gives max(20, 19) = 20.
void ComboWidget::SetFieldHeight(int height)
{
    m_fieldHeight = height;
    FitHeight();
}

// Keeps the arrow strip uncovered so that clicks there reach the combo. In a box of 100 by 24 the
// edit gets 78 by 20, starting at (4, 2).
QRect ComboWidget::EditRoom() const { return rect().adjusted(4, 2, -ArrowWidth, -2); }

void ComboWidget::resizeEvent(QResizeEvent*)
{
    if (Edit())
        Edit()->MoveWindow(FromQt(EditRoom()));
}

void ComboWidget::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    if (event->type() != QEvent::FontChange)
        return;
    // The list lies in a window of its own, and Qt does not hand a parent's font down to separate
    // windows by default, so it is set here.
    m_list->setFont(font());
    FitHeight();
}

// ---- Entries

int ComboWidget::Insert(int index, std::string_view text)
{
    const int at = m_list->Insert(index, text);
    // An entry put in at or before the current one pushes it down, and the index must follow. With
    // entry 2 current, inserting at 2 makes it 3, while inserting at 5 leaves it at 2.
    if (m_current >= at)
        ++m_current;
    return at;
}

void ComboWidget::Clear()
{
    m_list->Clear();
    // Drops the index into the emptied list and also clears the edit's text.
    SetCurrent(-1);
}

// An index outside the list becomes -1, meaning no entry. Nothing is sent to the parent from here;
// the paths that start with the user add their own notifications.
void ComboWidget::SetCurrent(int index)
{
    m_current = m_list->Has(index) ? index : -1;
    m_list->ChooseOnly(m_current);
    m_list->SetCaret(m_current);
    ShowText();
}

void ComboWidget::ShowText()
{
    update();
    if (!Edit())
        return;
    // Setting the text makes the edit report a change. The flag makes EditTold ignore it;
    // otherwise the report would reset m_current to -1 and reach the parent as typing.
    m_showing = true;
    Edit()->SetWindowText(m_current < 0 ? std::string() : m_list->entries[static_cast<size_t>(m_current)].text);
    m_showing = false;
    // With the focus in the edit the new text is selected whole, so the next typed character
    // replaces it.
    if (Edit()->GetWindow()->widget->hasFocus())
        Edit()->SendMessage(EM_SETSEL, 0, -1);
}

std::string ComboWidget::Text() const
{
    if (Edit())
        return Edit()->GetWindowText();
    return m_current < 0 ? std::string() : m_list->entries[static_cast<size_t>(m_current)].text;
}

void ComboWidget::SetText(std::string_view text)
{
    if (!Edit())
        return;
    // The text is not looked up in the list: even if an entry reads the same, no entry is current
    // afterwards.
    m_current = -1;
    m_showing = true;
    Edit()->SetWindowText(text);
    m_showing = false;
}

// Used for keys and the wheel while the list is closed. Choosing the current entry again, or one
// that does not exist, sends nothing.
void ComboWidget::ChooseByUser(int index)
{
    if (!m_list->Has(index) || index == m_current)
        return;
    const QPointer<QWidget> alive(this);
    SetCurrent(index);
    TellParent(this, CBN_SELENDOK);
    if (alive)
        TellParent(this, CBN_SELCHANGE);
}

// ---- The open list

bool ComboWidget::IsOpen() const { return m_frame->isVisible(); }

void ComboWidget::Open()
{
    if (IsOpen() || !isEnabled() || !isVisible())
        return;
    // The CBN_DROPDOWN handler may delete or hide the combo, so both are tested before anything is
    // measured.
    const QPointer<QWidget> alive(this);
    TellParent(this, CBN_DROPDOWN); // often fills the list
    if (!alive || !isVisible())
        return;

    const int count = m_list->Count();
    // Adds the heights of the entries that fit to 2 for the border. With 30 entries of height 16
    // and 10 visible, the result is 162.
    int height = 2, widest = std::max(width(), m_droppedWidth);
    for (int i = 0; i < std::min(count, m_visibleItems); ++i)
        height += m_list->hasOwnHeights ? m_list->entries[static_cast<size_t>(i)].height : m_list->Cell().height();
    const bool scrolls = count > m_visibleItems;
    // Widens the list to its longest text unless a width was set or the entries are drawn by the
    // owner. The 480 limits only the text's share: a wider combo keeps its own width. A combo of
    // 120 with text of 200 and no scroll bar gives 214.
    if (!m_droppedWidth && !m_list->isOwnerDrawn)
        widest = std::max(widest, std::min(m_list->WidestText() + 14 + (scrolls ? look::ScrollWidth : 0), 480));

    const QRect room = screen()->availableGeometry();
    QPoint at = mapToGlobal(QPoint(0, this->height()));
    // An empty list still opens one row high.
    height = std::max(height, m_list->Cell().height() + 2);
    // If the list does not fit below, it goes above when there is more room there; otherwise it
    // stays below and shrinks, but not under 40. Take a screen area with y from 0 to 1039, a combo
    // from 1000 to 1024 and a height of 162: only 15 remain below, so the list starts at 838 and
    // ends at the combo's top.
    if (at.y() + height > room.bottom()) {
        const int above = mapToGlobal(QPoint()).y() - room.y();
        if (above > room.bottom() - at.y()) {
            height = std::min(height, above);
            at.setY(room.y() + above - height);
        } else
            height = std::max(40, room.bottom() - at.y());
    }
    // Moves the list left until its right edge fits; the left screen edge wins if it is too wide
    // for that. QRect::right is the last pixel inside, hence the + 1. On 1920 pixels a list of 200
    // wanted at 1800 lands at 1720.
    at.setX(std::max(room.x(), std::min(at.x(), room.right() + 1 - widest)));
    m_list->ChooseOnly(m_current);
    m_list->SetCaret(m_current);
    m_frame->setGeometry(QRect(at, QSize(widest, height)));
    m_frame->show();
    // Must follow show: Qt delivers the resize of a hidden window when it is shown, and only then
    // does the frame give the list its new size.
    m_list->EnsureVisible(m_current);
    update();
}

// Ends the open state. With take the highlighted entry becomes current; without it the highlight
// returns to the current entry.
void ComboWidget::Close(bool take)
{
    if (!IsOpen())
        return;
    const QPointer<QWidget> alive(this);
    const int chosen = m_list->FirstChosen();
    // With an edit, taking the entry that is already current counts as a change too, so its text
    // is written again and CBN_SELCHANGE is sent.
    const bool changed = take && chosen >= 0 && (chosen != m_current || Edit());
    // Hidden before any notification, so handlers see a closed list and a nested Close returns at
    // once.
    m_frame->hide();
    if (changed)
        SetCurrent(chosen);
    else
        m_list->ChooseOnly(m_current);
    // The new entry is already current when the handlers run. The order is CBN_SELENDOK or
    // CBN_SELENDCANCEL, then CBN_CLOSEUP, then CBN_SELCHANGE if something changed.
    TellParent(this, take ? CBN_SELENDOK : CBN_SELENDCANCEL);
    if (alive)
        TellParent(this, CBN_CLOSEUP);
    if (alive && changed)
        TellParent(this, CBN_SELCHANGE);
}

// ---- Input

void ComboWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    setFocus();
    Open();
}

void ComboWidget::wheelEvent(QWheelEvent* event)
{
    // Only with the focus: a page that scrolls must not change what it passes.
    if (!hasFocus() && !(Edit() && Edit()->GetWindow()->widget->hasFocus()))
        return event->ignore();
    // One entry per event, upwards for positive notches. At the first entry the result stays 0 and
    // at the last it falls outside the list; ChooseByUser ignores both.
    if (const int notches = m_wheel.Take(event->angleDelta()))
        ChooseByUser(std::max(m_current + (notches > 0 ? -1 : 1), 0));
}

// Shared by the combo's own keys, the edit's firstLook and the popup frame. True means the key is
// used up; false leaves it to the caller.
bool ComboWidget::HandleKey(QKeyEvent* event)
{
    const bool alt = event->modifiers() & Qt::AltModifier;
    const int key = event->key(), count = m_list->Count();
    if (key == Qt::Key_F4 || (alt && (key == Qt::Key_Down || key == Qt::Key_Up))) {
        IsOpen() ? Close(true) : Open();
        return true;
    }
    // These keys belong to the combo only while the list is open. Escape closes without taking the
    // highlight; the others take it.
    if (IsOpen() && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Tab || key == Qt::Key_Escape)) {
        Close(key != Qt::Key_Escape);
        return true;
    }
    const int now = IsOpen() ? m_list->FirstChosen() : m_current;
    int to = -2;
    switch (key) {
    case Qt::Key_Up: to = now - 1; break;
    case Qt::Key_Down: to = now + 1; break;
    case Qt::Key_PageUp: to = now - 8; break;
    case Qt::Key_PageDown: to = now + 8; break;
    // With an edit, Home and End are left to it for moving its caret.
    case Qt::Key_Home: to = Edit() ? -2 : 0; break;
    case Qt::Key_End: to = Edit() ? -2 : count - 1; break;
    default:
        // Typing searches the list only where there is no edit to receive the characters. A
        // printable key that finds nothing is still used up.
        if (!Edit() && !event->text().isEmpty() && event->text()[0].isPrint() && !(event->modifiers() & Qt::ControlModifier))
            if (to = m_list->FindTyped(event->text(), now); to < 0)
                return true;
    }
    if (to == -2)
        return false;
    // Also protects the clamp below, which needs an upper bound of at least 0.
    if (count == 0)
        return true;
    // Page steps stop at the ends: PageDown from entry 3 of 5 asks for 11 and gets 4.
    to = std::clamp(to, 0, count - 1);
    if (!IsOpen()) {
        ChooseByUser(to);
        return true;
    }
    // In the open list only the highlight moves. m_current and the parent learn of it when Close
    // takes the entry.
    m_list->ChooseOnly(to);
    m_list->SetCaret(to);
    m_list->EnsureVisible(to);
    return true;
}

void ComboWidget::keyPressEvent(QKeyEvent* event)
{
    if (!HandleKey(event))
        event->ignore();
}

// Turns the edit's notifications, which arrive through WM_COMMAND, into those of a combo box.
void ComboWidget::EditTold(int code)
{
    const QPointer<QWidget> alive(this);
    switch (code) {
    case EN_CHANGE:
        if (m_showing)
            return;
        // Typed text no longer stands for an entry, so the current one is dropped before the
        // parent hears of it.
        m_current = -1;
        TellParent(this, CBN_EDITCHANGE);
        return;
    case EN_UPDATE:
        if (!m_showing)
            TellParent(this, CBN_EDITUPDATE);
        return;
    case EN_SETFOCUS:
        Edit()->SendMessage(EM_SETSEL, 0, -1);
        update();
        TellParent(this, CBN_SETFOCUS);
        return;
    case EN_KILLFOCUS:
        update();
        TellParent(this, CBN_KILLFOCUS);
        return;
    default: return;
    }
}

void ComboWidget::focusInEvent(QFocusEvent* event)
{
    update();
    // Opening or closing a popup moves the focus although the user has not left the control. Such
    // changes are not reported; focusOutEvent follows the same rule.
    if (event->reason() != Qt::PopupFocusReason)
        TellParent(this, CBN_SETFOCUS);
}

void ComboWidget::focusOutEvent(QFocusEvent* event)
{
    update();
    if (event->reason() != Qt::PopupFocusReason)
        TellParent(this, CBN_KILLFOCUS);
}

void ComboWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    look::States state = StateOf(this);
    if (isAncestorOf(QApplication::focusWidget()) || IsOpen())
        state |= look::Focused;
    look::FieldFrame(painter, rect(), state, look::Color(Edit() ? &Theme::window : &Theme::face));
    const QColor arrow = look::Color(state & look::Disabled ? &Theme::disabledText : state & look::Hover ? &Theme::text : &Theme::dimText);
    look::Arrow(painter, QRect(width() - ArrowWidth, 0, ArrowWidth - 2, height()), Qt::DownArrow, arrow);
    // The edit paints its own text. Without one, the current entry is painted through the list, so
    // owner-drawn entries appear in the field as well.
    if (Edit())
        return;
    const QRect room = rect().adjusted(6, 2, -ArrowWidth, -2);
    m_list->PaintEntry(painter, m_list->isOwnerDrawn ? room.adjusted(-3, 0, 0, 0) : room, m_current, state, true);
}

// ---- The window class

namespace
{

QWidget* MakeComboBox(const ControlSetup& how) { return new ComboWidget(how.parent, how.style); }

// Returns true for messages answered here. WM_CREATE and WM_SETFONT do their work and still return
// false, as unknown messages do.
bool AnswerComboBox(QWidget* widget, MessageCall& call)
{
    auto* combo = static_cast<ComboWidget*>(widget);
    CWnd::Window* window = WindowOf(widget);
    const auto toEdit = [&](std::uint32_t message) {
        if (combo->Edit())
            call.result = combo->Edit()->SendMessage(message, call.wParam, call.lParam);
        return true;
    };
    switch (call.message) {
    case WM_CREATE:
        // Entries of one fixed height are measured here, once the window exists. Those with
        // heights of their own are left out.
        if (combo->List().isOwnerDrawn && !combo->List().hasOwnHeights)
            combo->List().MeasureAll();
        // The edit needs the combo's CWnd as its parent, so it is made here and not in the
        // widget's constructor.
        if (window && window->wnd)
            combo->MakeEdit(*window->wnd);
        return false;
    case WM_COMMAND:
        if (combo->Edit() && static_cast<HWND>(call.lParam) == combo->Edit()->m_hWnd)
            combo->EditTold(HIWORD(call.wParam));
        return true;
    case WM_SETTEXT:
        combo->SetText(call.lParam ? reinterpret_cast<const char*>(call.lParam) : "");
        call.result = 1;
        return true;
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH: return AnswerText(call, combo->Text());
    case WM_SETFONT:
        AnswerFont(widget, call);
        if (combo->Edit())
            combo->Edit()->SendMessage(WM_SETFONT, call.wParam, call.lParam);
        return false;
    case CB_LIMITTEXT: return toEdit(EM_LIMITTEXT);
    case CB_GETCOUNT: call.result = combo->List().Count(); return true;
    case CB_GETCURSEL: call.result = combo->Current(); return true;
    case CB_SETCURSEL:
        // A WPARAM made from -1 turns back into -1 here, which clears the choice.
        combo->SetCurrent(static_cast<int>(call.wParam));
        call.result = combo->Current();
        return true;
    case CB_RESETCONTENT: combo->Clear(); return true;
    // Hiding the list by message cancels: the highlighted entry is not taken.
    case CB_SHOWDROPDOWN: call.wParam ? combo->Open() : combo->Close(false); return true;
    case CB_GETDROPPEDSTATE: call.result = combo->IsOpen(); return true;
    default: return false;
    }
}

// Ties the class name to the two functions above; CComboBox::Create asks for the control by this
// name.
const ControlClass g_class("ComboBox", MakeComboBox, AnswerComboBox);

ComboWidget* Widget(const CComboBox* combo) { return Native<ComboWidget>(combo); }

// Gives null without a widget or for a bad index. The pointer leads into the list's own entries,
// so use it before they change.
const ListBoxWidget::Entry* EntryOf(const CComboBox* combo, int index)
{
    ComboWidget* widget = Widget(combo);
    return widget && widget->List().Has(index) ? &widget->List().entries[static_cast<size_t>(index)] : nullptr;
}

} // namespace

bool CComboBox::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("ComboBox", {}, style | WS_CHILD, rect, parent, id);
}

int CComboBox::GetCount() const { return static_cast<int>(::SendMessage(m_hWnd, CB_GETCOUNT)); }

int CComboBox::AddString(std::string_view text)
{
    ComboWidget* widget = Widget(this);
    return widget ? widget->Insert(-1, text) : CB_ERR;
}

void CComboBox::ResetContent() { SendMessage(CB_RESETCONTENT); }

std::string CComboBox::GetLBText(int index) const
{
    const auto* entry = EntryOf(this, index);
    return entry ? entry->text : std::string();
}

// A bad index gives CB_ERR converted to unsigned, which is a value with all bits set.
std::uintptr_t CComboBox::GetItemData(int index) const
{
    const auto* entry = EntryOf(this, index);
    return entry ? entry->data : static_cast<std::uintptr_t>(CB_ERR);
}

int CComboBox::SetItemData(int index, std::uintptr_t data)
{
    ComboWidget* widget = Widget(this);
    if (!widget || !widget->List().Has(index))
        return CB_ERR;
    widget->List().entries[static_cast<size_t>(index)].data = data;
    return 0;
}

// Without a window the answer is CB_ERR, since 0 would mean the first entry.
int CComboBox::GetCurSel() const { return m_hWnd ? static_cast<int>(::SendMessage(m_hWnd, CB_GETCURSEL)) : CB_ERR; }
int CComboBox::SetCurSel(int index) { return static_cast<int>(SendMessage(CB_SETCURSEL, static_cast<WPARAM>(index))); }

int CComboBox::FindString(int after, std::string_view start) const
{
    ComboWidget* widget = Widget(this);
    return widget ? widget->List().FindText(ToQt(start), after, false) : CB_ERR;
}

int CComboBox::FindStringExact(int after, std::string_view text) const
{
    ComboWidget* widget = Widget(this);
    return widget ? widget->List().FindText(ToQt(text), after, true) : CB_ERR;
}

CWnd* CComboBox::GetEditCtrl() const
{
    ComboWidget* widget = Widget(this);
    return widget ? widget->Edit() : nullptr;
}

void CComboBox::LimitText(int bytes) { SendMessage(CB_LIMITTEXT, static_cast<WPARAM>(bytes)); }

void CComboBox::ShowDropDown(bool show) { SendMessage(CB_SHOWDROPDOWN, show); }
bool CComboBox::GetDroppedState() const { return ::SendMessage(m_hWnd, CB_GETDROPPEDSTATE) != 0; }

void CComboBox::SetDroppedWidth(int pixels)
{
    if (ComboWidget* widget = Widget(this))
        widget->SetDroppedWidth(pixels);
}

void CComboBox::SetMinVisibleItems(int count)
{
    if (ComboWidget* widget = Widget(this))
        widget->SetVisibleItems(count);
}

// A negative index sets the height of the closed field, any other that of an entry. Heights of 0
// or less are refused.
int CComboBox::SetItemHeight(int index, int height)
{
    ComboWidget* widget = Widget(this);
    if (!widget || height <= 0)
        return CB_ERR;
    if (index < 0)
        widget->SetFieldHeight(height);
    else
        widget->List().SetItemHeight(index, height);
    return 0;
}

// Passes the request to the parent, which writes the sizes into the caller's structure through the
// pointer. DrawItem takes the same way.
void CComboBox::MeasureItem(MEASUREITEMSTRUCT* item)
{
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_MEASUREITEM, static_cast<WPARAM>(item->CtlID), reinterpret_cast<LPARAM>(item));
}

void CComboBox::DrawItem(DRAWITEMSTRUCT* item)
{
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_DRAWITEM, static_cast<WPARAM>(item->CtlID), reinterpret_cast<LPARAM>(item));
}

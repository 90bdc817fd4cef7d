/*
 * Finds the control that a key leads to among the children of a window. Tab walks a list of stops
 * that is gathered anew for each step, so controls shown, hidden or disabled meanwhile are
 * accounted for; arrows stay within a group of buttons, and a letter looks for the label that
 * marks it with '&'. All three follow the order of siblings, which therefore decides tab order,
 * group borders and which control a label belongs to.
 */
#include "platform/ui/native/DialogKeys.h"

#include "platform/base/Text.h"
#include "platform/ui/ControlOptions.h"
#include "platform/ui/Scintilla.h"

namespace dialogkeys
{

// These bits mean a kind only for buttons; other classes use them differently, so IsButton checks
// the class before it asks.
static std::uint32_t KindOf(const CWnd* control) { return control->GetStyle() & BS_TYPEMASK; }
static bool IsRadio(const CWnd* control)
{
    return IsButton(control) && (KindOf(control) == BS_AUTORADIOBUTTON || KindOf(control) == BS_RADIOBUTTON);
}
// Looks at the control's own visible bit, not at its parents, so a dialog that isn't shown yet can
// be searched too.
static bool IsUsable(const CWnd* control) { return control->GetStyle() & WS_VISIBLE && control->IsWindowEnabled(); }

bool IsButton(const CWnd* control)
{
    return control && text::EqualNoCase(control->GetClassName(), "Button") && KindOf(control) != BS_GROUPBOX;
}

bool IsPushButton(const CWnd* control)
{
    return IsButton(control)
        && (KindOf(control) == BS_PUSHBUTTON || KindOf(control) == BS_DEFPUSHBUTTON || KindOf(control) == BS_OWNERDRAW);
}

bool WantsAllKeys(const CWnd* control) { return control && text::EqualNoCase(control->GetClassName(), ScintillaClass); }

static bool IsEdit(const CWnd* control)
{
    return control && (text::EqualNoCase(control->GetClassName(), "Edit") || text::EqualNoCase(control->GetClassName(), "RichEdit20A"));
}

bool WantsEnter(const CWnd* control)
{
    return IsEdit(control) && (control->GetStyle() & (ES_MULTILINE | ES_WANTRETURN)) == (ES_MULTILINE | ES_WANTRETURN);
}

// ---- Groups: from a control with WS_GROUP up to the next one

static std::vector<CWnd*> GroupOf(const CWnd& member)
{
    // With siblings A, B, C, D and WS_GROUP on A and C, asking for D gathers A and B, drops them
    // at C and returns C and D; asking for B stops at C with A and B. The member must have a
    // parent.
    std::vector<CWnd*> group;
    bool isHere = false;
    for (CWnd* one = member.GetParent()->GetFirstChild(); one; one = one->GetNextSibling()) {
        if (one->GetStyle() & WS_GROUP) {
            if (isHere)
                break;
            group.clear();
        }
        group.push_back(one);
        isHere |= one == &member;
    }
    return group;
}

// Of several radio buttons the one that is on can be reached, or the first.
static bool IsRadioStop(const CWnd& radio)
{
    const CWnd* first = nullptr;
    for (const CWnd* one : GroupOf(radio)) {
        // A radio button that is on but hidden or disabled is passed over, so the group can still
        // be reached through its first usable one.
        if (!IsRadio(one) || !IsUsable(one))
            continue;
        if (const_cast<CWnd*>(one)->SendMessage(BM_GETCHECK))
            return one == &radio;
        first = first ? first : one;
    }
    return first == &radio;
}

// A pane with controls is no stop itself: they are.
static void Collect(const CWnd& dialog, std::vector<CWnd*>& stops)
{
    for (CWnd* child = dialog.GetFirstChild(); child; child = child->GetNextSibling()) {
        // Also leaves out everything inside a hidden or disabled child.
        if (!IsUsable(child))
            continue;
        const size_t before = stops.size();
        Collect(*child, stops);
        // For a radio button its group decides, whatever its WS_TABSTOP says.
        const bool isStop = IsRadio(child) ? IsRadioStop(*child) : (child->GetStyle() & WS_TABSTOP) != 0;
        if (isStop && stops.size() == before && !dynamic_cast<CDialog*>(child))
            stops.push_back(child);
    }
}

CWnd* FirstStop(const CDialog& dialog)
{
    std::vector<CWnd*> stops;
    Collect(dialog, stops);
    return stops.empty() ? nullptr : stops.front();
}

void Focus(CWnd& control)
{
    // Kept because handlers of the focus change may destroy the control; it is asked about before
    // the control is touched again.
    const HWND handle = control.m_hWnd;
    control.SetFocus();
    if (IsWindow(handle) && text::EqualNoCase(control.GetClassName(), "Edit") && !(control.GetStyle() & ES_MULTILINE))
        control.SendMessage(EM_SETSEL, 0, -1);
}

void Step(const CWnd& dialog, int by)
{
    std::vector<CWnd*> stops;
    Collect(dialog, stops);
    if (stops.empty())
        return;
    const CWnd* focus = CWnd::GetFocus();
    const int count = static_cast<int>(stops.size());
    // Where the loop finds no stop with the focus, forward begins at the first and backward at the
    // last: with 4 stops, (-1 + 1 + 4) % 4 is 0 and (4 - 1 + 4) % 4 is 3. The focus may also be on
    // a window inside a stop.
    int at = by > 0 ? -1 : count;
    for (int i = 0; i < count; ++i)
        if (stops[static_cast<size_t>(i)] == focus || stops[static_cast<size_t>(i)]->IsChild(focus))
            at = i;
    Focus(*stops[static_cast<size_t>((at + by + count) % count)]);
}

bool StepInGroup(CWnd& from, int by)
{
    // Radio buttons lead only to radio buttons, and other buttons only to others, even in a mixed
    // group.
    std::vector<CWnd*> buttons;
    for (CWnd* one : GroupOf(from))
        if (IsButton(one) && IsUsable(one) && IsRadio(one) == IsRadio(&from))
            buttons.push_back(one);
    const int count = static_cast<int>(buttons.size());
    const int at = static_cast<int>(std::find(buttons.begin(), buttons.end(), &from) - buttons.begin());
    CWnd* next = buttons[static_cast<size_t>((at + by + count) % count)];
    next->SetFocus();
    // The click makes the choice follow the focus; a radio button that is alone in its group isn't
    // clicked again.
    if (next != &from && IsRadio(next))
        next->SendMessage(BM_CLICK);
    return true;
}

// ---- Letters after '&'

static char MnemonicOf(const std::string& label)
{
    // In "A && &B" the doubled '&' is skipped as a plain character and the result is 'B'. An '&'
    // at the very end marks nothing.
    for (size_t at = 0; at + 1 < label.size(); at += text::CharBytes(label, at))
        if (label[at] == '&') {
            if (label[at + 1] != '&')
                return text::Upper(label.substr(at + 1, 1))[0];
            ++at;
        }
    return 0;
}

static bool HasLabel(const CWnd* control)
{
    return text::EqualNoCase(control->GetClassName(), "Button")
        || (text::EqualNoCase(control->GetClassName(), "Static") && !(control->GetStyle() & SS_NOPREFIX));
}

static bool PressIn(const CWnd& dialog, char letter)
{
    for (CWnd* child = dialog.GetFirstChild(); child; child = child->GetNextSibling()) {
        if (!IsUsable(child))
            continue;
        // A nested dialog is searched at its place among the siblings, so its letters come before
        // those of later ones.
        if (dynamic_cast<CDialog*>(child) && PressIn(*child, letter))
            return true;
        if (!HasLabel(child) || MnemonicOf(child->GetWindowText()) != letter)
            continue;
        // A group box has a label but is no button here, so its letter goes on to the next usable
        // control, as with a static text.
        if (IsButton(child)) {
            child->SetFocus();
            child->SendMessage(BM_CLICK);
            return true;
        }
        // A label stands for the control behind it.
        for (CWnd* next = child->GetNextSibling(); next; next = next->GetNextSibling())
            if (IsUsable(next) && (next->GetStyle() & WS_TABSTOP || IsRadio(next))) {
                Focus(*next);
                return true;
            }
    }
    return false;
}

bool PressMnemonic(const CWnd& dialog, char letter)
{
    // Unsigned, so that bytes from 0x80 up don't count as negative. The limit also keeps out 0,
    // which stands for a label without a letter.
    return static_cast<unsigned char>(letter) > ' ' && PressIn(dialog, text::Upper(std::string(1, letter))[0]);
}

} // namespace dialogkeys

bool MovesFocus(const CWnd& page, const MSG& message)
{
    CWnd* focus = CWnd::GetFocus();
    const WPARAM key = message.message == WM_KEYDOWN ? message.wParam : 0;
    switch (key) {
    // The key counts as used even when there is no stop to go to; with Ctrl held it is left to
    // others.
    case VK_TAB: return !IsKeyDown(VK_CONTROL) && (dialogkeys::Step(page, IsKeyDown(VK_SHIFT) ? -1 : 1), true);
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN: return dialogkeys::IsButton(focus) && dialogkeys::StepInGroup(*focus, key == VK_RIGHT || key == VK_DOWN ? 1 : -1);
    default: return false;
    }
}

// Looks for what a template's author would mend at sight: controls over each other, outside the dialog, or too small for
// their texts.

#include "platform/ui/Dialog.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Templates.h"

namespace
{

// One visible control, measured in the client coordinates of the dialog. The pointer is borrowed
// from the dialog, so a Placed must not outlive it.
struct Placed
{
    const CWnd* wnd;
    std::string name; // for the message
    CRect rect;
    bool holdsOthers; // a frame, a box or a strip of tabs
};

// The kinds under a type mask are numbers and not single bits, so callers compare the result with
// one kind. The same bits mean different things for a Button and a Static; the class has to be
// asked too.
std::uint32_t KindOf(const CWnd& wnd, std::uint32_t mask) { return wnd.GetStyle() & mask; }
bool Is(const CWnd& wnd, const char* name) { return text::EqualNoCase(wnd.GetClassName(), name); }

bool IsFrame(const CWnd& wnd)
{
    if (Is(wnd, "Button"))
        return KindOf(wnd, BS_TYPEMASK) == BS_GROUPBOX;
    const std::uint32_t kind = KindOf(wnd, SS_TYPEMASK);
    return Is(wnd, "SysTabControl32") || (Is(wnd, "Static") && (kind == SS_BLACKFRAME || kind == SS_GRAYFRAME || kind == SS_ETCHEDFRAME));
}

// Collects the direct children in sibling order. Hidden and empty ones are left out, so they can
// neither overlap nor cut a text.
std::vector<Placed> VisibleControls(const CDialog& dialog)
{
    std::vector<Placed> all;
    for (const CWnd* child = dialog.GetFirstChild(); child; child = child->GetNextSibling()) {
        CRect rect;
        child->GetWindowRect(&rect);
        dialog.ScreenToClient(&rect);
        if (!(child->GetStyle() & WS_VISIBLE) || rect.IsRectEmpty())
            continue;
        std::string text = child->GetWindowText();
        std::string name = text::Format("%s %d", std::string(child->GetClassName()).c_str(), child->GetDlgCtrlID());
        if (!text.empty())
            name += " \"" + std::string(text::Cut(text, 24)) + "\"";
        all.push_back({ child, std::move(name), rect, IsFrame(*child) });
    }
    return all;
}

// Looks from the spin button to its buddy only, which is why Overlap asks in both directions. A
// spin button may lie on the field it belongs to.
bool AreBuddies(const CWnd& a, const CWnd& b)
{
    const auto* spin = dynamic_cast<const CSpinButtonCtrl*>(&a);
    return spin && spin->GetBuddy() == &b;
}

bool Overlap(const Placed& a, const Placed& b)
{
    CRect common;
    common.IntersectRect(a.rect, b.rect);
    // Controls that merely touch are fine: one from 10 to 50 and one from 50 to 90 have a common
    // width of 0.
    if (common.Width() <= 0 || common.Height() <= 0 || AreBuddies(*a.wnd, *b.wnd) || AreBuddies(*b.wnd, *a.wnd))
        return false;
    // What lies wholly inside a frame belongs there; its caption needs the first line.
    const auto holds = [&](const Placed& outer, const Placed& inner) {
        if (!outer.holdsOthers)
            return false;
        // Room at the top in pixels: 20 for the strip of tabs, 9 for a group box with a caption, 1
        // for other frames. A captioned box at (0,0,100,50) thus holds what lies within
        // (2,9,98,49); anything beyond that counts as an overlap.
        const int caption = Is(*outer.wnd, "SysTabControl32")                 ? 20
            : !outer.wnd->GetWindowText().empty() && Is(*outer.wnd, "Button") ? 9
                                                                              : 1;
        return inner.rect.left >= outer.rect.left + 2 && inner.rect.right <= outer.rect.right - 2
            && inner.rect.top >= outer.rect.top + caption && inner.rect.bottom <= outer.rect.bottom - 1;
    };
    return !holds(a, b) && !holds(b, a);
}

// The room that a text needs inside its control; empty: whatever there is.
CSize NeededSize(const Placed& control)
{
    const CWnd& wnd = *control.wnd;
    const QString text = ToQt(wnd.GetWindowText());
    const QFont font = FontOf(wnd.GetFont());
    const QFontMetrics metrics(font);
    // The pixel size of the font is less strict than the full line height, so a control that trims
    // only the spare room around the letters passes.
    const int line = font.pixelSize();
    if (text.isEmpty())
        return {};
    if (Is(wnd, "Button")) {
        const std::uint32_t kind = KindOf(wnd, BS_TYPEMASK);
        if (kind == BS_OWNERDRAW || KindOf(wnd, BS_MULTILINE))
            return {};
        // Check boxes, radio buttons and their like are numbered from BS_CHECKBOX up, push buttons
        // below. With BS_PUSHLIKE they look like push buttons and need no room for a mark.
        const bool hasMark = !KindOf(wnd, BS_PUSHLIKE) && kind >= BS_CHECKBOX && kind != BS_GROUPBOX;
        return { look::TextWidth(font, look::WithoutMnemonic(text)) + (kind == BS_GROUPBOX ? 20 : hasMark ? look::MarkSize + 5 : 8), line };
    }
    const std::uint32_t kind = KindOf(wnd, SS_TYPEMASK);
    // Icons, frames and other kinds without plain text lie above SS_RIGHT, except the two named
    // here. A text that ends in an ellipsis is allowed to be cut.
    if (!Is(wnd, "Static") || KindOf(wnd, SS_ENDELLIPSIS) || (kind > SS_RIGHT && kind != SS_SIMPLE && kind != SS_LEFTNOWORDWRAP))
        return {};
    const QString shown = KindOf(wnd, SS_NOPREFIX) ? text : look::WithoutMnemonic(text);
    if (KindOf(wnd, SS_CENTERIMAGE) || kind == SS_SIMPLE || kind == SS_LEFTNOWORDWRAP)
        return { look::TextWidth(font, shown), line };
    // The text is wrapped at the width the control has, so only the height can fall short and the
    // needed width is 0.
    const int height =
        metrics.boundingRect(QRect(0, 0, control.rect.Width(), 10000), Qt::TextWordWrap | Qt::TextWrapAnywhere, shown).height();
    // The last line counts with its pixel size only: three lines of 15 pixels in a font of 12 need
    // 45 - 15 + 12 = 42.
    return { 0, height - metrics.height() + line };
}

} // namespace

namespace templates
{

// Opens the dialog for real and measures its controls, giving one text for each fault, headed by
// file and line of the template. An empty result means that nothing was found; an unknown dialog
// is itself reported as a fault.
std::vector<std::string> LayoutFaults(int dialogId)
{
    const DialogTemplate* how = FindDialog(dialogId);
    if (!how)
        return { text::Format("no dialog %d", dialogId) };
    std::vector<std::string> faults;
    const auto report = [&](const std::string& what) {
        faults.push_back(text::Format("%s(%d): dialog %d: %s", how->file.c_str(), how->line, dialogId, what.c_str()));
    };

    // Declared before the dialog, so that it is destroyed after it and the dialog keeps its parent
    // to the end.
    CWnd host;
    host.Create("LayoutHost", {}, WS_OVERLAPPED, CRect(0, 0, 2000, 1500), nullptr, 0);
    CDialog dialog;
    if (!dialog.Create(dialogId, &host)) {
        report("cannot be opened");
        return faults;
    }
    const CRect room = dialog.GetClientRect();
    const std::vector<Placed> controls = VisibleControls(dialog);
    for (size_t i = 0; i < controls.size(); ++i) {
        const Placed& one = controls[i];
        if (one.rect.left < 0 || one.rect.top < 0 || one.rect.right > room.right || one.rect.bottom > room.bottom)
            report(text::Format("%s leaves the dialog (%d,%d,%d,%d in %d x %d)", one.name.c_str(), one.rect.left, one.rect.top,
                one.rect.right, one.rect.bottom, room.right, room.bottom));
        const CSize needed = NeededSize(one);
        if (needed.cx > one.rect.Width() || needed.cy > one.rect.Height())
            report(text::Format(
                "%s cuts its text: %d x %d, needs %d x %d", one.name.c_str(), one.rect.Width(), one.rect.Height(), needed.cx, needed.cy));
        // Starting behind the current control visits each pair once, so an overlap is not reported
        // a second time with the names swapped.
        for (size_t other = i + 1; other < controls.size(); ++other)
            if (Overlap(one, controls[other]))
                report(one.name + " overlaps " + controls[other].name);
    }
    return faults;
}

} // namespace templates

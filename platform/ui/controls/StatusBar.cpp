/*
 * Shows a row of text parts along a bar, each ending at its own right edge. SetParts decides how
 * many there are and where they end; SetText and SetTextColor then fill them by index. There is at
 * least one part at any time: the constructor makes one and SetParts refuses fewer, and WM_SETTEXT
 * relies on this when it writes to the first.
 */
#include "platform/ui/native/ControlParts.h"

namespace
{

class StatusBarWidget : public QWidget
{
public:
    struct Part
    {
        int right = -1; // -1: to the end
        std::string text;
        QColor color;
    };

    explicit StatusBarWidget(QWidget* parent) : QWidget(parent), parts(1) {}

    std::vector<Part> parts;

    // Gives null for an index out of range. The pointer goes into the vector and may not be kept
    // across SetParts, which can move the parts.
    Part* Find(int part) { return part >= 0 && part < static_cast<int>(parts.size()) ? &parts[static_cast<size_t>(part)] : nullptr; }
    // A part begins where the one before it ends. In a bar 200 wide with edges 80 and -1, the
    // first covers 0 to 80 and the second the remaining 120. Edges beyond the bar are cut to its
    // width, and edges in falling order give a width of 0, not a negative one.
    QRect RectOf(int part) const
    {
        const auto edge = [this](int index) {
            const int right = index < 0 ? 0 : parts[static_cast<size_t>(index)].right;
            return right < 0 ? width() : std::min(right, width());
        };
        return { edge(part - 1), 0, std::max(0, edge(part) - edge(part - 1)), height() };
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), look::Color(&Theme::bar));
        painter.fillRect(0, 0, width(), 1, look::Color(&Theme::line));
        for (int i = 0; i < static_cast<int>(parts.size()); ++i) {
            const QRect place = RectOf(i);
            // Lines stand between parts, so the last part has none.
            if (i + 1 < static_cast<int>(parts.size()))
                painter.fillRect(place.right(), 5, 1, height() - 9, look::Color(&Theme::strongLine));
            const Part& part = parts[static_cast<size_t>(i)];
            look::Text(painter, place.adjusted(8, 1, -6, 0), Qt::AlignLeft | Qt::AlignVCenter, ToQt(part.text),
                part.color.isValid() ? part.color : look::Color(&Theme::dimText));
        }
    }
};

const ControlClass g_class(
    "msctls_statusbar32", [](const ControlSetup& how) -> QWidget* { return new StatusBarWidget(how.parent); },
    [](QWidget* widget, MessageCall& call) {
        auto* bar = static_cast<StatusBarWidget*>(widget);
        if (call.message == WM_SETTEXT) {
            // A null pointer empties the text. The string makes its own copy, so the caller's
            // buffer need not outlive the message.
            bar->parts.front().text = call.lParam ? reinterpret_cast<const char*>(call.lParam) : "";
            bar->update();
        }
        return AnswerFont(widget, call);
    });

StatusBarWidget* Widget(const CStatusBarCtrl* bar) { return Native<StatusBarWidget>(bar); }

} // namespace

bool CStatusBarCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("msctls_statusbar32", {}, style | WS_CHILD, rect, parent, id);
}

bool CStatusBarCtrl::SetParts(int count, const int* rightEdges)
{
    StatusBarWidget* bar = Widget(this);
    if (!bar || count < 1 || count > 256)
        return false;
    // Parts that remain keep their text and colour; new ones start empty. The caller must supply
    // as many edges as it counts.
    bar->parts.resize(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i)
        bar->parts[static_cast<size_t>(i)].right = rightEdges[i];
    bar->update();
    return true;
}

bool CStatusBarCtrl::SetText(std::string_view text, int part, int)
{
    StatusBarWidget* bar = Widget(this);
    auto* found = bar ? bar->Find(part) : nullptr;
    if (!found)
        return false;
    found->text = text;
    // Only the area of this part is repainted, since the others are unchanged.
    bar->update(bar->RectOf(part));
    return true;
}

void CStatusBarCtrl::SetTextColor(int part, COLORREF color)
{
    StatusBarWidget* bar = Widget(this);
    if (auto* found = bar ? bar->Find(part) : nullptr) {
        found->color = ToQt(color);
        bar->update();
    }
}

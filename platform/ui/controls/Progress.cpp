#include "platform/ui/ControlOptions.h"
#include "platform/ui/native/ControlParts.h"

namespace
{

class ProgressWidget : public QWidget
{
public:
    using QWidget::QWidget;

    int lower = 0, upper = 100, position = 0;
    QColor color, endColor;
    bool hasPercent = false;

    void SetPosition(int wanted)
    {
        wanted = std::clamp(wanted, std::min(lower, upper), std::max(lower, upper));
        if (std::exchange(position, wanted) != wanted)
            update();
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        look::Box(painter, rect(), look::Color(&Theme::window), look::Color(&Theme::line), 2);
        const QRect room = rect().adjusted(2, 2, -2, -2);
        QBrush bar(!isEnabled() ? look::Color(&Theme::strongLine) : color.isValid() ? color : look::Color(&Theme::accent));
        if (isEnabled() && endColor.isValid()) {
            QLinearGradient along(room.topLeft(), room.topRight());
            along.setColorAt(0, color);
            along.setColorAt(1, endColor);
            bar = along;
        }
        const int done = upper == lower ? 0 : static_cast<int>(std::int64_t(room.width()) * (position - lower) / (upper - lower));
        painter.fillRect(room.x(), room.y(), done, room.height(), bar);
        if (hasPercent && upper > lower)
            PaintPercent(painter, room, done);
    }

    // In one colour on the bar, in another beside it.
    void PaintPercent(QPainter& painter, const QRect& room, int done)
    {
        const QString share = QString::number(std::int64_t { 100 } * (position - lower) / (upper - lower)) + QLatin1Char('%');
        painter.setClipRect(room.adjusted(done, 0, 0, 0));
        look::Text(painter, room, Qt::AlignCenter, share, look::Color(&Theme::text));
        painter.setClipRect(QRect(room.topLeft(), QSize(done, room.height())));
        look::Text(painter, room, Qt::AlignCenter, share, look::Color(&Theme::accentText));
    }
};

QWidget* MakeProgress(const ControlSetup& how) { return new ProgressWidget(how.parent); }

const ControlClass g_class("msctls_progress32", MakeProgress, nullptr);

} // namespace

bool CProgressCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("msctls_progress32", {}, style | WS_CHILD, rect, parent, id);
}

void CProgressCtrl::SetRange(int lower, int upper)
{
    if (auto* progress = Native<ProgressWidget>(this)) {
        progress->lower = lower;
        progress->upper = upper;
        progress->SetPosition(progress->position);
        progress->update();
    }
}

int CProgressCtrl::SetPos(int position)
{
    const int before = GetPos();
    if (auto* progress = Native<ProgressWidget>(this))
        progress->SetPosition(position);
    return before;
}

int CProgressCtrl::GetPos() const
{
    const auto* progress = Native<ProgressWidget>(this);
    return progress ? progress->position : 0;
}

void CProgressCtrl::SetBarColors(COLORREF start, COLORREF end)
{
    if (auto* progress = Native<ProgressWidget>(this)) {
        progress->color = ToQt(start);
        progress->endColor = ToQt(end);
        progress->update();
    }
}

void ShowPercent(CProgressCtrl& bar, bool show)
{
    if (auto* progress = Native<ProgressWidget>(&bar)) {
        progress->hasPercent = show;
        progress->update();
    }
}

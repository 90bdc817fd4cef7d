#include "platform/ui/ControlOptions.h"
#include "platform/ui/native/ControlParts.h"

#include <QtCore/QTimer>

namespace
{

class ProgressWidget : public QWidget
{
public:
    explicit ProgressWidget(QWidget* parent) : QWidget(parent)
    {
        m_motion.callOnTimeout(this, [this] {
            m_phase = (m_phase + 1) % 100;
            update();
        });
    }

    int lower = 0, upper = 100, position = 0, step = 10;
    QColor color, endColor;
    bool hasPercent = false;

    void SetPosition(int wanted)
    {
        wanted = std::clamp(wanted, std::min(lower, upper), std::max(lower, upper));
        if (std::exchange(position, wanted) != wanted)
            update();
    }
    void Run(bool on, int milliseconds)
    {
        m_phase = 0;
        on ? m_motion.start(std::max(15, milliseconds)) : m_motion.stop();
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
            QLinearGradient along(room.topLeft(), StyleOf(this) & PBS_VERTICAL ? room.bottomLeft() : room.topRight());
            along.setColorAt(0, color);
            along.setColorAt(1, endColor);
            bar = along;
        }
        const int length = StyleOf(this) & PBS_VERTICAL ? room.height() : room.width();
        int from = 0, to = upper == lower ? 0 : static_cast<int>(std::int64_t(length) * (position - lower) / (upper - lower));
        if (m_motion.isActive()) {
            from = (length + length / 4) * m_phase / 100 - length / 4;
            to = std::min(length, from + length / 4);
            from = std::max(0, from);
        }
        if (StyleOf(this) & PBS_VERTICAL)
            painter.fillRect(room.x(), room.bottom() + 1 - to, room.width(), to - from, bar);
        else
            painter.fillRect(room.x() + from, room.y(), to - from, room.height(), bar);
        if (hasPercent && upper > lower)
            PaintPercent(painter, room, to);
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

private:
    QTimer m_motion;
    int m_phase = 0;
};

QWidget* MakeProgress(const ControlSetup& how)
{
    auto* progress = new ProgressWidget(how.parent);
    if (how.style & PBS_MARQUEE)
        progress->Run(true, 30);
    return progress;
}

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

void CProgressCtrl::GetRange(int& lower, int& upper) const
{
    const auto* progress = Native<ProgressWidget>(this);
    lower = progress ? progress->lower : 0;
    upper = progress ? progress->upper : 0;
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

int CProgressCtrl::OffsetPos(int by) { return SetPos(GetPos() + by); }

int CProgressCtrl::SetStep(int step)
{
    auto* progress = Native<ProgressWidget>(this);
    return progress ? std::exchange(progress->step, step) : 0;
}

int CProgressCtrl::StepIt()
{
    auto* progress = Native<ProgressWidget>(this);
    if (!progress)
        return 0;
    // Past the end it begins anew.
    const int next = progress->position + progress->step;
    return SetPos(next > progress->upper ? progress->lower + next - progress->upper : next);
}

void CProgressCtrl::SetBarColors(COLORREF start, COLORREF end)
{
    if (auto* progress = Native<ProgressWidget>(this)) {
        progress->color = ToQt(start);
        progress->endColor = ToQt(end);
        progress->update();
    }
}

void CProgressCtrl::SetBarColor(COLORREF color)
{
    if (auto* progress = Native<ProgressWidget>(this)) {
        progress->color = ToQt(color);
        progress->endColor = QColor();
        progress->update();
    }
}

void CProgressCtrl::SetMarquee(bool on, int milliseconds)
{
    if (auto* progress = Native<ProgressWidget>(this))
        progress->Run(on, milliseconds);
}

void ShowPercent(CProgressCtrl& bar, bool show)
{
    if (auto* progress = Native<ProgressWidget>(&bar)) {
        progress->hasPercent = show;
        progress->update();
    }
}

#include "platform/ui/native/ControlParts.h"

#include <QtWidgets/QScrollBar>
#include <QtWidgets/QSlider>

namespace
{

// Moves the thumb only when the parent sets the position; the parent hears what the user wants.
class ScrollWidget : public QScrollBar
{
public:
    ScrollWidget(QWidget* parent, bool across) : QScrollBar(across ? Qt::Horizontal : Qt::Vertical, parent)
    {
        setRange(0, 100);
        setPageStep(10);
        connect(this, &QAbstractSlider::actionTriggered, this, [this, across](int action) {
            const int wanted = sliderPosition();
            const int code = CodeOf(action);
            if (action != SliderMove)
                setSliderPosition(value());
            m_track = wanted;
            const QPointer<QWidget> alive(this);
            TellScroll(this, across, code, wanted);
            if (alive && action != SliderMove)
                TellScroll(this, across, SB_ENDSCROLL, value());
        });
        connect(this, &QAbstractSlider::sliderReleased, this, [this, across] {
            const QPointer<QWidget> alive(this);
            TellScroll(this, across, SB_THUMBPOSITION, m_track);
            if (alive)
                TellScroll(this, across, SB_ENDSCROLL, value());
        });
    }
    int Track() const { return isSliderDown() ? m_track : value(); }

private:
    static int CodeOf(int action)
    {
        switch (action)
        {
        case SliderSingleStepAdd: return SB_LINEDOWN;
        case SliderSingleStepSub: return SB_LINEUP;
        case SliderPageStepAdd: return SB_PAGEDOWN;
        case SliderPageStepSub: return SB_PAGEUP;
        case SliderToMinimum: return SB_TOP;
        case SliderToMaximum: return SB_BOTTOM;
        default: return SB_THUMBTRACK;
        }
    }
    int m_track = 0;
};

class SliderWidget : public QSlider
{
public:
    SliderWidget(QWidget* parent, std::uint32_t style) : QSlider(style & TBS_VERT ? Qt::Vertical : Qt::Horizontal, parent)
    {
        const bool across = orientation() == Qt::Horizontal;
        setRange(0, 100);
        setPageStep(20);
        setInvertedAppearance(!across); // counts downwards
        if (style & TBS_AUTOTICKS && !(style & TBS_NOTICKS))
            SetTicks(1);
        connect(this, &QAbstractSlider::actionTriggered, this, [this, across](int action) {
            const int wanted = sliderPosition();
            setValue(wanted);
            TellScroll(this, across, action == SliderMove ? SB_THUMBTRACK : action == SliderPageStepAdd || action == SliderSingleStepAdd ? SB_PAGEDOWN : SB_PAGEUP, wanted);
        });
        connect(this, &QAbstractSlider::sliderReleased, this, [this, across] { TellScroll(this, across, SB_ENDSCROLL, value()); });
    }
    void SetTicks(int every)
    {
        setTickInterval(every);
        setTickPosition(every > 0 ? TicksBelow : NoTicks);
    }
};

QWidget* MakeScrollBar(const ControlSetup& how)
{
    return new ScrollWidget(how.parent, !(how.style & SBS_VERT));
}

QWidget* MakeSlider(const ControlSetup& how)
{
    return new SliderWidget(how.parent, how.style);
}

const ControlClass g_scrollBar("ScrollBar", MakeScrollBar, nullptr);
const ControlClass g_slider("msctls_trackbar32", MakeSlider, nullptr);

} // namespace

bool CScrollBar::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("ScrollBar", {}, style | WS_CHILD, rect, parent, id);
}

int CScrollBar::GetScrollPos() const
{
    const auto* bar = Native<ScrollWidget>(this);
    return bar ? bar->value() : 0;
}

int CScrollBar::SetScrollPos(int position, bool)
{
    const int before = GetScrollPos();
    if (auto* bar = Native<ScrollWidget>(this))
        bar->setValue(position);
    return before;
}

void CScrollBar::GetScrollRange(int* minimum, int* maximum) const
{
    SCROLLINFO info;
    GetScrollInfo(&info);
    *minimum = info.nMin;
    *maximum = info.nMax;
}

void CScrollBar::SetScrollRange(int minimum, int maximum, bool redraw)
{
    SCROLLINFO info;
    info.fMask = SCROLLINFO::SIF_RANGE;
    info.nMin = minimum;
    info.nMax = maximum;
    SetScrollInfo(&info, redraw);
}

bool CScrollBar::GetScrollInfo(SCROLLINFO* info, unsigned) const
{
    const auto* bar = Native<ScrollWidget>(this);
    if (!bar)
        return false;
    info->nMin = bar->minimum();
    info->nPage = bar->property("page").toInt();
    info->nMax = bar->maximum() + std::max(0, info->nPage - 1);
    info->nPos = bar->value();
    info->nTrackPos = bar->Track();
    return true;
}

bool CScrollBar::SetScrollInfo(const SCROLLINFO* info, bool)
{
    auto* bar = Native<ScrollWidget>(this);
    SCROLLINFO now;
    if (!bar || !GetScrollInfo(&now))
        return false;
    if (info->fMask & SCROLLINFO::SIF_RANGE)
    {
        now.nMin = info->nMin;
        now.nMax = info->nMax;
    }
    if (info->fMask & SCROLLINFO::SIF_PAGE)
        now.nPage = info->nPage;
    bar->setProperty("page", now.nPage);
    bar->setPageStep(std::max(1, now.nPage ? now.nPage : (now.nMax - now.nMin) / 10));
    bar->setRange(now.nMin, std::max(now.nMin, now.nMax - std::max(0, now.nPage - 1)));
    if (info->fMask & SCROLLINFO::SIF_POS)
        bar->setValue(info->nPos);
    return true;
}

bool CSliderCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("msctls_trackbar32", {}, style | WS_CHILD, rect, parent, id);
}

int CSliderCtrl::GetPos() const
{
    const auto* slider = Native<SliderWidget>(this);
    return slider ? slider->value() : 0;
}

void CSliderCtrl::SetPos(int position)
{
    if (auto* slider = Native<SliderWidget>(this))
        slider->setValue(position);
}

void CSliderCtrl::SetRange(int minimum, int maximum, bool)
{
    if (auto* slider = Native<SliderWidget>(this))
    {
        slider->setRange(minimum, maximum);
        slider->setPageStep(std::max(1, (maximum - minimum) / 5));
    }
}

void CSliderCtrl::GetRange(int& minimum, int& maximum) const
{
    minimum = GetRangeMin();
    maximum = GetRangeMax();
}

int CSliderCtrl::GetRangeMin() const
{
    const auto* slider = Native<SliderWidget>(this);
    return slider ? slider->minimum() : 0;
}

int CSliderCtrl::GetRangeMax() const
{
    const auto* slider = Native<SliderWidget>(this);
    return slider ? slider->maximum() : 0;
}

void CSliderCtrl::SetTicFreq(int every)
{
    if (auto* slider = Native<SliderWidget>(this))
        slider->SetTicks(every);
}

int CSliderCtrl::SetLineSize(int size)
{
    auto* slider = Native<SliderWidget>(this);
    const int before = slider ? slider->singleStep() : 0;
    if (slider)
        slider->setSingleStep(size);
    return before;
}

int CSliderCtrl::SetPageSize(int size)
{
    auto* slider = Native<SliderWidget>(this);
    const int before = slider ? slider->pageStep() : 0;
    if (slider)
        slider->setPageStep(size);
    return before;
}

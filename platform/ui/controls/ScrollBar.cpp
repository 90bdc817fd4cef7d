/*
 * Builds a scroll bar and a slider on Qt widgets and registers a maker for each under its window
 * class name. What the user does in either ends in TellScroll as a scroll code and a position. The
 * C methods run the other way: each looks up the native widget behind its window and does nothing
 * when there is none.
 */
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/ScrollWidget.h"

#include <QtWidgets/QSlider>

namespace
{

class SliderWidget : public QSlider
{
public:
    SliderWidget(QWidget* parent, std::uint32_t style) : QSlider(Qt::Horizontal, parent)
    {
        setRange(0, 100);
        setPageStep(20);
        if (style & TBS_AUTOTICKS)
            SetTicks(1);
        // Qt emits this signal when sliderPosition() has moved but value() has not yet. Setting
        // the value first means that a handler asking for it during TellScroll reads the new one.
        // Single steps are reported as pages, like page steps.
        connect(this, &QAbstractSlider::actionTriggered, this, [this](int action) {
            const int wanted = sliderPosition();
            setValue(wanted);
            TellScroll(this, true,
                action == SliderMove                                               ? SB_THUMBTRACK
                    : action == SliderPageStepAdd || action == SliderSingleStepAdd ? SB_PAGEDOWN
                                                                                   : SB_PAGEUP,
                wanted);
        });
        connect(this, &QAbstractSlider::sliderReleased, this, [this] { TellScroll(this, true, SB_ENDSCROLL, value()); });
    }
    void SetTicks(int every)
    {
        setTickInterval(every);
        setTickPosition(every > 0 ? TicksBelow : NoTicks);
    }
};

QWidget* MakeScrollBar(const ControlSetup& how)
{
    const bool across = !(how.style & SBS_VERT);
    // The handle is captured, not the window: it is looked up at each scroll, so a window that is
    // gone is passed over.
    return new ScrollWidget(how.parent, across, [handle = how.wnd->m_hWnd, across](int code, int position) {
        if (const CWnd::Window* window = CWnd::Window::Find(handle))
            TellScroll(window->widget, across, code, position);
    });
}

QWidget* MakeSlider(const ControlSetup& how) { return new SliderWidget(how.parent, how.style); }

const ControlClass g_scrollBar("ScrollBar", MakeScrollBar, nullptr);
const ControlClass g_slider("msctls_trackbar32", MakeSlider, nullptr);

} // namespace

bool CScrollBar::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("ScrollBar", {}, style | WS_CHILD, rect, parent, id);
}

bool CScrollBar::SetScrollInfo(const SCROLLINFO* info, bool)
{
    auto* bar = Native<ScrollWidget>(this);
    if (bar)
        bar->SetInfo(*info);
    return bar;
}

bool CSliderCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("msctls_trackbar32", {}, style | WS_CHILD, rect, parent, id);
}

void CSliderCtrl::SetPos(int position)
{
    if (auto* slider = Native<SliderWidget>(this))
        slider->setValue(position);
}

void CSliderCtrl::SetRange(int minimum, int maximum, bool)
{
    if (auto* slider = Native<SliderWidget>(this)) {
        slider->setRange(minimum, maximum);
        // A page is a fifth of the range: 0 to 100 gives 20. A range of 0 to 3 would give 0, so 1
        // is the least.
        slider->setPageStep(std::max(1, (maximum - minimum) / 5));
    }
}

void CSliderCtrl::SetTicFreq(int every)
{
    if (auto* slider = Native<SliderWidget>(this))
        slider->SetTicks(every);
}

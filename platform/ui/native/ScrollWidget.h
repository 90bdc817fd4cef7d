/*
 * Turns what Qt's scroll bar reports into SB_ codes for a callback, and takes range, page and
 * position from a SCROLLINFO. A drag sends SB_THUMBTRACK as it goes; its release and the other
 * actions send their code and then SB_ENDSCROLL.
 */
#pragma once

// A scroll bar that tells what the user wants, and moves its thumb only when the program sets the position.

#include "platform/ui/Controls.h"

#include <QtCore/QPointer>
#include <QtWidgets/QScrollBar>

class ScrollWidget : public QScrollBar
{
public:
    using Tell = std::function<void(int code, int position)>; // SB_...; may destroy the bar

    ScrollWidget(QWidget* parent, bool across, Tell tell)
        : QScrollBar(across ? Qt::Horizontal : Qt::Vertical, parent), m_tell(std::move(tell))
    {
        setRange(0, 100);
        setPageStep(10);
        connect(this, &QAbstractSlider::actionTriggered, this, [this](int action) { Moved(action); });
        connect(this, &QAbstractSlider::sliderReleased, this, [this] { TellLast(SB_THUMBPOSITION, m_track); });
    }

    void SetInfo(const SCROLLINFO& info)
    {
        if (info.fMask & SCROLLINFO::SIF_PAGE)
            m_page = info.nPage;
        if (info.fMask & SCROLLINFO::SIF_RANGE) {
            m_first = info.nMin;
            m_last = info.nMax;
        }
        // The last page begins before the end: 0 to 99 with a page of 10 stops at 90. Page and
        // range come before the position, which Qt clamps to them.
        setRange(m_first, std::max(m_first, m_last - std::max(0, m_page - 1)));
        setPageStep(std::max(1, m_page ? m_page : (m_last - m_first) / 10));
        if (info.fMask & SCROLLINFO::SIF_POS)
            setValue(info.nPos);
    }

private:
    void Moved(int action)
    {
        m_track = sliderPosition();
        if (action == SliderMove)
            return m_tell(SB_THUMBTRACK, m_track);
        // Qt has already moved the slider but not the value; this takes the move back.
        setSliderPosition(value());
        constexpr int codes[] = { SB_ENDSCROLL, SB_LINEDOWN, SB_LINEUP, SB_PAGEDOWN, SB_PAGEUP, SB_TOP, SB_BOTTOM };
        TellLast(codes[std::clamp(action, 0, 6)], m_track);
    }
    void TellLast(int code, int position)
    {
        // The first call may destroy the bar, so the second needs proof that it lives.
        const QPointer<QWidget> alive(this);
        m_tell(code, position);
        if (alive)
            m_tell(SB_ENDSCROLL, value());
    }

    Tell m_tell;
    int m_track = 0;
    int m_page = 0;
    int m_first = 0;
    int m_last = 100;
};

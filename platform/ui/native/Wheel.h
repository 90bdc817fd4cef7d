#pragma once

// A touchpad turns the wheel in many small parts, one event each. Who counts notches waits until they make a whole one.

#include <QtCore/QPoint>

class WheelNotches
{
public:
    static constexpr int Whole = 120;

    // The notches that are complete with this turn; up is positive.
    int Take(QPoint turned)
    {
        // Who swipes up or down strays a little to the side. Some mice have a wheel that tilts: that comes in whole notches.
        const int parts = turned.y() || turned.x() % Whole ? turned.y() : turned.x();
        if (!parts)
            return 0;
        if ((parts > 0) != (m_parts > 0))
            m_parts = 0;
        m_parts += parts;
        const int notches = m_parts / Whole;
        m_parts %= Whole;
        return notches;
    }

private:
    int m_parts = 0;
};

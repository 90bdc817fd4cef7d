#pragma once

// The user's status instruments side by side in the status bar, as many as fit whole. A click opens one.

#include "data/records/Records.h"
#include "platform/ui/Wnd.h"

class CStatusMarquee : public CWnd
{
public:
    bool Create(CWnd* bar);

protected:
    void OnPaint();
    void OnLButtonDown(unsigned keys, CPoint at);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    DECLARE_MESSAGE_MAP()

private:
    struct Place
    {
        int right;
        int status; // which of the instruments
    };
    const CodeRecord* InstrumentAt(int x) const;

    std::vector<Place> m_places;
};

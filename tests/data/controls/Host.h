#pragma once

// A window that controls lie in. It keeps what they tell it.

#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

struct Told
{
    unsigned message;
    WPARAM wParam;
    LPARAM lParam;
    bool operator==(const Told&) const = default;
};

inline void PrintTo(const Told& told, std::ostream* out) { *out << told.message << "(" << told.wParam << ", " << told.lParam << ")"; }

class CHost : public CWnd
{
public:
    CHost() { Create("ControlHost", "", WS_OVERLAPPED | WS_VISIBLE, { 100, 100, 700, 500 }, nullptr, 0); }

    // What came since the last question, of one message.
    std::vector<Told> Take(unsigned message)
    {
        CRobot().Rest();
        std::vector<Told> taken;
        for (const Told& told : m_told)
            if (told.message == message)
                taken.push_back(told);
        m_told.clear();
        return taken;
    }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        m_told.push_back({ message, wParam, lParam });
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    std::vector<Told> m_told;
};

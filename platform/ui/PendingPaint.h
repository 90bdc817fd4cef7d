#pragma once

// Drawing that is asked for many times and done once: when the loop paints, or before anything goes to the screen.
//
//     CPendingPaint m_paint { [this] { DrawEverything(); } };
//     m_paint.Want();

#include <functional>

class CPendingPaint
{
public:
    explicit CPendingPaint(std::function<void()> draw) : m_draw(std::move(draw)) {}
    ~CPendingPaint();
    CPendingPaint(const CPendingPaint&) = delete;
    CPendingPaint& operator=(const CPendingPaint&) = delete;

    void Want();
    bool IsWanted() const;

    static void DrawAll(); // all that is wanted, now

private:
    std::function<void()> m_draw;
};

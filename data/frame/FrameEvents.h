#pragma once

// Messages, timers and replies that come to the main frame and belong to a room below it.

#include "data/store/Registered.h"
#include "platform/base/Types.h"

#include <cstdint>
#include <functional>

class CWnd;

struct FrameMessageHandler : Registered<FrameMessageHandler>
{
    using Handler = std::function<LRESULT(CWnd& frame, WPARAM wParam, LPARAM lParam)>;

    FrameMessageHandler(std::uint32_t message, Handler handler) : run(std::move(handler)), m_message(message) {}
    // For a message whose number is known only while the program runs.
    FrameMessageHandler(const std::uint32_t* registered, Handler handler) : run(std::move(handler)), m_registered(registered) {}

    static const FrameMessageHandler* Find(std::uint32_t message)
    {
        return message ? FindIf([message](const FrameMessageHandler& handler) { return handler.Message() == message; }) : nullptr;
    }
    std::uint32_t Message() const { return m_registered ? *m_registered : m_message; }

    Handler run;

private:
    std::uint32_t m_message = 0;
    const std::uint32_t* m_registered = nullptr;
};

// Runs for as long as the frame is open, also behind a modal dialog. A test sends WM_TIMER with its number.
struct FrameTimer : Registered<FrameTimer>
{
    FrameTimer(int number, unsigned milliseconds, std::function<void()> tick) : id(number), period(milliseconds), run(std::move(tick)) {}

    static const FrameTimer* Find(int id)
    {
        return FindIf([id](const FrameTimer& timer) { return timer.id == id; });
    }

    int id;
    unsigned period;
    std::function<void()> run;
};

// The reply to a request that was sent with g_linkSupervisor->Request(tag, ...). It can be decoded until the handler returns.
struct FrameReply : Registered<FrameReply>
{
    enum Channel { MainHost, SecondHost };

    FrameReply(Channel from, int requestTag, std::function<void()> decode) : channel(from), tag(requestTag), run(std::move(decode)) {}

    static const FrameReply* Find(int channel, int tag)
    {
        return FindIf([=](const FrameReply& reply) { return reply.channel == channel && reply.tag == tag; });
    }

    int channel;
    int tag;
    std::function<void()> run;
};

/*
 * Runs counted work step by step on the caller's thread and handles waiting messages in between.
 * Run turns down a start while g_bCalcBusy is set; otherwise Begin sets the flag, GoOn is asked
 * before each step, and End restores the flag however the loop is left. ForEach is Run over
 * instrument indexes. Progress goes to m_display if there is one, else to the window that Begin
 * creates.
 */
#include "data/controls/LongWork.h"

#include "data/controls/CancelProgressWnd.h"
#include "data/store/CalcBusy.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <utility>

CLongWork::CLongWork(CWnd* owner, std::string_view title) : m_owner(owner), m_title(title) {}

CLongWork::CLongWork(CWnd* owner, Display display) : m_owner(owner), m_display(std::move(display)) {}

CLongWork::~CLongWork() { End(); }

CLongWork::Outcome CLongWork::Run(std::int64_t count, const std::function<void(std::int64_t)>& step)
{
    if (g_bCalcBusy)
        return Refused;

    Begin(count);
    // A step may throw, and a dialog's work outlives its run.
    const std::unique_ptr<CLongWork, void (*)(CLongWork*)> ending(this, [](CLongWork* work) { work->End(); });
    while (m_progress.done < count) {
        if (!GoOn())
            return Stopped;
        step(m_progress.done);
        // The step may have called Stop, or GoOn may have done so inside it; such a step is not
        // counted.
        if (m_isStopped)
            return Stopped;
        CountStep();
    }
    // GoOn shows progress only when it pumps, so the final state needs a call of its own.
    Show();
    return Done;
}

CLongWork::Outcome CLongWork::ForEach(std::vector<std::int16_t> indexes, const std::function<void(size_t, CodeRecord&)>& step)
{
    return Run(std::ssize(indexes), [&](std::int64_t number) {
        const auto position = static_cast<size_t>(number);
        CodeRecord* code = g_stockTable->GetCodeRecord(indexes[position]);
        // A missing record still counts as a step, so the progress reaches its end.
        if (!code)
            return;
        SetText(text::Field(code->name));
        step(position, *code);
    });
}

bool CLongWork::GoOn()
{
    if (m_isStopped || GetTickCount() < m_nextPump)
        return !m_isStopped;

    Show();
    // The two pumps answer in opposite senses, hence the negation.
    const bool isCalledOff = m_window ? m_window->PumpMessages() : !PumpMessages();
    if (isCalledOff || IsOwnerGone())
        Stop();
    // Read after pumping, so time spent in the handled messages does not use up the next interval.
    m_nextPump = GetTickCount() + millisecondsBetweenPumps;
    return !m_isStopped;
}

void CLongWork::Begin(std::int64_t count)
{
    constexpr int wholePercent = 100;
    // Begin itself does not refuse. Inside other work the old value is true, and End puts that
    // back instead of clearing the outer work's flag.
    m_isInsideOtherWork = std::exchange(g_bCalcBusy, true);
    m_isRunning = true;
    m_isStopped = false;
    m_progress = { .count = count };
    m_nextPump = 0;
    // IsOwnerGone tests this handle, so it need not follow m_owner after the window is destroyed.
    m_ownerWindow = m_owner ? m_owner->m_hWnd : 0;
    if (m_display)
        return;
    m_window = std::make_unique<CCancelProgressWnd>(m_owner, m_title);
    m_window->GoModal();
    m_window->SetRange(0, wholePercent, 1);
}

void CLongWork::End()
{
    // Makes a second call harmless: after Run has ended the work, the destructor calls End again.
    if (!std::exchange(m_isRunning, false))
        return;
    m_window.reset();
    g_bCalcBusy = m_isInsideOtherWork;
}

bool CLongWork::IsOwnerGone() const { return m_ownerWindow && !IsWindow(m_ownerWindow); }

void CLongWork::Show()
{
    if (IsOwnerGone())
        return;
    if (m_display)
        return m_display(m_progress);
    m_window->SetText("%s", m_progress.text.c_str());
    m_window->SetPos(m_progress.Percent());
}

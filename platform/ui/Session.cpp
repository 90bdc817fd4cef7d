/*
 * Finds the work area of the first screen that isn't the primary one, and turns ending signals
 * into a quit message. The signal handler only posts a semaphore; a detached thread waits for it
 * and calls PostQuitMessage outside the handler.
 */
#include "platform/ui/Session.h"

#include "platform/ui/native/Loop.h"

#include <QtGui/QGuiApplication>
#include <QtGui/QScreen>

#include <csignal>
#include <semaphore.h>
#include <thread>

CRect GetSecondWorkArea()
{
    loop::Start();
    for (const QScreen* screen : QGuiApplication::screens()) {
        const QRect area = screen->availableGeometry();
        if (screen != QGuiApplication::primaryScreen())
            return { CPoint(area.x(), area.y()), CSize(area.width(), area.height()) };
    }
    return GetWorkArea();
}

void QuitOnSignals()
{
    static sem_t signalled; // a handler may touch little else
    loop::Start();
    // Comes before the thread and the handlers, which both use it.
    sem_init(&signalled, 0, 0);
    std::thread([] {
        // sem_wait also returns when a signal interrupts it, so it is called again until it
        // succeeds.
        while (sem_wait(&signalled) != 0)
            ;
        PostQuitMessage(0);
    }).detach();

    for (const int number : { SIGTERM, SIGHUP, SIGINT }) {
        struct sigaction action
        {};
        if (sigaction(number, nullptr, &action) != 0 || action.sa_handler == SIG_IGN) // as under nohup
            continue;
        action.sa_handler = [](int) { sem_post(&signalled); };
        action.sa_flags = static_cast<int>(SA_RESTART | (number == SIGINT ? SA_RESETHAND : 0)); // a second Ctrl+C doesn't wait
        sigaction(number, &action, nullptr);
    }
}

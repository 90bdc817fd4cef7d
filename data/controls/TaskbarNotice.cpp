/*
 * Keeps one notifier for the whole program: the first notice creates it, later ones reuse it, and
 * closing destroys it until another is shown.
 */
#include "data/controls/TaskbarNotifier.h"

#include <memory>

namespace
{

std::unique_ptr<CTaskbarNotifier> g_notifier;

} // namespace

void ShowTaskbarNotice(std::string_view text, int seconds)
{
    if (!g_notifier) {
        g_notifier = std::make_unique<CTaskbarNotifier>();
        g_notifier->Create(nullptr);
        constexpr int underlined = 4;
        // Comes after Create, which sets a font of its own.
        g_notifier->SetTextFont("Arial", 90, 0, underlined);
    }
    constexpr unsigned motion = 500; // milliseconds
    g_notifier->Show(text, motion, static_cast<unsigned>(seconds) * 1000, motion);
}

void CloseTaskbarNotice() { g_notifier.reset(); }

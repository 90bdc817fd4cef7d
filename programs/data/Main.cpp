/*
 * Builds the application, sets up quitting on signals, then runs it.
 */
#include "data/shell/TerminalApp.h"
#include "platform/ui/Session.h"

int main(int count, char** arguments)
{
    CTerminalApp app({ arguments, static_cast<size_t>(count) });
    QuitOnSignals();
    return app.Main(count, arguments);
}

#include "data/shell/TerminalApp.h"
#include "platform/ui/Session.h"

int main(int count, char** arguments)
{
    CTerminalApp app;
    QuitOnSignals();
    return app.Main(count, arguments);
}

#include "data/shell/TerminalApp.h"

int main(int count, char** arguments)
{
    return CTerminalApp().Main(count, arguments);
}

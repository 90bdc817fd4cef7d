#include "LoginPad/LoginPad.h"

#include <cstdlib>

int main(int count, char** arguments)
{
    CLoginPadApp app;
    std::quick_exit(app.Main(count, arguments)); // a worker may still wait for a service: nothing is taken apart under it
}

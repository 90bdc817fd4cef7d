#include "Update/Update.h"

#include <cstdlib>

int main(int count, char** arguments)
{
    CUpdateApp app;
    std::quick_exit(app.Main(count, arguments)); // the worker may still wait for the service: nothing is taken apart under it
}

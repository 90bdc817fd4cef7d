#pragma once

// The launcher: it lives as long as its login dialog, shown or hidden.

#include "platform/ui/App.h"

class CLoginPadApp : public CWinApp
{
public:
    bool InitInstance() override;
};

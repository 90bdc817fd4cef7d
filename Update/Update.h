#pragma once

// The updater: it lives as long as its one dialog.

#include "platform/ui/App.h"

class CUpdateApp : public CWinApp
{
public:
    bool InitInstance() override;
};

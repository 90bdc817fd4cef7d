#pragma once

// The library's one application object. It lives as long as the library; the process has another, the host's.

#include "addinhost/AddinObject.h"
#include "modules/shieldcrt/ResStringCache.h"

class CAddinApp
{
public:
    CAddinApp();
    ~CAddinApp();

    CAddinObject& GetAddin() { return m_addin; }

    // For all input to the add-in's windows, before they see it. True: handled or swallowed.
    bool PreTranslateMessage(MSG* message);

private:
    bool IsHeldBack(addin::IAddinPort& host, const MSG& message);

    CResStringCache m_strings;
    CAddinObject m_addin;
};

CAddinApp& GetAddinApp();

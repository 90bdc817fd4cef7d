#pragma once

// The controls that the paper client makes for the dialogs of add-ins.

#include "modules/api/AddinHosting.h"

class CWnd;

class CAddinControl : public addin::IControl
{
public:
    // Null for a class that it doesn't know.
    static std::unique_ptr<CAddinControl> Make(
        std::string_view className, CWnd& parent, const CRect& rect, int id, std::uint32_t style, const char* text);

    virtual ~CAddinControl() = default;
};

#pragma once

// A framed edit in the scheme's colours that says what it is for while it is empty. The tip is never part of its text.

#include "platform/ui/Controls.h"

class CColorEdit : public CEdit
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
    {
        return CEdit::Create(style | WS_BORDER | ES_AUTOHSCROLL, rect, parent, id);
    }

    void SetTipText(std::string_view tip) { SetCueBanner(tip); }
};

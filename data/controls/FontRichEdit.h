#pragma once

// Shows texts of information: read-only, in the user's font and the scheme's colours, with a menu on the right button.

#include "platform/ui/Controls.h"

#include <string>

class CFontRichEdit : public CRichEditCtrl
{
public:
    static constexpr int SourcesMenu = 3; // of the basic data, with their sources
    static constexpr int ReaderMenu = 6;  // of a text beside its list of titles

    void SetMenuIndex(int index) { m_menuIndex = index; } // any other: none
    void SetInfoColors(bool on) { m_hasInfoColors = on; } // else those of charts
    void ApplyFont();                                     // also after a change of colours or fonts

    DECLARE_MESSAGE_MAP()

protected:
    void OnRButtonUp(unsigned keys, CPoint at);

private:
    CFont m_font;
    int m_menuIndex = 0;
    bool m_hasInfoColors = true;
};

std::string GetF10SourceName(int source); // of basic data, from 0: what the login called it, or its usual name

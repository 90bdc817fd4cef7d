#pragma once

// Shows texts of information: read-only, in the user's font and the scheme's colours, with a menu on the right button.

#include "platform/ui/Controls.h"

#include <functional>
#include <string>
#include <vector>

class CFontRichEdit : public CRichEditCtrl
{
public:
    static constexpr int MenuId = 181;
    static constexpr int SourcesMenu = 3; // also lists the sources of basic data

    void SetMenuIndex(int index) { m_menuIndex = index; } // of the sub-menu; -1: none
    void SetInfoColors(bool on) { m_hasInfoColors = on; } // else those of charts
    void ApplyFont();                                     // also after a change of colours or fonts

    // The names of the sources, at most three, as the login brought them.
    static inline std::function<std::vector<std::string>()> s_infoSources;

    DECLARE_MESSAGE_MAP()

protected:
    void OnRButtonUp(unsigned keys, CPoint at);

private:
    CFont m_font;
    int m_menuIndex = 0;
    bool m_hasInfoColors = true;
};

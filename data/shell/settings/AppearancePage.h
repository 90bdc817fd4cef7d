/*
 * Declares a settings page that holds edited copies of the colour schemes and fonts next to the
 * controls that show them, so leaving the sheet without applying changes nothing outside the page.
 */
#pragma once

// The page of the settings sheet with the colours of the schemes, and the fonts.

#include "data/shell/Schemes.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Lists.h"
#include "platform/ui/PropertySheet.h"

class CAppearancePage : public CPropertyPage
{
public:
    static constexpr int IDD = 577;
    CAppearancePage();

    enum Control { SchemeBox = 1001, ColorList, ColorButton, StandardColorsButton, Sample, FontList, FontButton, StandardFontsButton };

    bool OnInitDialog() override;
    bool OnApply() override;
    DECLARE_MESSAGE_MAP()

private:
    // Needs a selection in the scheme box: without one, -1 turns into a huge index.
    ColorScheme& Chosen() { return m_schemes[static_cast<size_t>(m_schemeBox.GetCurSel())]; }
    void ShowColors();
    void ShowFonts();
    void DrawColorLine(const DRAWITEMSTRUCT& item);

    void OnDrawItem(int id, DRAWITEMSTRUCT* item);
    void OnChangeColor();
    void OnStandardColors();
    void OnChangeFont();
    void OnFontOpened(NMHDR*, LRESULT*) { OnChangeFont(); }
    void OnStandardFonts();

    // Taken when the page is constructed; OnApply puts it back as a whole.
    std::vector<ColorScheme> m_schemes = g_schemes;
    std::vector<FontSetting> m_fonts;
    CComboBox m_schemeBox;
    CListBox m_colorList;
    CListCtrl m_fontList;
};

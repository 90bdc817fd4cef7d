#pragma once

// A static text that is a link: a click opens its address, or posts a message where one is set.

#include "data/controls/ColorLabel.h"

#include <optional>
#include <string>
#include <string_view>

class CLinkLabel : public CColorLabel
{
public:
    void SetUrl(std::string_view url); // without one, the text is the address
    const std::string& GetUrl() const { return m_url; }
    void SetColors(COLORREF link, COLORREF visited);
    void SetVisited(bool isVisited);
    void SetUnderline(bool isUnderlined);
    void SetNotify(CWnd* window, unsigned message);              // posted instead of opening the address
    void SetAdjustToFit(bool adjust) { m_adjustToFit = adjust; } // to be called before the label is attached

    void PreSubclassWindow() override;
    DECLARE_MESSAGE_MAP()

protected:
    const CBrush* CtlColor(CDC* dc, unsigned kind);
    void OnClicked();

private:
    void FitToText();
    void UpdateFont();

    std::string m_url;
    std::optional<COLORREF> m_linkColor, m_visitedColor; // none: the scheme's
    bool m_isVisited = false;
    bool m_isUnderlined = true;
    bool m_adjustToFit = false;
    HWND m_notifyWnd = 0;
    unsigned m_notifyMsg = 0;
    CFont m_underlineFont;
    CToolTipCtrl m_tip;
};

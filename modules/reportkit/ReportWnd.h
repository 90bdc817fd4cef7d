#pragma once

// A window that shows an analysis page: text and HTML with their links, cards, or the list of an XML file as a table.

#include "modules/api/ModuleCallbacks.h"
#include "modules/api/Origin.h"
#include "modules/reportkit/CardsWnd.h"
#include "platform/ui/Ui.h"

#include <string>

class CPageValues;

class CReportWnd : public CWnd
{
public:
    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id, ModuleCommandCallback command);

    // The data file, which a host has sent, where the parameter names one, else the page itself. False, and a notice in the window,
    // without either.
    bool Load(const std::string& page, Origin origin, const std::string& parameter, const CPageValues* values = nullptr);
    void ShowNotice(std::string_view notice);
    void RunModal(); // a window of its own, until it is closed

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int width, int height);
    void OnClose();
    bool OnEraseBkgnd(CDC* dc);
    void OnLink(NMHDR* header, LRESULT* answer);
    void ShowTable(const struct TextTable& table);
    void ShowOnly(const CWnd& child);
    void Follow(std::string link);

    ModuleCommandCallback m_command = nullptr;
    CRichEditCtrl m_text;
    CListCtrl m_table;
    CCardsWnd m_cards;
    bool m_isModal = false;
    Origin m_origin = Origin::Outside; // of what it shows
};

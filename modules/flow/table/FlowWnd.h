#pragma once

// The window of the plug-ins that tell of an instrument's order flow: a table of what came in and went out, with a bar for the balance.

#include "modules/api/MarketReader.h"
#include "modules/api/PlugIn.h"
#include "platform/ui/Ui.h"

struct FlowRow
{
    std::string label;
    MarketFlow::Amounts amounts;
    double traded = 0; // in the same time; 0: nothing is known of it

    bool operator==(const FlowRow&) const = default;
};

// What sets one such plug-in apart.
struct FlowPlugIn
{
    const char* name;
    const char* title;
    std::int16_t unitNumber;
    std::vector<FlowRow> (*makeRows)(const MarketFlow& flow);
};

class CFlowWnd : public CWnd
{
public:
    CFlowWnd(const FlowPlugIn& plugIn, const CMarketReader& market, const SchemeColorRecord& colors);

    bool Open(CWnd& parent);
    bool Show(std::string_view code, short market);
    void Refresh();
    const MarketInstrument& Shown() const { return m_instrument; }

    DECLARE_MESSAGE_MAP()

private:
    enum Word { Background = 0, Frame = 1, Label = 2, Rise = 3, Level = 5, Fall = 6, Title = 7, Lines = 22 };

    void OnTimer(std::uintptr_t);
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();
    void DrawTable(CDC& dc, const CRect& room) const;
    void DrawBalance(CDC& dc, const CRect& room, double part) const;
    void Put(CDC& dc, std::string_view text, const CRect& rect, Word color, std::uint32_t side) const;

    const FlowPlugIn& m_plugIn;
    const CMarketReader& m_market;
    const SchemeColorRecord& m_colors;
    MarketInstrument m_instrument;
    std::vector<FlowRow> m_rows; // none: the host has no order flow for it, or hasn't answered yet
    int m_looks = 0;             // for the figures of this instrument, one a second
    CFont m_font;
};

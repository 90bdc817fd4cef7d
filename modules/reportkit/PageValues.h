#pragma once

// The values of one instrument in the text of a page: {代码}, {名称}, {参数}, {证券} (its id in the tables), and each figure
// of the first indicator desk by its name, such as {现价} or {每股净资产}. Braces around anything else stay as they are.

#include "modules/reportkit/DeskFigures.h"

class CPageValues
{
public:
    // The subject is "code|parameter", or the code alone.
    CPageValues(const CMarketReader& market, const std::string& installFolder, std::string_view subject);

    std::string FillIn(std::string_view text) const;
    const MarketInstrument* GetInstrument() const { return m_isKnown ? &m_instrument : nullptr; }

private:
    std::optional<std::string> ValueNamed(std::string_view name) const;

    CDeskFigures m_figures;
    std::string m_parameter;
    MarketInstrument m_instrument;
    MarketQuote m_quote {};
    MarketFinance m_finance {};
    bool m_isKnown = false;
    bool m_hasQuote = false;
    bool m_hasFinance = false;
};

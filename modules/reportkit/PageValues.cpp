/*
 * Resolves the subject of a page to one instrument, copies that instrument's quote and finance
 * record, and then replaces names in braces by values from these copies. The constructor has to
 * find the instrument first, since both records are asked for with it; its flags tell the later
 * lookups which record holds anything. Filling in changes no state, so one object serves all the
 * pieces of a page.
 */
#include "modules/reportkit/PageValues.h"

#include "platform/base/Text.h"

namespace
{

// Tried in this order. The last entry is also the bound in ValueNamed, so the highest number has
// to stay at the end.
constexpr short MainMarkets[] = { 0, 1 };

// A page is told no market, and a code may exist in several: the instrument in front decides. Futures are named by
// the letters of their product.
std::optional<MarketInstrument> FindByCode(const CMarketReader& market, std::string_view code)
{
    MarketInstrument found;
    // A code without digits counts as a product: "IF" fits an active "IF2406", while "600000" has
    // to match in full.
    const bool isProduct = code.find_first_of("0123456789") == code.npos;
    if (market.GetInstrument(market.GetActiveIndex(), found) && (isProduct ? found.code.starts_with(code) : found.code == code))
        return found;
    for (const short number : MainMarkets) {
        if (market.FindInstrument(code, number, found))
            return found;
    }
    return {};
}

} // namespace

CPageValues::CPageValues(const CMarketReader& market, const std::string& installFolder, std::string_view subject)
{
    m_figures.Load(installFolder + "figs\\adv\\HQIndex.ini", installFolder + "figs\\adv\\SysIndex_0.xml", {});
    const size_t bar = text::Find(subject, '|');
    if (bar != subject.npos)
        m_parameter = subject.substr(bar + 1);
    const std::string_view code = subject.substr(0, bar);
    // An empty code has no digit either, and each code starts with it, so FindByCode would return
    // whatever instrument is active.
    const std::optional<MarketInstrument> found = code.empty() ? std::nullopt : FindByCode(market, code);
    m_instrument = found.value_or(MarketInstrument { std::string(code), UnknownFigure });
    m_isKnown = found.has_value();
    m_hasQuote = found && market.GetQuote(*found, m_quote);
    m_hasFinance = found && !found->isIndex && market.GetFinance(*found, m_finance);
}

std::string CPageValues::FillIn(std::string_view rest) const
{
    std::string filled;
    for (size_t open = text::Find(rest, '{'); open != rest.npos; open = text::Find(rest, '{')) {
        const size_t close = text::Find(rest, '}', open);
        const auto value = close == rest.npos ? std::nullopt : ValueNamed(rest.substr(open + 1, close - open - 1));
        filled.append(rest.substr(0, open)).append(value.value_or("{"));
        // An unknown name costs only its opening brace, and the search goes on right behind it:
        // "{a{代码}" becomes "{a" and the code.
        rest.remove_prefix((value ? close : open) + 1);
    }
    return filled.append(rest);
}

std::optional<std::string> CPageValues::ValueNamed(std::string_view name) const
{
    if (name == "代码")
        return m_instrument.code;
    if (name == "名称")
        return m_instrument.name;
    // Market 0 with code 000001 gives "1000001".
    if (name == "证券")
        return std::to_string(m_instrument.market + 1) + m_instrument.code;
    if (name == "参数")
        return m_parameter;
    const DeskIndex* figure = m_figures.Find(name);
    if (!figure)
        return {};
    const bool isOfQuote = figure->record == DeskIndex::QuoteRecord;
    // Without its record a figure gets no value; the zeros of an empty record would look like real
    // ones.
    std::optional<double> value = (isOfQuote ? m_hasQuote : m_hasFinance) ? ValueOf(*figure, { m_quote, m_finance }) : std::nullopt;
    if (value == 0 && !isOfQuote && m_instrument.market > MainMarkets[1]) // what other markets don't report reads as 0
        value.reset();
    return TextOf(*figure, value, m_instrument);
}

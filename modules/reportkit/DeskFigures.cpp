#include "modules/reportkit/DeskFigures.h"

#include "modules/api/CodeKind.h"
#include "modules/common/Markup.h"
#include "modules/reportkit/ScriptIndicators.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Decimals.h"
#include "platform/base/Text.h"

#include <cmath>

namespace
{

constexpr int codeColumn = 0, nameColumn = 1, ownColumns = 2;

struct KindName
{
    std::string_view name;
    DeskIndex::Kind kind;
    size_t size;
};
constexpr KindName kindNames[] = {
    { "number", DeskIndex::Number, 4 },
    { "price", DeskIndex::Price, 4 },
    { "rise", DeskIndex::Rise, 4 },
    { "whole", DeskIndex::Whole, 4 },
    { "short", DeskIndex::Short, 2 },
};

size_t RecordSize(int record)
{
    return record == DeskIndex::QuoteRecord ? sizeof(MarketQuote) : record == DeskIndex::FinanceRecord ? sizeof(MarketFinance) : 0;
}

template <typename Number>
Number NumberAt(const char* bytes)
{
    Number number;
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

constexpr size_t floatSharesAt = 49, totalSharesAt = 61;

// The terminal hands out a record for a bond too, with zeros for all figures.
bool HasShares(const MarketFinance& finance)
{
    return NumberAt<float>(&finance[floatSharesAt]) > 0 || NumberAt<float>(&finance[totalSharesAt]) > 0;
}

// All other places of a warrant's record hold its terms.
MarketFinance SharesAlone(const MarketFinance& finance)
{
    MarketFinance shares {};
    for (const size_t at : { floatSharesAt, totalSharesAt })
        std::copy_n(&finance[at], sizeof(float), &shares[at]);
    return shares;
}

// A fund has units, but publishes no statement.
bool HasStatement(const MarketFinance& finance)
{
    constexpr size_t totalAssetsAt = 89;
    return NumberAt<float>(&finance[totalAssetsAt]) > 0;
}

} // namespace

std::optional<double> ValueOf(const DeskIndex& index, const FigureSource& source)
{
    const auto& [quote, finance, hasFinance] = source;
    if (index.scripts || (index.record == DeskIndex::FinanceRecord && !hasFinance))
        return {};
    const char* at = (index.record == DeskIndex::QuoteRecord ? reinterpret_cast<const char*>(&quote) : finance.data()) + index.offset;
    const double number = index.kind == DeskIndex::Whole ? NumberAt<std::int32_t>(at)
        : index.kind == DeskIndex::Short                 ? NumberAt<std::int16_t>(at)
                                                         : WithoutNoise(NumberAt<float>(at));
    if (!std::isfinite(number) || (index.kind == DeskIndex::Price && number <= 0))
        return {};
    if (number == 0 && index.record == DeskIndex::FinanceRecord && !HasStatement(finance))
        return {};
    if (index.kind != DeskIndex::Rise)
        return number * index.factor;
    if (number <= 0 || quote.previousClose <= 0)
        return {};
    return PercentBetween(quote.previousClose, number);
}

std::string TextOf(const DeskIndex& index, std::optional<double> value, const MarketInstrument& of)
{
    if (!value)
        return UnknownFigure;
    const int decimals = index.kind == DeskIndex::Price ? of.decimals : index.decimals;
    const std::string digits = text::Fixed(std::abs(*value), decimals);
    if (digits.find_first_not_of("0.") == digits.npos) // what shows as zero has no sign
        return digits;
    return (*value < 0 ? "-" : index.kind == DeskIndex::Rise ? "+" : "") + digits;
}

// ---- Desk

bool CDeskFigures::Load(const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes)
{
    m_indexes.clear();
    ReadLines(ReadMarkupFile(quoteIndexes));
    ReadDocument(ReadMarkupFile(systemIndexes));
    ReadLines(ReadMarkupFile(userIndexes));
    m_scripts.reset();
    if (!userIndexes.empty())
        m_scripts = std::make_shared<CScriptIndicators>(userIndexes.substr(0, text::FindLast(userIndexes, '.')) + "_scripts", m_indexes);
    ListScripts();
    return !m_indexes.empty();
}

void CDeskFigures::ListScripts()
{
    std::erase_if(m_indexes, [](const DeskIndex& index) { return index.scripts != nullptr; });
    if (m_scripts)
        std::ranges::move(m_scripts->AsColumns(), std::back_inserter(m_indexes));
}

const DeskIndex* CDeskFigures::Find(std::string_view name) const
{
    for (const DeskIndex& index : m_indexes) {
        if (index.name == name)
            return &index;
    }
    return nullptr;
}

// A file may say anything; what points outside a record is left out, and so is a second one of the same name.
void CDeskFigures::Add(DeskIndex index, std::string_view kind)
{
    constexpr int mostDecimals = 6;
    const auto known =
        std::find_if(std::begin(kindNames), std::end(kindNames), [kind](const KindName& entry) { return entry.name == kind; });
    if (known == std::end(kindNames) || index.name.empty() || Find(index.name))
        return;
    if (index.offset < 0 || static_cast<size_t>(index.offset) + known->size > RecordSize(index.record))
        return;
    index.kind = known->kind;
    index.decimals = std::clamp(index.decimals, 0, mostDecimals);
    m_indexes.push_back(std::move(index));
}

void CDeskFigures::ReadLines(const std::string& text)
{
    std::string group;
    for (std::string_view line : text::Split(text, '\n')) {
        line = text::Trim(line);
        if (line.starts_with('[') && line.ends_with(']'))
            group = line.substr(1, line.size() - 2);
        const size_t equals = line.find('=');
        if (equals == std::string_view::npos || line.starts_with(';'))
            continue;
        const auto parts = text::Split(line.substr(equals + 1), ',');
        if (parts.size() < 3)
            continue;
        DeskIndex index { group, std::string(text::Trim(line.substr(0, equals))), text::ToInt(parts[0]), text::ToInt(parts[1]) };
        if (parts.size() > 3)
            index.factor = text::ToDouble(parts[3]);
        if (parts.size() > 4)
            index.decimals = text::ToInt(parts[4]);
        Add(std::move(index), text::Trim(parts[2]));
    }
}

void CDeskFigures::ReadDocument(const std::string& text)
{
    const auto document = ReadXml(text);
    if (!document)
        return;
    for (const XmlElement& entry : document->children) {
        const auto value = [&entry](std::string_view name, const char* missing) {
            const std::string* given = entry.Find(name);
            return given ? *given : std::string(missing);
        };
        Add({ value("group", ""), value("name", ""), text::ToInt(value("record", "105")), text::ToInt(value("offset", "-1")), {},
                text::ToDouble(value("factor", "1")), text::ToInt(value("decimals", "2")) },
            value("kind", "number"));
    }
}

// ---- Grid

BEGIN_MESSAGE_MAP(CValueGrid, CListCtrl)
    ON_WM_SYSCOLORCHANGE()
END_MESSAGE_MAP()

void CValueGrid::SetColumns(std::vector<DeskIndex> indexes)
{
    if (m_sortColumn >= ownColumns) {
        const auto ranked = std::ranges::find(indexes, m_indexes[static_cast<size_t>(m_sortColumn - ownColumns)].name, &DeskIndex::name);
        m_sortColumn = ranked == indexes.end() ? -1 : ownColumns + static_cast<int>(ranked - indexes.begin());
    }
    m_indexes = std::move(indexes);
    DeleteAllItems();
    m_rows.clear();
    while (GetColumnCount() > 0)
        DeleteColumn(0);
    InsertColumn(codeColumn, "代码", LVCFMT_LEFT, 64);
    InsertColumn(nameColumn, "名称", LVCFMT_LEFT, 76);
    for (const DeskIndex& index : m_indexes)
        InsertColumn(GetColumnCount(), index.name, LVCFMT_RIGHT, std::max(76, static_cast<int>(index.name.size()) * 7 + 20));
}

void CValueGrid::SetInstruments(std::vector<MarketInstrument> instruments, const CMarketReader& market)
{
    SetRedraw(false);
    DeleteAllItems();
    SetItemCount(static_cast<int>(instruments.size()));
    m_rows.clear();
    m_rows.reserve(instruments.size());
    for (MarketInstrument& instrument : instruments) {
        if (MarketInstrument profile; market.FindInstrument(instrument.code, instrument.market, profile)) { // a list tells neither
            instrument.decimals = profile.decimals;
            instrument.isIndex = profile.isIndex;
        }
        const int item = InsertItem(GetItemCount(), instrument.code);
        SetItemText(item, nameColumn, instrument.name);
        SetItemData(item, m_rows.size());
        m_rows.push_back({ std::move(instrument), std::vector<std::optional<double>>(m_indexes.size()) });
    }
    Refresh(market);
    SetSortMark(m_sortColumn, m_isRising);
    if (m_sortColumn >= 0)
        Sort();
    SetRedraw(true);
}

void CValueGrid::Refresh(const CMarketReader& market) { RefreshRows(market, 0, GetItemCount()); }

void CValueGrid::RefreshVisible(const CMarketReader& market)
{
    const int first = std::max(GetTopIndex(), 0);
    RefreshRows(market, first, std::min(first + GetCountPerPage() + 1, GetItemCount()));
}

void CValueGrid::RefreshRows(const CMarketReader& market, int first, int end)
{
    const bool hasScripts = std::ranges::any_of(m_indexes, [](const DeskIndex& index) { return index.scripts != nullptr; });
    const bool asksFinance = hasScripts || std::ranges::count(m_indexes, DeskIndex::FinanceRecord, &DeskIndex::record) > 0;
    std::vector<FigureSource> forScripts;
    for (int item = first; item < end; ++item) {
        Row& row = m_rows[GetItemData(item)];
        FigureSource source;
        market.GetQuote(row.instrument, source.quote);
        source.hasFinance =
            asksFinance && !row.instrument.isIndex && market.GetFinance(row.instrument, source.finance) && HasShares(source.finance);
        if (IsWarrantKind(GetCodeKind(row.instrument.market, row.instrument.code)))
            source.finance = SharesAlone(source.finance);
        for (size_t i = 0; i < m_indexes.size(); ++i)
            row.values[i] = ValueOf(m_indexes[i], source);
        row.previousClose = source.quote.previousClose;
        row.isFed = market.IsFed(row.instrument);
        Show(item, row);
        if (hasScripts)
            forScripts.push_back(source);
    }
    ShowScripts(first, forScripts);
}

// A script runs once for all rows.
void CValueGrid::ShowScripts(int first, std::span<const FigureSource> sources)
{
    for (size_t i = 0; i < m_indexes.size() && !sources.empty(); ++i) {
        const DeskIndex index = m_indexes[i];
        if (!index.scripts)
            continue;
        int item = first;
        for (const ScriptValue& value : index.scripts->Evaluate(index.name, sources)) {
            m_rows[GetItemData(item)].values[i] = value.number;
            SetItemText(item++, static_cast<int>(i) + ownColumns, value.text);
        }
    }
}

void CValueGrid::OnSysColorChange()
{
    for (int item = 0; item < GetItemCount(); ++item)
        Show(item, m_rows[GetItemData(item)]);
}

void CValueGrid::Show(int item, const Row& row)
{
    for (size_t i = 0; i < m_indexes.size(); ++i) {
        if (!m_indexes[i].scripts)
            SetItemText(item, static_cast<int>(i) + ownColumns, TextOf(m_indexes[i], row.values[i], row.instrument));
    }
    ShowColors(item, row);
}

void CValueGrid::ShowColors(int item, const Row& row)
{
    constexpr COLORREF ofList = 0xFFFFFFFF;
    const PriceLook live = m_look ? *m_look : GetPriceLook();
    const PriceLook look = row.isFed ? live : MakeDim(live, GetBkColor());
    const double before = WithoutNoise(row.previousClose);
    for (size_t i = 0; i < m_indexes.size(); ++i) {
        const DeskIndex& index = m_indexes[i];
        const int column = static_cast<int>(i) + ownColumns;
        const auto& value = row.values[i];
        if (value && !index.scripts && (index.kind == DeskIndex::Price || index.kind == DeskIndex::Rise)) {
            const double change = index.kind == DeskIndex::Rise ? *value : *value - before;
            SetItemColors(item, column, change > 0 ? look.rise : change < 0 ? look.fall : look.level);
        } else {
            SetItemColors(item, column, row.isFed || !FollowsQuotes(column) ? ofList : look.level);
        }
    }
}

const MarketInstrument* CValueGrid::At(int row) const
{
    return row >= 0 && row < GetItemCount() ? &m_rows[GetItemData(row)].instrument : nullptr;
}

bool CValueGrid::FollowsQuotes(int column) const
{
    return column >= ownColumns && m_indexes[static_cast<size_t>(column - ownColumns)].record != DeskIndex::FinanceRecord;
}

const MarketInstrument* CValueGrid::Current() const { return At(std::max(GetNextItem(-1, LVNI_FOCUSED), 0)); }

// A second time: the other way round. Figures begin with the largest, texts with the first; what has no figure stays below.
void CValueGrid::SortBy(int column)
{
    m_isRising = column == m_sortColumn ? !m_isRising : column < ownColumns;
    m_sortColumn = column;
    SetSortMark(column, m_isRising);
    Sort();
}

void CValueGrid::Sort()
{
    SortItems(
        [](LPARAM a, LPARAM b, LPARAM context) {
            const auto& grid = *reinterpret_cast<const CValueGrid*>(context);
            const Row& first = grid.m_rows[static_cast<size_t>(a)];
            const Row& second = grid.m_rows[static_cast<size_t>(b)];
            const int direction = grid.m_isRising ? 1 : -1;
            if (grid.m_sortColumn == codeColumn)
                return direction * first.instrument.code.compare(second.instrument.code);
            if (grid.m_sortColumn == nameColumn)
                return direction * first.instrument.name.compare(second.instrument.name);
            const auto& x = first.values[static_cast<size_t>(grid.m_sortColumn - ownColumns)];
            const auto& y = second.values[static_cast<size_t>(grid.m_sortColumn - ownColumns)];
            if (!x || !y)
                return static_cast<int>(y.has_value()) - static_cast<int>(x.has_value());
            return direction * (*x > *y ? 1 : *x < *y ? -1 : 0);
        },
        reinterpret_cast<LPARAM>(this));
}

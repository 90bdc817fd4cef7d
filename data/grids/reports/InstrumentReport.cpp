#include "data/grids/reports/InstrumentReport.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/RefreshChecks.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

enum Column { CodePosition, NamePosition };

size_t CountInstruments() { return static_cast<size_t>(g_stockTable->GetCount(MainCount)); }

} // namespace

bool HasReportFigures(const CategoryChoice& list)
{
    return list.category < CategoryExtended && list.category != CategoryLinks && list.block < BlockExtended;
}

void CInstrumentReport::SetCategory(int block, int category)
{
    CReportGrid::SetCategory(block, category);
    m_ownBlock.Remember(m_category);
    RefreshCaption();
    Recalculate();
}

void CInstrumentReport::Recalculate()
{
    RunAlone([this] { Compute(false); });
}

void CInstrumentReport::ReadListAgain()
{
    const int chosen = HasMark() ? GetCurrentItem() : -1; // the user may be about to open it
    const bool hasLed = GetFirstRow() == 0;
    CReportGrid::SetCategory(m_category.block, m_category.category);
    RunAlone([this] { Compute(true); });
    if (!hasLed || std::ranges::count(GetPageItems(), chosen)) // else the list would begin far below those that lead now
        SelectStock(chosen);
}

void CInstrumentReport::Compute(bool isSameList)
{
    constexpr int freshSeconds = 10, usualSeconds = 600;
    if (!HasReportFigures(m_category))
        m_rows.clear();
    m_figures.clear();
    const Sort sort = m_sort;
    m_figureCount = Prepare();
    if (isSameList && sort.column < GetColumnCount())
        m_sort = sort;
    ResetPosition();
    ResetScrollBars();

    const int oldest = isSameList ? freshSeconds : usualSeconds;
    RefreshAllQuotesIfDue(oldest);
    m_figures.assign(CountInstruments() * m_figureCount, NoCellValue);
    RefreshSources(oldest);
    NoteBasis();
    const CLongWork::Outcome outcome =
        CLongWork(Host, ProgressText).ForEach(m_rows, [this](size_t, const CodeRecord& code) { ComputeFigures(code); });
    SortRows();
    ResetScrollBars();
    TellIfStopped(outcome);
}

void CInstrumentReport::ComputeFigures(const CodeRecord& code)
{
    const size_t first = static_cast<size_t>(g_stockTable->GetGlobalIndex(&code)) * m_figureCount;
    if (first < m_figures.size())
        ComputeInstrument(code, std::span(m_figures).subspan(first, m_figureCount));
}

void CInstrumentReport::Renumber(const Numbering& numberOf)
{
    std::vector<double> figures(m_figures.empty() ? 0 : CountInstruments() * m_figureCount, NoCellValue);
    for (size_t stock = 0; stock * m_figureCount < m_figures.size(); ++stock) {
        const int now = numberOf(static_cast<int>(stock));
        const size_t first = static_cast<size_t>(now) * m_figureCount;
        if (now >= 0 && first < figures.size())
            std::copy_n(m_figures.begin() + static_cast<std::ptrdiff_t>(stock * m_figureCount), m_figureCount, figures.begin() + first);
    }
    for (std::int16_t& stock : m_rows)
        stock = static_cast<std::int16_t>(numberOf(stock));
    std::erase(m_rows, -1);
    m_figures = std::move(figures);
    Redraw();
}

void CInstrumentReport::FollowOwnBlock()
{
    const CategoryChoice before = std::exchange(m_category, m_ownBlock.Follow(m_category));
    if (m_category != before && m_category == CategoryChoice())
        ForgetFigures(); // the block is deleted
    Redraw();
}

bool CInstrumentReport::HasOldList() const
{
    const bool isOfUser =
        COwnBlock::IsOwn(m_category) || m_category.category == CategoryFavorites || m_category.category == CategoryCondition;
    if (!isOfUser)
        return false;
    IndexList before = m_rows, now = GetCategoryCodes(m_category.block, m_category.category, GridRowMaximum);
    std::ranges::sort(before);
    std::ranges::sort(now);
    return before != now;
}

std::string CInstrumentReport::GetEmptyText() const
{
    return HasReportFigures(m_category) ? CReportGrid::GetEmptyText() : "此报表只统计深沪品种";
}

std::string CInstrumentReport::GetWarning() const { return CReportGrid::GetWarning() + (g_settings.adjustedHistory ? "" : " 未复权"); }

void CInstrumentReport::ResetColumns()
{
    constexpr int codeWidth = 7, nameWidth = 9;
    m_columns = { { "代码", codeWidth, TableColumn::ByItem, true }, { "名称", nameWidth, TableColumn::ByText, true } };
    for (const int stock : m_rows) { // those of extended markets are longer
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(stock)) {
            m_columns[CodePosition].width = std::max<int>(m_columns[CodePosition].width, std::ssize(text::Field(code->code)));
            m_columns[NamePosition].width = std::max<int>(m_columns[NamePosition].width, std::ssize(text::Field(code->name)));
        }
    }
}

double CInstrumentReport::GetFigure(int stock, size_t position) const
{
    const size_t place = static_cast<size_t>(stock) * m_figureCount + position;
    return stock >= 0 && position < m_figureCount && place < m_figures.size() ? m_figures[place] : NoCellValue;
}

TableCell CInstrumentReport::GetCell(int stock, int column) const
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    if (!code)
        return {};
    if (column == CodePosition)
        return MakeCodeCell(std::string(text::Field(code->code)));
    if (column == NamePosition)
        return MakeNameCell(*code, m_category.category);
    return stock < FirstExtendedIndex ? GetFigureCell(*code, stock, column) : TableCell();
}

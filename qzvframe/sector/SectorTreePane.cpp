/*
 * Fetches figures one indicator at a time and keeps them by indicator, sector and period.
 * StartRequests replaces the old requests and sends the first; each answer message makes
 * WindowProc read the rows, advance RequestIndex, tell the derived pane through OnAnswered, and
 * send the next. Lookups work at any time, also while answers are still to come.
 */
#include "qzvframe/sector/SectorTreePane.h"

#include <utility>

namespace
{

constexpr char FetchFailed[] = "提取数据失败!";

} // namespace

CSectorTreePane::CSectorTreePane(
    const Setup& setup, std::string sysIndexPath, std::string templatePath, unsigned answerMessage, const CBkWnd& sectors)
    : CIndicatorTreePane(setup, std::move(sysIndexPath), std::move(templatePath)), m_answerMessage(answerMessage), m_sectors(sectors)
{}

const PeriodValues* CSectorTreePane::FindValues(std::string_view indicator, const std::string& sector) const
{
    const auto request = std::ranges::find(Requests, indicator, &IndicatorRequest::Key);
    if (request == Requests.end())
        return nullptr;
    const auto found = request->Values.find(sector);
    return found == request->Values.end() ? nullptr : &found->second;
}

// An empty text can mean not asked for, not answered yet, or answered without a value; FindValues
// tells the first case from the others for an indicator and sector.
std::string CSectorTreePane::ValueOf(std::string_view indicator, const std::string& sector, const std::string& period) const
{
    const PeriodValues* values = FindValues(indicator, sector);
    return values && values->contains(period) ? values->at(period) : std::string();
}

// Afterwards IsFetching is false (0 < 0), so an answer message that was already queued falls
// through to the base class instead of being read into new requests.
void CSectorTreePane::DropResults()
{
    m_link.Close();
    Requests.clear();
    RequestIndex = 0;
    m_failures.clear();
}

bool CSectorTreePane::CheckChoices(bool hasIndicators)
{
    if (hasIndicators && !m_sectors.GetSelection().empty())
        return true;
    ShowNotice(this, hasIndicators ? "请选取板块数据!" : "请先选取指标!");
    return false;
}

IndicatorRequest CSectorTreePane::MakeRequest(const SysIndicatorRec& indicator, const std::string& periodField,
    std::span<const std::string> periods, std::vector<std::string> conditions) const
{
    const std::vector<std::string> sectors = m_sectors.GetSelection();
    IndicatorRequest request {
        .Key = indicator.Key(),
        .ValueField = indicator.ValueField(),
        .SectorField = indicator.KeyField(),
        .PeriodField = periodField,
        .Query = MakeQuery({ indicator.KeyField(), indicator.ValueField(), periodField }, indicator.Table(), std::move(conditions)),
        .Filters = { MakeFilter(indicator.KeyField(), sectors) },
    };
    // Lays out an empty place for each sector and period, 15 for 3 sectors and 5 periods.
    // ReadAnswer fills only these, so a later change of the selection does not disturb a running
    // request.
    for (const std::string& sector : sectors) {
        for (const std::string& period : periods)
            request.Values[sector].try_emplace(period);
    }
    return request;
}

void CSectorTreePane::StartRequests(std::vector<IndicatorRequest> requests)
{
    // Needs at least one request, since SendCurrentRequest takes the first with at(), which throws
    // on an empty list. DropResults comes first because it also clears Requests.
    DropResults();
    Requests = std::move(requests);
    m_link.Open(m_hWnd, m_answerMessage);
    SendCurrentRequest();
}

void CSectorTreePane::SendCurrentRequest()
{
    const IndicatorRequest& request = Requests.at(RequestIndex);
    if (m_link.Send(request.Query, request.Filters))
        return;
    // A request that cannot be sent ends the whole run, and figures already read go too.
    // OnAnswered then lets the pane show the empty state before the notice.
    DropResults();
    OnAnswered();
    ShowNotice(this, FetchFailed);
}

LRESULT CSectorTreePane::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message != m_answerMessage || !IsFetching())
        return CIndicatorTreePane::WindowProc(message, wParam, lParam);

    ReadAnswer();
    // Advanced before OnAnswered, so that IsFetching already speaks of what is left: after the
    // last of 3 answers the index is 3 and it returns false.
    ++RequestIndex;
    OnAnswered();
    if (IsFetching())
        SendCurrentRequest();
    else if (!m_failures.empty())
        ShowNotice(this, FetchFailed + std::exchange(m_failures, {}));
    return 0;
}

void CSectorTreePane::ReadAnswer()
{
    IndicatorRequest& request = Requests[RequestIndex];
    // A failed indicator is only noted; the run goes on with the next, and the user gets one
    // notice at the end.
    if (!m_link->Failure().empty())
        m_failures += "\n" + request.Key + ": " + m_link->Failure();

    for (int row = 0; row < m_link->RowCount(); ++row) {
        const auto sector = request.Values.find(m_link->TextOf(row, request.SectorField));
        if (sector == request.Values.end())
            continue;
        if (const auto place = sector->second.find(m_link->TextOf(row, request.PeriodField)); place != sector->second.end())
            place->second = m_link->TextOf(row, request.ValueField);
    }
}

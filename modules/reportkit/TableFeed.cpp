/*
 * Fetches tables one after another through a library loaded at run time and writes them as
 * numbered text files into the folder for new ones. The constructor collects the wanted numbers
 * and starts the link; after that OnStatus drives the work. An answer goes to Keep, a request
 * without one to PutOff, and at the next answer or connection Ask sends the last number of the
 * list, or calls End when the list is empty. The callbacks use the list and the received text
 * without a lock; the stage and the count are atomic because windows read them through
 * TellProgress and IsDue.
 */
#include "modules/reportkit/TableFeed.h"

#include "modules/api/ReportTables.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <cstring>
#include <utility>

namespace
{

constexpr char LibraryFile[] = "DAVererav\\CwDataLink.dll";
constexpr std::uint16_t TableRequest = 2; // its number follows, in digits
constexpr size_t LargestTable = 256 << 20;

// While these last, queries wait for newer tables.
constexpr std::chrono::milliseconds UntilConnected(1000), UntilFetched(10000);

template <typename Entry>
Entry Find(HMODULE library, const char* name)
{
    return library ? GetProcAddressAs<Entry>(library, name) : nullptr;
}

// "select T002 from 310101000", table="120201000"
void CollectTables(std::string_view definition, std::set<int>& tables)
{
    // A number counts only with nine digits right after the mark: the two samples above give
    // 310101000 and 120201000, while " from 3101" is passed over.
    constexpr size_t digits = 9;
    for (const std::string_view mark : { " from ", "table=\"" }) {
        for (size_t at = definition.find(mark); at != definition.npos; at = definition.find(mark, at)) {
            at += mark.size();
            const std::string_view number = definition.substr(at, digits);
            if (number.size() == digits && number.find_first_not_of("0123456789") == number.npos)
                tables.insert(text::ToInt(number));
        }
    }
}

// Those that windows ask for by themselves, those that the definitions of indicators and pages name, and those that are there.
std::vector<int> TablesOfInstallation(const std::string& folder, const CDataEngine& engine)
{
    std::set<int> tables { CodeListTable, SecurityTable, SectorMemberTable, FundTable, SectorTable };
    for (const int number : engine.Numbers())
        tables.insert(number);
    const std::string figures = folder + "figs\\";
    for (const files::Entry& kind : files::Find(figures + "*.*")) {
        for (const char* pattern : { "\\*.xml", "\\*.qzv" }) {
            for (const files::Entry& file : files::Find(figures + kind.name + pattern))
                CollectTables(files::Read(figures + kind.name + "\\" + file.name).value_or(""), tables);
        }
    }
    // The constructor adds this one itself, after m_count is taken, so the progress shown to the
    // user doesn't count it.
    tables.erase(DataDateTable);
    return { tables.begin(), tables.end() };
}

} // namespace

// The members are set in the order of their declaration: m_tables takes over the pointer first,
// since the old days, the wanted numbers and m_hasOlder are all read through it.
CTableFeed::CTableFeed(
    std::shared_ptr<CDataEngine> tables, const std::string& installFolder, std::string newFolder, const std::string& configuration)
    : m_tables(std::move(tables)), m_folder(std::move(newFolder)), m_oldDates(files::Read(m_tables->PathOf(DataDateTable)).value_or("")),
      m_wanted(TablesOfInstallation(installFolder, *m_tables)), m_count(static_cast<int>(m_wanted.size())),
      m_hasOlder(std::ranges::any_of(m_wanted, [this](int number) { return files::Exists(m_tables->PathOf(number)); })),
      m_library(ini::GetInt(configuration, "CWSYS", "CWHostNum") > 0 ? LoadLibrary(LibraryFile) : nullptr)
{
    const auto getEngine = Find<decltype(&GetCwDataEnginInstance)>(m_library, "GetCwDataEnginInstance");
    m_engine = getEngine && files::CreateFolder(m_folder) ? getEngine() : nullptr;
    if (!m_engine)
        return;
    m_wanted.push_back(DataDateTable);
    // Stage and list are ready before Start, because the callbacks change both from then on.
    m_stage = Stage::Connecting;
    m_tables->WaitForNewTables(UntilConnected);
    m_engine->Init(configuration.c_str());
    m_session = m_engine->CreateRequestSession(this);
    m_engine->Start(1);
}

CTableFeed::~CTableFeed()
{
    if (!m_engine)
        return;
    // The link is stopped here in the body, while the members that its callbacks use still exist.
    m_engine->Stop();
    if (const auto deleteEngine = Find<decltype(&DelCwDataEnginInstance)>(m_library, "DelCwDataEnginInstance"))
        deleteEngine();
}

// Tables of a day may come at any hour, also over night. An update that was cut short fetches all of them again.
bool CTableFeed::IsDue() const
{
    constexpr std::time_t hour = 3600, day = 24 * hour;
    return m_stage == Stage::Ended && clocks::Now() - m_began > (m_isComplete ? hour : day);
}

std::string CTableFeed::TellProgress() const
{
    constexpr char whereSet[] = "财务数据服务在安装目录的Revazez.dll中设置:[CWSYS]的CWHostNum、CWHost01和CWPort01";
    // One copy serves all the tests below, as the thread of the link may change the stage between
    // them.
    const Stage stage = m_stage;
    if (stage == Stage::Connecting)
        return "正在连接财务数据服务...";
    if (stage == Stage::Fetching)
        return text::Format("正在获取财务数据(%d/%d)...", m_came.load(), m_count);
    if (m_hasOlder || (stage == Stage::Ended && m_came > 0))
        return {};
    const char* const why = stage == Stage::Unreachable ? "没有财务数据,也连接不上财务数据服务"
        : stage == Stage::Ended                         ? "财务数据服务没有提供数据"
                                                        : "没有财务数据,也没有设置财务数据服务";
    return text::Format("%s\n\n%s", why, whereSet);
}

// ---- On the thread of the link

void CTableFeed::OnRecord(IReply* reply)
{
    // The size is tested before appending, so an answer that is too long ends at the limit or
    // above it. Keep refuses it by that size and no shortened table is written.
    if (m_received.size() < LargestTable)
        m_received.append(reply->GetBody(), static_cast<size_t>(reply->GetBodyLength()));
}

void CTableFeed::OnStatus(int code)
{
    // Emptied at every status, so that the beginning of an interrupted answer is not joined to the
    // next one.
    const std::string received = std::exchange(m_received, {});
    const bool wasWaiting = std::exchange(m_isWaiting, false);
    if (code == CwAnswered)
        Keep(received);
    else if (wasWaiting)
        PutOff();
    if (code == CwConnected)
        m_tables->WaitForNewTables(UntilFetched);
    if (code == CwAnswered || code == CwConnected)
        return Ask();
    // End sets its stage before it closes the session, so a closing reported after that doesn't
    // make a finished update look unreachable.
    if (code == CwClosed && m_stage != Stage::Ended) {
        m_stage = Stage::Unreachable;
        m_tables->WaitForNewTables({});
    }
}

void CTableFeed::Ask()
{
    if (m_wanted.empty())
        return End();
    m_stage = Stage::Fetching;
    const std::string number = std::to_string(m_wanted.back());
    const std::shared_ptr<IRequest> request(m_engine->CreateRequest(), [this](IRequest* sent) { m_engine->DeleteRequest(sent); });
    // The body is the two bytes of the request and the digits without a final zero: a number of
    // nine digits makes it 11 bytes long.
    std::memcpy(request->GetBody(), &TableRequest, sizeof TableRequest);
    number.copy(request->GetBody() + sizeof TableRequest, number.size());
    request->GetHead()->totalLength = static_cast<int>(sizeof(CwRequestHead) + sizeof TableRequest + number.size());
    m_isWaiting = true;
    m_session->SendRequest(this, request.get());
}

void CTableFeed::End()
{
    // The new days are written only when no table was given up or failed to be stored. Otherwise
    // the old ones stay, differ again the next time and cause a full update.
    if (m_isComplete && !m_newDates.empty())
        files::Replace(m_folder + std::to_string(DataDateTable) + ".txt", m_newDates);
    if (m_came > 0)
        ++edition;
    m_stage = Stage::Ended;
    m_tables->WaitForNewTables({});
    m_session->Close();
}

void CTableFeed::Keep(const std::string& table)
{
    // One request is out at a time, so the answer belongs to the last number of the list.
    const int number = m_wanted.back();
    m_wanted.pop_back();
    const bool isTable = table.starts_with("T0") && table.size() < LargestTable;
    // New days are held in memory until End. The same days, or an answer that is no table, empty
    // the list, and the following Ask ends the update with nothing fetched.
    if (number == DataDateTable) {
        if (isTable && table != m_oldDates)
            m_newDates = table;
        else
            m_wanted.clear();
        return;
    }
    if (table.empty()) // the host doesn't have it: the installed one stays, and asking again would not help
        return;
    if (isTable && files::Replace(m_folder + std::to_string(number) + ".txt", table))
        ++m_came;
    else
        m_isComplete = false;
}

// The days stay at the end of the list: they are asked for first.
void CTableFeed::PutOff()
{
    if (m_wanted.back() == DataDateTable)
        return;
    // The first time the number goes to the front, which is asked for last: 1, 2, 3 becomes 3, 1,
    // 2, and 2 is next.
    if (m_putOff.insert(m_wanted.back()).second) {
        std::ranges::rotate(m_wanted, m_wanted.end() - 1);
    } else { // the host may hang up over it each time, and the windows wait for the others
        m_wanted.pop_back();
        m_isComplete = false;
    }
}

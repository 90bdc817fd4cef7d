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

template <typename Entry>
Entry Find(HMODULE library, const char* name)
{
    return library ? GetProcAddressAs<Entry>(library, name) : nullptr;
}

} // namespace

CTableFeed::CTableFeed(std::shared_ptr<CDataEngine> tables, std::string newFolder, const std::string& configuration)
    : m_tables(std::move(tables)), m_folder(std::move(newFolder)), m_oldDates(files::Read(m_tables->PathOf(DataDateTable)).value_or("")),
      m_wanted(m_tables->Numbers()), m_library(ini::GetInt(configuration, "CWSYS", "CWHostNum") > 0 ? LoadLibrary(LibraryFile) : nullptr)
{
    const auto getEngine = Find<decltype(&GetCwDataEnginInstance)>(m_library, "GetCwDataEnginInstance");
    m_engine = getEngine && files::CreateFolder(m_folder) ? getEngine() : nullptr;
    if (!m_engine)
        return;
    std::erase(m_wanted, DataDateTable);
    m_wanted.push_back(DataDateTable);
    m_tables->SetRenewing(true);
    m_engine->Init(configuration.c_str());
    m_session = m_engine->CreateRequestSession(this);
    m_engine->Start(1);
}

CTableFeed::~CTableFeed()
{
    if (!m_engine)
        return;
    m_engine->Stop();
    if (const auto deleteEngine = Find<decltype(&DelCwDataEnginInstance)>(m_library, "DelCwDataEnginInstance"))
        deleteEngine();
}

// ---- On the thread of the link

void CTableFeed::OnRecord(IReply* reply)
{
    if (m_received.size() < LargestTable)
        m_received.append(reply->GetBody(), static_cast<size_t>(reply->GetBodyLength()));
}

void CTableFeed::OnStatus(int code)
{
    const std::string received = std::exchange(m_received, {});
    if (code == CwAnswered)
        Keep(received);
    else if (m_isWaiting) // the link broke; the others may come after the next connection
        Keep(std::nullopt);
    if (code == CwAnswered || code == CwConnected)
        Ask();
    else if (code == CwClosed)
        m_tables->SetRenewing(false);
}

void CTableFeed::Ask()
{
    if (m_wanted.empty()) {
        m_tables->SetRenewing(false);
        return m_session->Close();
    }
    const std::string number = std::to_string(m_wanted.back());
    const std::shared_ptr<IRequest> request(m_engine->CreateRequest(), [this](IRequest* sent) { m_engine->DeleteRequest(sent); });
    std::memcpy(request->GetBody(), &TableRequest, sizeof TableRequest);
    number.copy(request->GetBody() + sizeof TableRequest, number.size());
    request->GetHead()->totalLength = static_cast<int>(sizeof(CwRequestHead) + sizeof TableRequest + number.size());
    m_isWaiting = true;
    m_session->SendRequest(this, request.get());
}

void CTableFeed::Keep(const std::optional<std::string>& table)
{
    m_isWaiting = false;
    const int number = m_wanted.back();
    m_wanted.pop_back();
    const bool isTable = table && table->starts_with("T0") && table->size() < LargestTable;
    if (number == DataDateTable) {
        m_newDates = table.value_or("");
        if (!isTable || table == m_oldDates)
            m_wanted.clear();
        return;
    }
    const bool isUnknownToHost = table && table->empty(); // the installed one stays, and asking again would not help
    if (!isUnknownToHost && !(isTable && files::Replace(m_folder + std::to_string(number) + ".txt", *table)))
        m_isComplete = false;
    if (m_wanted.empty() && m_isComplete)
        files::Replace(m_folder + std::to_string(DataDateTable) + ".txt", m_newDates);
}

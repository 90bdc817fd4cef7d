// Code lists and securities, looked up in the engine's tables.

#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

// Pickers look up thousands of securities one by one.
void IndexSecurities(T2EEClientSession& session)
{
    const std::shared_ptr<const CDataTable> table = session.engine ? session.engine->Open(SecurityTable) : nullptr;
    if (std::exchange(session.indexedSecurities, table) == table)
        return;
    session.securitiesById.clear();
    session.securitiesByCode.clear();
    for (const tagSECUMAIN& security : CwFileUtil::GetAllSecuMain(&session)) {
        session.securitiesById.emplace(security.securityId, security);
        session.securitiesByCode.emplace(security.code, security);
    }
}

const tagSECUMAIN* FindSecurity(T2EEClientSession* session, decltype(&T2EEClientSession::securitiesById) index, const char* key)
{
    if (!session || !key)
        return nullptr;
    IndexSecurities(*session);
    const auto found = (session->*index).find(key);
    return found == (session->*index).end() ? nullptr : &found->second;
}

bool HandOut(const char* found, char* buffer, int size)
{
    if (size <= 0)
        return false;
    text::SetField(buffer, static_cast<size_t>(size), found ? found : "");
    return found != nullptr;
}

} // namespace

int CwFileUtil::GetConstList(T2EEClientSession* session, std::string_view listCode, std::span<tagMemConstInfo> entries)
{
    if (!session || !session->engine)
        return 0;
    const FilterPair list[] = { { 1, std::string(listCode) } };
    const QueryAnswer answer = session->engine->Ask(text::Format("select T001,T002,T003,T004 from %d", CodeListTable), list);
    const size_t count = std::min(answer.rows.size(), entries.size());
    for (size_t row = 0; row < count; ++row) {
        text::SetField(entries[row].listCode, answer.Cell(row, 0));
        text::SetField(entries[row].itemCode, answer.Cell(row, 1));
        text::SetField(entries[row].itemName, answer.Cell(row, 2));
        text::SetField(entries[row].parentCode, answer.Cell(row, 3));
    }
    return static_cast<int>(count);
}

std::vector<std::string> CwFileUtil::SplitStr(std::string_view whole, std::string_view separator)
{
    std::vector<std::string> pieces;
    while (!whole.empty()) {
        const size_t end = std::min(separator.empty() ? whole.npos : text::Find(whole, separator), whole.size());
        if (end > 0)
            pieces.emplace_back(whole.substr(0, end));
        whole.remove_prefix(std::min(end + separator.size(), whole.size()));
    }
    return pieces;
}

std::vector<tagSECUMAIN> CwFileUtil::GetAllSecuMain(T2EEClientSession* session)
{
    if (!session || !session->engine)
        return {};
    const QueryAnswer answer = session->engine->Ask(text::Format("select T001,T002,T003,T004 from %d", SecurityTable));
    std::vector<tagSECUMAIN> securities(answer.rows.size());
    for (size_t row = 0; row < securities.size(); ++row) {
        text::SetField(securities[row].securityId, answer.Cell(row, 0));
        text::SetField(securities[row].code, answer.Cell(row, 1));
        text::SetField(securities[row].abbreviation, answer.Cell(row, 2));
        text::SetField(securities[row].market, answer.Cell(row, 3));
    }
    return securities;
}

bool CwFileUtil::GetSecuCode(T2EEClientSession* session, char* code, int size, const char* securityId)
{
    const tagSECUMAIN* security = FindSecurity(session, &T2EEClientSession::securitiesById, securityId);
    return HandOut(security ? security->code : nullptr, code, size);
}

bool CwFileUtil::GetSecuAbbrByCode(T2EEClientSession* session, char* abbreviation, int size, const char* code)
{
    const tagSECUMAIN* security = FindSecurity(session, &T2EEClientSession::securitiesByCode, code);
    return HandOut(security ? security->abbreviation : nullptr, abbreviation, size);
}

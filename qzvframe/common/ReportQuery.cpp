/*
 * Assembles query texts and key filters, and sends them through a fetch handle that CReportLink
 * owns. A link must be opened for a window before it can send, and opening it again gives up the
 * former handle first.
 */
#include "qzvframe/common/ReportQuery.h"

#include "platform/base/Text.h"

#include <utility>

std::string JoinTexts(std::span<const std::string> texts, std::string_view separator)
{
    std::string joined;
    for (const std::string& text : texts) {
        // Compares addresses, not texts, so a repeated text still gets its separator: "a" and "a"
        // give "a,a".
        if (&text != texts.data())
            joined += separator;
        joined += text;
    }
    return joined;
}

std::string MakeQuery(std::initializer_list<std::string> fields, std::string_view table, std::vector<std::string> conditions)
{
    std::erase(conditions, std::string());
    const std::string query = "select " + JoinTexts(fields, ",") + " from " + std::string(table);
    return conditions.empty() ? query : query + " where " + JoinTexts(conditions, " and ");
}

FilterPair MakeFilter(std::string_view field, std::span<const std::string> keys)
{
    const std::string list = JoinTexts(keys, ",");
    // The field's first character is dropped, so "T002" becomes 2. The empty test guards
    // substr(1), which throws on an empty text.
    return { field.empty() ? 0 : text::ToInt(field.substr(1)), list.empty() ? "-1" : list };
}

void CReportLink::Open(HWND owner, unsigned answerMessage)
{
    Close();
    m_handle = CreateFetchDataHandle(owner, answerMessage);
}

void CReportLink::Close()
{
    // The member is null before the handle is deleted, so a second Close, or the destructor after
    // it, does nothing.
    if (m_handle)
        DeleteFetchDataHandle(std::exchange(m_handle, nullptr));
}

bool CReportLink::Send(std::string_view query, std::span<const FilterPair> filters)
{
    if (!m_handle || !GetGlobalMainCwRequestSession() || query.empty())
        return false;
    m_handle->Send(query, filters);
    return true;
}

#include "services/finance/FinanceHost.h"

#include "modules/api/CwDataLink.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cstring>

namespace
{

using Fault = CFinanceHost::Fault;

std::string Record(const CwRequestHead& request, std::string_view body, int code, Fault fault)
{
    CwReplyHead head { .totalLength = static_cast<int>(sizeof head + body.size()), .code = code };
    std::memcpy(head.ofHost, request.ofCaller, sizeof request.ofCaller);
    if (fault == Fault::AnnouncesTooMuch)
        head.totalLength = sizeof head + CwReplyCapacity + 1;
    if (fault == Fault::WrongCode)
        head.code = CwLastRecord + 1;
    return std::string(reinterpret_cast<const char*>(&head), sizeof head).append(body);
}

std::string Records(const CwRequestHead& request, std::string_view answer, Fault fault)
{
    std::string records;
    size_t sent = 0;
    do {
        const std::string_view body = answer.substr(sent, CwReplyCapacity);
        sent += body.size();
        records += Record(request, body, answer.empty() ? CwLastRecord : static_cast<int>(sent * CwLastRecord / answer.size()), fault);
    } while (sent < answer.size());
    return records;
}

} // namespace

CFinanceHost::CFinanceHost(Tables tables) : m_tables(std::move(tables)), m_listener([this](CListener::Peer peer) { Serve(peer); }) {}

CFinanceHost::CFinanceHost(const std::string& folder)
    : CFinanceHost(
        folder.empty() ? Tables() : [folder](int number) { return files::Read(folder + std::to_string(number) + ".txt").value_or(""); })
{}

void CFinanceHost::Serve(CListener::Peer peer)
{
    while (m_fault != Fault::HangsUp) {
        CwRequestHead head;
        const auto headBytes = peer.Read(sizeof head);
        if (!headBytes)
            return;
        std::memcpy(&head, headBytes->data(), sizeof head);
        const size_t length = static_cast<size_t>(head.totalLength) - sizeof head;
        const auto body = length <= CwRequestCapacity ? peer.Read(length) : std::nullopt;
        if (!body)
            return;
        const Fault fault = m_fault;
        ++(body->empty() ? m_heartbeats : m_requests);
        if (body->empty() || fault == Fault::Stalls)
            continue;

        const auto answer = Answer(*body);
        std::string records = answer ? Records(head, *answer, fault) : Record(head, {}, CwRefusedRecord, fault);
        if (fault == Fault::CutsRecord)
            records.pop_back();
        if (fault == Fault::HangsUp || !peer.Write(records) || fault == Fault::CutsRecord)
            return;
    }
}

std::optional<std::string> CFinanceHost::Answer(std::string_view body) const
{
    std::uint16_t function;
    if (body.size() < sizeof function)
        return std::nullopt;
    std::memcpy(&function, body.data(), sizeof function);
    const std::string argument(body.substr(sizeof function));
    if (function == Echo)
        return argument;
    if (function == Table && m_tables && argument.find_first_not_of("0123456789") == argument.npos)
        return m_tables(text::ToInt(argument));
    return std::nullopt;
}

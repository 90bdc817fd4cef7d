#include "cwdatalink/Records.h"

#include <cstring>

namespace
{

constexpr int RequestHeadLength = sizeof(CwRequestHead);
constexpr int ReplyHeadLength = sizeof(CwReplyHead);

int BodyLength(int total, int head, int capacity) { return total >= head && total <= head + capacity ? total - head : 0; }

} // namespace

int Request::GetBodyLength() const { return BodyLength(m_record.head.totalLength, RequestHeadLength, CwRequestCapacity); }

std::uint16_t Request::GetFirstWord() const
{
    std::uint16_t word;
    std::memcpy(&word, m_record.body, sizeof word);
    return word;
}

int Reply::GetBodyLength() const { return BodyLength(GetTotalLength(), ReplyHeadLength, CwReplyCapacity); }

bool Reply::Set(const char* data, unsigned length, int code)
{
    const bool fits = code <= CwLastRecord && length <= CwReplyCapacity;
    m_record.head.code = fits ? code : CwRefusedRecord;
    m_record.head.totalLength = ReplyHeadLength;
    if (fits && data) {
        std::memmove(m_record.body, data, length);
        m_record.head.totalLength += static_cast<int>(length);
    }
    return fits;
}

bool Reply::HasSoundHead() const
{
    if (GetTotalLength() > ReplyHeadLength + CwReplyCapacity)
        return false;
    return GetCode() == CwLastRecord || (GetCode() >= 0 && GetCode() < CwLastRecord && GetBodyLength() > 0);
}

std::string_view BytesOf(const IRequest& request, int most)
{
    const int length = request.GetHead()->totalLength;
    if (length < 1 || length > most)
        return {};
    return { reinterpret_cast<const char*>(request.GetHead()), static_cast<size_t>(length) };
}

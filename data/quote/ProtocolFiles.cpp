// Files, notices and basic information of an instrument. Both hosts have the pages of basic information.

#include "data/quote/F10Texts.h"
#include "data/quote/ProtocolLists.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Text.h"

namespace
{

constexpr int MostCategories = 40;

wire::F10CategoriesRequest CategoriesRequest(std::uint16_t type, std::string_view code, int market, int source)
{
    return { type, InstrumentOf(market, code), static_cast<std::uint16_t>(source), 0 };
}

wire::F10TextRequest TextRequest(
    std::uint16_t type, std::string_view code, int market, int category, std::string_view fileName, int offset, int length, int source)
{
    constexpr size_t LongestName = 78;
    wire::F10TextRequest request { type, InstrumentOf(market, code), static_cast<std::uint16_t>(category), {},
        static_cast<std::uint32_t>(offset), static_cast<std::uint32_t>(length), static_cast<std::uint16_t>(source), 0 };
    text::SetField(request.fileName, text::Cut(fileName, LongestName));
    return request;
}

} // namespace

int CQuoteProtocol::RequestFileInfo(std::string_view name)
{
    wire::FileInfoRequest request { wire::TypeFileInfo, {} };
    text::SetField(request.name, name);
    return Send(0, request);
}

int CQuoteProtocol::RequestFileChunk(std::string_view name, std::uint32_t offset)
{
    wire::FileChunkRequest request { wire::TypeFileChunk, offset, wire::FileChunk, {} };
    text::SetField(request.name, name);
    return Send(0, request);
}

int CQuoteProtocol::RequestNoticeList(int category, int start)
{
    return Send(0, wire::NewsRequest { wire::TypeNewsList, static_cast<std::uint16_t>(category), static_cast<std::uint16_t>(start) });
}

int CQuoteProtocol::RequestNoticeText(int category, int item)
{
    return Send(0, wire::NewsRequest { wire::TypeNewsFileInfo, static_cast<std::uint16_t>(category), static_cast<std::uint16_t>(item) });
}

int CQuoteProtocol::RequestCode706(int category, int item, std::uint32_t offset)
{
    return Send(
        0, wire::NewsBodyRequest { wire::TypeNewsBody, static_cast<std::uint16_t>(category), static_cast<std::uint16_t>(item), offset });
}

int CQuoteProtocol::RequestF10Search(std::string_view code, int market)
{
    wire::F10SearchRequest request { wire::TypeF10Search, static_cast<std::uint16_t>(market), {} };
    std::copy_n(code.begin(), std::min(code.size(), sizeof request.code), request.code);
    return Send(0, request);
}

int CQuoteProtocol::RequestF10Download(std::string_view code, int market, int date)
{
    wire::F10DownloadRequest request { wire::TypeF10Download, static_cast<std::uint32_t>(date), static_cast<std::uint16_t>(market), {} };
    std::copy_n(code.begin(), std::min(code.size(), sizeof request.code), request.code);
    return Send(0, request);
}

int CQuoteProtocol::RequestF10Categories(std::string_view code, int market, int source)
{
    return Send(0, CategoriesRequest(wire::TypeF10Categories, code, market, source));
}

int CQuoteProtocol::RequestExtF10Categories(std::string_view code, int market, int source)
{
    return Send(1, CategoriesRequest(wire::ExtF10Categories, code, market, source));
}

int CQuoteProtocol::RequestF10Text(
    std::string_view code, int market, int category, std::string_view fileName, int offset, int length, int source)
{
    return Send(0, TextRequest(wire::TypeF10Text, code, market, category, fileName, offset, length, source));
}

int CQuoteProtocol::RequestExtF10Text(
    std::string_view code, int market, int category, std::string_view fileName, int offset, int length, int source)
{
    return Send(1, TextRequest(wire::ExtF10Text, code, market, category, fileName, offset, length, source));
}

int CQuoteProtocol::DecodeFileInfo(int* flag, std::string* digest) { return DecodeDigest(0, flag, digest); }

int CQuoteProtocol::DecodeDigest(int channel, int* flag, std::string* digest)
{
    constexpr size_t DigestLength = 32;
    auto body = Body(channel);
    const int size = body.Read<std::int32_t>();
    const int hasDigest = body.Read<std::uint8_t>();
    const auto letters = hasDigest == 1 ? body.ReadBytes(DigestLength) : std::string_view();
    if (flag)
        *flag = hasDigest;
    if (digest)
        *digest = letters.substr(0, letters.find('\0'));
    return size;
}

int CQuoteProtocol::DecodeFileChunk(std::string* data)
{
    auto body = Body(0);
    const size_t announced = body.Read<std::uint32_t>();
    const auto chunk = body.Rest().substr(0, std::min(announced, wire::FileChunk));
    data->append(chunk);
    return static_cast<int>(chunk.size());
}

int CQuoteProtocol::DecodeTextReply(std::string* text)
{
    auto body = Body(0);
    const int number = body.Read<std::uint16_t>();
    *text = body.Rest();
    return number;
}

int CQuoteProtocol::DecodeF10Categories() { return DecodeCategories(0); }
int CQuoteProtocol::DecodeExtF10Categories() { return DecodeCategories(1); }

int CQuoteProtocol::DecodeCategories(int channel)
{
    auto body = Body(channel);
    const int announced = std::clamp<int>(body.Read<std::int8_t>(), 0, MostCategories);
    body.Skip(1);
    m_f10Categories.resize(static_cast<size_t>(announced));
    m_f10Categories.resize(body.ReadRecords(m_f10Categories.size(), std::span(m_f10Categories)));
    for (auto& category : m_f10Categories)
        category.title[sizeof category.title - 1] = category.file[sizeof category.file - 1] = 0;
    return static_cast<int>(m_f10Categories.size());
}

std::string_view GetTextOfCategory(std::string_view all, const F10CategoryEntry& category)
{
    const std::int64_t offset = category.offset, length = category.length;
    const bool isWhole = offset >= 0 && length > 0 && offset + length <= std::ssize(all);
    return isWhole ? all.substr(static_cast<size_t>(offset), static_cast<size_t>(length)) : std::string_view();
}

int CQuoteProtocol::DecodeF10Text(std::string* text) { return DecodeText(0, text); }
int CQuoteProtocol::DecodeExtF10Text(std::string* text) { return DecodeText(1, text); }

int CQuoteProtocol::DecodeText(int channel, std::string* text)
{
    auto body = Body(channel);
    body.Skip(10);
    const size_t length = body.Read<std::uint16_t>();
    if (length == 0 || length > wire::CompanyTextPiece)
        return 0;
    *text = body.Rest().substr(0, length);
    return static_cast<int>(text->size());
}

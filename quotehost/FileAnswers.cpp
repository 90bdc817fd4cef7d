// Files, news and what there is to read about an instrument.

#include "modules/utilkit/UtilKit.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Text.h"
#include "quotehost/CompanyTexts.h"
#include "quotehost/HostFiles.h"
#include "quotehost/HostRequest.h"
#include "quotehost/Texts.h"

namespace
{

void PutFileInfo(HostRequest& request, std::string_view name)
{
    // An unknown file is told as size 0 without a digest, in the same layout as a known one: four
    // bytes of size, a flag byte, then a field of 32 characters that stays blank when the flag is
    // 0.
    auto& reply = request.reply;
    const auto file = request.files.Find(name, request.board);
    reply.Put(static_cast<std::uint32_t>(file ? file->size() : 0));
    const bool hasDigest = file && request.behaviour.tellsDigests;
    reply.Put<std::uint8_t>(hasDigest);
    reply.PutField(hasDigest ? MD5_Text(*file) : "", 32);
}

void AnswerFileInfo(HostRequest& request)
{
    const auto asked = request.Read<wire::FileInfoRequest>();
    PutFileInfo(request, text::Field(asked.name));
}

std::string_view PieceOf(const HostRequest& request, std::string_view name, std::string_view file, size_t offset, size_t length)
{
    // Only the delivered bytes are cut here, while PutFileInfo still tells the whole size. With
    // cutFile set to "*", a file of 1001 bytes is told as 1001 but its pieces end at 500.
    if (!request.behaviour.cutFile.empty() && (request.behaviour.cutFile == "*" || request.behaviour.cutFile == name))
        file = file.substr(0, file.size() / 2);
    // An offset at or past the end yields an empty piece; substr would throw for one beyond the
    // end. A reader may ask for more than FileChunk but gets no more than that at once, so it has
    // to go on from the size it received.
    return offset < file.size() ? file.substr(offset, std::min(length, wire::FileChunk)) : std::string_view();
}

void AnswerFileChunk(HostRequest& request)
{
    const auto asked = request.Read<wire::FileChunkRequest>();
    const auto name = text::Field(asked.name);
    const auto file = request.files.Find(name, request.board);
    // The piece is a view into the file's bytes, so the result of Find must stay alive until
    // PutBytes has copied them. An unknown file is answered like the end of a known one, with size
    // 0.
    const auto piece = file ? PieceOf(request, name, *file, asked.offset, asked.length) : std::string_view();
    request.reply.Put(static_cast<std::uint32_t>(piece.size()));
    request.reply.PutBytes(piece);
}

void AnswerExtFileChunk(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtFileChunkRequest>();
    const auto name = text::Field(asked.name);
    const auto file = request.files.Find(name, request.board);
    const auto piece = file ? PieceOf(request, name, *file, asked.offset, asked.length) : std::string_view();
    // Unlike AnswerFileChunk, this layout repeats the asked offset first and tells the size in 16
    // bits, not 32.
    request.reply.Put(static_cast<std::int32_t>(asked.offset));
    request.reply.Put(static_cast<std::uint16_t>(piece.size()));
    request.reply.PutBytes(piece);
}

void AnswerNewsList(HostRequest& request)
{
    const auto asked = request.Read<wire::NewsRequest>();
    const auto news = NewsOf(request.board.Day(), asked.category);
    // This is the number of titles in the whole category, not of those that follow, so a reader
    // can tell how many pages to ask for.
    request.reply.Put(static_cast<std::uint16_t>(news.size()));
    // The asked value is the index of the first title. One past the end leaves the loop without a
    // pass, and the reply then holds the count alone.
    for (size_t i = asked.value; i < std::min<size_t>(news.size(), asked.value + wire::NewsTitlesPerPage); ++i)
        request.reply.PutField(text::Cut(news[i].title, wire::NewsTitle - 1), wire::NewsTitle);
}

// The result points into the given list, so callers keep the list in a variable of their own while
// they use it. An index past the end gives null.
const std::string* FindNews(const std::vector<NewsItem>& news, size_t item) { return item < news.size() ? &news[item].text : nullptr; }

void AnswerNewsInfo(HostRequest& request)
{
    const auto asked = request.Read<wire::NewsRequest>();
    const auto news = NewsOf(request.board.Day(), asked.category);
    const auto* found = FindNews(news, asked.value);
    request.reply.Put(static_cast<std::uint32_t>(found ? found->size() : 0));
    // The 33 bytes stand where PutFileInfo has its flag byte and the 32 characters of the digest.
    request.reply.PutZeros(33); // no digest
}

void AnswerNewsBody(HostRequest& request)
{
    const auto asked = request.Read<wire::NewsBodyRequest>();
    const auto news = NewsOf(request.board.Day(), asked.category);
    const auto* found = FindNews(news, asked.item);
    // The offset is tested before substr, which would throw for one beyond the end. A missing item
    // and a finished text both give an empty piece.
    const auto piece =
        found && asked.offset < found->size() ? std::string_view(*found).substr(asked.offset, wire::NewsPiece) : std::string_view();
    request.reply.Put(static_cast<std::uint16_t>(piece.size()));
    request.reply.PutBytes(piece);
}

// The texts of an instrument count as one file, one behind the other.
void AnswerCategories(HostRequest& request)
{
    const auto asked = request.Read<wire::F10CategoriesRequest>();
    auto& reply = request.reply;
    // These two bytes keep the place of the count, which is known only after the loop. For an
    // unknown instrument they are the whole reply and read as no categories.
    reply.PutZeros(2);
    const auto* day = request.Find(asked.instrument);
    if (!day)
        return;
    // Each section starts where the one before ended: texts of 300 and 200 bytes get the offsets 0
    // and 300. This holds only while AllTexts joins the same sections in the same order, because
    // AnswerText cuts by these offsets.
    std::int32_t offset = 0;
    std::uint8_t count = 0;
    for (const auto& section : CompanyTexts(request.board.Day(), *day, asked.source)) {
        reply.PutField(section.title, 64);
        reply.PutField(day->Of().code + ".txt", 80);
        reply.Put(offset);
        reply.Put(static_cast<std::int32_t>(section.text.size()));
        offset += static_cast<std::int32_t>(section.text.size());
        ++count;
    }
    reply.Set(0, count);
}

// A null day gives an empty text, so callers can pass on a failed search without a test of their
// own.
std::string AllTexts(const HostRequest& request, const CInstrumentDay* day, int source)
{
    std::string all;
    if (day)
        for (const auto& section : CompanyTexts(request.board.Day(), *day, source))
            all += section.text;
    return all;
}

void AnswerText(HostRequest& request)
{
    const auto asked = request.Read<wire::F10TextRequest>();
    auto& reply = request.reply;
    reply.Put(asked.instrument);
    // The category is only repeated to the reader. What is sent depends on offset and length
    // alone, counted in the joined text.
    reply.Put(asked.category);
    const std::string all = AllTexts(request, request.Find(asked.instrument), asked.source);
    const auto piece = asked.offset < all.size()
        ? std::string_view(all).substr(asked.offset, std::min<size_t>(asked.length, wire::CompanyTextPiece))
        : std::string_view();
    reply.Put(static_cast<std::uint16_t>(piece.size()));
    reply.PutBytes(piece);
}

// Most codes stand for one instrument, whatever market was asked for.
void PutAllTexts(HostRequest& request, int market, std::string_view code)
{
    const auto* asked = request.board.Find(market, code);
    // With market 0 the second try is market 1, and the other way round. If both fail, AllTexts
    // gets null and the reply is a size of 0.
    const std::string all = AllTexts(request, asked ? asked : request.board.Find(1 - market, code), CompanySource);
    const auto shown = text::Cut(all, wire::CompanyTextPiece);
    request.reply.Put(static_cast<std::uint16_t>(shown.size()));
    request.reply.PutBytes(shown);
}

void AnswerSearch(HostRequest& request)
{
    const auto asked = request.Read<wire::F10SearchRequest>();
    // The length is given explicitly because a code that fills its array has no terminating zero
    // to stop at.
    PutAllTexts(request, asked.value, { asked.code, sizeof asked.code });
}

void AnswerTextDownload(HostRequest& request)
{
    const auto asked = request.Read<wire::F10DownloadRequest>();
    // A date equal to the host's day is still answered; only a later one gets the empty reply.
    if (static_cast<int>(asked.date) > request.board.Day().Date()) // the texts are written anew each day
        request.reply.Put<std::uint16_t>(0);
    else
        PutAllTexts(request, asked.value, { asked.code, sizeof asked.code });
}

// Types whose requests and replies are laid out alike share a function. The chunk of an extended
// file has its own, as its reply differs.
constexpr Answer answers[] = {
    { wire::TypeFileInfo, AnswerFileInfo },
    { wire::ExtFileInfo, AnswerFileInfo },
    { wire::TypeFileChunk, AnswerFileChunk },
    { wire::ExtFileChunk, AnswerExtFileChunk },
    { wire::TypeNewsList, AnswerNewsList },
    { wire::TypeNewsFileInfo, AnswerNewsInfo },
    { wire::TypeNewsBody, AnswerNewsBody },
    { wire::TypeF10Categories, AnswerCategories },
    { wire::ExtF10Categories, AnswerCategories },
    { wire::TypeF10Text, AnswerText },
    { wire::ExtF10Text, AnswerText },
    { wire::TypeF10Search, AnswerSearch },
    { wire::TypeF10Download, AnswerTextDownload },
};

} // namespace

// The table has static storage, so the span stays valid after the return.
std::span<const Answer> FileAnswers() { return answers; }

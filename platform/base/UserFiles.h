#pragma once

// Files that hold what the user has set. A damaged one counts as missing and is moved aside, to "name.bad", "name.2.bad" and
// so on, for whoever can mend it. What the disk refuses is owed until there is room again. From any thread.

#include <algorithm>
#include <cstring>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace userfiles
{

using Check = std::function<bool(std::string_view bytes)>; // true: sound
std::optional<std::string> Read(std::string_view path, const Check& isSound);

// Lines of text. A file that ends inside a line is cut off or written by hand: it counts, and a copy is kept.
std::optional<std::string> ReadText(std::string_view path, const Check& isSound = {});
bool IsText(std::string_view bytes);
bool IsName(std::string_view name); // without control characters; may be empty

// Nothing where the file holds these bytes already. False: the old file stands, and the new one is owed.
bool Write(std::string_view path, std::string_view bytes);
bool WriteOwed();                    // true when nothing is owed any more
bool IsNewer(std::string_view path); // another program has written it since it was last read or written here

bool Delete(std::string_view path);    // with what is owed to it; true when it is gone
bool MoveAside(std::string_view path); // true when it is out of the way
void KeepCopy(std::string_view path);  // of a file that can't be taken over whole

std::vector<std::string> TakeDamaged(); // the new names of the files that readers moved aside since the last call
void Forget();                          // all that is known or owed: another user folder follows

// A file of exactly one record.
template <typename Record>
std::optional<Record> ReadRecord(std::string_view path, bool (*isSound)(const Record&))
{
    Record record;
    const auto take = [&](std::string_view bytes) {
        return bytes.size() == sizeof record && isSound(*static_cast<Record*>(std::memcpy(&record, bytes.data(), sizeof record)));
    };
    return Read(path, take) ? std::optional(record) : std::nullopt;
}

// A file of whole records, all of them sound; those beyond the most are left out.
template <typename Record>
std::optional<std::vector<Record>> ReadRecords(std::string_view path, size_t most, bool (*isSound)(const Record&) = nullptr)
{
    std::vector<Record> records;
    const auto take = [&](std::string_view bytes) {
        records.resize(std::min(bytes.size() / sizeof(Record), most));
        std::copy_n(bytes.data(), records.size() * sizeof(Record), reinterpret_cast<char*>(records.data()));
        return bytes.size() % sizeof(Record) == 0 && (!isSound || std::all_of(records.begin(), records.end(), isSound));
    };
    const auto bytes = Read(path, take);
    if (bytes && bytes->size() > most * sizeof(Record))
        KeepCopy(path);
    return bytes ? std::optional(std::move(records)) : std::nullopt;
}

template <typename Record>
bool WriteRecord(std::string_view path, const Record& record)
{
    return Write(path, { reinterpret_cast<const char*>(&record), sizeof record });
}

template <typename Record>
bool WriteRecords(std::string_view path, const std::vector<Record>& records)
{
    return Write(path, { reinterpret_cast<const char*>(records.data()), records.size() * sizeof(Record) });
}

// Where the program may write what belongs into or below the install folder: there, or in the user's stand-in for that folder.
void SetStandIn(std::string_view folder, std::string_view standIn);
std::string WritablePath(std::string_view path);

} // namespace userfiles

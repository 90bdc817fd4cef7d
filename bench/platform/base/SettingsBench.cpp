/*
 * Times three everyday file tasks against their plain counterparts: a settings key against reading
 * the file up to it, a look at a file against stat, and records read one by one against fread.
 * main first writes a settings file and a record file into a temporary folder, and all the lambdas
 * work on these two.
 */
#include "bench/Compare.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <sys/stat.h>

#include <fstream>

namespace
{

constexpr int Records = 50'000;

std::string MakeSettings()
{
    std::string settings;
    for (int section = 0; section < 20; ++section) {
        settings += text::Format("[Section%d]\r\n", section);
        for (int key = 0; key < 40; ++key)
            settings += text::Format("Key%02d=%d\r\n", key, section * 100 + key);
    }
    return settings;
}

// Without a memory: the file is read up to the key.
int ReadPlainly(const std::filesystem::path& path, std::string_view section, std::string_view key)
{
    std::ifstream file(path);
    bool within = false;
    for (std::string line; std::getline(file, line);)
        if (line.starts_with('['))
            within = text::EqualNoCase(text::Trim(line, "[]\r"), section);
        else if (within && text::EqualNoCase(line.substr(0, line.find('=')), key))
            return text::ToInt(line.substr(line.find('=') + 1));
    return 0;
}

// Both sides share this loop and differ only in how they open and read. The file is opened and
// closed in each run, and a failed read ends the loop before its value is used.
template <typename Open, typename Read>
int SumRecords(Open open, Read read)
{
    int sum = 0;
    auto file = open();
    for (int record = 0, value; record < Records && read(file, value); ++record)
        sum += value;
    return sum;
}

} // namespace

int main()
{
    const CTemporaryFolder folder;
    const std::string settings = folder / "User.ini", records = folder / "Day.dat";
    files::Replace(settings, MakeSettings());
    files::Replace(records, std::string(Records * sizeof(int), 'x'));
    // Translated once beforehand, so stat is timed without that work.
    const std::string nativeRecords = files::NativePath(records).native();

    bench::CReport report;
    const auto readKey = [&] { bench::Keep(ini::GetInt(settings, "section12", "KEY20")); };
    report.Below("settings key from a file already read", 500, readKey);
    report.Compare("the same against reading the file", 0.05, readKey,
        [&] { bench::Keep(ReadPlainly(folder.Native() / "User.ini", "section12", "KEY20")); });

    struct stat state;
    report.Compare(
        "look at a file, letter case as on the disk", 4, [&] { bench::Keep(files::Exists(records)); },
        [&] { bench::Keep(stat(nativeRecords.c_str(), &state)); });
    // On the disk the name is Day.dat, so this spelling matches only if letter case is ignored.
    const std::string otherCase = folder / "DAY.DAT";
    report.Compare(
        "look at a file, other letter case", 8, [&] { bench::Keep(files::Exists(otherCase)); },
        [&] { bench::Keep(stat(nativeRecords.c_str(), &state)); });

    const auto ours = [&] { return CFile(records, CFile::modeRead); };
    const auto plain = [&] {
        // The deleter closes the file when SumRecords returns, as CFile's destructor does on the
        // other side.
        return std::unique_ptr<std::FILE, int (*)(std::FILE*)>(std::fopen(nativeRecords.c_str(), "rb"), std::fclose);
    };
    report.Compare(
        "records one by one from a file", 1.2,
        [&] { bench::Keep(SumRecords(ours, [](CFile& file, int& value) { return file.ReadRecord(value); })); },
        [&] {
            bench::Keep(SumRecords(plain, [](auto& file, int& value) { return std::fread(&value, sizeof value, 1, file.get()) == 1; }));
        });
    return report.Result();
}

/*
 * Writes an invented market to disk as the files a quote client reads: bars, code tables, quotes,
 * news, reports and settings. WriteMarket turns the settings into a trading day and hands it to
 * WriteDay, or goes straight to WriteSettings when only those are wanted. File names start with
 * "install/" or "user/", and CFolderWriter maps them to real paths. Folders must be made before
 * the files in them, so WriteTables and WriteBars run before the steps that write into their
 * folders. Failed folders throw, while failed files are remembered in the writer and reported at
 * the end.
 */
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Parallel.h"
#include "quotehost/Texts.h"
#include "quotehost/reports/ReportFiles.h"

#include <cerrno>
#include <filesystem>
#include <mutex>

namespace
{

namespace fs = std::filesystem;

constexpr std::string_view InstallFolder = "install/", UserFolder = "user/";

// Thousands of files that nobody misses if the machine stops half-way: they are written straight.
class CFolderWriter
{
public:
    CFolderWriter(fs::path root, bool isInstallation) : m_root(std::move(root)), m_isInstallation(isInstallation) {}

    void MakeFolder(const std::string& name) { fs::create_directories(PathOf(name)); }

    void Write(const std::string& name, std::string_view bytes)
    {
        // Doesn't make the folder: it has to exist already, or the open fails and is recorded as a
        // failure.
        const auto path = PathOf(name);
        std::FILE* file = std::fopen(path.c_str(), "wb");
        const bool isWritten = file && std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
        // Taken before fclose, which may change errno.
        const int error = errno;
        if ((file && std::fclose(file) != 0) || !isWritten) {
            // WriteBars calls this from several threads at once. A later failure replaces an
            // earlier one, so only one is reported.
            const std::lock_guard guard(m_lock);
            m_failure = path.string() + ": " + std::strerror(error);
        }
    }

    // What an installation has already is its own.
    void WriteNew(const std::string& name, std::string_view bytes)
    {
        // A file that exists is left untouched, even if its content differs.
        if (fs::exists(PathOf(name)))
            return;
        fs::create_directories(PathOf(name).parent_path());
        Write(name, bytes);
    }

    // Takes no lock, so it may be read only when no thread is writing; WriteMarket does so after
    // InParallel has joined its threads.
    const std::string& Failure() const { return m_failure; }

private:
    fs::path PathOf(std::string_view name) const
    {
        if (!m_isInstallation)
            return m_root / name;
        // In an installation "user/hq_cache/szex.tnf" becomes T0002/hq_cache/szex.tnf and
        // "install/vipdoc/sz" becomes vipdoc/sz under the root. Whatever doesn't start with
        // "user/" loses its first 8 characters, so a name must start with one of the two prefixes.
        return name.starts_with(UserFolder) ? m_root / "T0002" / name.substr(UserFolder.size())
                                            : m_root / name.substr(InstallFolder.size());
    }

    fs::path m_root;
    bool m_isInstallation;
    std::mutex m_lock;
    std::string m_failure;
};

void WriteInto(CFolderWriter& writer, const ReportFiles& files)
{
    for (const auto& file : files) {
        // The names may contain subfolders, and Write needs them to be there.
        writer.MakeFolder("install/" + fs::path(file.name).parent_path().string());
        writer.Write("install/" + file.name, file.bytes);
    }
}

std::string NewsFolder(int category)
{
    return "install/news/" + std::to_string(NewsColumnOf(category)) + " " + text::ToUtf8(NewsCategoryNames[category]) + "/";
}

void WriteSettings(CFolderWriter& writer)
{
    writer.MakeFolder(std::string(InstallFolder));
    // NewsFolder builds the name from the column and the category's text, so changing either gives
    // another folder.
    for (int category = 0; category < NewsCategoryCount; ++category) // the host sends their texts, and the folder names them
        writer.MakeFolder(NewsFolder(category));
    for (const auto& file : CMarketFiles::InstallFiles())
        writer.WriteNew("install/" + text::ToUtf8(file.name), file.bytes);
    WriteInto(writer, MakeIndicatorFiles());
}

void WriteBars(CFolderWriter& writer, const CTradingDay& day, const MakerSettings& settings)
{
    constexpr const char* prefixes[] = { "sz", "sh", "ds" };
    // Made here, before the threads start, because Write inside the loop makes no folders.
    for (std::string prefix : prefixes)
        for (const char* kind : { "lday", "fzline", "eday" })
            writer.MakeFolder("install/vipdoc/" + prefix + "/" + kind);

    const auto& market = day.Market();
    // Dates are numbers like 20240315, so 3 years take off 30000 and give 20210315; the bars start
    // on the day after.
    const int firstDay = market.Calendar().DayOf(day.Date() - settings.years * 10000) + 1;
    const auto all = day.All();
    InParallel(static_cast<int>(all.size()), [&](int i) {
        const auto& it = all[static_cast<size_t>(i)]->Of();
        const auto history = market.HistoryOf(it, all[static_cast<size_t>(i)]->Bar().day);
        // Relies on the bars being ordered by day, the oldest first. If none is recent enough, the
        // span is empty and the file is still written.
        const auto first = std::ranges::find_if(history.bars, [&](const DayBar& bar) { return bar.day >= firstDay; });
        const std::span<const DayBar> bars(first, history.bars.end());
        // Markets 0 and 1 have their own folders, and any higher number shares "ds".
        const std::string prefix = prefixes[std::min<int>(it.market, 2)];
        const auto folder = "install/vipdoc/" + prefix;
        // In the shared folder the market number keeps equal codes apart: market 47 gives "47#"
        // before the code.
        writer.Write(folder + "/lday/" + (it.IsExtended() ? text::Format("%d#", it.market) : prefix) + it.code + ".day",
            CMarketFiles::DayFile(market, it, bars));
        // The count is cut to the size of the span, since last() with more than there is would be
        // undefined.
        if (!it.IsOpenFund())
            writer.Write(folder + "/fzline/" + prefix + it.code + ".lc5",
                CMarketFiles::MinuteFile(market, it, bars.last(std::min<size_t>(bars.size(), static_cast<size_t>(settings.minuteDays)))));
    });
}

void WriteTables(CFolderWriter& writer, const CTradingDay& day)
{
    writer.MakeFolder("user/hq_cache");
    const CMarketFiles files(day);
    for (int market : { 0, 1 }) {
        const std::string prefix = market == 0 ? "sz" : "sh";
        writer.Write("user/hq_cache/" + prefix + "ex.tnf", files.CodeTable(market));
        writer.Write("user/hq_cache/" + prefix + ".tcu", files.QuoteFile(market));
        writer.Write("user/hq_cache/" + prefix + ".th2", files.DepthFile(market));
    }
    for (const auto& group : { files.BaseFiles(), files.ExtendedFiles(), files.CacheFiles() })
        for (const auto& file : group)
            writer.Write("user/hq_cache/" + file.name, file.bytes);
    // WriteNew rather than Write, so that settings already in the user's folder survive.
    writer.WriteNew("user/syscomm.ini", "[Other]\r\nUseDS=1\r\nNLB=0\r\n");
    WriteSettings(writer);
}

void WriteDay(CFolderWriter& writer, const CTradingDay& today, const MakerSettings& settings)
{
    // Comes first because it makes user/hq_cache, which the news files below need.
    WriteTables(writer, today);
    WriteBars(writer, today, settings);
    // An installation gets company news for the following day in the categories up to CompanyNews;
    // otherwise the news is made from today.
    for (int category = 0; category < NewsCategoryCount; ++category)
        writer.Write("user/hq_cache/" + NewsFileName(category),
            settings.isInstallation && category <= CompanyNews ? CompanyNewsFile(today.Market(), today.Day() + 1, category)
                                                               : NewsFile(today, category));
    if (settings.hasReports)
        WriteInto(writer, MakeReportFiles(today));
    // The packages go into the eday folders that WriteBars made.
    if (settings.flowDays > 0)
        for (int number : { 0, 1 })
            writer.Write(number == 0 ? "install/vipdoc/sz/eday/szexday.pkg" : "install/vipdoc/sh/eday/shexday.pkg",
                CMarketFiles(today).FlowPackage(number, settings.flowDays));
}

} // namespace

bool WriteMarket(const std::string& folder, const MakerSettings& settings, std::string& failure)
{
    CFolderWriter writer(folder, settings.isInstallation);
    try {
        // Settings don't depend on the date, so it isn't checked here.
        if (settings.onlySettings) {
            WriteSettings(writer);
        } else {
            const CTradingCalendar calendar;
            const int day = calendar.DayOf(settings.date);
            // At least 250 trading days must lie before the chosen one, and the calendar must
            // reach it.
            if (day < 250 || settings.date > CTradingCalendar::LastDate) {
                failure =
                    text::Format("the market can be written for dates from %d to %d", calendar.DateOf(250), CTradingCalendar::LastDate);
                return false;
            }
            const CMarket market({ .seed = settings.seed, .isSmall = settings.isSmall, .date = calendar.DateOf(day) });
            // What trades past midnight has only begun its day when the others close.
            WriteDay(writer, CTradingDay(market, day, day - 1), settings);
        }
    } catch (const fs::filesystem_error& error) {
        failure = error.what();
        return false;
    }
    // Files that could not be written don't stop the rest; the failure shows up only here.
    failure = writer.Failure();
    return failure.empty();
}

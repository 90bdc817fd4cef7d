// marketmaker --out FOLDER [--seed N] [--date yyyymmdd] [--small | --settings]: makes the folder one that a terminal can
// start in, with the code tables and the history of a made-up market, or with its settings alone. Settings that are there
// already stay.

#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

int main(int count, char** arguments)
{
    constexpr int FlowDays = 80; // more than the terminal's longest sums
    MakerSettings settings { .flowDays = FlowDays, .hasReports = true, .isInstallation = true };
    std::string folder;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
        if (option == "--small")
            settings.isSmall = true;
        else if (option == "--settings")
            settings.onlySettings = true;
        else if (value.empty())
            folder.clear(), i = count;
        else if (option == "--out")
            folder = value, ++i;
        else if (option == "--seed")
            settings.seed = static_cast<std::uint64_t>(text::ToInt64(value)), ++i;
        else if (option == "--date")
            settings.date = text::ToInt(value), ++i;
        else
            folder.clear(), i = count;
    }
    if (folder.empty()) {
        std::fprintf(stderr, "usage: marketmaker --out FOLDER [--seed N] [--date yyyymmdd] [--small | --settings]\n");
        return 2;
    }
    // The quote host trades today, or the last trading day: the files end with the one before.
    const CTradingCalendar calendar;
    if (settings.date == 0)
        settings.date = calendar.DateOf(std::max(calendar.DayOf(clocks::Today()) - 1, 0));
    std::string failure;
    if (WriteMarket(folder, settings, failure))
        return 0;
    std::fprintf(stderr, "marketmaker: %s\n", failure.c_str());
    return 1;
}

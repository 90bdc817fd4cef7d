/*
 * Moves the user's settings between user.ini and the live variables. A list of rows, built anew at
 * each use, ties a key to a pointer at its value; Read checks stored text against a row, and Shown
 * turns the value back into text. Status bar codes and common indicators do not fit such rows and
 * have code of their own. After a read or a successful write, g_known holds the values as text,
 * and WriteUserSettings compares with it to find what changed. Rows must be added, and the
 * edition's flags in g_state set, before ReadUserSettings runs.
 */
#include "data/store/settings/UserSettings.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>

UserSettings g_settings;

namespace
{

// The list is a static inside the function, so it is constructed on first use. AddSettings may be
// called while other files initialise their statics, when a plain global might not exist yet.
std::vector<Setting>& AddedSettings()
{
    static std::vector<Setting> added;
    return added;
}

// Each row gives key, target, lower and upper limit, what happens outside, and the section. For a
// text the limits are lengths: shorter than the lower one is refused, longer than the upper one is
// cut. Flags and reals ignore their limits, so the zeros in the rate rows mean nothing; Read has a
// fixed range for reals.
const Setting settings[] = {
    { "NetCondition", &g_state.networkCondition, 0, 4 },
    { "Day_WriteDisk", &g_state.writeDayFiles },
    { "QJType", &g_state.adjustment.mode, 0, 3 },
    { "QJDate", &g_state.adjustment.startDate, 19900101, 99991231 },
    { "QJVol", &g_state.adjustment.volumes },
    { "AddBlockPrompt", &g_state.askOtherBlocks },
    { "CurSpecialIndex", &g_state.specialIndexSet, 0, 5 },
    { "SpecialUseHY", &g_state.specialClassification, 0, 2 },
    { "Trade888", &g_state.canTrade888 },
    { "MinNNum", &g_state.minuteCount, 1, 240, Outside::Nearest },
    { "DayNNum", &g_state.dayCount, 1, 999, Outside::Nearest },
    { "ShortPeriod", &g_state.shortWindow, 2, 250, Outside::Nearest, "DDESUP" },
    { "LongPeriod", &g_state.longWindow, 2, 250, Outside::Nearest, "DDESUP" },
    { "Day_Choice", &g_state.dayChoice, 1, 250, Outside::Default, "DDESUP" },
    { "DOLLAR_RATE", &g_state.dollarRate, 0, 0, Outside::Default, "RATE" },
    { "HONKONG_RATE", &g_state.hongKongRate, 0, 0, Outside::Default, "RATE" },
    { "ZDGBlockFileName", &g_state.bigVolumeBlock, 0, 19, Outside::Default, "BigVol" },
    { "HasZDG", &g_state.hasBigVolumeBlock, 0, 1, Outside::Default, "BigVol" },

    { "AutoPageTime", &g_settings.autoPageSeconds, 2, 600 },
    { "FixedWidth", &g_settings.sidePanelWidth, 178, 320 },
    { "FixedWidth2", &g_settings.secondColumnWidth, 178, 320 },
    { "FixedMoreHeight", &g_settings.extensionHeight, 19, 480 },
    { "HisFixedWidth", &g_settings.historyPanelWidth, 178, 320 },
    { "LeftHQInfo", &g_settings.sidePanelLeft },
    { "RightShow", &g_settings.sidePanelShown },
    { "ShowSwitchV", &g_settings.verticalTabs },
    { "DeepIntraday", &g_settings.deepIntraday },
    { "DeepKline", &g_settings.deepKline },
    { "KeepLayout", &g_settings.keepLayout },
    { "MulNum", &g_settings.multiCount, 1, 25 },
    { "DefPeriod", &g_settings.defaultPeriod, 0, 11 },
    { "MultiPeriod_First", &g_settings.multiPeriodFirst, 0, 7 },
    { "bStatusBarShow", &g_settings.statusBar },
    { "BigStatusBar", &g_settings.bigStatusBar },
    { "CycleReturn", &g_settings.enterKey, 0, 3 },
    { "ShowTabBar", &g_settings.layoutTabs, 0, 1, Outside::Default, "CustomPad" },
    { "SingleClick", &g_settings.layoutLinkMode, 0, 2, Outside::Default, "CustomPad" },
    { "PlayTime", &g_settings.layoutPlaySeconds, 1, 3600, Outside::Default, "CustomPad" },
    { "InitPad", &g_settings.firstLayout, 0, 49, Outside::Default, "CustomPad" },
    { "MainHomePage", &g_settings.homePage, 0, 198, Outside::Default, "HomePage" },
    { "ForecastPage", &g_settings.forecastPage },
    { "ResearchPage", &g_settings.researchPage },
    { "DownloadOffer", &g_settings.offersDownload },

    { "ColorScheme", &g_settings.colorScheme, 0, 15 },
    { "DynamicBlockScheme", &g_settings.dynamicBlockScheme },
    { "BoldFXTLine", &g_settings.boldKlines },
    { "BoldZSTLine", &g_settings.boldIntraday },
    { "BigFontGrid", &g_settings.bigGridFont },

    { "DefaultLine", &g_settings.usesDefaultLine },
    { "LineStyle", &g_settings.lineStyle, 0, 4 },
    { "LineWidth", &g_settings.lineWidth, 0, 9 },
    { "LineColor", &g_settings.lineColor, 0, 0xFFFFFF },
    { "TxtFontSize", &g_settings.noteSize, 1, 50, Outside::Nearest },
    { "TxtColor", &g_settings.noteColor, 0, 0xFFFFFF },

    { "LocalData", &g_settings.localBars },
    { "FxtShowTab", &g_settings.klineTabs },
    { "FxtTabSel", &g_settings.klineTab, 0, 63 },
    { "FxtShowInfoDlg", &g_settings.klineInfoWindow },
    { "HQX", &g_settings.infoWindowX },
    { "HQY", &g_settings.infoWindowY },
    { "HQMINIMIZE", &g_settings.infoWindowSmall },
    { "InitKNum", &g_settings.firstBars, 0, 5000 },
    { "InitKNum2", &g_settings.firstBarsMulti, 0, 5000 },
    { "YHidden", &g_settings.rowLines }, // 1 shows the lines, whatever the key's name says
    { "XHidden", &g_settings.columnLines },
    { "ShowKGap", &g_settings.showGaps },
    { "HasZBFlag", &g_settings.indicatorMarks },
    { "MainZb", &g_settings.mainIndicator, 0, 4 },
    { "BeFixedXAxis", &g_settings.fixedRightSpace },
    { "FixedXAxisNum", &g_settings.rightSpace, 5, 500, Outside::Nearest },
    { "PerScale", &g_settings.percentStep, 1, 100 },
    { "PerSect", &g_settings.percentSections, 1, 20 },
    { "RealUPK", &g_settings.solidRise },

    { "EmptyMulZSTLeft", &g_settings.multiWithoutLeftAxis },
    { "DenseZSTAxis", &g_settings.denseAxis },
    { "DiffVolColor", &g_settings.colorVolumes },
    { "ZsShowAverage", &g_settings.indexAverage },
    { "ZsShowLX", &g_settings.indexLead },
    { "ShowTPPriceInZST", &g_settings.limitPrices },
    { "ShowBSToken", &g_settings.tradeMarks },
    { "Tick2Priority", &g_settings.tickTrades },
    { "PastIndexOverlay", &g_settings.pastIndexOverlay },

    { "FirstGPType", &g_settings.gridCategory, -1, 19 },
    { "FirstBlockFlag", &g_settings.gridBlock },
    { "FirstHisGPType", &g_settings.historyCategory, -1, 19 },
    { "FirstHisBlockFlag", &g_settings.historyBlock },
    { "CurBlockFlag", &g_settings.currentBlock },
    { "LockHQSort", &g_settings.keepSort },
    { "NoVScroll", &g_settings.pageMode },
    { "IndexSortNum", &g_settings.indicatorSorts, 1, 4, Outside::Nearest },
    { "ZBReportSortIndex", &g_settings.reportIndicator },
    { "ZFPeriod", &g_settings.riseMinutes, 1, 240 },
    { "DrawBlue", &g_settings.blueNames },
    { "LongHighLine", &g_settings.longSelection },
    { "NoXHCol", &g_settings.noRowNumbers },
    { "OnlyAShares", &g_settings.onlyAShares },
    { "GridHZType", &g_settings.statisticsWeight, 0, 2 },
    { "HisViewQJ", &g_settings.adjustedHistory },

    { "HligtNowVol", &g_settings.highlightVolume, 1, INT_MAX },
    { "ShowBS", &g_settings.buySellMarks },
    { "PillarBSChart", &g_settings.pillarLevels },
    { "BigHQ", &g_settings.bigPanel },
    { "ShowMmpChg", &g_settings.levelChanges },
    { "ShowJUNJ", &g_settings.averageKind, 0, 2 },
    { "CBSwitch", &g_settings.chipDays, 0, 2 },
    { "KQS_Use10", &g_settings.tenLevels },
    { "KQS_RelationGP", &g_settings.panelFollows },

    { "WarnSwitch", &g_settings.alarms },
    { "TjWarnSwitch", &g_settings.conditionAlarms },
};

// Keys with numbers in their names, as rows of the same kind.
void AddNumberedSettings(std::vector<Setting>& all)
{
    for (int i = 0; i < 7; ++i) {
        // An empty name in the file is below the lower limit of 1 and leaves the font name as it
        // was.
        all.push_back({ text::Format("FONTNAME%d", i + 1), &g_settings.fonts[i].name, 1, 38 });
        all.push_back({ text::Format("FONTSIZE%d", i + 1), &g_settings.fonts[i].height, -200, 200 });
        all.push_back({ text::Format("FontWeigth%d", i + 1), &g_settings.fonts[i].weight, 100, 900 });
    }
    for (int i = 0; i < 12; ++i) {
        // The first key carries no number: i = 0 gives BigVol, i = 1 gives BigVol_01 and i = 11
        // gives BigVol_11.
        all.push_back({ i == 0 ? "BigVol" : text::Format("BigVol_%02d", i), &g_settings.bigVolumes[i], 1 });
        // These keys count from 1 and lie in the section BigVol, while the volumes themselves lie
        // in Other.
        all.push_back({ text::Format("WarnCheck%d", i + 1), &g_settings.deepAlarmKinds[i], 0, 1, Outside::Default, "BigVol" });
    }
    for (int i = 0; i < 4; ++i)
        all.push_back({ text::Format("ZBSort%02d", i + 1), &g_settings.sortIndicators[i], 1, 13 });
    for (int i = 0; i < 5; ++i)
        all.push_back({ text::Format("QRParam%d", i + 1), &g_settings.rangeDays[i], 1, 299, Outside::Nearest });
    // These keys count from 0, unlike the ZBSort and QRParam keys above.
    for (int i = 0; i < 3; ++i)
        all.push_back({ text::Format("InfoMine%d", i), &g_settings.infoMines[i] });
}

void AddRollInfoSettings(std::vector<Setting>& all)
{
    // The number becomes the key, so 12 is Set12. The default limits of 0 and 1 serve the flags
    // and the ticker's content.
    const auto add = [&all](int number, decltype(Setting::value) value, int low = 0, int high = 1) {
        all.push_back({ text::Format("Set%d", number), value, low, high, Outside::Default, "movinginfo" });
    };
    RollInfoSettings& roll = g_settings.rollInfo;
    // The fields of the two tickers alternate: even numbers belong to the first, odd ones to the
    // second. The interval of the second ticker is 6 + 1, so Set7. Together they fill Set0 to
    // Set11, and the common flags follow from Set12.
    for (int i = 0; i < 2; ++i) {
        RollInfoSettings::Ticker& ticker = roll.tickers[i];
        add(0 + i, &ticker.isOn);
        add(2 + i, &ticker.scrollStyle, 0, INT_MAX);
        add(4 + i, &ticker.content);
        add(6 + i, &ticker.interval, 1, 50000);
        add(8 + i, &ticker.pause, 1, 50000);
        add(10 + i, &ticker.textColor, 0, 0xFFFFFF);
    }
    add(12, &roll.isShown);
    add(13, &roll.isFloating);
    add(14, &roll.isOnTop);
}

void AddSpreadSettings(std::vector<Setting>& all)
{
    SpreadSettings& spread = g_settings.spread;
    all.push_back({ "TLCType", &spread.isConfigured, 0, 1, Outside::Default, "TL" });
    all.push_back({ "TLFS", &spread.unitsPerOrder, 1, INT_MAX, Outside::Default, "TL" });
    for (int i = 0; i < 5; ++i) {
        SpreadSettings::Leg& leg = spread.legs[i];
        all.push_back({ text::Format("sc_order%d", i + 1), &leg.order, 0, SHRT_MAX, Outside::Default, "TL" });
        all.push_back({ text::Format("setcode%d", i + 1), &leg.market, 0, UCHAR_MAX, Outside::Default, "TL" });
        all.push_back({ text::Format("PreVol%d", i + 1), &leg.ratio, 1, INT_MAX, Outside::Default, "TL" });
        // The lower limit of 0 lets an empty code in the file replace the current one; a longer
        // code is cut to 10.
        all.push_back({ text::Format("code%d", i + 1), &leg.code, 0, 10 });
    }
}

// The rows are copies, but their pointers lead to the live variables. The order matters, because
// WriteUserSettings compares values by position: a row added after the last read or write shifts
// those behind it, and they then count as changed.
std::vector<Setting> AllSettings()
{
    std::vector<Setting> all(std::begin(settings), std::end(settings));
    all.insert(all.end(), AddedSettings().begin(), AddedSettings().end());
    AddNumberedSettings(all);
    AddRollInfoSettings(all);
    // Read at each call, so hasSpreadTrading must be set before ReadUserSettings, or the stored
    // legs are passed over.
    if (g_state.hasSpreadTrading)
        AddSpreadSettings(all);
    return all;
}

// The result is both what goes into the file and what is compared to detect a change. Reals have
// four decimals, so going from 6.8 to 6.80001 is no change: both give 6.8000.
std::string Shown(const Setting& setting)
{
    if (auto number = std::get_if<int*>(&setting.value))
        return std::to_string(**number);
    if (auto flag = std::get_if<bool*>(&setting.value))
        return **flag ? "1" : "0";
    if (auto real = std::get_if<double*>(&setting.value))
        return text::Format("%.4f", **real);
    // Only a text is left here. A further type in the variant needs its own branch above, or
    // std::get throws.
    return ini::Quoted(*std::get<std::string*>(setting.value));
}

// Whatever is missing or refused leaves the variable untouched. At the start that is its default;
// on a later read it would be the value of the moment.
void Read(const std::string& file, const Setting& setting)
{
    if (!ini::Has(file, setting.section, setting.key))
        return;
    const std::string stored = ini::GetText(file, setting.section, setting.key);
    if (auto words = std::get_if<std::string*>(&setting.value)) {
        if (std::ssize(stored) >= setting.low)
            **words = text::Cut(stored, static_cast<size_t>(setting.high));
        return;
    }
    // The first digit may stand at position 0 or 1, so "12" and "-5" pass. "abc" and an empty
    // value have none, and npos is larger than 1.
    if (stored.find_first_of("0123456789") > 1) // no number, with or without a sign
        return;
    if (auto number = std::get_if<int*>(&setting.value)) {
        const int value = text::ToInt(stored);
        // With limits 1 to 240 and Nearest, a stored 300 becomes 240. With limits 0 to 4 and
        // Default, a stored 7 is clamped to 4, differs from what was stored, and is not assigned.
        const int inside = std::clamp(value, setting.low, setting.high);
        if (inside == value || setting.outside == Outside::Nearest)
            **number = inside;
    } else if (auto flag = std::get_if<bool*>(&setting.value)) {
        **flag = text::ToInt(stored) != 0;
    } else if (const double value = text::ToDouble(stored); value > 0 && value < 1000) {
        *std::get<double*>(setting.value) = value;
    }
}

constexpr int mostCommonIndicators = 50;
constexpr size_t indicatorNameSize = 13;

void ReadCommonIndicators(const std::string& file)
{
    // A missing count gives -1 and keeps the built-in list, while a stored 0 empties it. A count
    // above 50 also keeps the list.
    const int count = ini::GetInt(file, "Other", "nOftenUseZb", -1);
    if (count < 0 || count > mostCommonIndicators)
        return;
    g_settings.commonIndicators.clear();
    for (int i = 0; i < count; ++i) {
        // Empty and overlong names are skipped, so the list can end up shorter than the count.
        const std::string name = ini::GetText(file, "Other", text::Format("OftenUseZb%02d", i));
        if (!name.empty() && name.size() <= indicatorNameSize)
            g_settings.commonIndicators.push_back(name);
    }
}

// The instruments of the status bar. Keys that are there but empty mean that the user wants none.
const StatusCode usualStatusCodes[] = { { 1, "999999" }, { 0, "399001" }, { 1, "000300" } };

void ReadStatusCodes(const std::string& file)
{
    for (int i = 0; i < static_cast<int>(std::size(g_state.statusCodes)); ++i) {
        StatusCode& status = g_state.statusCodes[i];
        // Set first, so that a place without a stored code gets the usual one, or an empty one
        // from the fourth place on.
        status = i < static_cast<int>(std::size(usualStatusCodes)) ? usualStatusCodes[i] : StatusCode();
        // The code's key decides for the pair: Market2 is not looked at when Code2 is missing.
        if (!ini::Has(file, "StatusWnd", text::Format("Code%d", i + 1)))
            continue;
        // The market is one byte, so only the low eight bits of the number remain: 257 becomes 1.
        status.market = static_cast<std::uint8_t>(ini::GetInt(file, "StatusWnd", text::Format("Market%d", i + 1)));
        status.code = ini::GetText(file, "StatusWnd", text::Format("Code%d", i + 1));
    }
}

// One entry of the file as text. The section is a bare pointer: it must outlive the entry, and the
// comparison looks at its address, not its characters. Two snapshots match because the same row
// supplies the same pointer.
struct StoredValue
{
    const char* section;
    std::string key;
    std::string value;
    bool operator==(const StoredValue&) const = default;
};

std::vector<StoredValue> AllValues()
{
    std::vector<StoredValue> values;
    for (const Setting& setting : AllSettings())
        values.push_back({ setting.section, setting.key, Shown(setting) });
    for (int i = 0; i < static_cast<int>(std::size(g_state.statusCodes)); ++i) {
        values.push_back({ "StatusWnd", text::Format("Market%d", i + 1), std::to_string(g_state.statusCodes[i].market) });
        values.push_back({ "StatusWnd", text::Format("Code%d", i + 1), g_state.statusCodes[i].code });
    }
    // Cut to the most that ReadCommonIndicators accepts, since a larger count would make it ignore
    // the whole list. When the list shrinks, old names behind the new count may stay in the file
    // but are not read.
    const int count = std::min(static_cast<int>(g_settings.commonIndicators.size()), mostCommonIndicators);
    values.push_back({ "Other", "nOftenUseZb", std::to_string(count) });
    for (int i = 0; i < count; ++i)
        values.push_back({ "Other", text::Format("OftenUseZb%02d", i), g_settings.commonIndicators[static_cast<size_t>(i)] });
    return values;
}

// As last read or written. Only what differs from them is written: a second program on the folder keeps its own changes.
struct
{
    std::string file;
    std::vector<StoredValue> values;
    // Set only by a successful write, after each key was either found in the file or written. A
    // read leaves it false, so the next write looks for every key and adds the missing ones.
    bool areAllInFile = false;
} g_known;

} // namespace

bool AddSettings(std::initializer_list<Setting> settings)
{
    // The rows are copied, but not what they point to: the variables must live as long as settings
    // are read and written.
    AddedSettings().insert(AddedSettings().end(), settings);
    // A constant result lets the call initialise a static variable, which runs it without further
    // code.
    return true;
}

std::optional<Setting> FindSetting(std::string_view key)
{
    const std::vector<Setting> all = AllSettings();
    const auto found = std::ranges::find(all, key, &Setting::key);
    // Returns a copy, because the list ends with this function. Sections are not compared, so the
    // first row with the key is taken.
    return found == all.end() ? std::nullopt : std::optional(*found);
}

void ReadUserSettings()
{
    const std::string file = UserFile();
    // The copy must come before the look-ups below, so that a first start already takes its values
    // from the supplied file.
    if (!userfiles::ReadText(file))
        files::Copy(g_strHomePath + "user_def.ini", file, false);
    for (const Setting& setting : AllSettings())
        Read(file, setting);
    ReadCommonIndicators(file);
    ReadStatusCodes(file);
    // Each window has its own limits, but a row cannot relate two values. A stored pair of 60 and
    // 5 becomes 5 and 60.
    if (g_state.shortWindow > g_state.longWindow)
        std::swap(g_state.shortWindow, g_state.longWindow);
    // Comes after the rows are read, so that it overrules the stored choice.
    if (g_state.useSecondClassification)
        g_state.specialClassification = 2;
    // Taken after the corrections above, so a swapped pair or the forced classification does not
    // count as a change by the user.
    g_known = { file, AllValues() };
}

bool WriteUserSettings()
{
    const std::string file = UserFile();
    // For another file, or without an earlier read, nothing is known, and every value is written.
    if (g_known.file != file)
        g_known = { file };
    std::vector<StoredValue> values = AllValues();
    // The cheap way out when nothing changed. The file must still exist: after a deletion no key
    // is found below, and all of them are written again.
    if (g_known.areAllInFile && values == g_known.values && files::Exists(file))
        return true;

    ini::CBatch batch(file);
    bool areTaken = true;
    for (size_t i = 0; i < values.size(); ++i) {
        const auto& [section, key, value] = values[i];
        // The size is tested first, as the known list may be shorter. An unchanged value is still
        // written when its key is missing from the file. A refused key does not stop the loop; it
        // only clears areTaken.
        if (i >= g_known.values.size() || g_known.values[i] != values[i] || !ini::Has(file, section, key))
            areTaken &= ini::SetText(file, section, key, value);
    }
    // Commit runs even when a key was refused. On failure g_known is not brought up to date, so
    // the next call finds the same differences and tries again.
    if (!batch.Commit() || !areTaken)
        return false;
    g_known = { file, std::move(values), true };
    return true;
}

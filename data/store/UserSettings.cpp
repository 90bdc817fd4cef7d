/*
 * Moves the user's settings between user.ini and the variables that the program works with. Tables
 * tie each key to the address of its variable, so one Read and one Shown serve whole numbers,
 * flags, real numbers and texts. Status codes and common indicators are lists and have code of
 * their own. ReadUserSettings has to come before WriteUserSettings, which would otherwise put the
 * built-in values over the user's. A remembered text of the last write spares the file when
 * nothing in that text has changed.
 */
#include "data/store/UserSettings.h"

#include "data/store/GlobalState.h"
#include "data/store/SettingsTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"

#include <algorithm>

UserSettings g_settings;

namespace
{

// A static inside a function is made at the first call, so other files can add settings while
// their own statics are being initialised, in whatever order that happens.
std::vector<Setting>& AddedSettings()
{
    static std::vector<Setting> added;
    return added;
}

// Key, variable, lowest and highest value, what to do outside of them, and section. For texts the
// limits are lengths in bytes; for flags and real numbers Read ignores them. A changed key or
// section no longer finds what users have saved under the old one.
const Setting settings[] = {
    { "NetCondition", &g_state.networkCondition, 0, 4 },
    { "Day_WriteDisk", &g_state.writeDayFiles },
    { "QJType", &g_state.adjustment.mode, 0, 3 },
    { "QJDate", &g_state.adjustment.startDate, 19900101, 99991231 },
    { "QJVol", &g_state.adjustment.volumes },
    { "AddBlockPrompt", &g_state.askOtherBlocks },
    { "CurSpecialIndex", &g_state.specialIndexSet, 0, 5 },
    { "SpecialUseHY", &g_state.specialClassification, 0, 2 },
    { "MinNNum", &g_state.minuteCount, 1, 240, Outside::Nearest },
    { "DayNNum", &g_state.dayCount, 1, 999, Outside::Nearest },
    { "ShortPeriod", &g_state.shortWindow, 1, 250, Outside::Default, "DDESUP" },
    { "LongPeriod", &g_state.longWindow, 1, 250, Outside::Default, "DDESUP" },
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
    { "CycleReturn", &g_settings.enterKey, 1, 3 },
    { "ShowTabBar", &g_settings.layoutTabs, 0, 1, Outside::Default, "CustomPad" },
    { "SingleClick", &g_settings.layoutClick, 1, 2, Outside::Default, "CustomPad" },
    { "InitPad", &g_settings.firstLayout, 0, 49, Outside::Default, "CustomPad" },
    { "MainHomePage", &g_settings.homePage, 0, 198, Outside::Default, "HomePage" },

    { "ColorScheme", &g_settings.colorScheme, 0, 15 },
    { "BoldFXTLine", &g_settings.boldKlines },
    { "BoldZSTLine", &g_settings.boldIntraday },
    { "BigFontGrid", &g_settings.bigGridFont },

    { "DefaultLine", &g_settings.lineTool },
    { "LineStyle", &g_settings.lineStyle, 0, 4 },
    { "LineWidth", &g_settings.lineWidth, 0, 9 },
    { "LineColor", &g_settings.lineColor, 0, 0xFFFFFF },
    { "TxtFontSize", &g_settings.noteSize, 1, 50 },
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
    { "YHidden", &g_settings.hideRows },
    { "XHidden", &g_settings.hideColumns },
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
    { "NoXHCol", &g_settings.noSignals },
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

template <typename... Numbers> std::string Numbered(const char* format, Numbers... numbers)
{
    // Longer results are cut off at 63 characters, so this is for keys and numbers, not for free
    // text.
    char text[64];
    std::snprintf(text, sizeof text, format, numbers...);
    return text;
}

// Keys with numbers in their names, as rows of the same kind.
std::vector<std::pair<std::string, Setting>> NumberedSettings()
{
    // The key stands beside the setting, whose own key is null: a pointer into a text built here
    // would not outlive it. Callers must use the first of the pair.
    std::vector<std::pair<std::string, Setting>> all;
    // Without limits given, the whole range of int is allowed.
    auto add = [&all](std::string key, decltype(Setting::value) value, int low = INT_MIN, int high = INT_MAX) {
        all.emplace_back(std::move(key), Setting { nullptr, value, low, high });
    };
    for (int i = 0; i < 7; ++i) {
        // Keys count from 1 and the array from 0: FONTNAME1 belongs to fonts[0]. A font name has 1
        // to 38 bytes, so an empty one in the file is not taken.
        add(Numbered("FONTNAME%d", i + 1), &g_settings.fonts[i].name, 1, 38);
        add(Numbered("FONTSIZE%d", i + 1), &g_settings.fonts[i].height, -200, 200);
        add(Numbered("FontWeigth%d", i + 1), &g_settings.fonts[i].weight, 100, 900);
    }
    // The first group has the bare key, the others a number of two digits: group 3 is BigVol_03.
    // Values below 1 leave the variable as it was.
    for (int group = 0; group < 12; ++group)
        add(group == 0 ? "BigVol" : Numbered("BigVol_%02d", group), &g_settings.bigVolumes[group], 1);
    // These keys count from 0, as the array does: ZBSort00 to ZBSort03.
    for (int i = 0; i < 4; ++i)
        add(Numbered("ZBSort%02d", i), &g_settings.sortIndicators[i], 0, 13);
    for (int i = 0; i < 5; ++i)
        add(Numbered("QRParam%d", i + 1), &g_settings.rangeDays[i], 1, 299);
    return all;
}

// Must give what Read understands, as the same text goes into the file.
std::string Shown(const Setting& setting)
{
    if (auto number = std::get_if<int*>(&setting.value))
        return std::to_string(**number);
    if (auto flag = std::get_if<bool*>(&setting.value))
        return **flag ? "1" : "0";
    // Three decimals are kept: 0.91234 is saved as 0.912 and comes back so.
    if (auto real = std::get_if<double*>(&setting.value))
        return Numbered("%.3f", **real);
    // Texts come last: std::get throws for another type, so a new kind of value needs a branch
    // above.
    return *std::get<std::string*>(setting.value);
}

void Read(const std::string& file, const char* key, const Setting& setting)
{
    // A missing key leaves the variable alone, so its value before reading serves as the default.
    if (!ini::Has(file, setting.section, key))
        return;
    if (auto number = std::get_if<int*>(&setting.value)) {
        const int value = ini::GetInt(file, setting.section, key, **number);
        const int inside = std::clamp(value, setting.low, setting.high);
        // A value within the limits is taken as it is. Outside, Nearest takes the limit, so 300
        // for MinNNum becomes 240; otherwise the variable keeps its value, as with 700 for
        // AutoPageTime, whose highest is 600.
        if (inside == value || setting.outside == Outside::Nearest)
            **number = inside;
        return;
    }
    if (auto flag = std::get_if<bool*>(&setting.value)) {
        **flag = ini::GetInt(file, setting.section, key, **flag) != 0;
        return;
    }
    const std::string text = ini::GetText(file, setting.section, key);
    if (auto real = std::get_if<double*>(&setting.value)) {
        // atof gives 0 for text that is no number, which the test then turns away. The limits are
        // the same for all real numbers, whatever the table says.
        if (const double value = std::atof(text.c_str()); value > 0 && value < 1000)
            **real = value;
        return;
    }
    // The lowest value may be negative when no limit was given, hence the max with 0. A text that
    // is too long is refused, not cut.
    if (static_cast<int>(text.size()) >= std::max(setting.low, 0) && static_cast<int>(text.size()) <= setting.high)
        *std::get<std::string*>(setting.value) = text;
}

// Reading refuses a larger count and writing stops at this one, so both must use the same number.
constexpr int mostCommonIndicators = 50;
constexpr size_t indicatorNameSize = 13;

void ReadCommonIndicators(const std::string& file)
{
    const int count = ini::GetInt(file, "Other", "nOftenUseZb", -1);
    // A missing count reads as -1 and keeps the present list, while a count of 0 empties it.
    if (count < 0 || count > mostCommonIndicators)
        return;
    g_settings.commonIndicators.clear();
    for (int i = 0; i < count; ++i) {
        const std::string name = ini::GetText(file, "Other", Numbered("OftenUseZb%02d", i));
        // Empty and overlong names are skipped, so the list can end up shorter than the count.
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
        // Each place first gets its usual instrument, those behind the third a blank one, so
        // nothing of an earlier reading remains.
        status = i < static_cast<int>(std::size(usualStatusCodes)) ? usualStatusCodes[i] : StatusCode();
        // The code's key decides for the pair: without it the market in the file is not looked at
        // either.
        if (!ini::Has(file, "StatusWnd", Numbered("Code%d", i + 1)))
            continue;
        status.market = static_cast<std::uint8_t>(ini::GetInt(file, "StatusWnd", Numbered("Market%d", i + 1)));
        status.code = ini::GetText(file, "StatusWnd", Numbered("Code%d", i + 1));
    }
}

// Settings are lines of text. A file of other bytes would be read as if the user wanted nothing of what he had.
bool IsDamaged(const std::string& file)
{
    const auto bytes = files::Read(file);
    // The cast matters where char is signed: the bytes of Chinese text would be negative there,
    // count as below a blank, and make a good file look damaged.
    const auto isForeign = [](char byte) { return static_cast<unsigned char>(byte) < ' ' && byte != '\t' && byte != '\r' && byte != '\n'; };
    // A missing file is not damaged; ReadUserSettings then copies the default one.
    return bytes && std::any_of(bytes->begin(), bytes->end(), isForeign);
}

// All that is written, as one text: what lies in the file already needs no second look.
std::string Everything()
{
    // The folder is part of the text, so that equal values of another user are not taken as
    // written already.
    std::string all = g_strUserPath;
    for (const Setting& setting : settings)
        (all += Shown(setting)) += '\n';
    for (const auto& [key, setting] : NumberedSettings())
        (all += Shown(setting)) += '\n';
    for (const std::string& name : g_settings.commonIndicators)
        (all += name) += '\n';
    for (const StatusCode& status : g_state.statusCodes)
        all += std::to_string(status.market) + status.code + '\n';
    return all;
}
// Empty until a write has succeeded, so the first call compares with the file key by key.
std::string g_written;

bool WriteChanged(const std::string& file, const char* section, const std::string& key, const std::string& value)
{
    // A missing key and an empty value can read alike. Without asking for the key, an empty value
    // would not get into the file, though for the status bar just that has a meaning.
    if (ini::Has(file, section, key) && ini::GetText(file, section, key) == value)
        return true;
    return ini::SetText(file, section, key, value);
}

} // namespace

// Must run before ReadUserSettings, or the added variables keep their defaults. The result is
// always true, so a call can initialise a static variable.
bool AddSettings(std::initializer_list<Setting> settings)
{
    AddedSettings().insert(AddedSettings().end(), settings);
    return true;
}

void ReadUserSettings()
{
    const std::string file = g_strUserPath + "user.ini";
    // Has to be done before looking whether the file exists: once the damaged one is moved away,
    // the default takes its place below.
    if (IsDamaged(file)) {
        // Makes room for the move, so only the latest damaged file is kept.
        files::Delete(file + ".bad");
        files::Move(file, file + ".bad"); // whoever can mend it still has it
    }
    if (!files::Exists(file))
        files::Copy(g_strHomePath + "user_def.ini", file);
    for (const Setting& setting : settings)
        Read(file, setting.key, setting);
    for (const Setting& setting : AddedSettings())
        Read(file, setting.key, setting);
    for (const auto& [key, setting] : NumberedSettings())
        Read(file, key.c_str(), setting);
    ReadCommonIndicators(file);
    ReadStatusCodes(file);
    // Each was checked on its own, so a file can hold 20 as the short window and 10 as the long
    // one. Both have the limits 1 to 250, so they are still within them after the exchange.
    if (g_state.shortWindow > g_state.longWindow)
        std::swap(g_state.shortWindow, g_state.longWindow);
}

bool WriteUserSettings()
{
    const std::string file = g_strUserPath + "user.ini";
    std::string everything = Everything();
    // The file is asked for as well: if it was deleted in the meantime, it is written anew even
    // with unchanged values.
    if (everything == g_written && files::Exists(file))
        return true;
    ini::CBatch batch(file);
    for (const Setting& setting : settings)
        WriteChanged(file, setting.section, setting.key, Shown(setting));
    for (const Setting& setting : AddedSettings())
        WriteChanged(file, setting.section, setting.key, Shown(setting));
    for (const auto& [key, setting] : NumberedSettings())
        WriteChanged(file, setting.section, key, Shown(setting));
    // Never more than reading accepts: with a count of 51 the next start would ignore the whole
    // list. Keys left over from a longer list are harmless, as reading stops at the count.
    const size_t count = std::min<size_t>(g_settings.commonIndicators.size(), mostCommonIndicators);
    WriteChanged(file, "Other", "nOftenUseZb", std::to_string(count));
    for (size_t i = 0; i < count; ++i)
        WriteChanged(file, "Other", Numbered("OftenUseZb%02d", static_cast<int>(i)), g_settings.commonIndicators[i]);
    for (int i = 0; i < static_cast<int>(std::size(g_state.statusCodes)); ++i) {
        WriteChanged(file, "StatusWnd", Numbered("Market%d", i + 1), std::to_string(g_state.statusCodes[i].market));
        // Written even when empty: the key's presence tells ReadStatusCodes that the place is to
        // stay blank, where a missing key would bring the usual instrument back.
        WriteChanged(file, "StatusWnd", Numbered("Code%d", i + 1), g_state.statusCodes[i].code);
    }
    // Success is judged here alone, not by the single keys.
    if (!batch.Commit())
        return false;
    // Remembered only after the commit, so that a failed write is tried again at the next call.
    g_written = std::move(everything);
    return true;
}

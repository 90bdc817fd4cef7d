/*
 * Keeps g_alarms in step with its four files in the user's folder. Reading starts from defaults
 * and lays each file's content over them; writing stores all four at once. Because a second
 * program may write the same files, newer ones are read before the settings are saved, and
 * confirmed edits are merged by comparing the state before the edit with the state after it, so
 * that only differences reach g_alarms. An open dialog holds back both reading newer files and the
 * saving done through alarmFiles. Formula slots are found again by code or number when formulas
 * change.
 */
#include "data/formula/alarms/AlarmSettings.h"

#include "data/controls/ControlHelpers.h"
#include "data/pages/RenamedFormulas.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/App.h"
#include "platform/ui/Desktop.h"
#include "platform/ui/Wnd.h"

namespace
{

// The highest period a formula slot may have; hasPeriods tests all slots of the file against 0 to
// 11.
constexpr int LastSlot = 11;

// The head of the file with the price alarms, which follow it.
struct PriceFileHead
{
    char columnWidths[200] = {}; // nobody reads them
    RadarSettings radar;
    std::int32_t count = 0;
};
// 200 bytes of widths, 180 of radar settings and 4 of count. The head goes to and from the file as
// raw bytes, so another size would shift all items behind it.
static_assert(sizeof(PriceFileHead) == 384);

std::string PriceFile() { return g_strUserPath + "col_warn3.dat"; }
std::string FormulaFile() { return g_strUserPath + "col_tjwarn.dat"; }
std::string OptionFile() { return g_strUserPath + "col_warn2.dat"; }
std::string OwnListFile() { return g_strUserPath + "col_warn_self.dat"; }

// Whole items count. Where the file holds anything else, a copy of it is kept.
std::vector<WarnStockItem> TakeItems(const std::string& path, std::string_view bytes, size_t most)
{
    // The division drops a part of an item at the end: 50 bytes give 2 items of 24, and the 2
    // bytes left over make the sizes differ below. Items beyond the limit lead to a copy in the
    // same way.
    std::vector<WarnStockItem> items(std::min(bytes.size() / sizeof(WarnStockItem), most));
    std::copy_n(bytes.data(), items.size() * sizeof(WarnStockItem), reinterpret_cast<char*>(items.data()));
    if (items.size() * sizeof(WarnStockItem) != bytes.size())
        userfiles::KeepCopy(path);
    return items;
}

void ReadPriceFile()
{
    // Asking for a full head keeps the copying below within the bytes read. Without usable bytes
    // g_alarms stays as the caller left it.
    const auto bytes = userfiles::Read(PriceFile(), [](std::string_view all) { return all.size() >= sizeof(PriceFileHead); });
    if (!bytes)
        return;

    PriceFileHead head;
    std::copy_n(bytes->data(), sizeof head, reinterpret_cast<char*>(&head));
    g_alarms.radar = head.radar;

    const std::string_view items = std::string_view(*bytes).substr(sizeof head);
    // A negative count becomes 0 here; as a size_t it would turn into a huge limit.
    g_alarms.prices = TakeItems(PriceFile(), items, std::clamp<int>(head.count, 0, MostPriceAlarms));
    // TakeItems has kept a copy already if bytes were left over. The second test finds a wrong
    // count behind intact items: a count of 5 before 72 bytes gives 3 items and no leftover, yet
    // the head disagrees.
    const bool isCopied = g_alarms.prices.size() * sizeof(WarnStockItem) != items.size();
    if (!isCopied && head.count != std::ssize(g_alarms.prices))
        userfiles::KeepCopy(PriceFile());
}

bool WritePriceFile()
{
    PriceFileHead head { .radar = g_alarms.radar, .count = static_cast<std::int32_t>(g_alarms.prices.size()) };
    // Without that file the widths stay zero; of a longer one only the first 200 bytes are taken.
    files::Read(g_strUserPath + "colwidth.dat").value_or("").copy(head.columnWidths, sizeof head.columnWidths);

    std::string bytes(reinterpret_cast<const char*>(&head), sizeof head);
    for (const WarnStockItem& item : g_alarms.prices)
        bytes.append(reinterpret_cast<const char*>(&item), sizeof item);
    return userfiles::Write(PriceFile(), bytes);
}

bool IsDialogOpen()
{
    // A modal dialog disables the main window while it is open. Before there is a frame, none
    // counts as open.
    const CWnd* frame = GetMainWnd();
    return frame && !frame->IsWindowEnabled();
}

// What the user sets here is written at once: a file that is newer comes from another program. What an open dialog edits is not yet
// confirmed.
const SettingsFile alarmFiles(ReadAlarmSettings, [] {
    // Answers true without writing, so the caller sees no failure.
    if (IsDialogOpen())
        return true;
    // This must come before the write, which would otherwise replace the other program's newer
    // files with the older state in memory.
    TakeNewerAlarms();
    return WriteAlarmSettings();
});

// ---- Two programs in one folder

constexpr auto isSame = [](const auto& one, const auto& other) { return std::memcmp(&one, &other, sizeof one) == 0; };

// Market and code alone decide, so an item is found even when its prices or actions have changed.
template <typename Items>
auto FindSameInstrument(Items& items, const WarnStockItem& wanted)
{
    return std::ranges::find_if(items, [&](const WarnStockItem& item) {
        return item.market == wanted.market && std::strncmp(item.code, wanted.code, sizeof item.code) == 0;
    });
}

using StockItems = std::vector<WarnStockItem>;
// Merges edits into a list that may have changed meanwhile. With A and B before, a changed A and a
// new C after, and A, B and D in the list now, B goes, A is replaced, D stays and C is added at
// the end.
void TakeEditedItems(StockItems& items, const StockItems& before, const StockItems& edited, size_t most)
{
    if (std::ranges::equal(edited, before, isSame))
        return;
    // Nobody else has changed the list, so it is taken whole, which also keeps the order of the
    // edited one.
    if (std::ranges::equal(items, before, isSame)) {
        items = edited;
        return;
    }
    std::erase_if(items, [&](const WarnStockItem& item) {
        return FindSameInstrument(before, item) != before.end() && FindSameInstrument(edited, item) == edited.end();
    });
    for (const WarnStockItem& item : edited) {
        // An item the user left alone is skipped, so a change or removal made elsewhere isn't
        // undone.
        if (const auto old = FindSameInstrument(before, item); old != before.end() && isSame(*old, item))
            continue;
        if (const auto found = FindSameInstrument(items, item); found != items.end())
            *found = item;
        else if (items.size() < most)
            items.push_back(item);
    }
}

// When a condition formula changes, the slots that name its old code get the new code and
// carried-over values. The values are worked out in full before the slot is overwritten. The
// number is left alone; FindFormula sets it at the next lookup.
const FormulaFollower followsConditions([](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
    bool isOne = false;
    for (FormulaAlarmRecord& alarm : g_alarms.formulas) {
        if (after.kind == ConditionFormula && alarm.number >= 0 && text::Field(alarm.code) == before.code) {
            const ParameterValues values = CarryValues(before, after, alarm.GetValues(before));
            for (int i = 0; i < after.parameterCount; ++i)
                alarm.values[i] = values[i];
            text::SetField(alarm.code, after.code);
            isOne = true;
        }
    }
    if (isOne)
        WriteAlarmSettings();
});

} // namespace

// No host is asked for the user's own instruments, so nothing would ever be told of them.
bool WarnStockItem::CanHold(const CodeRecord& record)
{
    // At most 6 characters fit, since the seventh byte is needed for the closing zero.
    return text::Field(record.code).size() < sizeof code && !IsLocalCustomCode(&record);
}

WarnStockItem WarnStockItem::Of(const CodeRecord& record)
{
    // The conditions keep their defaults of 0, so a new item warns of nothing until one is set.
    WarnStockItem item { .market = record.market };
    text::SetField(item.code, text::Field(record.code));
    return item;
}

bool WarnStockItem::Is(const CodeRecord& record) const
{
    return market == record.market && std::strncmp(code, record.code, sizeof code) == 0;
}

CodeRecord* WarnStockItem::FindRecord() const
{
    return market > Shanghai ? g_stockTable->FindDsRecord(market, text::Field(code))
                             : g_stockTable->FindCodeRecord(text::Field(code), market);
}

tag_INDEXINFO* FormulaAlarmRecord::FindFormula()
{
    // While no formulas are loaded the slot is left as it is, and not emptied as if its formula
    // had been deleted.
    if (number < 0 || !g_formulas)
        return nullptr;

    tag_INDEXINFO* formula = g_formulas->GetIndexInfo(ConditionFormula, text::Field(code));
    if (!formula) { // the user may have given his own one another code
        // The number is the second way to find it. A shipped formula under that number isn't
        // accepted as the user's renamed one, and the slot is emptied. The braces copy the number
        // out of the packed record, to whose fields no reference can bind.
        formula = g_formulas->GetIndexInfo(ConditionFormula, int { number });
        if (!formula || formula->status & ShippedFormula) {
            *this = {};
            return nullptr;
        }
        text::SetField(code, formula->code);
    }
    number = formula->number;
    return formula;
}

ParameterValues FormulaAlarmRecord::GetValues(const tag_INDEXINFO& formula) const
{
    ParameterValues known {};
    for (int i = 0; i < formula.parameterCount; ++i) {
        const FormulaParameter& parameter = formula.parameters[i];
        // A stored 0 with a minimum of 1 and a standard value of 5 gives 5. A value at the minimum
        // or above is kept.
        known[i] = values[i] >= parameter.minimum ? float { values[i] } : parameter.standard;
    }
    return known;
}

void ReadAlarmSettings()
{
    // Clearing first means that a missing file yields defaults and not the previous values.
    // Pointers from FindWarnStockItem are invalid afterwards.
    g_alarms = {};
    // Set before the option file is read, so a stored scope replaces this default.
    if (g_state.isHongKongEdition || g_state.isOnlyHongKong || g_state.hasRiskLevels)
        g_alarms.options.radarScope = ScopeFavorites;

    ReadPriceFile();

    using Formulas = decltype(g_alarms.formulas);
    const auto hasPeriods = [](const Formulas& formulas) {
        return std::ranges::all_of(formulas, [](const FormulaAlarmRecord& slot) { return slot.period >= 0 && slot.period <= LastSlot; });
    };
    if (const auto formulas = userfiles::ReadRecord<Formulas>(FormulaFile(), hasPeriods))
        g_alarms.formulas = *formulas;
    if (const auto options = userfiles::ReadRecord<ConditionAlarmOptions>(OptionFile(), [](const ConditionAlarmOptions&) { return true; }))
        g_alarms.options = *options;
    if (const auto own = userfiles::Read(OwnListFile(), [](std::string_view) { return true; }))
        g_alarms.radarOwnList = TakeItems(OwnListFile(), *own, MostWatched);
}

// Two programs may run in one folder. What an open dialog edits stays as it is.
void TakeNewerAlarms()
{
    if (!IsDialogOpen()
        && std::ranges::any_of(std::initializer_list { PriceFile(), FormulaFile(), OptionFile(), OwnListFile() }, userfiles::IsNewer))
        ReadAlarmSettings();
}

void TakeEditedAlarms(const AlarmSettings& before, const AlarmSettings& edited)
{
    if (!isSame(edited.radar, before.radar))
        g_alarms.radar = edited.radar;

    // The radar's scope is set in another sheet than the rest.
    const std::uint8_t scope =
        edited.options.radarScope == before.options.radarScope ? g_alarms.options.radarScope : edited.options.radarScope;
    // With the old scope put in, the comparison sees only the other options. A change of scope
    // alone thus leaves the rest of g_alarms.options untouched, and the scope is set separately
    // afterwards.
    ConditionAlarmOptions options = edited.options;
    options.radarScope = before.options.radarScope;
    if (!isSame(options, before.options))
        g_alarms.options = options;
    g_alarms.options.radarScope = scope;

    TakeEditedItems(g_alarms.prices, before.prices, edited.prices, MostPriceAlarms);
    TakeEditedItems(g_alarms.radarOwnList, before.radarOwnList, edited.radarOwnList, MostWatched);

    for (size_t place = 0; place < FormulaAlarmCount; ++place) {
        const FormulaAlarmRecord& slot = edited.formulas[place];
        if (isSame(slot, before.formulas[place]))
            continue;
        FormulaAlarmRecord* taken = &g_alarms.formulas[place];
        // Both programs put a new formula into the same slot.
        if (before.formulas[place].number < 0 && taken->number >= 0) {
            // If no slot is free, taken still points to the same place, and the edited record
            // replaces what is there.
            const auto isFree = [](const FormulaAlarmRecord& record) { return record.number < 0; };
            if (const auto free = std::ranges::find_if(g_alarms.formulas, isFree); free != g_alarms.formulas.end())
                taken = &*free;
        }
        *taken = slot;
    }
}

bool WriteAlarmSettings()
{
    // With &= each file is written even after an earlier one has failed; && would skip the
    // remaining ones.
    bool isWritten = WritePriceFile();
    isWritten &= userfiles::WriteRecord(FormulaFile(), g_alarms.formulas);
    isWritten &= userfiles::WriteRecord(OptionFile(), g_alarms.options);
    isWritten &= userfiles::WriteRecords(OwnListFile(), g_alarms.radarOwnList);
    return isWritten;
}

// The pointer leads into the vector and holds only until items are added, removed or read again.
WarnStockItem* FindWarnStockItem(const CodeRecord& record)
{
    const auto found = std::ranges::find_if(g_alarms.prices, [&](const WarnStockItem& item) { return item.Is(record); });
    return found == g_alarms.prices.end() ? nullptr : &*found;
}

bool IsInRadarScope(const CodeRecord& record)
{
    // The option file is accepted with any scope value, so unknown ones fall to the favorites as
    // well.
    switch (g_alarms.options.radarScope) {
    case ScopeAShares: return IsAShareKind(GetCodeKind(record.market, text::Field(record.code)));
    case ScopeOwnList: return std::ranges::any_of(g_alarms.radarOwnList, [&](const WarnStockItem& item) { return item.Is(record); });
    default: return IsCodeInFavorites(&record);
    }
}

void PlayAlarmSound(WarnList list, int sound, std::string_view file)
{
    if (sound == SoundBeep)
        PlayAlertBeep();
    else if (sound == SoundFile)
        PlaySoundFile(
            !file.empty() ? std::string(file) : g_strHomePath + (list == WarnList::Radar ? "sound\\radar.wav" : "sound\\alarm.wav"));
}

/*
 * Keeps the chip settings in a file of one fixed record of 62 bytes. Load turns the record into
 * settings within the allowed limits, or gives the defaults when none can be had; Save builds a
 * new record from the settings.
 */
#include "data/panels/chips/ChipSettings.h"

#include "data/store/settings/GlobalState.h"
#include "platform/base/UserFiles.h"

#include <array>
#include <cstdint>

namespace
{

struct [[gnu::packed]] ChipSettingsRecord
{
    float decay = 0;
    std::int32_t form = 0; // 0 even, 1 triangular
    // Load ignores the reserved fields, and Save writes them with the defaults given here,
    // whatever the file held before.
    std::int32_t reserved8 = 1;
    float reserved12 = 0.1f;
    float reserved16 = 0.9f;
    std::uint8_t reserved20[2] = {};
    std::int16_t beforeCount = 0;
    std::int16_t withinCount = 0;
    std::int16_t before[ChipSettings::mostWindows] = {}; // 0 behind the last
    std::int16_t within[ChipSettings::mostWindows] = {};
    std::uint8_t reserved50[12] = {};
};
static_assert(sizeof(ChipSettingsRecord) == 62);

std::string FileName() { return g_strUserPath + "cbset.dat"; }

// A NaN fails this too; std::clamp in Load would let it through.
bool IsSound(const ChipSettingsRecord& record) { return record.decay > 0; }

void AddWindow(std::vector<int>& windows, int days)
{
    // 3 becomes 5 and is then dropped if 5 is already there. A 0 marks an unused slot and must not
    // be raised to 5.
    const int sound = std::clamp(days, ChipSettings::fewestDays, ChipSettings::mostDays);
    if (days > 0 && std::ranges::find(windows, sound) == windows.end())
        windows.push_back(sound);
}

} // namespace

ChipSettings ChipSettings::Load()
{
    const auto record = userfiles::ReadRecord<ChipSettingsRecord>(FileName(), IsSound);
    if (!record)
        return {};
    // The lists start empty, or the default windows would mix with the kept ones.
    ChipSettings settings { std::clamp(float { record->decay }, leastDecay, mostDecay), record->form != 0, {}, {} };
    for (size_t i = 0; i < mostWindows; ++i) {
        AddWindow(settings.before, record->before[i]);
        AddWindow(settings.within, record->within[i]);
    }
    return settings;
}

void ChipSettings::Save() const
{
    ChipSettingsRecord record { .decay = decay, .form = isTriangular };
    for (size_t i = 0; i < mostWindows; ++i) {
        if (i < before.size())
            record.before[record.beforeCount++] = static_cast<std::int16_t>(before[i]);
        if (i < within.size())
            record.within[record.withinCount++] = static_cast<std::int16_t>(within[i]);
    }
    userfiles::WriteRecord(FileName(), record);
}

#pragma once

// A file of the user folder that holds settings. A single key of user.ini needs none: see SettingsTable.h.
//
//     static const SettingsFile alarmFile(ReadAlarms, WriteAlarms);

#include "data/store/Registered.h"

#include <functional>

struct SettingsFile : Registered<SettingsFile>
{
    explicit SettingsFile(std::function<void()> reader, std::function<bool()> writer = {})
        : read(std::move(reader)), write(std::move(writer))
    {}

    // Once at the start: after user.ini, before the instruments are known.
    std::function<void()> read;
    // Whenever the user's hand rests, so through userfiles::Write, which skips what is unchanged; false when the disk refuses.
    // Left out for a file that is written as it changes.
    std::function<bool()> write;
};

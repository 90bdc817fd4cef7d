#pragma once

// A key of user.ini and the value that it keeps. Rooms above the store add those of their own, once, with a line beside the
// value; ReadUserSettings and WriteUserSettings treat them like all others.

#include <climits>
#include <initializer_list>
#include <optional>
#include <string>
#include <variant>

enum class Outside { Default, Nearest };

// What stands in the file outside of its limits becomes the default, or the nearest limit. A text is cut to the upper one.
struct Setting
{
    std::string key;
    std::variant<int*, bool*, std::string*, double*> value;
    int low = INT_MIN;
    int high = INT_MAX;
    Outside outside = Outside::Default;
    const char* section = "Other";
};

bool AddSettings(std::initializer_list<Setting> settings);
std::optional<Setting> FindSetting(std::string_view key); // none where this edition lacks it

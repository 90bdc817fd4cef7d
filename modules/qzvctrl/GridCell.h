#pragma once

// One cell of a grid. Its text is its value, whatever its kind.

#include "modules/qzvctrl/SchemeColors.h"
#include "platform/ui/DC.h"

#include <variant>

struct CCellID
{
    int row = -1;
    int col = -1;
    bool operator==(const CCellID&) const = default;
};

// The text is one of the options.
struct CGridCellCombo
{
    std::vector<std::string> options;
};

// The text is a date: "2011-03-31".
struct CGridCellDateTime
{};

// A mark stands before the text.
struct CGridCellCheck
{
    bool isChecked = false;
};

struct CGridCell
{
    using Kind = std::variant<CGridCellCombo, CGridCellDateTime, CGridCellCheck>;

    template <typename Wanted>
    Wanted* As() const
    {
        return std::get_if<Wanted>(kind.get());
    }

    std::string text;
    std::uintptr_t data = 0;
    std::unique_ptr<Kind> kind; // none: plain text
    COLORREF color = SchemeColor;
    std::uint8_t format = DT_LEFT; // or DT_CENTER, DT_RIGHT
    bool isReadOnly = false;
};

/*
 * Records each message before passing it on to CUnit, so that tests can count or search what a
 * unit received while it still behaves normally.
 */
#pragma once

// A unit that remembers what it was sent.

#include "data/pages/unit/Unit.h"

#include <algorithm>
#include <vector>

class CHeardUnit : public CUnit
{
public:
    using CUnit::CUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // Stored first, so messages sent during the base handling come later in the list.
        heard.push_back({ message, wParam, lParam });
        return CUnit::ProcessMsg(message, wParam, lParam);
    }
    int Count(std::uint32_t message) const
    {
        return static_cast<int>(std::count_if(heard.begin(), heard.end(), [message](const Heard& one) { return one.message == message; }));
    }

    struct Heard
    {
        std::uint32_t message;
        WPARAM wParam;
        LPARAM lParam;
    };
    std::vector<Heard> heard;
};

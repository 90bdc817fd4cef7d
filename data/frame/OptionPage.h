#pragma once

// A page of the settings sheet. Its title is the caption of its template.
//
//     static const OptionPage alarmPage(40, [] { return std::make_unique<CAlarmOptionsPage>(); });

#include "data/store/Registered.h"
#include "platform/ui/PropertySheet.h"

#include <functional>
#include <memory>

struct OptionPage : Registered<OptionPage>
{
    using Maker = std::function<std::unique_ptr<CPropertyPage>()>; // null: not in this edition

    OptionPage(int order, Maker maker) : Registered(order), make(std::move(maker)) {}

    static std::vector<std::unique_ptr<CPropertyPage>> MakeAll()
    {
        std::vector<std::unique_ptr<CPropertyPage>> pages;
        for (const OptionPage* entry : All()) {
            if (auto page = entry->make())
                pages.push_back(std::move(page));
        }
        return pages;
    }

    Maker make;
};

#pragma once

// What a room does when the program starts, signs in anew and ends.
//
//     static const LifeStep loadsLines(LifeStep::AfterLogin, 20, LoadDrawnLines);

#include "data/store/Registered.h"

#include <functional>

struct LifeStep : Registered<LifeStep>
{
    enum Moment {
        AfterSettings, // no window, link or table yet; here a room sets the service functions that it provides
        AfterLogin,    // tables and blocks are loaded and no page shows them yet: at the start, also offline, and with every new login
        FrameOpened,   // the main frame shows its first page
        UserLeaves,    // he has confirmed the end and may still be asked something; left out where nobody is there to answer
        BeforeExit,    // once, however the frame closes; tables and links are still there
    };

    LifeStep(Moment when, int order, std::function<void()> step) : Registered(order), moment(when), run(std::move(step)) {}

    static void RunAll(Moment moment)
    {
        for (const LifeStep* step : All()) {
            if (step->moment == moment)
                step->run();
        }
    }

    Moment moment;
    std::function<void()> run;
};

// For everybody who keeps records or global indexes outside a page: a new login frees every record, and may number the instruments anew.
struct InstrumentHolder : Registered<InstrumentHolder>
{
    using Numbering = std::function<int(int before)>; // -1: the instrument is gone
    using Renumber = std::function<void(const Numbering& numberOf)>;

    explicit InstrumentHolder(Renumber withNewTables, std::function<void()> withOldTables = {})
        : renumber(std::move(withNewTables)), release(std::move(withOldTables))
    {}

    Renumber renumber;             // before the steps of AfterLogin
    std::function<void()> release; // lets go of its records; may be left out
};

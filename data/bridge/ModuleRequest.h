#pragma once

// One request of a module for data, and the functions that answer it by groups.

#include "data/bridge/ModuleCallbacks.h"
#include "data/records/Records.h"
#include "modules/api/ModuleRequests.h"

#include <cstring>
#include <string_view>

struct ModuleRequest
{
    const CodeRecord* record; // null for types that need none
    std::string_view code;
    short type;
    char* buffer;
    int count;
    int from; // yyyymmdd, 0: no bound
    int to;
    int flag;
    unsigned long param;

    bool AsksForRoom() const { return count == -1 || !buffer; }

    // One record into the buffer; 1, or 0 without a buffer.
    template <typename Record>
    long Give(const Record& answer, long result = 1) const
    {
        if (!buffer)
            return 0;
        std::memcpy(buffer, &answer, sizeof answer);
        return result;
    }
};

// ModuleSignals.cpp
long AnswerDatedValues(const ModuleRequest& request);
long AnswerSignalText(const ModuleRequest& request);
long AnswerOrderFlow(const ModuleRequest& request);
long AnswerShortOrderFlow(const ModuleRequest& request);

// ModuleInstruments.cpp
ModuleCodeItem MakeModuleItem(const CodeRecord& record);
long AnswerBlocks(const ModuleRequest& request);
long AnswerProfile(const ModuleRequest& request);
long AnswerSpreadSet(const ModuleRequest& request);
long AnswerSpreadBatches(const ModuleRequest& request);

// ModuleStates.cpp
long AnswerProgramState(const ModuleRequest& request);
long AnswerMarketDay(const ModuleRequest& request);
long AnswerQuoteTime(const ModuleRequest& request);
long AnswerCursorData(const ModuleRequest& request);
long AnswerActiveInstrument(const ModuleRequest& request);
long AnswerPageTurns(const ModuleRequest& request);
long AnswerAccountState(const ModuleRequest& request);
long AnswerWindowPlaces(const ModuleRequest& request);
long AnswerTicket(const ModuleRequest& request);
long AnswerReserved(const ModuleRequest& request);
long AnswerSignOnText(const ModuleRequest& request);

#pragma once

// The terminal's side of the functions that outside modules are given. Window thread only.

#include "modules/api/ModuleCallbacks.h"

// Market data and the program's state, by the types of ModuleData.h. The answer is a number of records, 1 for a single one,
// 0 when there is nothing, -1 for an unknown instrument. A count of -1 asks how much room is needed.
long OnModuleDataRequest(char* code, short market, short dataType, void* buffer, short count, tag_NTime from, tag_NTime to,
    unsigned char flag, unsigned long param);

// Makes the program act. A command that isn't known here goes to the main frame.
long OnModuleCommand(char* code, short market, char* data, long dataLength, short command, short arg, unsigned long param);

// Answers questions about the program, and passes others on to the information client.
long OnModuleQuery(int kind, void* in, int inLength, void* out, int& outLength, long reserved);

// One edition tells its client program, in all top-level windows, what became of the main frame.
enum ClientNotice { FrameResized = 0, FrameMinimized = 1, FrameZoomed = 2, FrameRestored = 3, FrameMoved = 4 };
void BroadcastZmrbClientMessage(int code);

int GetInstrumentPrice(char* code, short market, char* nameOut, int* lastOut, int* previousCloseOut); // the name takes at most 21 bytes
int GetMarqueeQuote(char* code, short market, void* out);

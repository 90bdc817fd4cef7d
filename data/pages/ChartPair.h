#pragma once

// Two instruments that a link opens together: the chart of the first shows the second over it, beside what the user has laid there,
// until a chart shows another one.

#include "data/store/table/InstrumentId.h"

void OpenPair(const CodeRecord& first, const CodeRecord& second);
void EndPair();
const InstrumentId* FindPartner(const CodeRecord& shown); // null: it has none, and the pair is over

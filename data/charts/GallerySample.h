#pragma once

// For the charts of the gallery, where there is neither an installation nor a store.

#include "data/records/Records.h"
#include "platform/ui/DC.h"

#include <functional>

CodeRecord MakeSampleCode(const char* code, const char* name, int market, int kind); // with the shipped formulas ready
void DrawAt(CDC& dc, CPoint place, const std::function<void()>& draw);

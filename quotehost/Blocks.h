#pragma once

// The blocks that the host delivers: concepts, styles and index samples, each with its members.

#include "quotehost/Instruments.h"

#include <span>

struct BlockPlan
{
    const char* name;
    int industries[3]; // where most of its members come from; -1 for none
    int percent;       // of the shares there
};

std::span<const BlockPlan> ConceptPlans();
std::span<const BlockPlan> StylePlans();

// Whether a share belongs to a concept or a style: the same answer for files, indexes and the host.
bool IsInConcept(const Instrument& share, int concept_);
bool IsInStyle(const Instrument& share, int style);

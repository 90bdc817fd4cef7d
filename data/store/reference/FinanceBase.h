#pragma once

// base.dbf: capital and financial figures of every Shenzhen and Shanghai instrument.

#include "data/records/Records.h"

#include <span>

void ResetBaseFields();
void ResetBaseFields(CodeRecord& record);
void LoadBaseDbf(); // tells the user when there is no table

// Figures as a host sends them, not scaled yet, into the rows of these instruments; rows that are missing are added, and so
// is a missing table. False when it can't be written: it is then the old one.
bool SaveBaseDbfRows(std::span<const CodeRecord* const> records);

#pragma once

// The lists that the next quote grid and the next report begin with, also after a restart.

#include "data/manage/CategoryNames.h"

enum class ListKeeper { Grid, Reports };

void KeepList(ListKeeper keeper, const CategoryChoice& list);
CategoryChoice GetKeptList(ListKeeper keeper);

#pragma once

// Opens the formula window, unless a run needs the formulas as they are. True when something was changed; the charts then compute again.
bool EditFormula(int kind, int number, int slot);

#pragma once

// Opens the formula window. True when something was changed; the charts then compute again.
bool EditFormula(int kind, int number, int slot);

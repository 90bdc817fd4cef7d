#pragma once

// The tables that the functions of the language are collected from, one for each file.

#include "modules/formulacalc/Functions.h"

namespace formula
{

std::span<const Function> ElementwiseFunctions();
std::span<const Function> WindowFunctions();
std::span<const Function> SignalFunctions();

int BeginOfAll(std::span<const Argument> arguments);

} // namespace formula

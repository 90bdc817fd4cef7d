#pragma once

#include <string>

std::string GetNetCardStr(); // the address of the machine's first network card, 12 hexadecimal digits; empty without one

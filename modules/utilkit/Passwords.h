#pragma once

// Passwords of accounts that this machine keeps: only a salted hash of each lies on the disk.

#include <string>
#include <string_view>

std::string HashPassword(std::string_view password); // empty when none can be made
bool IsPassword(std::string_view password, const std::string& hash);

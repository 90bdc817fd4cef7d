#pragma once

// Numbers as grids, panels and charts show them, in fixed widths with 万 and 亿, and the cutting of texts from files and
// replies.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Numbers that are out of range give "--  ".
std::string FormatWanValue(int value); // counted in 万
std::string FormatVolume(unsigned value);
std::string FormatIntUnit(int value);
std::string FormatMoney(double value);
std::string FormatAmount(double value);
std::string FormatWanInt(double value);
std::string FormatBigNumber(double value, bool trim = false);

std::string IntToCString(int value, int width);         // 2 and 3: with leading zeros
std::string FormatDecimals(double value, int decimals); // what rounds to zero has no sign
std::string FormatFloat3(float value);
std::string FloatToPriceStr(double value, int decimals);
std::string FormatFloatTrim(float value, int decimals); // without decimals when there are none
enum NumberDecoration { DecoratePercent = 1, DecorateSign = 2 };
std::string DecorateNumberText(int decoration, bool isPositive, std::string_view number); // and without blanks
std::string FormatFloatFixed(double value, int decimals, int decoration = 0); // decimals as a host gave them: beyond 5 there are 2

int CompareFloat(double a, double b); // -1, 0, 1

std::string_view TrimBlank(std::string_view text); // blanks only; text::Trim takes all white space

// "a,,b" gives "a", "", "b". Blanks around fields are cut; a delimiter at the end gives no further field.
std::vector<std::string> SplitString(std::string_view text, size_t maximum, std::string_view delimiters);
// Field 1 is the first; empty when there are fewer.
std::string GetSubField(std::string_view text, char delimiter, int number);
// Quotes keep a field whole and are dropped: "a b" c with ' ' gives "a b", "c".
std::vector<std::string> SplitQuoted(std::string_view text, char delimiter);
// "x=1;y=22" with "y" and ";" gives "22".
std::optional<std::string> GetTaggedValue(std::string_view text, std::string_view key, std::string_view endMark);

std::string UrlFormEncode(std::string_view text);
std::string UrlFormDecode(std::string_view text);
std::string EncodeFParam(std::string_view userName);           // the user for a command line
std::string EncodeAccountParam(std::string_view userName);     // the same for the outside communication program
std::string FillWithStars(std::string_view text, size_t kept); // all but the last characters

#pragma once

// Text in other code pages than the program's own, for files that others read; simplified and traditional characters.

#include <string>
#include <string_view>

enum CodePage { CP_GBK = 936, CP_BIG5 = 950, CP_UTF16 = 1200, CP_UTF16BE = 1201, CP_UTF7 = 65000, CP_UTF8 = 65001 };

// No byte-order mark is read or written. What can't be read, or the code page lacks, becomes '?'. Empty for other code pages.
std::u16string MultiByteToWideChar(int codePage, std::string_view bytes);
std::string WideCharToMultiByte(int codePage, std::u16string_view wide);

// The text of a file that another program wrote: in UTF-16, UTF-8 or GBK.
std::string ReadForeignText(std::string_view file);

// The plain letter, digit or sign that a full-width one at the start of a GBK text shows; 0 for any other character.
char HalfWidth(std::string_view gbk);

// GBK, which holds both scripts. A character whose counterpart it lacks stays as it is.
enum ChineseScript { LCMAP_SIMPLIFIED_CHINESE, LCMAP_TRADITIONAL_CHINESE };
std::string LCMapString(ChineseScript script, std::string_view gbk);

#pragma once

// The utility library's calls: digests, Base64, enciphered settings files, pinyin initials. Texts are GBK. Its keyboard for
// the mouse lies in softkey/.

#include "platform/base/Types.h"

#include <string>
#include <string_view>

// The MD5 digest as 32 small hexadecimal digits and a zero byte.
void MD5_Buffer(const void* data, size_t length, char* digest);
std::string MD5_Text(std::string_view data);

// Non-zero on success.
int Base64Encode(std::string_view text, std::string& coded);

// The first letters of a name's syllables, at most this many. The text is valid until the thread's next call.
const char* GetPYStr(std::string_view name, int maximum);

// A settings file that is enciphered (see QzvIni.h) or plain. All keys are read, then it is closed.
struct QzvIni;
using HQZVINI = const QzvIni*;
HQZVINI OpenQzvIni(std::string_view path, std::string_view passPhrase); // null when there is none or it is damaged
int GetQZVProfileInt(const char* section, const char* key, int missing, HQZVINI file);
size_t GetQZVProfileString(const char* section, const char* key, const char* missing, char* buffer, size_t size, HQZVINI file);
void CloseQzvIni(HQZVINI file);

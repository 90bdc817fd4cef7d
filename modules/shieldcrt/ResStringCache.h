#pragma once

// Texts by number at addresses that hold until the cache is reset. For the windows' thread alone.

#include "platform/base/Modules.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

class CResStringCache
{
public:
    virtual ~CResStringCache() = default;

    void Init(HMODULE instance, size_t bufferSize);
    void Reset(HMODULE instance);          // texts come from this module now; null: from that of Init
    void UseLibrary(const char* fileName); // the same with a library that it loads; null: none
    const char* GetString(int id);         // empty when there is no such text, or no room for it

private:
    void FreeOwnLibrary();

    HMODULE m_defaultModule = nullptr;
    HMODULE m_module = nullptr;
    HMODULE m_library = nullptr;
    std::unordered_map<std::uint16_t, const char*> m_texts;
    std::vector<char> m_buffer;
    size_t m_used = 0;
};

// The one cache that a module asks. Null uninstalls it.
void InstallResStringCache(CResStringCache* cache, HMODULE instance, size_t bufferSize);
void ResetResStrings(HMODULE instance);
const char* GetResString(int id);

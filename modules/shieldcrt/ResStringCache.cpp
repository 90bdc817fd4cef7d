#include "modules/shieldcrt/ResStringCache.h"

#include "platform/base/ModuleStrings.h"
#include "platform/base/Text.h"

#include <utility>

static CResStringCache* g_installed = nullptr;

void CResStringCache::Init(HMODULE instance, size_t bufferSize)
{
    m_defaultModule = instance;
    m_buffer.resize(bufferSize);
    Reset(nullptr);
}

void CResStringCache::Reset(HMODULE instance)
{
    m_module = instance ? instance : m_defaultModule;
    m_texts.clear();
    std::ranges::fill(m_buffer, '\0');
    m_used = 0;
    if (m_library != m_module)
        FreeOwnLibrary();
}

void CResStringCache::UseLibrary(const char* fileName)
{
    FreeOwnLibrary();
    m_library = fileName ? LoadLibrary(fileName) : nullptr;
    Reset(m_library);
}

const char* CResStringCache::GetString(int id)
{
    constexpr size_t leastRoom = 2; // a character and its terminator
    const auto key = static_cast<std::uint16_t>(id);
    if (const auto known = m_texts.find(key); known != m_texts.end())
        return known->second;
    const size_t room = m_buffer.size() - m_used;
    if (room < leastRoom)
        return "";

    char* const place = m_buffer.data() + m_used;
    text::SetField(place, room, LoadString(m_module, key));
    m_used += std::strlen(place) + 1;
    return m_texts[key] = place;
}

void CResStringCache::FreeOwnLibrary()
{
    if (m_library)
        FreeLibrary(std::exchange(m_library, nullptr));
}

void InstallResStringCache(CResStringCache* cache, HMODULE instance, size_t bufferSize)
{
    if (g_installed)
        g_installed->UseLibrary(nullptr);
    g_installed = cache;
    if (cache)
        cache->Init(instance, bufferSize);
}

void ResetResStrings(HMODULE instance)
{
    if (g_installed)
        g_installed->Reset(instance);
}

const char* GetResString(int id) { return g_installed ? g_installed->GetString(id) : ""; }

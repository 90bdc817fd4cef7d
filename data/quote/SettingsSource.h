#pragma once

// One settings file to read from, plain or enciphered: readers of lists that lie in either need not know which.

#include <string>
#include <string_view>

struct QzvIni;

class CSettingsSource
{
public:
    explicit CSettingsSource(std::string_view plainFile) : m_path(plainFile) {}
    CSettingsSource(std::string_view file, std::string_view passPhrase); // enciphered, or plain text under the same name
    ~CSettingsSource();
    CSettingsSource(const CSettingsSource&) = delete;
    CSettingsSource& operator=(const CSettingsSource&) = delete;

    bool IsOpen() const { return !m_isEnciphered || m_file; }

    // The value is cut to one byte less than the buffer that it is meant for.
    std::string Text(const char* section, std::string_view key, size_t bufferBytes, const char* missing = "") const;
    int Number(const char* section, std::string_view key, int missing = 0) const;

private:
    std::string m_path;
    bool m_isEnciphered = false;
    const QzvIni* m_file = nullptr;
};

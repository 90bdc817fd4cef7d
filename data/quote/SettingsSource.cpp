#include "data/quote/SettingsSource.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

CSettingsSource::CSettingsSource(std::string_view file, std::string_view passPhrase)
    : m_path(file), m_isEnciphered(true), m_file(OpenQzvIni(file, passPhrase))
{}

CSettingsSource::~CSettingsSource()
{
    if (m_file)
        CloseQzvIni(m_file);
}

std::string CSettingsSource::Text(const char* section, std::string_view key, size_t bufferBytes, const char* missing) const
{
    const std::string name(key);
    std::string buffer(bufferBytes, '\0');
    const size_t length = m_isEnciphered
        ? GetQZVProfileString(section, name.c_str(), missing, buffer.data(), bufferBytes, m_file)
        : GetPrivateProfileString(section, name.c_str(), missing, buffer.data(), bufferBytes, m_path.c_str());
    buffer.resize(length);
    return buffer;
}

int CSettingsSource::Number(const char* section, std::string_view key, int missing) const
{
    const std::string name(key);
    return m_isEnciphered ? GetQZVProfileInt(section, name.c_str(), missing, m_file)
                          : GetPrivateProfileInt(section, name.c_str(), missing, m_path.c_str());
}

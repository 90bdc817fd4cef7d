/*
 * Reads and writes through the system's profile functions, with the set file and a section that
 * each call may replace.
 */
#include "data/store/settings/IniSection.h"

#include "platform/base/Ini.h"

int CIniSection::GetInt(const char* key, int missing, const char* section) const
{
    return GetPrivateProfileInt(SectionOr(section), key, missing, m_file.c_str());
}

void CIniSection::WriteInt(int value, const char* key, const char* section) const
{
    WritePrivateProfileString(SectionOr(section), key, std::to_string(value).c_str(), m_file.c_str());
}

void CIniSection::GetString(std::string& text, const char* key, const char* missing, const char* section) const
{
    char buffer[1000];
    // The returned length leaves out the terminating null, so a missing or empty value gives an
    // empty text.
    text.assign(buffer, GetPrivateProfileString(SectionOr(section), key, missing, buffer, sizeof buffer, m_file.c_str()));
}

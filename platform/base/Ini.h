#pragma once

// Settings files: [section] and key=value, names without regard to case. Lines that nobody asked to change stay as
// they are. Files are kept in memory and read again when they changed on the disk; writing replaces a file whole.

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Copies the value, without quotes around it, cut to the buffer at a whole character; returns its length.
size_t GetPrivateProfileString(const char* section, const char* key, const char* missing, char* buffer, size_t size, const char* file);
int GetPrivateProfileInt(const char* section, const char* key, int missing, const char* file);

// A null value deletes the key, a null key the section. False when the file could not be written; it is then unchanged.
bool WritePrivateProfileString(const char* section, const char* key, const char* value, const char* file);

namespace ini
{

std::string GetText(std::string_view file, std::string_view section, std::string_view key, std::string_view missing = {});
int GetInt(std::string_view file, std::string_view section, std::string_view key, int missing = 0);
bool Has(std::string_view file, std::string_view section, std::string_view key);
bool SetText(std::string_view file, std::string_view section, std::string_view key, std::string_view value);
bool SetInt(std::string_view file, std::string_view section, std::string_view key, int value);
bool DeleteKey(std::string_view file, std::string_view section, std::string_view key);
bool DeleteSection(std::string_view file, std::string_view section);

struct Entry
{
    std::string key;
    std::string value;
};
std::vector<std::string> Sections(std::string_view file);                    // in file order
std::vector<Entry> Entries(std::string_view file, std::string_view section); // in file order; of equal keys the first, as everywhere

// Settings files in and below a folder that the user may not write keep his changes in a folder of his own, as files of
// the same names; every reader sees both. For the install folder: set it once, at the start.
void SetOverlayFolder(std::string_view folder, std::string_view ownFolder);

// Many keys at once: the file is written when the outermost batch ends, once, whole.
class CBatch
{
public:
    explicit CBatch(std::string_view file);
    ~CBatch();
    CBatch(const CBatch&) = delete;
    CBatch& operator=(const CBatch&) = delete;
    bool Commit(); // true when the file holds all changes; also called by the destructor

private:
    std::string m_file;
    bool m_open = true;
    bool m_written = false;
};

} // namespace ini

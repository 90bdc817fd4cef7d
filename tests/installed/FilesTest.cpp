// What an installation holds.

#include "platform/base/Text.h"
#include "tests/installed/Installed.h"

namespace
{

// From the folder, with those in its folders.
std::vector<fs::path> FilesIn(const fs::path& folder)
{
    std::vector<fs::path> found;
    // The iterator does not descend into linked folders. Paths are kept relative so that a list
    // made from one folder can be looked up in another.
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            found.push_back(entry.path().lexically_relative(folder));
    return found;
}

std::optional<std::string> Read(const fs::path& file) { return files::Read(files::FromNativePath(file)); }

bool IsCode(const fs::path& file)
{
    // The ending is checked first, so that a shell is started only for files that may be code. The
    // empty ending stands for programs without one.
    const bool mayBeCode = std::ranges::count(std::array { ".dll", ".so", ".exe", ".qzv", "" }, file.extension().native()) > 0;
    return mayBeCode && Shell("head -c 4 " + Quoted(file)) == "\177ELF"; // some settings end in ".dll", too
}

TEST(InstalledFiles, NoLibraryAndNoShippedFileIsLeftBehind)
{
    // Read gives an empty optional for a file that is absent, which differs from the contents of
    // the shipped one, so a missing file fails here just like a changed one.
    for (const fs::path& file : FilesIn("install"))
        EXPECT_TRUE(Read(InstalledFolder() / file) == Read("install" / file)) << file;

    for (const fs::path& file : FilesIn(BuiltFolder())) {
        const bool isLibrary = file.extension() == ".dll" || file.extension() == ".so";
        const bool isForTests = file.parent_path() == "samples";
        EXPECT_TRUE(!isLibrary || isForTests || fs::exists(InstalledFolder() / file)) << file;
    }

    for (const char* file : { "applications/terminal.desktop", "icons/hicolor/scalable/apps/market-terminal.svg" })
        EXPECT_TRUE(fs::exists(InstalledFolder() / "../../share" / file)) << file;
}

TEST(InstalledFiles, NeedNothingOfTheBuild)
{
    int checked = 0;
    for (const fs::path& file : FilesIn(InstalledFolder())) {
        if (!IsCode(InstalledFolder() / file))
            continue;
        // ldd names the file that each library resolves to, or says "not found"; LC_ALL=C keeps
        // that wording in English. Shell clears LD_LIBRARY_PATH, so the libraries must be found as
        // they would be for a user.
        const std::string needed = text::ToUtf8(Shell("LC_ALL=C ldd " + Quoted(InstalledFolder() / file)));
        for (const std::string& fault : { std::string("not found"), BuiltFolder().native() + "/" })
            EXPECT_EQ(needed.find(fault), needed.npos) << file << " needs\n" << needed;
        ++checked;
    }
    // Without this the test would pass if IsCode recognised no file at all.
    EXPECT_GT(checked, 0);
}

} // namespace

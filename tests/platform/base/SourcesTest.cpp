/*
 * Walks the tree from the current folder and looks for forbidden includes in each .h and .cpp file
 * outside the skipped folders.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

// #include <QtGui/QImage>, <qimage.h>, "platform/ui/native/Window.h"
static bool ReachesBeneath(std::string line)
{
    std::erase(line, ' ');
    if (!line.starts_with("#include"))
        return false;
    // sizeof counts the closing null, so 9 skips the eight characters of #include and the bracket
    // or quote; min keeps a bare #include from making substr throw.
    const std::string name = line.substr(std::min(line.size(), sizeof "#include"));
    const bool isSystem = line[sizeof "#include" - 1] == '<';
    // <QtGui/QImage> is caught by its capital and <qimage.h> by its ending, while <queue> passes.
    return name.starts_with("platform/ui/native/") || (isSystem && (name[0] == 'Q' || (name[0] == 'q' && name.find(".h>") != name.npos)));
}

// The layer is the only code that knows the library beneath it: all else must go on unchanged if that is ever replaced.
TEST(Sources, OnlyTheLayerIncludesTheHeadersBeneathIt)
{
    size_t files = 0;
    for (auto entry = std::filesystem::recursive_directory_iterator("."); entry != std::filesystem::recursive_directory_iterator();
         ++entry) {
        const std::string path = entry->path().lexically_normal().generic_string();
        if (entry->is_directory()
            && (path == "platform" || path == "tests/platform" || path == "bench/platform" || path == "build" || path == ".git")) {
            // continue alone would skip the folder's entry but still walk into it.
            entry.disable_recursion_pending();
            continue;
        }
        if (!path.ends_with(".h") && !path.ends_with(".cpp"))
            continue;
        ++files;
        std::ifstream source(path);
        int number = 0;
        for (std::string line; std::getline(source, line);) {
            ++number;
            EXPECT_FALSE(ReachesBeneath(line)) << path << ":" << number << ": " << line;
        }
    }
    EXPECT_GT(files, 10u) << "run from the project's folder";
}

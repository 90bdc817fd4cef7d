/*
 * Walks the source folders, relative to the working directory, and fails on each line that
 * includes a header starting with Q.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

TEST(House, TheLayerAloneKnowsQt)
{
    int sources = 0;
    for (const char* room : { "bench", "data", "modules", "programs", "quotehost", "tests" })
        for (const auto& entry : std::filesystem::recursive_directory_iterator(room)) {
            const std::string path = entry.path().native();
            // Tests and benches of the layer itself may use Qt.
            const bool looksBehind = path.starts_with("tests/platform/") || path.starts_with("bench/platform/");
            if ((!path.ends_with(".cpp") && !path.ends_with(".h")) || looksBehind)
                continue;
            ++sources;
            std::ifstream file(path);
            for (std::string line; std::getline(file, line);)
                EXPECT_FALSE(line.starts_with("#include <Q")) << path << ": " << line;
        }
    // A filter that skipped nearly everything would otherwise pass unnoticed.
    EXPECT_GT(sources, 100);
}

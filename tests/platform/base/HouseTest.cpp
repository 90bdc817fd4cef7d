#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

TEST(House, TheLayerAloneKnowsQt)
{
    int sources = 0;
    for (const char* room : { "bench", "data", "modules", "programs", "quotehost", "tests" })
        for (const auto& entry : std::filesystem::recursive_directory_iterator(room))
        {
            const std::string path = entry.path().native();
            if ((!path.ends_with(".cpp") && !path.ends_with(".h")) || path.starts_with("tests/platform/")) // those look behind it
                continue;
            ++sources;
            std::ifstream file(path);
            for (std::string line; std::getline(file, line);)
                EXPECT_FALSE(line.starts_with("#include <Q")) << path << ": " << line;
        }
    EXPECT_GT(sources, 100);
}

#pragma once

// For what happens only with a real desktop: the test that runs does so once more, on a virtual screen.

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <string_view>

inline bool IsOnScreen() { return std::getenv("QT_QPA_PLATFORM") == std::string_view("xcb"); }

inline int RunOnScreen()
{
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string command = R"(
        number=$(mktemp)
        Xvfb -screen 0 800x600x24 -nolisten tcp -noreset -displayfd 4 4>$number 2>/dev/null &
        until [ -s $number ] || ! kill -0 $!; do sleep 0.1; done
        GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 DISPLAY=:$(cat $number) QT_QPA_PLATFORM=xcb /proc/$PPID/exe --gtest_filter=)"
        + std::string(test.test_suite_name()) + "." + test.name() + "; result=$?; kill $!; rm -f $number; exit $result";
    return std::system(command.c_str());
}

#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

namespace
{

// What a test leaves on its way, such as the release of its last key, would reach the windows of the next one.
struct RestAfterEach : testing::EmptyTestEventListener
{
    void OnTestEnd(const testing::TestInfo&) override { CRobot().Rest(); }
};

const bool g_rests = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new RestAfterEach);
    return true;
}();

} // namespace

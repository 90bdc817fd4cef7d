#include "platform/ui/Art.h"

#include <gtest/gtest.h>

// Other deliverables may have no icons; the terminal has, or the check of its art would look at nothing.
TEST(Art, OfTheTerminalIsLinkedIn) { EXPECT_FALSE(Icons::All().empty()); }

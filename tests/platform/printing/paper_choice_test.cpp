#include "platform/printing/paper_choice.h"

#include <gtest/gtest.h>

namespace {

using platform::SystemPaper;

TEST(PaperChoice, TakesTheSmallestPaperThatHasRoom) {
    const std::vector<SystemPaper> papers = {
        {"A4", 2100, 2970, false},         {"A3", 2970, 4200, false}, {"B4", 2500, 3530, false},
        {"C4 envelope", 2290, 3240, true}, {"A5", 1480, 2100, false},
    };
    struct Case {
        int width, length;
        const char* paper;
    };
    const Case cases[] = {
        {2100, 2970, "A4"},          {1480, 2100, "A5"},
        {1700, 2400, "A4"},                              // the usual one has room
        {2286, 3048, "B4"},                              // 9 x 12 inches; no envelope
        {2290, 3240, "C4 envelope"},                     // who has such pages wants it
        {2961, 4188, "A3"},
        {3103, 4330, "A3"}, // none has room: there it is largest
    };
    for (const Case& each : cases)
        EXPECT_EQ(platform::ChoosePaper(papers, each.width, each.length).media, each.paper)
            << each.width << " x " << each.length;
}

} // namespace

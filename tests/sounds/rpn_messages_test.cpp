/*
 * Checks the controller messages that set tuning and bend range against lists written as
 * hexadecimal numbers.
 */
#include "sounds/rpn_messages.h"

#include <gtest/gtest.h>

namespace {

// Status, controller and value, as hexadecimal digits.
RPNMessages Messages(std::initializer_list<uint32_t> messages) {
    RPNMessages packed;
    for (const uint32_t message : messages)
        packed.push_back(PackMessage(message >> 16, message >> 8, message));
    return packed;
}

} // namespace

TEST(RPNMessages, SetTuningAndBend) {
    // Cents are spread over 14 bits around 8192: 50 gives 8192 + 4096 = 12288, sent as 0x60 and
    // 0x00, while 100 stops at 16383.
    EXPECT_EQ(FineTuningRPN(2, 50), Messages({0xB26500, 0xB26401, 0xB20660, 0xB22600}));
    EXPECT_EQ(FineTuningRPN(0, -100), Messages({0xB06500, 0xB06401, 0xB00600, 0xB02600}));
    EXPECT_EQ(FineTuningRPN(0, 100), Messages({0xB06500, 0xB06401, 0xB0067F, 0xB0267F}));
    // Only whole semitones count: -250 cents become 64 - 2 = 0x3E.
    EXPECT_EQ(CoarseTuningRPN(0, -250), Messages({0xB06500, 0xB06402, 0xB0063E}));
    EXPECT_EQ(PitchBendSensitivityRPN(15, 12), Messages({0xBF6500, 0xBF6400, 0xBF060C, 0xBF2600}));
}

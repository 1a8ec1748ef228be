/*
 * Builds the control changes that set the bend range and the tuning of a channel. The three public
 * functions only work out data values; SetParameter puts the selection of the parameter in front
 * of them. That order is needed because a receiver applies data to the parameter selected last.
 */
#include "sounds/rpn_messages.h"

#include <algorithm>

namespace {

constexpr int kDataHigh = 6;
constexpr int kDataLow = 38;
constexpr int kNumberLow = 100;
constexpr int kNumberHigh = 101;

enum Parameter { kPitchBendSensitivity, kFineTuning, kCoarseTuning };

struct Setting {
    int controller;
    int value;
};

RPNMessages SetParameter(int channel, Parameter parameter, std::initializer_list<Setting> data) {
    const int status = kControlChange | channel;
    RPNMessages messages = {PackMessage(status, kNumberHigh, 0),
                            PackMessage(status, kNumberLow, parameter)};
    for (const Setting& setting : data)
        messages.push_back(PackMessage(status, setting.controller, setting.value));
    return messages;
}

} // namespace

RPNMessages PitchBendSensitivityRPN(int channel, int semitones, double cents) {
    return SetParameter(channel, kPitchBendSensitivity,
                        {{kDataHigh, semitones}, {kDataLow, static_cast<int>(cents)}});
}

RPNMessages FineTuningRPN(int channel, double cents) {
    constexpr int kInTune = 8192;
    constexpr int kHighest = 16383; // a semitone up would be one more
    // 100 cents are 8192 steps. 50 cents give 12288, sent as 96 and 0; 100 cents would give 16384,
    // which no longer fits 14 bits, and are clamped.
    const int value = std::clamp(kInTune + static_cast<int>(cents * kInTune / 100), 0, kHighest);
    return SetParameter(channel, kFineTuning, {{kDataHigh, value >> 7}, {kDataLow, value & 127}});
}

RPNMessages CoarseTuningRPN(int channel, double cents) {
    constexpr int kInTune = 64;
    // The cast cuts towards zero, so 250 cents give 66 and -250 give 62.
    const int value = std::clamp(kInTune + static_cast<int>(cents / 100), 0, 127);
    return SetParameter(channel, kCoarseTuning, {{kDataHigh, value}});
}

/*
 * Feeds pedal messages to the recorder as if they were played, lets it write them into an empty
 * score, and compares the texts that stand in the bars afterwards.
 */
#include "app/playback/played_controls.h"

#include "core/text/text_buffer.h"
#include "score/text/text_item.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Bars count from 1 until there is none. Each text becomes "bar.position words; ", as in "1.101 ~C
// 64,70; ".
std::string TextsOf(const Stave& stave) {
    std::string texts;
    for (int bar = 1; stave.GetBarAt(bar); ++bar)
        for (const Item* const item : stave.GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::Text) {
                const String& words = static_cast<const Text&>(*item).GetStyledString().GetText();
                texts += std::to_string(bar) + "." + std::to_string(item->Position()) + " " +
                         Utf8Buffer(TextRef(words)).Chars() + "; ";
            }
    return texts;
}

} // namespace

// A pedal that tells every step between is up or down; another recording takes its place.
TEST(PlayedControls, ArePlayedAgainUntilTheyAreReplaced) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    const Stave& stave = music.GetStaveAt(0);
    // Each value comes one position after the one before. With a start of 100, the 70 stands at
    // 101 and the 20 at 104; those are the only two that cross 64, so the others leave no text.
    const auto record = [&](int32_t start, std::initializer_list<int> values) {
        const MIDIImportOptions options;
        PlayedControls controls(options);
        int32_t position = start;
        for (const int value : values)
            controls.Take({0, PackMessage(kControlChange, kPedalController, value)}, position++);
        controls.Write(stave, start, 2048, true, EditContext());
    };
    record(100, {10, 70, 127, 90, 20, 0});
    EXPECT_EQ(TextsOf(stave), "1.101 ~C 64,70; 1.104 ~C 64,20; ");
    record(1024, {127});
    EXPECT_EQ(TextsOf(stave), "1.101 ~C 64,70; 1.104 ~C 64,20; 2.0 ~C 64,127; ");
    // Starts before all that was recorded, so the texts of both bars go. The 0 at the start
    // changes nothing; the 80 at position 1 does.
    record(0, {0, 80});
    EXPECT_EQ(TextsOf(stave), "1.1 ~C 64,80; ");
}

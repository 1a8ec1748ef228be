/*
 * Checks how a PendingItemList sorts, merges, measures and compares its items, and when
 * OpenTuplets takes a tuplet as finished. Crotchet makes the chords, and PositionsOf reduces a
 * list to its positions so that one comparison covers the whole order. Positions and lengths are
 * counted in the same unit, 256 to a crotchet.
 */
#include "score/signatures/tuplet.h"
#include "support/test_score.h"
#include "transcription/open_tuplets.h"
#include "transcription/pending_item_list.h"

#include <gtest/gtest.h>

namespace {

// A step of the scale, not a key: step 35 sounds at pitch 120, twice the MIDI key 60.
constexpr int kC = 35;

PendingItem Crotchet(int32_t position, int step = kC) {
    return PendingItem(*MakeChord(0, {step}), position);
}

std::vector<int32_t> PositionsOf(const PendingItemList& list) {
    std::vector<int32_t> positions;
    for (const PendingItem& item : list.Items())
        positions.push_back(item.position);
    return positions;
}

} // namespace

TEST(PendingItemList, KeepsOrderAndCounts) {
    PendingItemList list;
    EXPECT_EQ(list.GetMeanPitch(), 0);
    EXPECT_EQ(list.GetStart(), -1);
    for (const int position : {512, 0, 256})
        list.InsertSorted(Crotchet(position, kC + position / 256));
    // Inserted last, the tuplet still has to stand before the chord that shares its position.
    list.InsertSorted(PendingItem(Tuplet(0), 256));
    EXPECT_EQ(PositionsOf(list), (std::vector<int32_t>{0, 256, 256, 512}));
    EXPECT_EQ(list.Items()[1].GetItem().TypeId(), TypeCode::Tuplet);
    EXPECT_EQ(list.GetLowestPitch(), 120);
    // The chords have the pitches 120, 124 and 128; the tuplet must not count in the mean.
    EXPECT_EQ(list.GetMeanPitch(), 124);
    EXPECT_EQ(list.GetEnd(), 768);
    EXPECT_EQ(list.GetDurationSum(), 768);
    list.Remove(3);
    EXPECT_EQ(list.GetNoteCount(), 3);
}

TEST(PendingItemList, MergesWithTheTupletsOfTheFirst) {
    PendingItemList lists[2];
    for (int i = 0; i < 2; ++i) {
        lists[i].Append(PendingItem(Tuplet(0), 0));
        lists[i].Append(Crotchet(i * 100));
    }
    // With true, one tuplet is left beside the chords of both lists; with false both tuplets stay,
    // which makes four items.
    EXPECT_EQ(PositionsOf(PendingItemList::Merge(lists, true)), (std::vector<int32_t>{0, 0, 100}));
    EXPECT_EQ(PendingItemList::Merge(lists, false).Count(), 4);
}

TEST(PendingItemList, FindsWhatDiffers) {
    PendingItemList old;
    PendingItemList other;
    for (const int position : {0, 256, 512})
        old.Append(Crotchet(position));
    other.Append(Crotchet(0));
    other.Append(Crotchet(300));
    other.Append(Crotchet(512, kC + 1));
    // Position 0 agrees; the unmatched 256 and 300 count 2 each, and the other step at 512 counts
    // 1.
    EXPECT_EQ(old.CountDifferences(other), 2 + 2 + 1);
    EXPECT_EQ(PendingItemList().CountDifferences(other), 0);
}

TEST(OpenTuplets, EndWithTheirTime) {
    OpenTuplets open;
    const PendingItem outer(Tuplet(0, 1, 3, 2, 256), 0); // three crotchets in the time of a minim
    const PendingItem inner(Tuplet(0, 1, 3, 2, 128), 0);
    open.Enter(outer);
    open.Enter(inner);
    // The inner tuplet lasts 2 * 128 = 256 units and ends here, but the outer one runs on to 512.
    open.Enter(Crotchet(256));
    EXPECT_FALSE(open.IsEmpty());
    open.Enter(Crotchet(512));
    EXPECT_TRUE(open.IsEmpty());
}

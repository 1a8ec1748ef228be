/*
 * Checks how loud each note is played, by writing short scores, adding dynamics, hairpins and
 * words, and comparing the velocities in playing order. The numbers build on each other: a note
 * with no dynamic has 76, and pp, p, mf, f and ff give 31, 48, 86, 100 and 115. Where a hairpin or
 * a word leads from one to another, the notes between get values in proportion to their time. Some
 * tests pass an order of bars as well, to see what repeats do.
 */
#include "playback/played_score.h"

#include "score/items/user_property.h"

#include <gtest/gtest.h>

using Velocities = std::vector<int>;

TEST(PlayedDynamics, AHairpinLeadsFromOneDynamicToTheNext) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.Write(0, 2, 1, "c4/4 r/4 r/2");
    score.AddText(0, 1, 0, u"mf");
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
    // No dynamic follows, so the hairpin rises by an amount of its own, here 13 from the 86 of mf,
    // and the next bar keeps the level reached.
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{86, 89, 92, 95, 99}));
}

TEST(PlayedDynamics, ADynamicUnderTheLastNoteEndsItsHairpin) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.Write(0, 2, 1, "c4/1");
    score.AddText(0, 1, 0, u"p");
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
    score.AddText(0, 1, 768, u"f");
    // The f stands at 768, before the hairpin's end, so the way from 48 to 100 takes three
    // crotchets and not four, about 17 each. The next bar stays at 100.
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{48, 65, 82, 100, 100}));
}

TEST(PlayedDynamics, AHairpinArrivesAtTheNextDynamicUnlessThatIsASuddenOne) {
    const struct {
        // After a crescendo from mf, ff is a goal, and the notes climb to 115 by about 7 each. A p
        // cannot be reached by growing, so the hairpin rises as if nothing followed and the p then
        // sets in at once.
        const WChar* next;
        Velocities velocities;
    } cases[] = {{u"ff", {86, 93, 100, 108, 115}}, {u"p", {86, 89, 92, 95, 48}}};
    for (const auto& row : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
        score.Write(0, 2, 1, "c4/4 r/4 r/2");
        score.AddText(0, 1, 0, u"mf");
        score.AddText(0, 2, 0, row.next);
        score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
        EXPECT_EQ(VelocitiesOf(score.music), row.velocities);
    }
}

TEST(PlayedDynamics, CrescLeadsToTheNextDynamicUnlessAHairpinDoes) {
    for (const bool hasHairpin : {false, true}) {
        PlayedScore score;
        for (int bar = 1; bar <= 3; ++bar)
            score.Write(0, bar, 1, "c4/2 c4/2");
        score.AddText(0, 1, 0, u"p");
        score.AddText(0, 1, 0, u"poco a poco cresc.");
        score.AddText(0, 3, 0, u"f");
        score.AddText(0, 3, 512, u"dim.");
        if (hasHairpin) score.AddLine(0, 1, 0, 2 * kWholeNote, StyleIds::LineStaffHairpinCrescendo);
        // From 48 to 100 over four minims is 13 each. The hairpin covers the same two bars as the
        // word, and the equal result shows that the two do not add up. The last note stands where
        // "dim." begins and is not softer yet.
        EXPECT_EQ(VelocitiesOf(score.music), (Velocities{48, 61, 74, 87, 100, 100}));
    }
}

TEST(PlayedDynamics, NothingGoesOnIntoTheNextSong) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2~");
    score.Write(0, 2, 1, "c4/2 c4/2");
    score.Write(0, 3, 1, "c4/1");
    score.AddText(0, 1, 0, u"pp");
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
    score.AddText(0, 2, 0, u"ff");
    score.AddText(0, 2, 0, u"~P45");
    // The low byte of a channel message is its status, and the byte above it the first data byte.
    // Status 0xc0 is a program change, with the channel in the lower four bits, which the mask
    // drops.
    const auto findSounds = [&] {
        std::vector<int> programs;
        for (const MIDIEvent& event : Render(score.music))
            if (event.kind == EventKind::Channel && (event.message & 0xf0) == 0xc0)
                programs.push_back(static_cast<int>(event.message >> 8 & 0xff));
        return programs;
    };
    // The tie joins two of the five written notes, so four are struck; the second is halfway from
    // 31 to 115.
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{31, 73, 115, 115}));
    const std::vector<int> sounds = findSounds();
    ASSERT_EQ(sounds.size(), 2);
    score.BeginSong(2);
    score.BeginSong(3);
    // With each bar a song of its own, the tie is cut and five notes are struck. The hairpin no
    // longer sees the ff, so it reaches only 38 midway, and the last bar falls back to 76 and to
    // the first sound.
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{31, 38, 115, 115, 76}));
    EXPECT_EQ(findSounds(), (std::vector{sounds[0], sounds[1], sounds[0]}));
}

TEST(PlayedDynamics, HairpinsComeOutOfSilenceAndGoThere) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.Write(0, 2, 1, "c4/4 c4/4 c4/4 c4/4");
    score.Write(0, 3, 1, "c4/4 r/4 r/2");
    score.AddText(0, 2, 0, u"f");
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendoFromsilence);
    score.AddLine(0, 2, 0, kWholeNote, StyleIds::LineStaffHairpinDiminuendoTosilence);
    // Silence is played as 1, since a MIDI note-on with velocity 0 means note-off. After the fall
    // the f holds again, so the last note has 100.
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{1, 25, 50, 75, 100, 75, 50, 25, 100}));
}

TEST(PlayedDynamics, VoicesHaveTheirOwn) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/2 c5/2");
    score.Write(0, 1, 2, "c4/1");
    score.AddText(0, 1, 0, u"ff");
    // From here the ff belongs to voice 2 alone. Of the two notes at 0 only its c4 gets 115, and
    // voice 1 stays at 76.
    score.music.GetStaveAt(0).GetBarAt(1)->Items().At(0)->StoreVoices(2);
    EXPECT_EQ(VelocitiesOf(score.music), (Velocities{76, 115, 76}));
}

TEST(PlayedDynamics, ThoseBetweenTheStavesOfAPianoCountForBoth) {
    PlayedScore score(3);
    score.JoinAsPiano();
    for (int i = 0; i < 3; ++i)
        score.Write(i, 1, 1, "c4/2 c4/2");
    score.AddText(0, 1, 0, u"ff", StyleIds::TextStaffExpression, -200);
    // On the second stave the same offset leads away from the first one, so this p counts for its
    // own stave only: the first keeps 115. The third stave is not part of the piano and stays at
    // 76.
    score.AddText(1, 1, 512, u"p", StyleIds::TextStaffExpression, -200);
    EXPECT_EQ(VelocitiesOf(score.music, 0), (Velocities{115, 115}));
    EXPECT_EQ(VelocitiesOf(score.music, 1), (Velocities{115, 48}));
    EXPECT_EQ(VelocitiesOf(score.music, 2), (Velocities{76, 76}));
    // Those of another voice than the first belong to their stave.
    score.Write(1, 1, 2, "c3/1");
    score.music.GetStaveAt(0).GetBarAt(1)->Items().At(0)->StoreVoices(2);
    EXPECT_EQ(VelocitiesOf(score.music, 1), (Velocities{76, 76, 48}));
}

TEST(PlayedDynamics, AHairpinLeadsToWhatStandsAtTheOtherHandsStave) {
    PlayedScore score(2);
    score.JoinAsPiano();
    for (int i = 0; i < 2; ++i)
        score.Write(i, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    constexpr int between = 200;
    score.AddText(0, 1, 0, u"p", StyleIds::TextStaffExpression, -between);
    Line& hairpin = score.AddLine(0, 1, 0, 768, StyleIds::LineStaffHairpinCrescendo);
    hairpin.SetDy(-between, BarEditContext(EditContext(), 1));
    // The opposite offset puts this ff between the staves too, so it ends the hairpin for both
    // hands.
    score.AddText(1, 1, 768, u"ff", StyleIds::TextStaffExpression, between);
    for (int i = 0; i < 2; ++i) {
        const Velocities velocities = VelocitiesOf(score.music, i);
        // The third note, at 512, is two thirds of the way through a hairpin of 768, so about 92.
        EXPECT_NEAR(velocities[2], 48 + (115 - 48) * 2 / 3, 3) << i;
        EXPECT_EQ(velocities[3], 115) << i;
    }
}

TEST(PlayedDynamics, ArticulationsShapeTheirChordAlone) {
    PlayedScore score;
    auto& marks = score.Options().Articulations();
    marks.resize(16);
    // The first number is the length in percent: a crotchet of 256 with mark 1 sounds for 128.
    marks[1] = {50, 0, 0, 0};   // staccato
    marks[4] = {150, 10, 0, 0}; // tenuto
    marks[5] = {100, 10, 0, 0}; // accent
    Bar& bar = score.Write(0, 1, 1, "c4/4!1 d4/4!5 e4/4 f4/4!1");
    const EditContext edit;
    // Bit n stands for mark n, so the last chord has marks 1 and 4. Their lengths multiply, 50% of
    // 150% being 75%, so it sounds for 192, from 768 to 960. The unmarked e4 before it keeps its
    // full length and 76.
    static_cast<NoteRest&>(*bar.Items().At(3)).SetArtic(1 << 1 | 1 << 4, bar.Context(edit));
    EXPECT_EQ(NotesOf(score.music),
              (std::vector<PlayedNote>{
                  {0, 128, 60, 76}, {256, 512, 62, 88}, {512, 768, 64, 76}, {768, 960, 65, 88}}));
}

TEST(PlayedDynamics, ARepeatInABarLeavesItsDynamicsAlone) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.AddText(0, 1, 0, u"pi\u00f9 f");
    const int16_t middle = 512;
    // The word makes the music louder than it was, so applying it a second time at the middle
    // would raise the last two notes above those of a single pass.
    const Velocities velocities =
        VelocitiesOf(score.music, {{.bar = 1, .end = middle}, {.bar = 1, .start = middle}});
    EXPECT_EQ(velocities, VelocitiesOf(score.music));
    EXPECT_GT(velocities.front(), 76); // louder than without a word
}

TEST(PlayedDynamics, GoingBackIntoABarAddsNothingTwice) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.AddText(0, 1, 0, u"pi\u00f9 f");
    const PerformanceOrderEntry fromMiddle{.bar = 1, .start = 512};
    // Four notes and then the last two again make six, all as loud as the first.
    EXPECT_EQ(VelocitiesOf(score.music, {{.bar = 1}, fromMiddle}),
              std::vector<int>(6, VelocitiesOf(score.music).front()));
}

TEST(PlayedDynamics, ASforzatoIsOfOneNote) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.AddText(0, 1, 0, u"p");
    score.AddText(0, 1, 256, u"sfz");
    score.Write(0, 2, 1, "c4/4 c4/4 c4/2");
    score.AddText(0, 2, 0, u"fp");
    // The sfz lifts the second note to 79 and p returns with the third; fp is 100 for one note and
    // 48 after it.
    EXPECT_EQ(VelocitiesOf(score.music), (std::vector<int>{48, 79, 48, 48, 100, 48, 48}));
}

// As softly as the first time, too.
TEST(PlayedDynamics, ARepeatWithinACrescendoGrowsAgain) {
    // In the first case bar 2 is halfway from 48 to 100, so it has 74 both times. In the second
    // the f of bar 3 has been played before bar 2 returns, and that bar must still go back to p.
    const struct {
        int crescendo; // the bar where it begins
        std::vector<PerformanceOrderEntry> order;
        Velocities velocities;
    } cases[] = {
        {1, {{.bar = 1}, {.bar = 2}, {.bar = 2}, {.bar = 3}}, {48, 74, 74, 100}},
        {3, {{.bar = 1}, {.bar = 2}, {.bar = 3}, {.bar = 2}, {.bar = 3}}, {48, 48, 100, 48, 100}},
    };
    for (const auto& row : cases) {
        PlayedScore score;
        score.AddText(0, 1, 0, u"p");
        score.AddLine(0, row.crescendo, 0, 2 * kWholeNote, StyleIds::LineStaffHairpinCrescendo);
        score.AddText(0, 3, 0, u"f");
        for (int bar = 1; bar <= 3; ++bar)
            score.Write(0, bar, 1, "c4/1");
        EXPECT_EQ(VelocitiesOf(score.music, row.order), row.velocities) << row.crescendo;
    }
}

TEST(PlayedDynamics, AHairpinWithAVolumeOfItsOwnLeadsThere) {
    const struct {
        bool isChange;
        int volume;
        Velocities velocities;
    } cases[] = {{true, 20, {48, 60, 100}}, {false, 90, {48, 81, 100}}};
    // As a change the volume is added to where the hairpin starts; otherwise it is the level to
    // reach. Either way the f no longer sets the goal, or the second note would be 74, halfway
    // from 48 to 100; it only takes over in bar 2.
    for (const auto& [isChange, volume, velocities] : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c4/2 c4/2");
        score.Write(0, 2, 1, "c4/1");
        score.AddText(0, 1, 0, u"p");
        score.AddText(0, 2, 0, u"f");
        Line& hairpin = score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
        const BarEditContext context(EditContext(), 1);
        hairpin.SetUserProperty(
            ItemCreateSpec::FromSwitches(UserProperty::HairpinIsChange, isChange), context);
        hairpin.SetUserProperty(ItemCreateSpec::FromInteger(UserProperty::HairpinVolume, volume),
                                context);
        EXPECT_EQ(VelocitiesOf(score.music), velocities) << volume;
    }
}

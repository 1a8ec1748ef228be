/*
 * Writes a few bars of music, plays them on a device with one library sound and compares the
 * outcome with short texts such as "0:key0 0:60". Sound builds the device, Play renders the score
 * on it, and KeysOf, ControllersOf or VelocitiesOf pick out what a test looks at. Times are ticks
 * from where playing begins, 1024 to a whole note, so a crotchet is 256 and a second bar of 4/4
 * begins at 1024. Play takes the score as const, so several tests add a text or a line and play
 * the same score again.
 */
#include "playback/library_score.h"

#include "core/tree/tree_node.h"
#include "playback/libraries/gpo_playback_settings.h"
#include "score/bars/bar_rest.h"
#include "score/edit_context.h"
#include "score/lines/trill_line.h"
#include "score/signatures/special_barline.h"
#include "score/symbols/symbol_item.h"

#include <gtest/gtest.h>

namespace {

LibraryOutputs Sound(KeySwitchType keys, VolumeType volume = VolumeType::Velocity) {
    return LibraryOutputs(SoundLibrary::GPO, keys, volume);
}

// Velocities of 0 and 1 are passed over, so the result can be shorter than the list of notes that
// NotesOf finds.
std::vector<int> VelocitiesOf(const std::vector<MIDIEvent>& events) {
    std::vector<int> velocities;
    for (const PlayedNote& note : NotesOf(events))
        if (note.velocity > 1) velocities.push_back(note.velocity);
    return velocities;
}

} // namespace

TEST(GPOLibrary, AHarmonicOfTheHarpStandsBetweenItsKeySwitches) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4!7 e4/2");
    // The harmonic is the d4 at 256: key2 is pressed ahead of it and key0 brings the usual sound
    // back ahead of the e4 at 512. The harmonic itself is still sent as 62, the key of the written
    // note.
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::GPOHarp))),
              "0:key0 0:60 256:key2 256:62 512:key0 512:64");
}

TEST(GPOLibrary, OnlySoundsThatFollowTheWheelNeedAVolume) {
    const PlayedScore score;
    // Both columns count. The last row has the wheel as its volume type and yet needs no volume,
    // because its sound belongs to no library.
    const struct {
        SoundLibrary library;
        VolumeType volume;
        bool needsVolume;
    } cases[] = {{SoundLibrary::GPO, VolumeType::ModWheel, true},
                 {SoundLibrary::GPO, VolumeType::ModWheelExceptPizz, true},
                 {SoundLibrary::GPO, VolumeType::Velocity, false},
                 {SoundLibrary::None, VolumeType::ModWheel, false}};
    for (const auto& each : cases)
        EXPECT_EQ(LibraryPlayback::NeedsVolume(
                      score.music.GetStaveAt(0), {},
                      LibraryOutputs(each.library, KeySwitchType{}, each.volume)),
                  each.needsVolume);
}

TEST(GPOLibrary, TechniquesOfTextsLastUntilAnotherEndsThem) {
    PlayedScore score;
    for (int bar = 1; bar <= 4; ++bar)
        score.Write(0, bar, 1, "c4/1");
    score.AddText(0, 2, 0, u"pizz.");
    score.AddText(0, 4, 0, u"arco");
    const LibraryOutputs strings =
        Sound(KeySwitchType::GPOSoloStrings, VolumeType::ModWheelExceptPizz);
    // A switch is sent where the technique changes, not with each note: the third bar, at 2048,
    // has none since key5 is still in force there.
    EXPECT_EQ(KeysOf(Play(score, strings)),
              "0:key0 0:60 1024:key5 1024:60 2048:60 3072:key0 3072:60");
    // Who starts in the third bar hears it plucked too.
    EXPECT_EQ(KeysOf(Play(score, strings, 3)), "0:key5 0:60 1024:key0 1024:60");
}

TEST(GPOLibrary, TheWheelMakesSustainedNotesLouderAndNotTheirVelocity) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.Write(0, 2, 1, "c4/1");
    score.AddText(0, 1, 0, u"p");
    // The hairpin fills the second half of bar 1 and ends at 1024, just where the mp stands that
    // it leads to.
    score.AddLine(0, 1, 512, 512, StyleIds::LineStaffHairpinCrescendo);
    score.AddText(0, 2, 0, u"mp");
    const auto events = Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel));
    EXPECT_EQ(VelocitiesOf(events), (std::vector<int>{100, 100, 100}));
    const std::string wheel = ControllersOf(events, 1);
    // The wheel is first set to 76 and then, still at 0, to the 48 of the p. From 512 on it climbs
    // in steps of 32 ticks: 16 steps lead from 48 to the 64 of the mp, so each adds one, 49 at 544
    // and 50 at 576.
    EXPECT_TRUE(wheel.starts_with("0:76 0:48 512:48 544:49 576:50")) << wheel;
    // The last step before the goal is 63 at 992. The 64 comes twice at 1024, where the end of the
    // hairpin and the mp meet.
    EXPECT_TRUE(wheel.ends_with("992:63 1024:64 1024:64")) << wheel;
}

TEST(GPOLibrary, SlurredNotesAreBoundToTheLast) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4 e4/4 f4/4");
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffSlurUp);
    const LibraryOutputs strings = Sound(KeySwitchType::None, VolumeType::ModWheel);
    // Controller 68 goes down with the first note and up at 768. The slur's own end is at 512,
    // where its last note begins, so the release waits until that note is over.
    EXPECT_EQ(ControllersOf(Play(score, strings), 68), "0:127 768:0");
    score.AddLine(0, 1, 256, 256, StyleIds::LineStaffSlurDown); // within the other
    EXPECT_EQ(ControllersOf(Play(score, strings), 68), "0:127 768:0");
    score.AddLine(0, 1, 512, 256, StyleIds::LineStaffSlurUp); // from its last note
    // The new slur starts on the note that ends the first one. 127 is sent again at 512, no 0
    // comes at 768 between the two, and the release moves to 1024, the end of the f4.
    EXPECT_EQ(ControllersOf(Play(score, strings), 68), "0:127 512:127 1024:0");
}

TEST(GPOLibrary, ARepeatedBarSoundsAsTheOneBefore) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 d4/4!7 e4/2");
    score.AddBars(2);
    constexpr int16_t repeatSign = 6;
    // The type is asked before the cast because a bar may hold other items. The sign turns the
    // rest of bar 2 into a repeat of the bar before.
    for (Item* const item : score.music.GetStaveAt(0).GetBarAt(2)->Items())
        if (item->TypeId() == TypeCode::BarRest)
            static_cast<BarRest*>(item)->SetSymbol(repeatSign, BarEditContext(EditContext(), 2));
    // Bar 2 plays the notes of bar 1 again, 1024 ticks later. Its first note has no key0 in front,
    // as that switch has been in force since 512, but the harmonic at 1280 needs its key2 anew.
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::GPOHarp))),
              "0:key0 0:60 256:key2 256:62 512:key0 512:64 "
              "1024:60 1280:key2 1280:62 1536:key0 1536:64");
    score.AddText(0, 1, 0, u"p");
    const LibraryOutputs strings = Sound(KeySwitchType::None, VolumeType::ModWheel);
    // Round brackets make six values of 100, three notes in each of two bars; braces would make
    // the two values 6 and 100.
    EXPECT_EQ(VelocitiesOf(Play(score, strings)), std::vector<int>(6, 100));
}

TEST(GPOLibrary, ASwellOfAnotherVoiceThanTheFirstIsHeard) {
    PlayedScore score;
    score.Write(0, 1, 1, "r/1");
    score.Write(0, 1, 2, "c4/1");
    score.AddText(0, 1, 0, u"sfz");
    const std::string wheel =
        ControllersOf(Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel)), 1);
    // Each entry of the text has one colon, so this counts messages. Two could be just the opening
    // value and one dynamic; a swell has to move the wheel more often.
    EXPECT_GT(std::ranges::count(wheel, ':'), 2) << wheel;
}

TEST(GPOLibrary, CymbalsRingOnOverRestsAndOtherVoices) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4~ r/4 r/4 c4/4");
    score.Write(0, 1, 2, "r/4 d4/4 r/2");
    // The pedal goes down with the tied c4 and up at 768, when the same voice strikes again.
    // Neither the rests from 256 on nor the d4 of the second voice at 256 ends the ringing.
    EXPECT_EQ(ControllersOf(Play(score, Sound(KeySwitchType::GPOPercussionDamped)), 64),
              "0:127 768:0");
}

TEST(GPOLibrary, ASignOverASoundingNoteLetsItRing) {
    constexpr int kLetRing = 295;
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/2 r/4 c4/4");
    // The sign stands at 256, in the middle of the c4 that lasts from 0 to 512. It still counts
    // for that note from its start, and the pedal stays down over the rest until the next c4 at
    // 768.
    bar.AddItem(std::make_shared<SymbolItem>(&score.music.GetHouseStyle().Symbols().At(kLetRing),
                                             int16_t{256}, kAllVoices, int16_t{0}, int16_t{100}));
    EXPECT_EQ(ControllersOf(Play(score, Sound(KeySwitchType::GPOPercussionDamped)), 64),
              "0:127 768:0");
}

TEST(GPOLibrary, OtherSoundsFollowDynamicsByVelocity) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.AddText(0, 1, 512, u"ff");
    // What the plain renderer plays is the measure, not fixed numbers. There is no roll in the
    // score, so the volume type that excepts rolls has to give the same velocities.
    const std::vector<int> expected = VelocitiesOf(Render(score.music));
    for (const VolumeType volume : {VolumeType::Velocity, VolumeType::VelocityExceptRolls})
        EXPECT_EQ(VelocitiesOf(Play(score, Sound(KeySwitchType::GPOPercussion, volume))), expected);
}

TEST(GPOLibrary, TrillsAndRollsPlayTheirOwnSound) {
    // Two quarter tones are a semitone and call for key9, four are a whole tone and call for
    // key11. The trilled c4 appears as a single 60, since the sound does the trilling, and key0
    // returns for the plain c4 at 512.
    struct {
        int interval; // quarter tones
        std::string keys;
    } const cases[] = {
        {2, "0:key0 0:key9 0:60 512:key0 512:60"},
        {4, "0:key0 0:key11 0:60 512:key0 512:60"},
    };
    const LibraryOutputs strings = Sound(KeySwitchType::GPOEnsembleStrings, VolumeType::ModWheel);
    for (const auto& each : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c4/2 c4/2");
        auto& trill =
            static_cast<TrillLine&>(score.AddLine(0, 1, 0, 512, StyleIds::LineStaffTrill));
        trill.SetDeltaQuarterTones(static_cast<int8_t>(each.interval),
                                   BarEditContext(EditContext(), 1));
        EXPECT_EQ(KeysOf(Play(score, strings)), each.keys);
        // The keys would change the sound of the other voice too.
        score.Write(0, 1, 2, "c4/1");
        EXPECT_EQ(KeysOf(Play(score, strings)).find("key9"), std::string::npos);
    }
    PlayedScore roll;
    roll.Write(0, 1, 1, "c4/2* c4/8* r/8 r/4");
    // Nine characters reach just to the start of the second entry, so this checks the opening key0
    // and that something follows at 0, not what it is.
    EXPECT_EQ(KeysOf(Play(roll, strings)).substr(0, 9), "0:key0 0:");
    // The quaver with the tremolo lasts from 512 to 640. The usual sound comes back right at its
    // end, although nothing but rests follows.
    EXPECT_NE(KeysOf(Play(roll, strings)).find("512:key7 512:60 640:key0"), std::string::npos);
}

TEST(GPOLibrary, ASwellFallsBackWithinItsNote) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    // The dictionary of the score takes over the word, so that the text added below can be found
    // there as a dynamic.
    auto word = std::make_unique<MusicKeyword>(u"fp", MusicKeyword::Category::Volume, true);
    score.music.GetPlaybackData().staveKeywords.push_back(std::move(word));
    score.AddText(0, 1, 0, u"fp");
    const std::string wheel =
        ControllersOf(Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel)), 1);
    // The wheel jumps from the opening 76 to 100, the value of f, at the start of the note and has
    // come down to 48, that of p, by its last message. A whole note leaves time for this.
    EXPECT_TRUE(wheel.starts_with("0:76 0:100 ")) << wheel;
    EXPECT_TRUE(wheel.ends_with(":48")) << wheel;
}

TEST(GPOLibrary, TextsSwitchItsWaysOffAndOn) {
    PlayedScore score;
    for (int bar = 1; bar <= 3; ++bar)
        score.Write(0, bar, 1, "c4/1!7");
    score.AddText(0, 2, 0, u"~VellomarSoundsPlaybackOff");
    score.AddText(0, 3, 0, u"~VellomarSoundsPlaybackOn");
    // While the ways are off, bar 2 plays its harmonic with plain key0. At 2048 they begin afresh,
    // with key0 and then key2 as at the very start. The last key0, at 3072, follows the end of the
    // third bar.
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::GPOHarp))),
              "0:key0 0:key2 0:60 1024:key0 1024:60 2048:key0 2048:key2 2048:60 3072:key0");
}

TEST(GPOLibrary, ATextThatSwitchesItsWaysOnCanHaveWordsToo) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.AddText(0, 1, 512, u"pizz. ~VellomarSoundsPlaybackOn");
    // The two parts of the text work in this order: switching on presses key0 first, then the
    // pizz. presses key5, so the note at 512 is plucked.
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::GPOSoloStrings))),
              "0:key0 0:60 512:key0 512:key5 512:60");
}

TEST(GPOLibrary, InstrumentsHaveWordsAndSignsOfTheirOwn) {
    // The harpsichord begins with key2 and changes to key0 for p and to key4 for lute. The snare
    // presses no further switch: the written b3 is 59, which sounds as 58 until the text asks for
    // snares and as 59 after it.
    struct {
        KeySwitchType type;
        const char* notes;
        const WChar* text; // at the second crotchet
        std::string keys;
    } const cases[] = {
        {KeySwitchType::GPOHarpsichord, "c4/4 c4/4 r/2", u"p", "0:key2 0:60 256:key0 256:60"},
        {KeySwitchType::GPOHarpsichord, "c4/4 c4/4 r/2", u"lute", "0:key2 0:60 256:key4 256:60"},
        {KeySwitchType::GPOPercussionSnare, "b3/4 b3/4 r/2", u"snares on", "0:key0 0:58 256:59"},
        {KeySwitchType::GPOSoloStrings, "c4/16!9 r/16 r/8 c4/4!9 r/2", u"dolce",
         "0:key0 0:key3 0:60 64:key0 256:60"}, // long notes hide how they are bowed
    };
    for (const auto& each : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, each.notes);
        score.AddText(0, 1, 256, each.text);
        EXPECT_EQ(KeysOf(Play(score, Sound(each.type))), each.keys);
    }
}

TEST(GPOLibrary, RepeatedBarsBeginWithTheirOwnTechnique) {
    PlayedScore score;
    for (int bar = 1; bar <= 2; ++bar)
        score.Write(0, bar, 1, "c4/1");
    score.AddText(0, 2, 0, u"pizz.");
    score.music.GetSystemStave().GetBarAt(2)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    // The second pass begins at 2048 with key0, although the pizz. of bar 2 was in force just
    // before the jump back: a repeated bar takes up the technique it had when first played.
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::GPOSoloStrings))),
              "0:key0 0:60 1024:key5 1024:60 2048:key0 2048:60 3072:key5 3072:60");
}

TEST(GPOLibrary, ARepeatIntoABarBeginsAsTheBarDid) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.Write(0, 2, 1, "c4/1");
    score.AddText(0, 1, 0, u"p");
    score.AddText(0, 2, 0, u"f");
    score.AddText(0, 2, 0, u"pizz.");
    const auto addBarline = [&](int bar, BarlineType type, int16_t position) {
        score.music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SpecialBarline>(type, position));
    };
    addBarline(1, BarlineType::StartRepeat, 512);
    addBarline(2, BarlineType::EndRepeat, kBarEnd);
    const auto events = Play(score, Sound(KeySwitchType::GPOSoloStrings, VolumeType::ModWheel));
    // The passes are bar 1 from 0, bar 2 from 1024, the second half of bar 1 from 2048 and bar 2
    // from 2560. The jump lands in the middle of a bar and still finds the bowed sound, key0, that
    // held there.
    EXPECT_EQ(KeysOf(events), "0:key0 0:60 512:60 1024:key5 1024:60 2048:key0 2048:60 2560:key5 "
                              "2560:60");
}

TEST(GPOLibrary, CrescLeadsToTheNextDynamicOfThePage) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    score.Write(0, 2, 1, "c4/1");
    score.AddText(0, 1, 0, u"p");
    score.AddText(0, 1, 512, u"cresc.");
    score.AddText(0, 2, 0, u"f");
    const auto events = Play(score, Sound(KeySwitchType::GPOSoloStrings, VolumeType::ModWheel));
    const std::string volumes = ControllersOf(events, 1);
    // The cresc. starts at 512 from the 48 of the p and reaches the 100 of the f at 1024. Halfway,
    // at 768, it has gained 26 of the 52 and stands at 74. The spaces around the entry keep it
    // from matching part of another.
    EXPECT_NE(volumes.find(" 768:74 "), std::string::npos) << volumes; // half of the way
    EXPECT_NE(volumes.find(" 1024:100"), std::string::npos) << volumes;
}

TEST(GPOLibrary, ARepeatSignWithinABarLeavesItsWordsInTheirHalf) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.AddText(0, 1, 0, u"p");
    score.AddText(0, 1, 512, u"f");
    score.AddText(0, 1, 512, u"pizz.");
    score.music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::EndRepeat, int16_t{512}));
    const auto events = Play(score, Sound(KeySwitchType::GPOSoloStrings, VolumeType::ModWheel));
    EXPECT_EQ(KeysOf(events), "0:key0 0:60 512:60 1024:key5 1024:60");
    // The first half is played at 0 and at 512, the second at 1024. Before the repeated p the
    // wheel goes back to 76, the value with which the bar began, and the f of the second half is
    // not heard until 1024.
    EXPECT_EQ(ControllersOf(events, 1), "0:76 0:48 512:76 512:48 1024:100");
}

TEST(GPOLibrary, AnFpWithoutTimeForItIsSoft) {
    // In the first line a rest stands where the fp is, in the second a note of 8 ticks, too short
    // for a fall from loud to soft.
    for (const char* const notes : {"c4/4 r/4 c4/2", "c4/4 c4/128 r/128 r/64 r/32 r/16 r/8 c4/2"}) {
        PlayedScore score;
        score.Write(0, 1, 1, notes);
        score.AddText(0, 1, 0, u"ff");
        score.AddText(0, 1, 256, u"fp");
        const std::string wheel =
            ControllersOf(Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel)), 1);
        // The last word of the wheel is the 48 of p at 256 itself, with no later step down.
        EXPECT_TRUE(wheel.ends_with(" 256:48")) << wheel;
    }
}

TEST(GPOLibrary, EveryDynamicOfTheDictionaryIsHeard) {
    for (const WChar* const word : {u"pppp", u"ffff", u"sfz", u"sffz", u"molto"}) {
        PlayedScore score;
        auto own = std::make_unique<MusicKeyword>(u"molto", MusicKeyword::Category::Volume, true);
        own->volume = 90;
        score.music.GetPlaybackData().staveKeywords.push_back(std::move(own));
        score.Write(0, 1, 1, "c4/4 c4/2.");
        score.AddText(0, 1, 256, word);
        const std::string wheel =
            ControllersOf(Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel)), 1);
        // This asks that the wheel is set where the word stands, at 256, and leaves open to what
        // value.
        EXPECT_NE(wheel.find(" 256:"), std::string::npos) << wheel;
    }
}

TEST(GPOLibrary, RecordedVelocitiesBecomeVolumes) {
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/2 c4/2");
    score.Options().SetLiveMode(true, EditContext());
    Note& recorded = static_cast<NoteRest&>(*bar.Items().At(0)).BuildNotes()[0];
    recorded.SetLiveVelocity(50);
    recorded.SetLiveFlag(Note::UseLiveVelocity, true);
    const auto events = Play(score, Sound(KeySwitchType::None, VolumeType::ModWheel));
    // The first note moves the wheel to its recorded 50. The second has no such velocity in use,
    // so the wheel returns to 76 at 512. The velocities sent with the notes remain 100.
    EXPECT_EQ(ControllersOf(events, 1), "0:76 0:50 512:76");
    EXPECT_EQ(VelocitiesOf(events), (std::vector<int>{100, 100}));
}

TEST(GPOLibrary, SettingsStayInTheirRange) {
    TreeNode preferences(u"Preferences");
    TreeNode& stored = *preferences.AddChild(u"GPOPlaybackSettings");
    stored.SetChild(std::make_unique<TreeNode>(u"PPPVolume", 200));
    stored.SetChild(std::make_unique<TreeNode>(u"StaccatoAttackOffset", -300));
    stored.SetChild(std::make_unique<TreeNode>(u"MinUnmeasuredTremolos", -2));
    stored.SetChild(std::make_unique<TreeNode>(u"FZDecay", 1.5));
    GPOPlaybackSettings settings;
    settings.Load(preferences);
    // Values beyond a limit are brought to that limit and not replaced by the default: 200 becomes
    // 127, -300 becomes -127, -2 becomes 0 and 1.5 becomes 1.
    EXPECT_EQ(settings.volumes[GPOPlaybackSettings::PPP], 127);
    EXPECT_EQ(settings.staccatoAttackOffset, -127);
    EXPECT_EQ(settings.minUnmeasuredTremolos, 0);
    EXPECT_EQ(settings.fzDecay, 1);
    // Nothing is stored under this one, so Load leaves its default of 32.
    EXPECT_EQ(settings.volumes[GPOPlaybackSettings::PP], 32);
}

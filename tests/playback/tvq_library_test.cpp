/*
 * Plays short scores through the TVQ sound library with different key switch types and compares
 * the events as short texts. An entry is the tick and what is sent there: "key24" is a key switch,
 * a bare number a note, and the program texts hold tick and program. Noteheads, signs, lines and
 * words choose the switch or program, and the tests check as well that the choice ends where it
 * should.
 */
#include "playback/library_score.h"
#include "playback/render/stave_sounds.h"

#include "score/signatures/special_barline.h"
#include "score/symbols/symbol_item.h"

#include <gtest/gtest.h>

namespace {

LibraryOutputs Sound(KeySwitchType keys) {
    return LibraryOutputs(SoundLibrary::TVQ, keys, VolumeType::Velocity);
}

// Gives entries such as "1024:48", separated by spaces, for the program changes alone and in the
// order of the events.
std::string ProgramsOf(const std::vector<MIDIEvent>& events) {
    std::string text;
    for (const MIDIEvent& event : events)
        if (event.kind == EventKind::Channel && (event.message & 0xf0) == kProgramChange)
            text += (text.empty() ? "" : " ") + std::to_string(event.time) + ":" +
                    std::to_string(event.message >> 8 & 0xff);
    return text;
}

// Makes the text a keyword that stands for a named sound. It changes nothing by itself; the text
// must also be put into a stave.
void AddSound(PlayedScore& score, const WChar* text, const WChar* name) {
    auto word = std::make_unique<MusicKeyword>(text, MusicKeyword::Category::NamedPatch, true);
    word->instrument = name;
    score.music.GetPlaybackData().staveKeywords.push_back(std::move(word));
}

} // namespace

TEST(TVQLibrary, NoteheadsAndSignsChooseTheSoundOfTheirNote) {
    // The same sign can mean different things: "!9" switches to key 14 for up-picks but does
    // nothing in the set with mutes and harmonics. A switch for a single note is taken back at its
    // end, here with the basic key at 1024. The plain guitar has no switches, so neither notehead
    // nor sign sends anything.
    struct {
        KeySwitchType type;
        int head;
        const char* note;
        std::string keys;
    } const cases[] = {
        {KeySwitchType::TVQMutesHarmonicsAndCombiEffects, 1, "c4/1",
         "0:key24 0:key29 0:60 1024:key24"},
        {KeySwitchType::TVQMutesHarmonicsAndCombiEffects, 2, "c4/1",
         "0:key24 0:key28 0:60 1024:key24"},
        {KeySwitchType::TVQMutesHarmonicsAndCombiEffects, 0, "c4/1!9", "0:key24 0:60"},
        {KeySwitchType::TVQMutesHarmonicsAndCombiEffects, 0, "c4/1!7",
         "0:key24 0:key28 0:60 1024:key24"},
        {KeySwitchType::TVQUpPick, 0, "c4/1!9", "0:key12 0:key14 0:60 1024:key12"},
        {KeySwitchType::TVQPlainGuitar, 1, "c4/1!7", "0:60"},
    };
    for (const auto& each : cases) {
        PlayedScore score;
        Bar& bar = score.Write(0, 1, 1, each.note);
        static_cast<NoteRest&>(*bar.Items().At(0)).BuildNotes()[0].SetNoteStyle(each.head);
        EXPECT_EQ(KeysOf(Play(score, Sound(each.type))), each.keys);
    }
}

TEST(TVQLibrary, ASignBehindItsNoteLetsItFall) {
    constexpr int kFall = 481;
    PlayedScore score;
    // The sign stands at 256, halfway through the first half note, and has to affect that note
    // from its start. The second note gets the basic key back.
    score.Write(0, 1, 1, "c4/2 c4/2")
        .AddItem(std::make_shared<SymbolItem>(&score.music.GetHouseStyle().Symbols().At(kFall),
                                              int16_t{256}, kAllVoices, int16_t{0}, int16_t{100}));
    EXPECT_EQ(KeysOf(Play(score, Sound(KeySwitchType::TVQFalls))),
              "0:key24 0:key26 0:60 512:key24 512:60");
}

TEST(TVQLibrary, LinesMuteAndLetRing) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4 c4/4 c4/4 c4/4");
    score.AddLine(0, 1, 256, 256, StyleIds::LineStaffMutePalm);
    const LibraryOutputs guitar = Sound(KeySwitchType::TVQPalmMute);
    // Only the quarter at 256 lies under the line. The key is sent when it changes, so the note at
    // 768 has none before it.
    EXPECT_EQ(KeysOf(Play(score, guitar)), "0:key24 0:60 256:key26 256:60 512:key24 512:60 768:60");
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffLetring);
    // Let ring becomes the sustain pedal, controller 64, held from 0 to the line's end at 512. The
    // muted guitar gets no pedal for the same line.
    EXPECT_EQ(ControllersOf(Play(score, guitar), 64), "0:127 512:0");
    EXPECT_EQ(ControllersOf(Play(score, Sound(KeySwitchType::TVQPlainGuitarMuted)), 64), "");
}

TEST(TVQLibrary, EffectsThatAreUsedTogetherHaveAProgram) {
    PlayedScore score;
    for (int bar = 1; bar <= 4; ++bar)
        score.Write(0, bar, 1, "c4/1");
    score.music.GetPlaybackData().staveKeywords.push_back(
        std::make_unique<MusicKeyword>(u"naturale", MusicKeyword::Category::Patch, true));
    AddSound(score, u"overdrive", u"Overdrive");
    AddSound(score, u"chorus", u"Chorus");
    score.AddText(0, 2, 0, u"overdrive");
    score.AddText(0, 3, 0, u"chorus");
    score.AddText(0, 4, 0, u"naturale");
    const LibraryOutputs guitar = Sound(KeySwitchType::TVQPlainGuitarAndCombiEffects);
    // Overdrive alone sends nothing at 1024. When chorus joins it in bar 3 the pair selects
    // program 48, and "naturale" ends both effects at once.
    EXPECT_EQ(ProgramsOf(Play(score, guitar)), "0:0 2048:48 3072:0");

    // Devices that load their sounds know of it.
    TracedBars traces(score.music);
    traces.Update();
    const PerformanceOrder order(score.music, true);
    const PlaybackPreferences preferences;
    const auto sounds = StaveSounds(score.music, guitar, order, traces, preferences).Find(0);
    // Program 0 is heard at the start and again at the end but is listed once, beside the 48 of
    // the combination.
    ASSERT_EQ(sounds.size(), 2U);
    EXPECT_EQ(sounds[1].program, 48);
}

TEST(TVQLibrary, EffectsEndWithTheirSong) {
    PlayedScore score;
    for (int bar = 1; bar <= 3; ++bar)
        score.Write(0, bar, 1, "c4/1");
    AddSound(score, u"overdrive", u"Overdrive");
    AddSound(score, u"chorus", u"Chorus");
    score.AddText(0, 1, 0, u"overdrive");
    score.AddText(0, 2, 0, u"chorus");
    score.BeginSong(3);
    // No word takes the effects back here; the new song at bar 3 alone returns the stave to
    // program 0.
    EXPECT_EQ(ProgramsOf(Play(score, Sound(KeySwitchType::TVQPlainGuitarAndCombiEffects))),
              "0:0 1024:48 2048:0");
}

TEST(TVQLibrary, PercussionHasDrumsOfItsOwn) {
    PlayedScore score;
    score.Write(0, 1, 1, "a4/4 a4/4 c5/4 a4/4!8");
    score.AddText(0, 1, 256, u"t");
    score.AddText(0, 1, 512, u"+");
    const std::vector<MIDIEvent> events = Play(score, Sound(KeySwitchType::TVQWorldPercussion));
    // The drum depends on the text and sign as well as on the pitch: a4 is 69 when plain, 77 under
    // "t" and 68 with "!8", while c5 under "+" becomes 76.
    EXPECT_EQ(KeysOf(events), "0:69 256:77 512:76 768:68");
}

TEST(TVQLibrary, ARepeatedPassageBeginsWithoutTheSoundOfItsEnd) {
    // The program set on a word isn't always the one sent: "finger" has 0 but plays 59 in this
    // library, while "dark" plays its own 7.
    const struct {
        const WChar* text;
        uint8_t program;
        int played;
    } words[] = {{u"finger", 0, 59}, {u"dark", 7, 7}};
    for (const auto& row : words) {
        PlayedScore score;
        for (int bar = 1; bar <= 2; ++bar)
            score.Write(0, bar, 1, "c4/1");
        auto word = std::make_unique<MusicKeyword>(row.text, MusicKeyword::Category::Patch, true);
        word->program = row.program;
        score.music.GetPlaybackData().staveKeywords.push_back(std::move(word));
        score.AddText(0, 2, 0, row.text);
        score.music.GetSystemStave().GetBarAt(2)->AddItem(
            std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
        const std::string end = ":" + std::to_string(row.played);
        // The repeat plays bars 1, 2, 1 and 2. The word stands in bar 2, so bar 1 must return to
        // program 0 at 2048 before the word changes it again at 3072.
        EXPECT_EQ(ProgramsOf(Play(score, Sound(KeySwitchType::TVQPalmMuteAndFingerable))),
                  "0:0 1024" + end + " 2048:0 3072" + end);
    }
}

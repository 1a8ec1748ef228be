/*
 * Records keys into scores that already hold music, and checks what the converter adds, replaces
 * or leaves alone. The tests sketch bars as text, configure a converter, let Play feed it key
 * events in order of time, and compare the bars as text again. Settings such as KeepNotes and
 * SetStart are made before the first event. The last two tests look at single notes instead, since
 * on a drum stave the place and notehead depend on the stave's pitch map.
 */
#include "score/housestyle/pitch_map.h"
#include "score/options/renotation_options.h"
#include "score/signatures/stave_type_change.h"
#include "support/score_sketch.h"
#include "support/score_text.h"
#include "transcription/midi_notation_converter.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr RenotationOptions kOptions;

struct Key {
    int start;
    int end;
    int key;
};

// Splits each key into a press and a release and sorts them by time, as keys may overlap. The
// stable sort keeps events of the same moment in the order of the list. Bars are written a
// crotchet behind the event, and Finish closes at the last release, or at 0 without keys.
void Play(MIDINotationConverter& converter, const std::vector<Key>& keys) {
    std::vector<std::pair<int, ShortMessage>> events;
    for (const Key& key : keys) {
        events.emplace_back(key.start, PackMessage(kNoteOn, key.key, 80));
        events.emplace_back(key.end, PackMessage(kNoteOff, key.key, 0));
    }
    std::ranges::stable_sort(events, {}, [](const auto& event) { return event.first; });
    for (const auto& [time, message] : events) {
        converter.WriteBarsBefore(time - kQuarterNote);
        converter.ProcessEvent({0, message}, time);
    }
    converter.Finish(events.empty() ? 0 : events.back().first);
}

std::string TextOf(const Music& music, int bar) {
    return BarText(*music.GetStaveAt(0).GetBarAt(bar));
}

// Near the stave, in the place and with the notehead of the drum that a key plays.
bool StandsFor(const Note& note, int key, const PitchMap& sounds) {
    // The place is tested against the range before At is called, because a pitch may have no place
    // in the map. Several sounds can share a place, so one with both the right notehead and pitch
    // is enough; pitches are stored doubled.
    const int place = sounds.PitchToPosition(note.Diat());
    return place >= 0 && place < sounds.Count() &&
           std::ranges::any_of(sounds.At(place), [&](const DrumKitSound& sound) {
               return sound.NoteHead == note.NoteStyle() && sound.HardWiredPitch == 2 * key;
           });
}

} // namespace

// Playing along in triplets, with a bass, and nothing in the second bar.
TEST(Recording, AddsToWhatTheScoreHas) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "{3:2 c5/8!1 d5/8 e5/8 } g:d5/16 f5/4 g5/2");
    sketch.Write(0, 2, 1, "c5/32 d5/32 e5/16 f5/8* g5/4 a5/2");
    const std::string second = TextOf(sketch.music, 2);
    MIDINotationConverter converter(sketch.music, {&sketch.music.GetStaveAt(0)}, kOptions,
                                    EditContext());
    // Set before anything is played, so that the recorded keys join the chords that are there
    // instead of replacing them.
    converter.KeepNotes();
    converter.SetStart(0);
    Play(converter, {{0, 80, 67},
                     {88, 165, 69},
                     {168, 250, 71},
                     {260, 500, 72},
                     {515, 760, 60},
                     {770, 1010, 62}});
    // Lets the second bar pass without a key, from 1024 to 2048; it has to read exactly as before.
    converter.WriteBarsBefore(2048);
    EXPECT_EQ(
        TextOf(sketch.music, 1),
        "0 Tuplet  0 e G4 C5  v2 0 h r  85 e A4 D5  170 e B4 E5  256 grace x D5  256 q C5 F5  "
        "512 h G5  v2 512 q C4  v2 768 q D4");
    EXPECT_EQ(TextOf(sketch.music, 2), second);
    const NoteRest* const first = sketch.music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1);
    // Mark 1, written as !1 in the sketch, has to survive the added note.
    EXPECT_EQ(first->Artic(), 1 << 1);
}

// A minim is left of a semibreve that sounded into the passage, and its tie into it goes.
TEST(Recording, BeginsInTheMiddleOfANote) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1~");
    sketch.Write(0, 2, 1, "c5/1");
    MIDINotationConverter converter(sketch.music, {&sketch.music.GetStaveAt(0)}, kOptions,
                                    EditContext());
    // Recording starts halfway through the first bar; what lies before 512 is kept.
    converter.SetStart(512);
    Play(converter, {{512, 760, 64}, {768, 1010, 65}});
    EXPECT_EQ(TextOf(sketch.music, 1), "0 h C5  512 q E4  768 q F4");
    EXPECT_EQ(TextOf(sketch.music, 2), "0 w C5");
}

// The second voice plays on where the first one has nothing.
TEST(Recording, ShowsTheSilenceOfTheFirstVoiceBesideOthers) {
    ScoreSketch sketch;
    for (const int bar : {1, 2, 3}) {
        sketch.Write(0, bar, 1, "g5/2 g5/2");
        sketch.Write(0, bar, 2, "c4/1");
    }
    constexpr RenotationOptions oneVoice{.useMultipleVoices = false};
    MIDINotationConverter converter(sketch.music, {&sketch.music.GetStaveAt(0)}, oneVoice,
                                    EditContext());
    // Keys sound in bars 1 and 3 only. There the semibreve takes the place of the two minims,
    // while bar 2, from 1024 to 2048, loses them for a bar rest.
    Play(converter, {{0, 1020, 76}, {2048, 3060, 76}});
    EXPECT_EQ(TextOf(sketch.music, 1), "0 w E5  v2 0 w C4");
    EXPECT_EQ(TextOf(sketch.music, 2), "0 BarRest  v2 0 w C4");
    EXPECT_EQ(TextOf(sketch.music, 3), "0 w E5  v2 0 w C4");
}

// The drums have the first bar only. Jingle bells get a place among them.
TEST(Recording, WritesDrumsWhereTheStaveHasThem) {
    ScoreSketch sketch;
    sketch.AddBars(2);
    HouseStyle& house = sketch.music.GetHouseStyle();
    StaveType* const drums = house.StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset"));
    Stave& stave = sketch.music.GetStaveAt(0);
    stave.SetInitialStaveType(drums);
    // From bar 2 on the stave is an ordinary one again, so the same key has to be written in two
    // ways.
    stave.GetBarAt(2)->AddItem(
        std::make_shared<StaveTypeChange>(house.GetDefaultStaveType(), kBarStart));
    // The stave type was changed directly, so states worked out from bar 1 on have to be renewed
    // before the converter reads them.
    stave.InvalidateStates(1);
    constexpr int kJingleBells = 83;
    MIDINotationConverter converter(sketch.music, {&stave}, kOptions, EditContext());
    Play(converter, {{0, 500, kJingleBells}, {1024, 2040, kJingleBells}});
    const Note& bells = stave.GetBarAt(1)->FindNoteRestItem(0, kAllVoices)->Notes()[0];
    EXPECT_TRUE(StandsFor(bells, kJingleBells, *drums->GetPitchMap()));
    // Without drums the key is an ordinary pitch, 2 * 83 = 166.
    EXPECT_EQ(stave.GetBarAt(2)->FindNoteRestItem(0, kAllVoices)->Notes()[0].Chrom2(),
              2 * kJingleBells);
}

// Who plays where the drums are written writes the same drum, and other keys on their own steps.
TEST(Recording, KeysCanBePlacesOfTheStave) {
    ScoreSketch sketch;
    sketch.AddBars(1);
    HouseStyle& house = sketch.music.GetHouseStyle();
    Stave& stave = sketch.music.GetStaveAt(0);
    stave.SetInitialStaveType(house.StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset")));
    constexpr int kC5 = 72, kC4 = 60; // no drum is written that low
    // With ArePlaces a key names a place on the stave, not a drum sound, so both notes must come
    // out at the key's own pitch, 144 and 120.
    MIDINotationConverter converter(sketch.music, {&stave}, kOptions, EditContext(), nullptr,
                                    DrumPlaces::Keys::ArePlaces);
    Play(converter, {{0, 500, kC5}, {512, 1020, kC4}});
    const Bar& bar = *stave.GetBarAt(1);
    EXPECT_EQ(bar.FindNoteRestItem(0, kAllVoices)->Notes()[0].Chrom2(), 2 * kC5);
    EXPECT_EQ(bar.FindNoteRestItem(512, kAllVoices)->Notes()[0].Chrom2(), 2 * kC4);
}

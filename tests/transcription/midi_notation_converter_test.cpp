/*
 * Plays keys into the converter that turns MIDI events into notation, and compares the written
 * score with a short text. A player builds an empty score, sorts the key strokes into one stream
 * of events and feeds them in while finished bars are written. The score is then read back stave
 * by stave and voice by voice. The cases cover loose human playing, exactly timed files, triplets,
 * the division between two hands and keys touched by accident.
 */
#include "transcription/midi_notation_converter.h"

#include "core/text/text_buffer.h"
#include "score/notes/duration.h"
#include "score/options/renotation_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/tuplet.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <sstream>

namespace {

constexpr RenotationOptions kOptions;

// Times are in units of 256 to a crotchet and 1024 to a bar; the key is a MIDI key number, 60 for
// middle C.
struct Key {
    int start;
    int end;
    int key;
};

// "60q" is a crotchet C, "60h~" a tied minim, "r" a rest, "[3" begins a triplet, "|" a bar.
std::string NotationOf(const Stave& stave, uint8_t voice) {
    std::ostringstream text;
    // Bars count from 1, and the first one that does not exist ends the loop.
    for (int bar = 1; stave.GetBarAt(bar); ++bar) {
        if (bar > 1) text << "| ";
        for (const Item* const item : stave.GetBarAt(bar)->Items()) {
            if (item->Voices() != voice) continue;
            if (item->TypeId() == TypeCode::BarRest) text << "R ";
            if (item->TypeId() == TypeCode::Tuplet)
                text << '[' << static_cast<const Tuplet*>(item)->GetLeft() << ' ';
            if (item->TypeId() != TypeCode::NoteRest) continue;
            const auto& chord = static_cast<const NoteRest&>(*item);
            bool isTied = false;
            for (int i = 0; i < chord.NoteCount(); ++i) {
                // Chrom2 counts two to a semitone, so half of it is the MIDI key number.
                text << (i > 0 ? "+" : "") << chord.Notes()[i].Chrom2() / 2;
                // One tied note is enough to mark the whole chord with "~".
                isTied = isTied || chord.Notes()[i].IsTied();
            }
            if (chord.IsRest()) text << 'r';
            text << Utf8Buffer(TextRef(DurationLetterCode({chord.DurationCode(), chord.Dots()})))
                        .Chars()
                 << (isTied ? "~ " : " ");
        }
    }
    std::string result = text.str();
    // Drops the last blank. Two bars with nothing in the voice give "| " and so "|", while one
    // such bar gives an empty text.
    if (!result.empty()) result.pop_back();
    return result;
}

class Player {
public:
    explicit Player(int staves = 1, int bars = 1) {
        BuildEmptyScore(music_, staves, bars);
        std::vector<Stave*> targets;
        for (int i = 0; i < staves; ++i)
            targets.push_back(&music_.GetStaveAt(i));
        // The converter is made only now because it needs the staves of the finished score, which
        // is why it is held as an optional.
        converter_.emplace(music_, targets, kOptions, EditContext());
    }

    // Needs at least one key, since the time of the last event ends the piece. The keys may come
    // in any order.
    void Play(const std::vector<Key>& keys) {
        struct Event {
            int time;
            int message;
        };
        std::vector<Event> events;
        for (const Key& key : keys) {
            // A short message packs the status in the lowest byte, then the key, then the
            // velocity. Key 60 at velocity 80 becomes 0x503C90: note on, first channel.
            events.push_back({key.start, 0x90 | key.key << 8 | 80 << 16});
            events.push_back({key.end, 0x80 | key.key << 8});
        }
        // Stable, so that events at the same time stay in the order of the list. With {256, 512,
        // 60} listed before {0, 256, 60}, the new stroke at 256 arrives before the release of the
        // old one.
        std::ranges::stable_sort(events, {}, &Event::time);
        for (const Event& event : events) {
            // Writing stays a crotchet behind the playing: an event at 1100 only asks for bars
            // before 844. A note close to a barline can thus still be assigned to either side.
            converter_->WriteBarsBefore(event.time - kQuarterNote);
            converter_->ProcessEvent({0, static_cast<ShortMessage>(event.message)}, event.time);
        }
        // Without this, the music of the last crotchet and keys still held would remain unwritten.
        converter_->Finish(events.back().time);
    }

    MIDINotationConverter& GetConverter() { return *converter_; }
    std::string Get(int stave = 0, uint8_t voice = 1) const {
        return NotationOf(music_.GetStaveAt(stave), voice);
    }
    // When the last note of the first bar is let go, as it is remembered.
    int GetLastKeyUp() const {
        int keyUp = 0;
        // Each chord replaces the result of the one before, so the last one with notes counts;
        // rests are passed over.
        for (const Item* const item : music_.GetStaveAt(0).GetBarAt(1)->Items())
            if (const auto* const chord = As<NoteRest>(item); chord && chord->HasNotes())
                keyUp = chord->Position() + chord->GetTopNote().LiveDuration();
        return keyUp;
    }

private:
    Music music_;
    // Declared after the score it writes into, so it is destroyed first.
    std::optional<MIDINotationConverter> converter_;
};

} // namespace

TEST(MIDINotationConverter, TiedNotesRememberWhenTheirKeyCameUp) {
    Player player;
    player.Play({{0, 110, 60}, {141, 735, 62}});
    // The second key goes down at 141, which is written as 128. A dotted crotchet reaches 512 and
    // a crotchet 768, although the key came up at 735.
    EXPECT_EQ(player.Get(), "60e 62q.~ 62q rq");
    // The tied note at 512 remembers 223 units, and 512 + 223 is the real release. The written
    // length would give 768.
    EXPECT_EQ(player.GetLastKeyUp(), 735);
}

TEST(MIDINotationConverter, WritesWhatWasMeant) {
    struct Case {
        const char* what;
        int bars;
        std::vector<Key> keys;
        const char* notation;
    };
    // Short gaps count as touch and long ones as rests: a note of 160 before the next at 256 is a
    // crotchet, but one of 250 before the next at 768 is followed by two rests. Long notes are
    // split at beats: from 192 to 704 there are a semiquaver to 256, a crotchet to 512 and a
    // dotted quaver to 704, all tied.
    const Case cases[] = {
        {"crotchets that were let go early",
         1,
         {{0, 200, 60}, {256, 450, 62}, {512, 700, 64}, {768, 960, 65}},
         "60q 62q 64q 65q"},
        {"a chord whose keys come one after the other",
         1,
         {{0, 480, 60}, {12, 490, 64}, {20, 500, 67}, {512, 1000, 72}},
         "60+64+67h 72h"},
        {"a spread chord",
         1,
         {{0, 500, 48}, {20, 500, 55}, {42, 505, 64}, {65, 505, 72}, {512, 1000, 67}},
         "48+55+64+72h 67h"},
        {"a dotted rhythm", 1, {{0, 370, 60}, {384, 500, 62}, {512, 1010, 64}}, "60q. 62e 64h"},
        {"a note over the barline",
         2,
         {{0, 700, 60}, {768, 1500, 62}, {1536, 2040, 64}},
         "60h. 62q~ | 62h 64h"},
        {"a note that ends just behind the barline",
         2,
         {{0, 1040, 60}, {1024, 2040, 62}},
         "60w | 62w"},
        {"a note played just before the barline",
         2,
         {{0, 1000, 60}, {1014, 2040, 62}},
         "60w | 62w"},
        {"a long note that comes 100 ms early", 2, {{0, 900, 60}, {982, 1980, 62}}, "60w | 62w"},
        {"a pause", 1, {{0, 250, 60}, {768, 1000, 62}}, "60q rq rq 62q"},
        {"a key that is struck again as it comes up",
         1,
         {{256, 512, 60}, {0, 256, 60}, {512, 1024, 62}},
         "60q 60q 62h"},
        {"two voices on one key", 1, {{0, 1024, 60}, {0, 512, 60}}, "60w"},
        {"quavers that are only touched",
         1,
         {{0, 40, 60}, {128, 170, 62}, {256, 310, 64}, {384, 420, 65}, {512, 1000, 67}},
         "60e 62e 64e 65e 67h"},
        {"a short chord whose keys come one after the other",
         1,
         {{0, 45, 60}, {13, 50, 64}, {128, 170, 62}, {256, 500, 64}, {512, 1000, 67}},
         "60+64e 62e 64q 67h"},
        {"detached quavers up to the barline",
         1,
         {{0, 500, 60}, {512, 590, 62}, {640, 715, 64}, {768, 845, 65}, {896, 972, 67}},
         "60h 62e 64e 65e 67e"},
        {"detached crotchets up to the barline",
         1,
         {{0, 160, 60}, {256, 415, 62}, {512, 670, 64}, {768, 928, 65}},
         "60q 62q 64q 65q"},
        {"long notes exactly in time",
         2,
         {{0, 192, 60}, {192, 704, 62}, {704, 1024, 64}, {1024, 2048, 65}},
         "60e. 62x~ 62q~ 62e. 64x~ 64q | 65w"},
        {"a crotchet of silence", 1, {{0, 768, 60}}, "60h. rq"},
        {"keys that come up after the next ones",
         2,
         {{0, 600, 60}, {512, 1120, 62}, {1024, 2040, 64}},
         "60h 62h | 64w"},
        {"a triplet before a rest",
         1,
         {{0, 85, 60}, {85, 170, 62}, {171, 226, 64}, {512, 1024, 65}},
         "[3 60e 62e 64e rq 65h"},
        {"a syncopation",
         1,
         {{0, 120, 60}, {128, 370, 62}, {384, 500, 64}, {512, 1000, 65}},
         "60e 62q 64e 65h"},
    };
    for (const Case& each : cases) {
        // A new player for each case, since a score keeps what was played into it.
        Player player(1, each.bars);
        player.Play(each.keys);
        EXPECT_EQ(player.Get(), each.notation) << each.what;
    }
}

// Of files of notation programs, whose notes begin and end in time.
TEST(MIDINotationConverter, LeavesWrittenMusicAsItWas) {
    struct Case {
        const char* what;
        int bars;
        std::vector<Key> keys;
        const char* notation;
        // What voice 2 holds. Empty suits a single bar with nothing in that voice; two such bars
        // need "|".
        const char* second = "";
    };
    // Thirds are rounded to whole units: a crotchet of a triplet is 512 / 3, about 171, and a
    // quaver 256 / 3, about 85. In the case with the grace note, the 64 from 490 to 512 is written
    // as a quaver that takes no time, as the two minims already fill the bar.
    const Case cases[] = {
        {"a crotchet and a quaver of a triplet",
         1,
         {{0, 171, 60}, {171, 256, 62}, {256, 512, 64}, {512, 1024, 65}},
         "[3 60q 62e 64q 65h"},
        {"triplets with rests",
         1,
         {{0, 85, 60}, {171, 256, 62}, {256, 427, 64}, {597, 683, 65}, {683, 1024, 67}},
         "[3 60e re 62e [3 64q re [3 re 65e 67h"},
        {"six notes in a beat, and triplets in half of one",
         1,
         {{0, 43, 60},
          {43, 85, 62},
          {85, 128, 64},
          {128, 171, 65},
          {171, 213, 67},
          {213, 256, 69},
          {256, 299, 60},
          {299, 341, 62},
          {341, 384, 64},
          {384, 512, 65},
          {512, 1024, 67}},
         "[6 60x 62x 64x 65x 67x 69x [3 60x 62x 64x 65e 67h"},
        {"a minim and a crotchet of a triplet",
         1,
         {{0, 341, 60}, {341, 512, 62}, {512, 1024, 64}},
         "[3 60h 62q 64h"},
        {"short notes before rests",
         1,
         {{0, 64, 60}, {128, 256, 62}, {256, 320, 64}},
         "60x rx 62e 64x rx re rh"},
        {"a tie to the first semiquaver of a bar",
         2,
         {{512, 1088, 60}, {1088, 1152, 62}, {1152, 1280, 64}, {1280, 2048, 65}},
         "rh 60h~ | 60x 62x 64e 65h.",
         "|"},
        {"a grace note", 1, {{0, 490, 60}, {490, 512, 64}, {512, 1024, 62}}, "60h 64e 62h"},
        {"two lines",
         1,
         {{0, 192, 72}, {256, 512, 74}, {512, 1024, 76}, {128, 256, 60}, {256, 1024, 62}},
         "72q 74q 76h",
         "re 60e 62h."},
    };
    for (const Case& each : cases) {
        Player player(1, each.bars);
        // Set before the first event, so that it holds for the whole piece. A note of 64 with
        // silence up to 128 is then a semiquaver and a rest, whereas the played quavers above,
        // some of them only 40 long, are written full.
        player.GetConverter().SetExact(100);
        player.Play(each.keys);
        EXPECT_EQ(player.Get(), each.notation) << each.what;
        EXPECT_EQ(player.Get(0, 2), each.second) << each.what;
    }
}

TEST(MIDINotationConverter, HearsTriplets) {
    std::vector<Key> keys;
    // Twelve notes in four beats, starting at 0, 85, 170, 256 and so on. Each sounds for 70 of its
    // 85 units, so the starts have to reveal the triplets, not the lengths.
    for (int i = 0; i < 12; ++i)
        keys.push_back({i * 256 / 3, i * 256 / 3 + 70, 60 + i % 3});
    Player player;
    player.Play(keys);
    EXPECT_EQ(player.Get(), "[3 60e 61e 62e [3 60e 61e 62e [3 60e 61e 62e [3 60e 61e 62e");
}

// At 100 crotchets a minute, 25 ms are 11 units.
TEST(MIDINotationConverter, ForgivesHumanTiming) {
    int wrong = 0;
    for (unsigned seed = 0; seed < 500; ++seed) {
        // A seed of 0 would give this generator the same sequence as a seed of 1, so the seeds
        // start at 1. Being fixed, they repeat the same cases on every run with the same library.
        std::minstd_rand random(seed + 1);
        std::uniform_int_distribution<int> early(-11, 11);
        // From three quarters of a quaver to a whole one. With a late start and an early
        // successor, neighbours can overlap by up to 22 units.
        std::uniform_int_distribution<int> length(96, 128);
        std::vector<Key> keys;
        for (int i = 0; i < 8; ++i) {
            // The first note may be drawn before 0, where no bar exists, so it is held at 0.
            const int start = std::max(i * 128 + early(random), 0);
            keys.push_back({start, start + length(random), 60 + i});
        }
        Player player;
        player.Play(keys);
        if (player.Get() == "60e 61e 62e 63e 64e 65e 66e 67e") continue;
        // All failures are counted but only the first three are printed, with the seed that
        // repeats them.
        if (++wrong < 4) ADD_FAILURE() << seed << ": " << player.Get();
    }
    EXPECT_EQ(wrong, 0);
}

TEST(MIDINotationConverter, GivesEachHandItsStave) {
    Player player(2);
    // Both hands strike together at 0 and at 512, and only the pitch and the flow of the lines
    // tell them apart. The upper notes belong on stave 0, the lower ones on stave 1.
    player.Play({{0, 512, 36},
                 {0, 256, 72},
                 {256, 512, 74},
                 {512, 1024, 43},
                 {512, 768, 76},
                 {768, 1024, 77}});
    EXPECT_EQ(player.Get(0), "72q 74q 76q 77q");
    EXPECT_EQ(player.Get(1), "36h 43h");
    // Joined, the two texts are empty only if neither stave has anything in its second voice.
    EXPECT_EQ(player.Get(0, 2) + player.Get(1, 2), "");
}

// A tenth, which is more than a hand needs to reach: the other one is busy.
TEST(MIDINotationConverter, ChordsThatMoveTogetherAreOneVoice) {
    Player player(2);
    // From 43 to 58 is 15 semitones. Key 74 is still held when the three lower keys move on at
    // 512, so all three go together to the lower stave.
    player.Play({{0, 500, 43},
                 {0, 500, 50},
                 {0, 505, 58},
                 {0, 1000, 74},
                 {512, 1000, 45},
                 {512, 1010, 52},
                 {512, 1000, 60}});
    EXPECT_EQ(player.Get(0), "74w");
    EXPECT_EQ(player.Get(1), "43+50+58h 45+52+60h");
    EXPECT_EQ(player.Get(0, 2) + player.Get(1, 2), "");
}

TEST(MIDINotationConverter, AMelodyStaysInOneHand) {
    Player player(2, 2);
    std::vector<Key> keys;
    // The line rises from middle C, each note 250 long out of 256, and must not jump to the other
    // stave on the way.
    for (int i = 0; i < 8; ++i)
        keys.push_back({i * 256, i * 256 + 250, 60 + i});
    player.Play(keys);
    EXPECT_EQ(player.Get(0), "60q 61q 62q 63q | 64q 65q 66q 67q");
    EXPECT_EQ(player.Get(1), "R | R");

    // A lower melody gets a player of its own and goes to stave 1; the stave without notes keeps
    // its bar rests.
    Player bass(2, 2);
    bass.Play({{0, 500, 48}, {512, 1000, 43}, {1024, 1500, 48}, {1536, 2000, 43}});
    EXPECT_EQ(bass.Get(0), "R | R");
    EXPECT_EQ(bass.Get(1), "48h 43h | 48h 43h");
}

// Shorter than anybody can play.
TEST(MIDINotationConverter, TouchedKeysAreForgotten) {
    Player player;
    player.GetConverter().ProcessEvent({0, 0x90 | 60 << 8 | 80 << 16}, 0);
    player.GetConverter().ProcessEvent({0, 0x90 | 61 << 8 | 20 << 16}, 5);
    // The message names the key to forget and carries no time. It comes before Finish, which would
    // otherwise write key 61 as a note.
    player.GetConverter().ForgetNote({0, 0x80 | 61 << 8});
    // Key 60 is never released, so it lasts until the end given here: 1024 units, a semibreve.
    player.GetConverter().Finish(1024);
    EXPECT_EQ(player.Get(), "60w");
}

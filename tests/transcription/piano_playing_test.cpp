/*
 * Plays each piece of kPianoPieces with human unevenness into a MIDINotationConverter and compares
 * the score that comes out with the source. ReadSource and ReadScore both produce a Written, one
 * from text and one from the score, so Compare can set notes and bars side by side. Play turns the
 * source into timed key events, which the test feeds in while it lets the converter write finished
 * bars behind them. Times are in units of 256 to a crotchet throughout; only ReadLength and
 * ReadVoice count in thirds of that.
 */
#include "score/housestyle/clef_style.h"
#include "score/options/renotation_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "support/test_score.h"
#include "transcription/midi_notation_converter.h"
#include "transcription/piano_pieces.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <sstream>

namespace {

constexpr RenotationOptions kOptions;
constexpr int kRight = 0;
constexpr int kLeft = 1;

struct WrittenNote {
    int hand;
    int key;
    int start; // of the whole piece, 256 to a crotchet
    // ReadScore stores it negated while a tie is still open; in a source it is positive.
    int length;
};

// What a pupil has to count in a bar.
struct BarRhythm {
    // Both hands and all voices add to the same count, and each part of a tied note counts by
    // itself.
    int symbols = 0; // notes, chords and rests
    int shortest = 1024;
    bool hasTuplets = false;
};

// A piece as it stands in its source, or as it was written down.
struct Written {
    std::vector<WrittenNote> notes;
    std::vector<BarRhythm> bars;
};

// The table runs from a to g while MIDI octaves begin at c, so a and b stand at 9 and 11. The
// accidental is read before the octave digit: "bb3" gives 11 - 1 + 12 * 4 = 58. The text must hold
// a letter from a to g and a one-digit octave, since neither is checked.
int ReadKey(std::istream& text) {
    constexpr int kKeys[] = {9, 11, 0, 2, 4, 5, 7}; // a to g
    const int key = kKeys[text.get() - 'a'];
    const int accidental = text.peek() == '#' ? 1 : text.peek() == 'b' ? -1 : 0;
    if (accidental) text.get();
    return key + accidental + 12 * (text.get() - '0' + 1);
}

// "q.~e": in thirds of a unit, so that triplets come out even.
int ReadLength(std::istream& text, BarRhythm& bar) {
    constexpr int kThirds = 3;
    const std::string letters = "whqes";
    int sum = 0;
    do {
        // The place of the letter is the number of halvings: e is at 3, so 3072 >> 3 = 384 thirds,
        // or 128 units.
        int length = 1024 * kThirds >> letters.find(static_cast<char>(text.get()));
        // Taken before dots and triplets change the length, because ReadScore also sees the bare
        // note value. A triplet quaver thus counts as 128, not 85.
        bar.shortest = std::min(bar.shortest, length / kThirds);
        ++bar.symbols;
        if (text.peek() == '.') {
            text.get();
            length += length / 2;
        }
        if (text.peek() == '3') {
            text.get();
            length = length * 2 / 3;
            bar.hasTuplets = true;
        }
        sum += length;
    } while (text.peek() == '~' && text.get());
    return sum;
}

// Walks one voice and keeps its place in thirds of a unit, so that rounding never adds up from
// note to note. The result goes into piece because ASSERT_EQ needs a function that returns void; a
// failure ends this voice but not the test.
void ReadVoice(const char* notation, int hand, int barLength, Written& piece) {
    std::istringstream words(notation);
    // lengthWord outlives the loop's turns, which lets a word without a length take the last one
    // written.
    std::string word, lengthWord;
    int thirds = 0;
    while (words >> word) {
        if (word == "|") {
            ASSERT_EQ(thirds % (3 * barLength), 0) << notation;
            continue;
        }
        std::istringstream text(word);
        std::vector<int> keys;
        if (text.peek() == 'r')
            text.get();
        else
            do
                keys.push_back(ReadKey(text));
            while (text.peek() == '+' && text.get());
        // What follows the keys is the length. The peek has to come first, since tellg fails once
        // the end has been reached.
        if (text.peek() != EOF) lengthWord = word.substr(static_cast<size_t>(text.tellg()));
        const auto bar = static_cast<size_t>(thirds / 3 / barLength);
        // The bars grow with the first voice that reaches them; later voices find them there and
        // add to their counts.
        if (piece.bars.size() <= bar) piece.bars.resize(bar + 1);
        std::istringstream lengthText(lengthWord);
        const int length = ReadLength(lengthText, piece.bars[bar]);
        // Starts are rounded to the nearest unit: triplet quavers at 0, 256 and 512 thirds begin
        // at 0, 85 and 171. A rest has no keys and only moves the time on.
        for (const int key : keys)
            piece.notes.push_back({hand, key, (thirds + 1) / 3, length / 3});
        thirds += length;
    }
    ASSERT_EQ(thirds % (3 * barLength), 0) << notation;
}

Written ReadSource(const PianoPiece& piece) {
    Written source;
    for (const char* const voice : piece.right)
        if (voice) ReadVoice(voice, kRight, piece.beats * 256, source);
    for (const char* const voice : piece.left)
        if (voice) ReadVoice(voice, kLeft, piece.beats * 256, source);
    return source;
}

struct KeyEvent {
    int time;
    int message;
};

// Hands come up to 15 ms early or late, and each finger up to 15 ms beside its hand; they leave up
// to a sixth of a note too soon.
std::vector<KeyEvent> Play(const PianoPiece& piece, const Written& source) {
    constexpr int kRagged = 15;
    // A fixed seed repeats the same unevenness on each run, so a failure can be reproduced.
    std::mt19937 random(1);
    // Milliseconds turned into units at the piece's tempo: at 100 crotchets a minute, 15 * 100 *
    // 256 / 60000 gives 6.
    const int most = kRagged * piece.tempo * 256 / 60000;
    const auto pickUpTo = [&](int from, int to) {
        return std::uniform_int_distribution<int>(from, to)(random);
    };
    struct Strike {
        int key, start, end;
    };
    std::vector<Strike> strikes;
    std::map<std::pair<int, int>, int> handShifts; // by hand and start
    for (const WrittenNote& note : source.notes) {
        // The notes that a hand strikes together share one shift, drawn when the first of them is
        // met; the finger's own shift is added for each note.
        const auto [shift, isNew] = handShifts.try_emplace({note.hand, note.start}, 0);
        if (isNew) shift->second = pickUpTo(-most, most);
        const int start = std::max(note.start + shift->second + pickUpTo(-most, most), 0);
        const int end =
            note.start + note.length - pickUpTo(0, note.length / 6) + pickUpTo(-most, most);
        strikes.push_back({note.key, start, end});
    }
    // A finger that strikes a key again has let it go.
    std::ranges::sort(strikes, {},
                      [](const Strike& each) { return std::pair(each.key, each.start); });
    // Sorted by key and start, neighbours with the same key are successive strikes. The release is
    // put at least 4 units before the next strike, or it would cut off the new note.
    for (size_t i = 0; i + 1 < strikes.size(); ++i)
        if (strikes[i].key == strikes[i + 1].key)
            strikes[i].end = std::min(strikes[i].end, strikes[i + 1].start - 4);
    std::vector<KeyEvent> events;
    for (const Strike& strike : strikes) {
        // Packed as a short MIDI message: status in the lowest byte, then the key, then a velocity
        // of 80.
        events.push_back({strike.start, 0x90 | strike.key << 8 | 80 << 16});
        events.push_back({strike.end, 0x80 | strike.key << 8});
    }
    std::ranges::stable_sort(events, {}, &KeyEvent::time);
    return events;
}

// The clefs go into bar 0, the time signature into bar 1 of the system stave. ReadScore begins at
// bar 1, so it never meets the clefs.
void BuildPiano(Music& music, const PianoPiece& piece, int bars) {
    BuildEmptyScore(music, 2, bars, piece.beats * 256);
    music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(piece.beats, 4));
    const auto& clefs = music.GetHouseStyle().ClefStyles();
    music.GetStaveAt(kRight).GetBarAt(0)->AddItem(
        std::make_shared<Clef>(clefs.Find(StyleIds::ClefTreble)));
    music.GetStaveAt(kLeft).GetBarAt(0)->AddItem(
        std::make_shared<Clef>(clefs.Find(StyleIds::ClefBass)));
}

Written ReadScore(const Music& music) {
    Written result;
    for (int hand : {kRight, kLeft}) {
        const Stave& stave = music.GetStaveAt(hand);
        // Bars of music count from 1, and the first null bar ends the stave; result.bars counts
        // from 0.
        for (int index = 1; const Bar* const bar = stave.GetBarAt(index); ++index) {
            if (result.bars.size() < static_cast<size_t>(index)) result.bars.emplace_back();
            BarRhythm& rhythm = result.bars[static_cast<size_t>(index) - 1];
            for (const Item* const item : bar->Items()) {
                if (item->TypeId() == TypeCode::Tuplet) rhythm.hasTuplets = true;
                if (item->TypeId() != TypeCode::NoteRest) continue;
                const auto& chord = static_cast<const NoteRest&>(*item);
                ++rhythm.symbols;
                rhythm.shortest = std::min(rhythm.shortest, 1 << chord.DurationCode());
                const int start = bar->GetStartPosition() + chord.Position();
                const int end = bar->GetStartPosition() + bar->GetNoteRestEnd(chord);
                for (const Note& note : chord.Notes()) {
                    const int key = note.Chrom2() / 2;
                    // Looks for a note of this key whose tie is still open and which ends where
                    // this one starts. With start 768 and length -256 it ends at 768 + 256 = 1024,
                    // and a chord at 1024 continues it. Two units of play allow for rounded
                    // triplets.
                    const auto held = std::ranges::find_if(result.notes, [&](const auto& other) {
                        return other.hand == hand && other.key == key && other.length < 0 &&
                               std::abs(other.start - other.length - start) <= 2;
                    });
                    // Lengths are negative while a tie goes on.
                    const int sign = note.IsTied() ? -1 : 1;
                    if (held == result.notes.end())
                        result.notes.push_back({hand, key, start, sign * (end - start)});
                    else
                        held->length = sign * (end - held->start);
                }
            }
        }
    }
    return result;
}

struct Figures {
    int right = 0;    // notes on their stave, in their rhythm
    int hardBars = 0; // that a pupil couldn't count
    std::string wrong;
};

// Counts the source notes that have a counterpart of the same hand, key, start and length. The
// search runs from the source, so surplus notes in the result don't lower this figure. The result
// must not have more bars than the source, as both are indexed together.
Figures Compare(const Written& source, const Written& result) {
    constexpr int kRounding = 3; // of triplets
    Figures figures;
    std::ostringstream wrong;
    for (const WrittenNote& note : source.notes) {
        const bool isRight = std::ranges::any_of(result.notes, [&](const WrittenNote& other) {
            return other.hand == note.hand && other.key == note.key &&
                   std::abs(other.start - note.start) <= kRounding &&
                   std::abs(other.length - note.length) <= kRounding;
        });
        if (isRight)
            ++figures.right;
        else
            wrong << (note.hand == kLeft ? " left " : " right ") << note.key << " at "
                  << note.start;
    }
    figures.wrong = wrong.str();
    // The shortest value of the whole piece is the limit for each bar, so a quaver is allowed in a
    // bar of crotchets if the piece has quavers elsewhere.
    int shortest = 1024;
    for (const BarRhythm& bar : source.bars)
        shortest = std::min(shortest, bar.shortest);
    for (size_t i = 0; i < result.bars.size(); ++i) {
        const BarRhythm& bar = result.bars[i];
        const BarRhythm& meant = source.bars[i];
        // Adds 1 if at least one condition holds. A bar meant with 8 symbols may have up to 8 * 3
        // / 2 + 2 = 14.
        figures.hardBars += bar.shortest < shortest || bar.hasTuplets != meant.hasTuplets ||
                            bar.symbols > meant.symbols * 3 / 2 + 2;
    }
    return figures;
}

} // namespace

TEST(PianoPlaying, IsWrittenAsAPianistWouldWriteIt) {
    for (const PianoPiece& piece : kPianoPieces) {
        const Written source = ReadSource(piece);
        Music music;
        BuildPiano(music, piece, static_cast<int>(source.bars.size()));
        MIDINotationConverter converter(
            music, {&music.GetStaveAt(kRight), &music.GetStaveAt(kLeft)}, kOptions, EditContext());
        const std::vector<KeyEvent> events = Play(piece, source);
        for (const KeyEvent& event : events) {
            converter.WriteBarsBefore(event.time - kQuarterNote); // as while it is recorded
            converter.ProcessEvent({0, static_cast<ShortMessage>(event.message)}, event.time);
        }
        converter.Finish(events.back().time);
        const Figures figures = Compare(source, ReadScore(music));
        // At least nine notes in ten have to be right, which in whole numbers needs no division:
        // of 50 notes, 45.
        EXPECT_GE(figures.right * 10, std::ssize(source.notes) * 9)
            << piece.name << ":" << figures.wrong;
        EXPECT_EQ(figures.hardBars, 0) << piece.name;
    }
}

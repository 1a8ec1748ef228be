/*
 * Writes scores as MIDI files and checks them in two ways. Some tests import the file again and
 * compare notes, signatures or title with the score that was written; others read its events with
 * MIDIInFile and look at times, channels and bytes. The scores come from the example files, from a
 * MIDI file built in memory, or from bars made by hand. MIDIExport takes the importer, its options
 * and the loaded instruments from MIDIImport and adds the export. In the files read here, chunk 0
 * holds tempo, key and time, and the staves follow from chunk 1.
 */
#include "exchange/midi/midi_file_writer.h"

#include "core/files/disk_file.h"
#include "document/score.h"
#include "document/score_file.h"
#include "exchange/midi/midi_in_file.h"
#include "exchange/midi/xf_midi_file_writer.h"
#include "exchange/midi_file_bytes.h"
#include "exchange/midi_import.h"
#include "score/housestyle/pitch_map.h"
#include "score/instruments/stave_channel.h"
#include "score/lines/glissando_line.h"
#include "score/playback/playback_data.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "sounds/midi_in_event.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <array>
#include <map>
#include <set>

namespace {

// What every instrument plays in each bar. Hands that share a channel are one.
using Notes = std::set<std::array<int, 4>>; // bar, position, pitch, length
// Gives one set for each run of neighbouring staves with the same instrument, so a note that the
// importer moves from one hand to the other makes no difference. A set also drops repeats: one
// pitch written twice at the same place with the same length counts once.
std::vector<Notes> NotesOf(const Music& music) {
    std::vector<Notes> all;
    const Instrument* before = nullptr;
    for (const auto& stave : music.Staves()) {
        // The test for an empty list has to stand beside the comparison: a first stave without an
        // instrument would equal the initial null, and back() would then be called on an empty
        // vector.
        if (all.empty() || stave->GetInstrument() != before) all.emplace_back();
        Notes& notes = all.back();
        before = stave->GetInstrument();
        for (int i = 1; i <= music.GetNumBars(); ++i)
            for (const Item* const item : stave->GetBarAt(i)->Items()) {
                // Rests are not compared by themselves, since a NoteRest without notes inserts
                // nothing. Tied notes are not joined either: each part has its own entry with its
                // own length.
                if (item->TypeId() != TypeCode::NoteRest) continue;
                const auto& chord = static_cast<const NoteRest&>(*item);
                for (const Note& note : chord.Notes())
                    notes.insert({i, item->Position(), note.Chrom2(), chord.GetDuration()});
            }
    }
    return all;
}

// "1:4/4 4:2#", of the time and key signatures.
std::string SignaturesOf(const Music& music) {
    // Only the system stave is read, from bar 0 on, with keys as the full score has them. A
    // signature that stands on a single stave does not show up here.
    std::string text;
    for (int i = 0; i <= music.GetNumBars(); ++i)
        for (const Item* const item : music.GetSystemStave().GetBarAt(i)->Items()) {
            if (item->TypeId() == TypeCode::KeySignature) {
                const auto& key = static_cast<const KeySignature&>(*item);
                text +=
                    std::to_string(i) + ":" + std::to_string(key.GetSharps(PartSelection())) + "# ";
            }
            if (item->TypeId() == TypeCode::TimeSignature) {
                const Meter& meter = static_cast<const TimeSignature&>(*item).GetMeter();
                text += std::to_string(i) + ":" + std::to_string(meter.numerator) + "/" +
                        std::to_string(meter.denominator) + " ";
            }
        }
    return text;
}

class MIDIExport : public MIDIImport {
protected:
    DiskFile Export(const Music& music, int resolution) {
        // Each export has this one path, so a file must be read before the next Export of the
        // process replaces it. Import has another file name for its bytes, and both can be in use
        // in one test.
        const std::string path = std::filesystem::temp_directory_path() / "Export Test.mid";
        const DiskFile file(String::FromUtf8(path.c_str()));
        MIDIFileWriter(music, {.exportResolution = resolution}).Write(file);
        return file;
    }
};

} // namespace

TEST_F(MIDIExport, ComesBackAsItWas) {
    for (const char* const name :
         {"Chorale", "Invention", "Lead Sheet", "Piano Sonata", "Song", "String Quartet"}) {
        const std::string path = std::string("data/Example Scores/") + name + ".vlm";
        ScoreInFile stream(DiskFile(String::FromUtf8(path.c_str())));
        const Score written(stream);
        // Repeats that are played would be written out as further bars, and the bar numbers of the
        // two scores could no longer be compared.
        written.GetMusic().GetPlaybackData().options.SetPlayRepeats(false, EditContext());
        // With 256 ticks to a crotchet, a tick is as long as a unit of the score, so positions and
        // lengths need no rounding on their way out and back.
        const std::unique_ptr<Score> again = Import(Export(written.GetMusic(), 256));
        // An assertion and not an expectation, because the lines below dereference the score.
        ASSERT_TRUE(again) << name;
        EXPECT_EQ(NotesOf(again->GetMusic()), NotesOf(written.GetMusic())) << name;
        EXPECT_EQ(SignaturesOf(again->GetMusic()), SignaturesOf(written.GetMusic())) << name;
        EXPECT_EQ(again->GetMusic().GetNumBars(), written.GetMusic().GetNumBars()) << name;
    }
}

TEST_F(MIDIExport, KeepsTheTitle) {
    ScoreInFile stream(DiskFile(String(u"data/Example Scores/Song.vlm")));
    const Score song(stream);
    const PartSelection score;
    // The title has letters that Latin-1 lacks and a backslash, so it tests both the encoding of
    // the text and its treatment as plain characters.
    song.GetMusic().GetMusicSummary().Set(MusicSummary::Title, u"\u0141\u00f3d\u017a \\o/",
                                          EditContext());
    const std::unique_ptr<Score> again = Import(Export(song.GetMusic(), 256));
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetMusic().GetMusicSummary().Get(MusicSummary::Title, score),
              song.GetMusic().GetMusicSummary().Get(MusicSummary::Title, score));
}

// One that only a part has is no key of the score.
TEST_F(MIDIExport, TellsTheKeyOnce) {
    ScoreInFile stream(DiskFile(String(u"data/Example Scores/Chorale.vlm")));
    const Score score(stream);
    constexpr int32_t part = 7;
    // The key stands at the end of bar 2, on a stave and for part 7 only. Written by mistake, it
    // would be a second event and make the string below longer.
    score.GetMusic().GetStaveAt(0).GetBarAt(2)->AddItem(
        std::make_shared<KeySignature>(-3, true, kBarEnd, false, PartSelection(part)));
    const MIDIInFile file(Export(score.GetMusic(), 256));
    std::string found;
    for (const MIDIFileEvent& event : file.GetChunks()[0].events)
        if (event.IsMeta(MIDIFileEvent::KeySignature))
            found += std::to_string(event.ticks) + " key " + std::to_string(event.GetByte(0));
    // Byte 0 of a key signature is its number of sharps: the score's own key has one, and it is
    // told once, at tick 0.
    EXPECT_EQ(found, "0 key 1");
}

// The drums that songs use have places of their own on the stave, or close to it.
TEST_F(MIDIExport, BringsEveryDrumBack) {
    // Format 0 puts all events in one track. Channel index 9 is the drum channel of General MIDI,
    // and the 23 keys follow one another as quavers of 240 ticks.
    MIDIFileBytes bytes(0);
    bytes.Track();
    std::vector<int> keys;
    for (int key = 35; key <= 57; ++key) {
        bytes.Note(0, 240, key, 9);
        keys.push_back(key);
    }
    const std::unique_ptr<Score> score = Import(bytes);
    for (int i = 1; i <= score->GetMusic().GetNumBars(); ++i)
        for (const Item* const item : score->GetMusic().GetStaveAt(0).GetBarAt(i)->Items()) {
            if (item->TypeId() != TypeCode::NoteRest) continue;
            // Seven steps are an octave, so a drum may lie at most that far above or below the
            // middle of the stave.
            for (const Note& note : static_cast<const NoteRest&>(*item).Notes())
                EXPECT_LE(std::abs(note.Diat() - PitchMap::kMiddleStep), 7);
        }
    // The keys are read from the file itself and not from a second import, which could undo an
    // error of the writer. Their order counts as well, as a vector is compared.
    const MIDIInFile file(Export(score->GetMusic(), 480));
    std::vector<int> played;
    // Chunk 1 is the track of the only stave. The kind is tested along with the message, because
    // other events have no channel message to judge.
    for (const MIDIFileEvent& event : file.GetChunks()[1].events)
        if (const MIDIInEvent message{.time = 0, .message = event.message};
            event.kind == MIDIFileEvent::Kind::Channel && message.IsNoteOn())
            played.push_back(message.GetKey());
    EXPECT_EQ(played, keys);
}

// Lengths of staccatos are rounded, but no bar starts late by it.
TEST_F(MIDIExport, KeepsTimeOverTwoThousandBars) {
    MIDIFileBytes bytes;
    bytes.Track().Note(0, 1920, 60).Track().Note(0, 480, 72);
    const std::unique_ptr<Score> score = Import(bytes);
    Music& music = score->GetMusic();
    const EditContext building;
    // One bar of 1024 units exists already, and 1999 more make 2000.
    music.AddBars(2, 1999, 1024, building);
    for (int i = 1; i <= 2000; ++i) {
        Bar& bar = *music.GetStaveAt(1).GetBarAt(i);
        // Deleting changes the list of items, so the loop runs over a copy. The rests have to go
        // before four new crotchets can take their places.
        for (const auto& item : bar.Items().Copy())
            if (item->IsRhythmic()) bar.DeleteItemNoUndo(*item);
        for (int16_t at = 0; at < 1024; at += 256) {
            auto note = MakeChord(at, {35});
            // Bit 1 is the staccato. It shortens the sound of 8000 notes, and each rounding that
            // moved the next start would add to the one before.
            note->SetArtic(1 << 1, BarEditContext(building, i));
            bar.AddItem(note);
        }
    }
    // The same key stands on the system stave and on stave 0, where an imported or hand-made
    // change of key would have it for the players.
    music.GetSystemStave().GetBarAt(50)->AddItem(std::make_shared<KeySignature>(2));
    music.GetStaveAt(0).GetBarAt(50)->AddItem(std::make_shared<KeySignature>(2));

    const MIDIInFile file(Export(music, 480));
    EXPECT_TRUE(file.IsWellFormed());
    ASSERT_EQ(file.GetChunks().size(), 3U);
    bool startsBar2000 = false;
    // Bar 2000 begins after 1999 bars of 1920 ticks, which is 1999 * 1920 = 3838080. One lost tick
    // anywhere before it would leave no event at that time.
    for (const MIDIFileEvent& event : file.GetChunks()[2].events)
        startsBar2000 = startsBar2000 || event.ticks == 3838080;
    EXPECT_TRUE(startsBar2000);
    bool hasKey = false;
    for (const MIDIFileEvent& event : file.GetChunks()[0].events)
        hasKey = hasKey || (event.IsMeta(MIDIFileEvent::KeySignature) && event.GetByte(0) == 2);
    EXPECT_TRUE(hasKey);
}

TEST_F(MIDIExport, TellsTheMetreOfEveryBar) {
    Music music;
    // One stave with three bars of 768 units, which is the length of 3/4 and of 6/8 alike.
    BuildEmptyScore(music, 1, 3, 768);
    const SystemStave& system = music.GetSystemStave();
    system.GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(3, 4));
    system.GetBarAt(2)->AddItem(std::make_shared<TimeSignature>(6, 8));
    // No repeat starts in bar 2 or before it, so the end repeat leads back to bar 1.
    system.GetBarAt(2)->AddItem(std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    std::string meters;
    const MIDIInFile file(Export(music, 256));
    for (const MIDIFileEvent& event : file.GetChunks()[0].events)
        if (event.IsMeta(MIDIFileEvent::TimeSignature))
            meters += std::to_string(event.ticks) + ':' + std::to_string(event.GetByte(0)) + ' ';
    // Bars are played as 1, 2, 1, 2, 3, at 0, 768, 1536, 2304 and 3072 ticks. The return to bar 1
    // needs its 3/4 again; bar 3 goes on in 6/8 and needs no event.
    EXPECT_EQ(meters, "0:3 768:6 1536:3 2304:6 ");
}

// The glissando is played up to the note it leads to, and not at that note's time; the staves have
// one channel, which is told whose sound is next.
TEST_F(MIDIExport, WritesWhatSoundsBeforeABarlineInTime) {
    ScoreSketch sketch(2);
    // The upper stave has C5 from 512 to 1024 and then C6, keys 72 and 84. The lower one strikes
    // C3, key 48, at 0 and 512, so at 512 both staves want the shared channel.
    sketch.Write(0, 1, 1, "r/2 c5/2");
    sketch.Write(0, 2, 1, "c6/1");
    sketch.Write(1, 1, 1, "c3/2 c3/2");
    Music& music = sketch.music;
    // The line starts where C5 does and is 512 units long, up to the barline.
    music.GetStaveAt(0).GetBarAt(1)->AddItem(
        std::make_shared<GlissandoLine>(int16_t{512}, uint8_t{1}, 512));
    constexpr int kPiccolo = 72;
    constexpr int kDoubleBass = 43;
    for (const int stave : {0, 1}) {
        StaveChannel& channel = music.GetStaveAt(stave).GetChannel();
        channel.SetChannelNumber(3, EditContext());
        channel.SetMIDIPatch({.program = static_cast<uint8_t>(stave ? kDoubleBass : kPiccolo)},
                             EditContext());
    }
    // A multimap keeps entries of equal time in the order of their insertion. Messages of one tick
    // are therefore heard track by track, and within a track as they were written.
    std::multimap<int64_t, std::pair<int, int>> messages; // sounds and keys by time, track by track
    const MIDIInFile file(Export(music, 256));
    for (const MIDIChunk& track : file.GetChunks())
        for (const MIDIFileEvent& event : track.events)
            if (const int status = event.message & 0xf0;
                event.kind == MIDIFileEvent::Kind::Channel &&
                (status == kNoteOn || status == kProgramChange))
                messages.insert({event.ticks, {status, event.message >> 8 & 0x7f}});
    // Plays the messages through: the last program change decides the sound of a note. Keys below
    // 60 can only come from the lower stave, so a wrong sound shows that a change was missing or
    // late.
    int sound = -1;
    std::set<int64_t> steps;
    for (const auto& [ticks, message] : messages) {
        const auto [status, value] = message;
        if (status == kProgramChange) sound = value;
        if (status != kNoteOn) continue;
        EXPECT_EQ(sound, value < 60 ? kDoubleBass : kPiccolo) << ticks;
        if (value > 72 && value < 84) steps.insert(ticks);
    }
    // Between keys 72 and 84 lie 73 to 83, eleven steps. The set holds times, so two steps at one
    // tick would make it smaller, and the last one must come before C6 at 1024.
    EXPECT_EQ(steps.size(), 11U); // one after the other
    EXPECT_LT(*steps.rbegin(), 1024);
}

TEST_F(MIDIExport, TellsKeyAndTempoOfTheStartOnce) {
    ScoreInFile stream(DiskFile(String(u"data/Example Scores/Song.vlm")));
    const Score score(stream);
    Music& music = score.GetMusic();
    // The new bar goes in front, so the signatures and the metronome mark of the old first bar are
    // no longer in the bar where the file starts.
    music.AddBars(1, 1, kQuarterNote, EditContext()); // an upbeat
    std::string found;
    const MIDIInFile file(Export(music, 256));
    // The data of a key signature is two bytes long and that of a tempo three, which is enough to
    // tell them apart.
    for (const MIDIFileEvent& event : file.GetChunks()[0].events)
        if (event.IsMeta(MIDIFileEvent::KeySignature) || event.IsMeta(MIDIFileEvent::Tempo))
            found += std::to_string(event.ticks) + (event.data.size() == 2 ? " key, " : " tempo, ");
    EXPECT_EQ(found, "0 tempo, 0 key, 1024 tempo, "); // the last is that of its metronome mark
}

// Solo is for playing. Muted staves are other readings of what sounds already.
TEST_F(MIDIExport, HoldsEveryStaveThatIsNotMutedWhateverPlaysSolo) {
    MIDIFileBytes bytes;
    // Three tracks with one note each: keys 72, 74 and 76 on channels 0, 2 and 4. A key in the
    // written file thus names its stave.
    for (const int key : {72, 74, 76})
        bytes.Track().Program(0, key - 72, 73).Note(0, 480, key, key - 72);
    const std::unique_ptr<Score> score = Import(bytes);
    const EditContext building;
    score->GetMusic().GetStaveAt(0).GetChannel().SetSolo(true, building);
    score->GetMusic().GetStaveAt(1).GetChannel().SetMuteMode(MuteMode::Muted, building);
    const auto getKeys = [](const DiskFile& file) {
        std::set<int> keys;
        const MIDIInFile written(file);
        for (const MIDIChunk& track : written.GetChunks())
            for (const MIDIFileEvent& event : track.events)
                if (event.kind == MIDIFileEvent::Kind::Channel && (event.message & 0xf0) == kNoteOn)
                    keys.insert(event.message >> 8 & 0x7f);
        return keys;
    };
    // The solo of stave 0 would silence key 76 if it counted, and the muted stave 1 would add key
    // 74.
    const DiskFile file = Export(score->GetMusic(), 256);
    EXPECT_EQ(getKeys(file), (std::set{72, 76}));
    // One chunk for tempo and signatures and two for the staves: the muted one leaves no empty
    // track behind.
    EXPECT_EQ(MIDIInFile(file).GetChunks().size(), 3U);
    // The XF writer has to choose the same staves. It replaces the file, so the chunks above must
    // be counted before this call.
    XFMIDIFileWriter(*score, {}).WriteXFFile(file);
    EXPECT_EQ(getKeys(file), (std::set{72, 76}));
}

// Other programs can open each of them alone.
TEST_F(MIDIExport, TracksThatShareAChannelTellTheirSoundsEach) {
    constexpr int horn = 60;
    MIDIFileBytes bytes;
    for (const int key : {60, 64})
        bytes.Track().Program(0, 0, horn).Note(0, 480, key);
    const std::unique_ptr<Score> score = Import(bytes);
    // Both staves are put on channel 0 here, so that sharing it does not depend on the channels
    // that the importer gave them.
    for (const auto& stave : score->GetMusic().Staves())
        stave->GetChannel().SetChannelNumber(0, EditContext());
    const MIDIInFile file(Export(score->GetMusic(), 256));
    ASSERT_EQ(file.GetChunks().size(), 3U);
    for (const MIDIChunk& track : std::span(file.GetChunks()).subspan(1)) {
        // Looks for the first note or program change of a track and lets controllers pass. If a
        // note came first, the track alone would sound with whatever program the channel had.
        const auto isOfChannel = [](const MIDIFileEvent& event) {
            return event.kind == MIDIFileEvent::Kind::Channel &&
                   ((event.message & 0xf0) == kNoteOn || (event.message & 0xf0) == kProgramChange);
        };
        const auto first = std::ranges::find_if(track.events, isOfChannel);
        ASSERT_NE(first, track.events.end());
        EXPECT_EQ(first->message, PackMessage(kProgramChange, horn));
    }
}

// Programs take all texts of a file for Western, or all for UTF-8.
TEST_F(MIDIExport, AllTextsHaveOneEncoding) {
    for (const bool isPolish : {false, true}) {
        MIDIFileBytes bytes;
        // The input mixes encodings: the first word is a Latin-1 e with an acute accent, which is
        // no valid UTF-8 by itself, and the Polish one is UTF-8 with letters that Latin-1 lacks.
        bytes.Track().Meta(0, 5, "\xe9").Note(0, 480, 72);
        bytes.Meta(0, 5, isPolish ? "\xc5\x81\xc3\xb3\x64\xc5\xba" : "la").Note(0, 480, 72);
        const std::unique_ptr<Score> score = Import(bytes);
        const Instrument& singer = *score->GetMusic().GetStaveAt(0).GetInstrument();
        // The flat sign is missing from Latin-1 too, but in a name it is written as "b" and does
        // not force UTF-8 on the file. The cast is needed because a stave hands out its instrument
        // as const.
        const_cast<Instrument&>(singer).SetName(Instrument::FullName, u"Clarinet in B\u266d",
                                                EditContext());
        std::vector<std::string> texts;
        const MIDIInFile file(Export(score->GetMusic(), 256));
        // "Clarinet in Bb" has 14 characters, so the cut at the first blank from index 14 on drops
        // what may follow the name. Lyrics are shorter, find nothing and stay whole with their
        // blank.
        for (const MIDIFileEvent& event : file.GetChunks()[1].events)
            if (event.IsMeta(MIDIFileEvent::Lyric) || event.IsMeta(MIDIFileEvent::TrackName))
                texts.emplace_back(event.data.substr(0, event.data.find(' ', 14)));
        // One word decides for all: beside the Polish one the accented e takes two bytes, and
        // without it one.
        const std::vector<std::string> expected = {"Clarinet in Bb",
                                                   isPolish ? "\xc3\xa9 " : "\xe9 ",
                                                   isPolish ? "\u0141\u00f3d\u017a " : "la "};
        EXPECT_EQ(texts, expected);
    }
}

// As the file had them: "GM on" before the sounds that it would reset.
TEST_F(MIDIExport, MessagesToTheDeviceComeBackOnce) {
    // Each string is a whole event: status, number of bytes, then the bytes up to 0xf7. The sizes
    // are given because a zero inside the second one would end it early.
    const std::string reset("\xf0\x05\x7e\x7f\x09\x01\xf7", 7);
    const std::string volume("\xf0\x07\x7f\x7f\x04\x01\x00\x40\xf7", 9);
    MIDIFileBytes bytes;
    bytes.Track().Event(0, reset).Event(1920, volume);
    // Two tracks of two bars, on channels 0 and 12. The message at 1920 falls at the second
    // barline, inside the music.
    for (const int key : {60, 72})
        bytes.Track().Program(0, key - 60, 73).Note(0, 3840, key, key - 60);
    const std::unique_ptr<Score> score = Import(bytes);
    std::vector<std::pair<int64_t, std::string>> found;
    const MIDIInFile file(Export(score->GetMusic(), 480));
    for (const MIDIChunk& track : file.GetChunks())
        for (const MIDIFileEvent& event : track.events)
            if (event.kind == MIDIFileEvent::Kind::SystemExclusive)
                found.emplace_back(event.ticks, event.data);
    // The reader's data lacks the status and the length, hence substr(2). All chunks are searched,
    // so a copy in the track of a stave would be found as well.
    EXPECT_EQ(found, (std::vector<std::pair<int64_t, std::string>>{{0, reset.substr(2)},
                                                                   {1920, volume.substr(2)}}));
}

/*
 * Builds small MIDI files, imports them and compares the score with what a musician would have
 * written. Most tests turn a stave into a line of text with NotesOf or WordsOf; others look at
 * instruments, clefs, tempo marks, bar counts or the mixer. The lambda called sign makes the
 * messages of XF song files, and IsInXFFileOf writes a score as such a file to see whether a
 * message survives. Times in the files are ticks, 480 to a crotchet, and positions in the score
 * are units, 256 to a crotchet, so tick 960 is position 512.
 */
#include "exchange/midi/midi_file_importer.h"

#include "document/score_data_cache.h"
#include "exchange/midi/midi_in_file.h"
#include "exchange/midi/xf_midi_file_writer.h"
#include "exchange/midi_import.h"
#include "score/chords/chord_symbol_parser.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_percussion_staves.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pitch_map.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/lyrics/lyric_item.h"
#include "score/playback/playback_data.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "sounds/percussion_maps.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>
#include <set>

namespace {

// Reads like "0 q C5  256 q r | 0 w F5": position, value and pitches, or r for a rest, with a line
// between bars. Items that are no notes appear by their class, so a stray one makes a comparison
// fail.
std::string NotesOf(const Music& music, int stave) {
    std::string text;
    for (int i = 1; i <= music.GetNumBars(); ++i)
        text += (i > 1 ? " | " : "") + BarText(*music.GetStaveAt(stave).GetBarAt(i));
    return text;
}

// Writes bar, position and syllable, as in "1.0 Glo- 2.0 ri- 2.256 a ". The hyphen comes from the
// type of the syllable and not from its text.
std::string WordsOf(const Music& music, int stave) {
    std::string text;
    for (int i = 1; i <= music.GetNumBars(); ++i)
        for (const Item* const item : music.GetStaveAt(stave).GetBarAt(i)->Items()) {
            if (item->TypeId() != TypeCode::LyricItem) continue;
            const auto& lyric = static_cast<const LyricItem&>(*item);
            text += std::to_string(i) + "." + std::to_string(item->Position()) + " " +
                    Utf8Buffer(TextRef(lyric.GetStyledString().GetText())).Chars() +
                    (lyric.GetSyllableType() == LyricItem::Syllable::WithinWord ? "- " : " ");
        }
    return text;
}

// Notes alone: words stand beside them.
std::string WithoutWords(std::string text) {
    // Each round cuts out one lyric with its position. In "0 LyricItem  0 q C5" the name is at 2,
    // no blank stands before the position, and npos + 1 makes the start 0; 13 characters go and "0
    // q C5" stays. The number 11 is the name with its two blanks.
    for (size_t at; (at = text.find("LyricItem  ")) != std::string::npos;) {
        const size_t start = text.rfind(' ', at - 2) + 1;
        text.erase(start, at + 11 - start);
    }
    return text;
}

// Only the first chunk is searched, and the data must match in full, so a chord that comes back
// with another bass or type is not found.
bool IsInXFFileOf(Score& score, const std::string& sign) {
    const std::string path = std::filesystem::temp_directory_path() / "Written Song.mid";
    const DiskFile file(String::FromUtf8(path.c_str()));
    XFMIDIFileWriter(score, {}).WriteXFFile(file);
    const MIDIInFile written(file);
    return std::ranges::any_of(written.GetChunks()[0].events, [&](const auto& event) {
        return event.IsMeta(MIDIFileEvent::SequencerSpecific) && event.data == sign;
    });
}

} // namespace

// A converter has rounded their times.
TEST_F(MIDIImport, SignaturesBesideABarlineAreMeantForIt) {
    // Two bars of 3/4 end at 2880 ticks. The change to 2/4 comes a little before or after that,
    // and the key follows at the same tick.
    for (const int offset : {-2, 2, 20}) {
        MIDIFileBytes bytes;
        bytes.Track()
            .Meta(0, 0x58, "\x03\x02\x18\x08")
            .Meta(2880 + offset, 0x58, "\x02\x02\x18\x08");
        // The size is given because the second byte of the key signature is zero, at which a plain
        // literal would end.
        bytes.Meta(0, 0x59, std::string("\x01\0", 2)).Track().Program(0, 0, 73);
        for (int i = 0; i < 8; ++i)
            bytes.Note(0, 480, 78);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        // Eight crotchets fill bars of three, three and two beats. The change of key stands at the
        // end of bar 2, so it belongs to the barline and not to a place inside bar 3.
        EXPECT_EQ(NotesOf(music, 0), "0 q F#5  256 q F#5  512 q F#5 | 0 q F#5  256 q F#5  512 q F#5"
                                     "  32512 KeySignature | 0 q F#5  256 q F#5")
            << offset;
    }
}

// The first of them moves to the barline, and the other one has to stay with it.
TEST_F(MIDIImport, OfTwoSignaturesBesideABarlineTheLastCounts) {
    // Both changes are at 3790, 50 ticks before the third bar at 3840. The second byte is a power
    // of two: the first change is to 1/64, the other one to 3/4.
    MIDIFileBytes bytes;
    bytes.Track()
        .Meta(0, 0x58, "\x04\x02\x18\x08")
        .Meta(3790, 0x58, "\x01\x06\x18\x08")
        .Meta(0, 0x58, "\x03\x02\x18\x08");
    bytes.Track().Program(0, 0, 73).Note(0, 1920, 78).Note(0, 1920, 78).Note(0, 1440, 78);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    std::vector<int> lengths;
    for (int i = 1; i <= music.GetNumBars(); ++i)
        lengths.push_back(music.GetBarLength(i));
    // The third bar has the 768 units of 3/4. If the 1/64 counted, bars of 16 units would appear.
    EXPECT_EQ(lengths, (std::vector{1024, 1024, 768}));
}

// A file counts bars from its first note, so the upbeat shows at the first change of the time.
TEST_F(MIDIImport, ReadsBarsKeysWordsAndTheTitle) {
    MIDIFileBytes bytes;
    // The name of the first track, which has no notes, becomes the title of the score.
    bytes.Track().Meta(0, 3, "\xc3\x89tude").Meta(0, 0x58, "\x03\x02\x18\x08");
    // The three bytes are 428571 microseconds to a crotchet, and 60000000 / 428571 is 140.
    bytes.Meta(0, 0x51, "\x06\x8a\x1b"); // 140 crotchets a minute
    // The change comes after seven crotchets, which bars of three cannot fill from the start: one
    // beat is left over and becomes the upbeat, followed by two full bars.
    bytes.Meta(480 * 7, 0x58, "\x04\x02\x18\x08");
    bytes.Track().Meta(0, 0x59, std::string("\x02\0", 2)).Program(0, 0, 73); // flute
    for (int i = 0; i < 7; ++i)
        bytes.Note(0, 480, 73);
    bytes.Note(0, 1920, 78);
    // A track of words without notes. A blank at its end closes a word, so "Glo" and "ri" go on
    // and "a " stands alone.
    bytes.Track().Meta(0, 5, "Glo").Meta(480, 5, "ri").Meta(480, 5, "a ").Meta(480, 5, "in ");
    const std::unique_ptr<Score> score = Import(bytes);
    ASSERT_TRUE(score);
    const Music& music = score->GetMusic();
    // The words get no stave of their own but join that of the flute.
    ASSERT_EQ(music.GetNumStaves(), 1);
    EXPECT_EQ(music.GetStaveAt(0).GetInstrument()->GetDefaultInstrumentName(), u"Flute");
    EXPECT_EQ(WithoutWords(NotesOf(music, 0)), "0 q C#5 | 0 q C#5  256 q C#5  512 q C#5 | "
                                               "0 q C#5  256 q C#5  512 q C#5 | 0 w F#5");
    EXPECT_EQ(WordsOf(music, 0), "1.0 Glo- 2.0 ri- 2.256 a 2.512 in ");
    // The upbeat has one crotchet, yet the metre in force there is the 3/4 of the file.
    EXPECT_EQ(music.GetTimeSignatureInForce(1).GetTop(), 3);
    EXPECT_EQ(music.GetMusicSummary().Get(MusicSummary::Title, PartSelection()), u"\u00c9tude");
    EXPECT_NEAR(ScoreDataCache(*score).BeatsPerMinuteAt({1, 1, 0}), 140, 0.01);
    const Item* const end =
        music.GetSystemStave().GetBarAt(4)->FindItem(TypeCode::SpecialBarline, 0, kBarEnd);
    ASSERT_TRUE(end);
    EXPECT_EQ(static_cast<const SpecialBarline*>(end)->GetBarlineType(), BarlineType::Final);
}

TEST_F(MIDIImport, TracksSayWhichOfTheInstrumentsWithTheirSoundIsMeant) {
    // The first track names its instrument with a real flat sign, the second adds the number of a
    // player, and the third has only its sound. The default name is the one in the instrument
    // list, where the flat is written "~b".
    MIDIFileBytes bytes;
    bytes.Track().Meta(0, 3, "Clarinet in B\xe2\x99\xad").Program(0, 0, 71).Note(0, 480, 72);
    bytes.Track().Meta(0, 3, "Horn in F 2").Program(0, 1, 60).Note(0, 480, 60, 1);
    bytes.Track().Program(0, 2, 60).Note(0, 480, 50, 2); // horns in D go as low
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 3);
    EXPECT_EQ(music.GetStaveAt(0).GetInstrument()->GetDefaultInstrumentName(), u"Clarinet in B~b");
    EXPECT_EQ(music.GetStaveAt(1).GetInstrument()->GetDefaultInstrumentName(), u"Horn in F");
    EXPECT_EQ(music.GetStaveAt(2).GetInstrument()->GetDefaultInstrumentName(), u"Horn in F");
}

TEST_F(MIDIImport, PlayersAreCalledAsTheirTracks) {
    const std::pair<const char*, const WChar*> names[] = {
        {"Violin 2", u"Violin 2"}, {"Strings\\new\\2", u"Strings\\new\\2"}}; // no codes
    // Full and short names are both the whole name of the track, with the number of the player and
    // the backslashes kept.
    for (const auto& [track, name] : names) {
        MIDIFileBytes bytes;
        bytes.Track().Meta(0, 3, track).Program(0, 0, 40).Note(0, 480, 72);
        const std::unique_ptr<Score> score = Import(bytes);
        const Instrument& player = *score->GetMusic().GetStaveAt(0).GetInstrument();
        for (const auto kind : {Instrument::FullName, Instrument::ShortName})
            EXPECT_EQ(player.GetNameText(kind, {}).GetPlainText({}), name);
    }
}

TEST_F(MIDIImport, DrumsAreWhereTheSoundSetHasThem) {
    // This second sound set has one drum kit, which only channel index 10 may play. The kit must
    // be in the list of patches first, as the best sounds point to it; a unique_ptr owns it, so
    // its address stays the same.
    MIDIDeviceType& other = GetMIDIDeviceTypes().Add(std::make_unique<MIDIDeviceType>(u"Other"_s));
    other.EditPatches().push_back(std::make_unique<MIDINamedPatch>(MIDIPatch(), u"Kit"_s));
    MIDINamedPatch& kit = *other.EditPatches().back();
    kit.channelMask = 1 << 10;
    other.EditBestSounds().push_back({u" [drum staff]"_s, {&kit}});
    // The importer finds the set by its name, which must therefore be set before Import is called.
    options_.soundSet = other.name;
    MIDIFileBytes bytes;
    bytes.Track().Note(0, 480, 38, 9);
    // The same key on channels 9 and 10. With General MIDI the first would be the drums; here only
    // the second one is, and "-d" says so.
    bytes.Track().Note(0, 480, 38, 10);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    std::string drums;
    for (const auto& stave : music.Staves())
        drums += stave->GetInitialStaveType()->GetPitchMap() ? "d" : "-";
    EXPECT_EQ(drums, "-d");
    // The list is shared by all tests of the suite, so the set has to leave it again.
    GetMIDIDeviceTypes().Remove(other);
}

TEST_F(MIDIImport, DrumSetsHaveAPlaceForEverySoundOfTheirChannel) {
    // Builds the map from the default percussion staves alone, without importing a file.
    HouseStyle house;
    AddDefaultPercussionStaves(house);
    const StaveType* const drums =
        house.StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset"));
    const auto places = BuildPercussionInputMap(
        *drums->GetPitchMap(), GetMIDIDeviceTypes().Find(options_.soundSet), MIDIPatch(), 9);
    // A place may serve one key only. The insertion fails for a second key at the same place,
    // which would turn two drums into one when the score is played.
    std::set<PercussionNote> used;
    for (uint8_t key = 35; key <= 81; ++key) {
        ASSERT_TRUE(places.contains(key)) << int{key};
        EXPECT_TRUE(used.insert(places.at(key)).second) << int{key};
    }
}

TEST_F(MIDIImport, MarkersAndRightsOfAllTracksCount) {
    for (const bool areHitPoints : {true, false}) {
        options_.markersAsHitPoints = areHitPoints;
        MIDIFileBytes bytes;
        // The marker "A" stands at tick 0 in both tracks and may count once, so three marker
        // events give two marks. The two lines of rights differ and are joined with a comma.
        bytes.Track().Meta(0, 2, "(C) Anna").Meta(0, 6, "A");
        bytes.Track().Meta(0, 2, "(C) Bert").Meta(0, 6, "A").Meta(1920, 6, "The door slams");
        bytes.Note(0, 1920, 72);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        int words = 0;
        for (const auto& bar : music.GetSystemStave().Bars())
            for (const Item* const item : bar->Items()) {
                const auto* const text = dynamic_cast<const SystemTextItem*>(item);
                // Markers that do not become hit points are written in the tempo style, which is
                // how they are told from other system texts.
                words += text && text->GetTextStyle()->GetId() == StyleIds::TextSystemTempo;
            }
        EXPECT_EQ(words, areHitPoints ? 0 : 2);
        EXPECT_EQ(music.GetPlaybackData().video.GetHitPoints().Count(), areHitPoints ? 2 : 0);
        EXPECT_EQ(music.GetMusicSummary().Get(MusicSummary::Copyright, {}), u"(C) Anna, (C) Bert");
    }
}

// The hands of a pianist are two tracks in many files; two pianists are not one.
TEST_F(MIDIImport, TracksOfTwoHandsAreOnePiano) {
    struct Case {
        const char* first;
        const char* second;
        int left; // a key of the second track
        int held; // another one, that sounds with it
        bool isOne;
    };
    // The fifth from 48 to 55 fits one hand, so the second track can be the left one. From 36 to
    // 72 are three octaves: that track needs two hands itself and is another pianist. In the last
    // case the numbers in the names keep the tracks apart.
    constexpr Case kCases[] = {{"", "", 48, 55, true},
                               {"Right Hand", "Left Hand", 48, 55, true},
                               {"Piano", "Piano", 48, 55, true},
                               {"Piano (RH)", "Piano (LH)", 48, 55, true},
                               {"Piano", "Piano", 36, 72, false}, // with both hands
                               {"Piano 1", "Piano 2", 48, 55, false}};
    for (const Case& each : kCases) {
        MIDIFileBytes bytes;
        bytes.Track().Meta(0, 3, each.first).Program(0, 0, 0).Note(0, 480, 84).Note(0, 480, 72);
        bytes.Track().Meta(0, 3, each.second).Program(0, 0, 0);
        // The held key starts with the other one, and its release follows at the tick where that
        // one ends, so both sound for the same crotchet.
        bytes.Message(0, 0x90, each.held, 80).Note(0, 480, each.left);
        bytes.Message(0, 0x80, each.held, 0);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        const Stave& last = music.GetStaveAt(music.GetNumStaves() - 1);
        // Staves of one player share one Instrument object, so the pointers are compared and not
        // the names, which could be equal for two pianos.
        EXPECT_EQ(music.GetStaveAt(0).GetInstrument() == last.GetInstrument(), each.isOne)
            << each.first << ", " << each.second;
        if (!each.isOne) continue;
        EXPECT_EQ(NotesOf(music, 0), "0 q C6  256 q C5  512 h r");
        EXPECT_EQ(NotesOf(music, 1), "0 q C3 G3  256 q r  512 h r");
    }
}

TEST_F(MIDIImport, PlayersStandInTheOrderOfScoresUnlessTheTracksKeepTheirs) {
    for (const bool keepsOrder : {false, true}) {
        options_.keepTrackOrder = keepsOrder;
        MIDIFileBytes bytes;
        bytes.Track().Program(0, 0, 40).Note(0, 480, 72);                       // violin
        bytes.Track().Program(0, 1, 0).Note(0, 480, 84, 1).Note(0, 480, 40, 1); // piano
        bytes.Track().Program(0, 2, 52).Note(0, 480, 74, 2);                    // singer
        bytes.Track().Program(0, 3, 73).Note(0, 480, 76, 3);                    // flute
        const std::unique_ptr<Score> score = Import(bytes);
        // Takes two characters from the fifth on, the first pitch of a stave: "0 q C5" gives "C5".
        // The left hand of the piano begins with a rest, "0 q r  256", and gives "r " with its
        // blank, hence the two blanks after r below.
        std::string first;
        for (const auto& stave : score->GetMusic().Staves())
            first +=
                NotesOf(score->GetMusic(), score->GetMusic().GetStaveNumber(*stave)).substr(4, 2) +
                " ";
        // In the order of scores the flute comes first, then the singer, the piano with both its
        // staves, and the violin.
        EXPECT_EQ(first, keepsOrder ? "C5 C6 r  D5 E5 " : "E5 D5 C6 r  C5 ");
    }
}

TEST_F(MIDIImport, ASingerStandsAboveThePiano) {
    for (const bool keepsOrder : {false, true}) {
        options_.keepTrackOrder = keepsOrder;
        MIDIFileBytes bytes;
        bytes.Track().Meta(0, 3, "Voice").Program(0, 0, 52).Note(0, 480, 72);
        // The hands have a channel and a track each, and only their names and the sound tie them
        // together.
        bytes.Track().Meta(0, 3, "Piano right").Program(0, 1, 0).Note(0, 480, 76, 1);
        bytes.Track().Meta(0, 3, "Piano left").Program(0, 2, 0).Note(0, 480, 48, 2);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        ASSERT_EQ(music.GetNumStaves(), 3);
        EXPECT_EQ(NotesOf(music, 0), "0 q C5  256 q r  512 h r");
        // The singer stays on top with either option, and the two staves below have one instrument
        // between them.
        EXPECT_EQ(music.GetStaveAt(1).GetInstrument(), music.GetStaveAt(2).GetInstrument());
    }
}

TEST_F(MIDIImport, FindsInstrumentsBySoundAndRange) {
    // Everything is in one track, so only the channels separate the piano from the drums. Key 36
    // is held below two crotchets, which takes a second stave.
    MIDIFileBytes bytes(0);
    bytes.Track().Program(0, 0, 0).Program(0, 9, 0);
    bytes.Message(0, 0x90, 36, 80).Note(0, 480, 72).Note(0, 480, 74).Message(0, 0x80, 36, 0);
    bytes.Note(0, 100, 36, 9);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 3);
    // Either may stand first. If the first two staves share an instrument, they are the piano and
    // the drums are the third; otherwise the drums are on top and the piano starts at stave 1.
    const Stave& drums = music.GetStaveAt(0).GetInstrument() == music.GetStaveAt(1).GetInstrument()
                             ? music.GetStaveAt(2)
                             : music.GetStaveAt(0);
    const int piano = &drums == &music.GetStaveAt(0) ? 1 : 0;
    EXPECT_EQ(NotesOf(music, piano), "0 q C5  256 q D5  512 h r");
    // The low C2 lasts 960 ticks, a minim, although two shorter notes begin and end above it.
    EXPECT_EQ(NotesOf(music, piano + 1), "0 h C2  512 h r");
    EXPECT_TRUE(drums.GetInitialStaveType()->GetPitchMap());
    // Drums are struck: how long their keys are held says nothing.
    const Bar& bar = *drums.GetBarAt(1);
    EXPECT_EQ(bar.FindNoteRestItem(0, kAllVoices)->Artic(), 0);
}

TEST_F(MIDIImport, LowLinesStandInTheBassClef) {
    constexpr int kStringEnsemble = 48;
    constexpr int kBrassSection = 61;
    // Each case plays its key and the fifth above it. The sound of an ensemble fits several
    // instruments, so the range chooses between violin and cello; the brass keeps its instrument
    // and changes only the clef. In the last case the track is named after cellos. The cases
    // without a name use the empty default.
    const struct {
        int program;
        int key;
        const WChar* instrument;
        StyleId clef;
        const char* track = "";
    } cases[] = {
        {kBrassSection, 48, u"Brass [treble staff]", StyleIds::ClefBass},
        {kBrassSection, 67, u"Brass [treble staff]", StyleIds::ClefTreble},
        {kStringEnsemble, 43, u"Violoncello", StyleIds::ClefBass},
        {kStringEnsemble, 76, u"Violin I", StyleIds::ClefTreble},
        {kStringEnsemble, 57, u"Violoncello", StyleIds::ClefBass, "Cellos 2"},
    };
    for (const auto& each : cases) {
        MIDIFileBytes bytes(1);
        bytes.Track()
            .Meta(0, 3, each.track)
            .Program(0, 0, each.program)
            .Note(0, 480, each.key)
            .Note(0, 480, each.key + 7);
        const std::unique_ptr<Score> score = Import(bytes);
        const Stave& stave = score->GetMusic().GetStaveAt(0);
        EXPECT_EQ(stave.GetInstrument()->GetDefaultInstrumentName(), each.instrument);
        EXPECT_EQ(stave.GetPartStateAtBar(PartSelection(), 1, 0).GetClefStyle()->GetId(),
                  each.clef);
    }
}

// Three bars at 120, which is said twice, a bar that slows down, and the first tempo again.
TEST_F(MIDIImport, AllTempiSoundAndFewAreShown) {
    MIDIFileBytes bytes;
    // 0x07a120 is 500000 microseconds, which is 120 crotchets a minute. It is said at tick 0 and
    // again at 1920.
    const std::string usual = "\x07\xa1\x20";
    bytes.Track().Meta(0, 0x51, usual).Meta(480 * 4, 0x51, usual);
    // Times count from the event before: this is tick 5760, the start of bar 4. The next tempi
    // follow at 6240 and 6720, and the first one returns at 7680 with bar 5.
    bytes.Meta(480 * 8, 0x51, "\x08\x10\x10");
    bytes.Meta(480, 0x51, "\x09\x10\x10").Meta(480, 0x51, "\x0a\x20\x10");
    bytes.Meta(960, 0x51, usual);
    bytes.Track();
    for (int i = 0; i < 20; ++i)
        bytes.Note(0, 480, 60);
    const std::unique_ptr<Score> score = Import(bytes);
    std::string marks;
    for (int bar = 1; bar <= score->GetMusic().GetNumBars(); ++bar)
        for (const Item* const item : score->GetMusic().GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::SystemTextItem) {
                // A mark whose text starts with "~" sounds but is not shown.
                const auto& text = static_cast<const SystemTextItem&>(*item).GetStyledString();
                if (text.GetTextStyle()->GetId() == StyleIds::TextSystemMetronome)
                    marks += text.GetText().StartsWith(u"~") ? "hidden " : "shown ";
            }
    // Six events give five marks: the tempo that is said again at 1920 adds nothing, the three of
    // the slow bar and the return are hidden.
    EXPECT_EQ(marks, "shown hidden hidden hidden hidden ");
    // Position 600 is behind the third change of bar 4, at 512. Its 663568 microseconds make about
    // 90.4 crotchets a minute.
    EXPECT_NEAR(ScoreDataCache(*score).BeatsPerMinuteAt({4, 4, 600}), 90, 1);
}

TEST_F(MIDIImport, WritesGuitarsAsTheOptionsSay) {
    constexpr int kSteelGuitar = 25;
    for (const bool asTab : {false, true}) {
        options_.importAsTab = asTab;
        MIDIFileBytes bytes;
        // Keys 64 and 40 are the highest and the lowest open string of a guitar in the usual
        // tuning. The option changes only the kind of stave; the instrument is an acoustic guitar
        // either way.
        bytes.Track().Program(0, 0, kSteelGuitar).Note(0, 480, 64).Note(0, 480, 40);
        const std::unique_ptr<Score> score = Import(bytes);
        const Stave& stave = score->GetMusic().GetStaveAt(0);
        EXPECT_EQ(stave.GetInitialStaveType()->IsTab(), asTab);
        EXPECT_TRUE(stave.GetInstrument()->GetDefaultInstrumentName().StartsWith(u"Acoustic Gtr"));
    }
}

TEST_F(MIDIImport, WritesTablatureForGuitars) {
    options_.importAsTab = true;
    constexpr int kDistortionGuitar = 30;
    MIDIFileBytes bytes;
    // Two crotchets and a minim fill the bar, so no rest is in it and the loop below can read the
    // first note of each item.
    bytes.Track()
        .Program(0, 0, kDistortionGuitar)
        .Note(0, 480, 64)
        .Note(0, 480, 59)
        .Note(0, 960, 40);
    const std::unique_ptr<Score> score = Import(bytes);
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    ASSERT_TRUE(stave.GetInitialStaveType()->IsTab());
    std::string strings;
    for (const Item* const item : stave.GetBarAt(1)->Items())
        if (item->TypeId() == TypeCode::NoteRest)
            strings += std::to_string(static_cast<const NoteRest&>(*item).Notes()[0].StringNum());
    // Strings count from 0 at the lowest, so E4, B3 and E2 are on strings 5, 4 and 0. The same
    // pitches could be fingered on other strings.
    EXPECT_EQ(strings, "540"); // open ones, from the highest
}

TEST_F(MIDIImport, ALastNoteThatIsHeldTooLongAddsNoBar) {
    MIDIFileBytes bytes;
    // The second note ends at 960 + 975 = 1935, which is 15 ticks past the barline, and the pedal
    // goes up at 2035. Neither may open a second bar.
    bytes.Track().Note(0, 960, 60).Note(0, 975, 64).Message(100, 0xb0, 64, 0);
    EXPECT_EQ(NotesOf(Import(bytes)->GetMusic(), 0), "0 h C4  512 h E4");
}

TEST_F(MIDIImport, PartsWordsByTheirHyphens) {
    MIDIFileBytes bytes;
    bytes.Track().Program(0, 0, 73);
    for (int i = 0; i < 4; ++i)
        bytes.Note(0, 480, 73);
    // No syllable has a blank at its end. As one of them has a hyphen, hyphens alone show where a
    // word goes on, and the rest are whole words.
    bytes.Track().Meta(0, 5, "Al-").Meta(480, 5, "le").Meta(480, 5, "sind").Meta(480, 5, "da");
    EXPECT_EQ(WordsOf(Import(bytes)->GetMusic(), 0), "1.0 Al- 1.256 le 1.512 sind 1.768 da ");
}

// A song with its words, chord symbols and fingering among the notes, after a bar that only sets up
// the instruments.
TEST_F(MIDIImport, ReadsXFSongs) {
    // Puts the two bytes in front that open the XF messages of this test.
    const auto sign = [](std::string bytes) { return "\x43\x7b" + bytes; };
    MIDIFileBytes bytes(0);
    // The size is given because the text has zeros at its start and end.
    bytes.Track().Meta(0, 0x7f, sign(std::string("\0XF02\0\0", 7)));
    bytes.Meta(0, 1, "XFln:EN:Ti(x)de:A/B:C").Meta(0, 1, "$Lyrc:4:0:EN");
    bytes.Meta(0, 0x58, "\x04\x02\x18\x08").Program(0, 3, 73);
    // The music starts at 1920, a full bar after the set-up. The first message is the chord
    // symbol, the second one the fingering.
    bytes.Meta(1920, 0x7f, sign({1, 0x34, 8, 0x7f, 0x7f})).Meta(0, 0x7f, sign({5, 3, 0, 2}));
    bytes.Meta(0, 5, "Ti").Note(0, 960, 77, 3).Meta(0, 5, "de(x)^ ").Note(0, 960, 76, 3);
    const std::unique_ptr<Score> score = Import(bytes);
    ASSERT_TRUE(score);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 1);
    // The bar that only chose the sound is left out, so the chord, the words and the notes are in
    // bar 1.
    EXPECT_EQ(music.GetNumBars(), 1);
    std::string signs;
    for (const Item* const item : music.GetStaveAt(0).GetBarAt(1)->Items())
        if (const auto* const text = dynamic_cast<const Text*>(item))
            signs += Utf8Buffer(TextRef(text->GetStyledString().GetPlainText({}, true))).Chars() +
                     std::string(" ");
    EXPECT_EQ(signs, "Fm 2 ");
    // Only the end is compared, since the chord, the fingering and the first syllable stand before
    // it at position 0.
    EXPECT_TRUE(NotesOf(music, 0).ends_with("0 h F5  512 LyricItem  512 h E5"));
    // The part in brackets and the "^" are signs of the format and no part of the word.
    EXPECT_EQ(WordsOf(music, 0), "1.0 Ti- 1.512 de ");
    const MusicSummary& summary = music.GetMusicSummary();
    EXPECT_EQ(summary.Get(MusicSummary::Title, PartSelection()), u"Tide");
    EXPECT_EQ(summary.Get(MusicSummary::Composer, PartSelection()), u"A/B");
}

// Words over a rest and late in a note.
TEST_F(MIDIImport, LeavesWordsWhereTheyAreSung) {
    MIDIFileBytes bytes;
    // The first note lasts to 960, a rest to 1920 and the second note to 3840. The words come at
    // ticks 0, 480, 1440, 1920 and 3360.
    bytes.Track().Program(0, 0, 73).Note(0, 960, 73).Note(960, 1920, 73);
    bytes.Track().Meta(0, 5, "One ").Meta(480, 5, "two ").Meta(960, 5, "three ");
    bytes.Meta(480, 5, "four ").Meta(1440, 5, "five ");
    // Tick 480 is inside the first note and 1440 in the rest, at 1.256 and 1.768. Tick 3360 is
    // 1440 after the second barline, which is 2.768. No word moves to the start of a note.
    EXPECT_EQ(WordsOf(Import(bytes)->GetMusic(), 0),
              "1.0 One 1.256 two 1.768 three 2.0 four 2.768 five ");
}

// Every type of chord that the format knows but two: nobody writes octaves as a chord, and a minor
// ninth beside a seventh is the same as without the file.
TEST_F(MIDIImport, ChordsOfXFSongsAreReadAsTheyWere) {
    const auto sign = [](std::string bytes) { return "\x43\x7b" + bytes; };
    for (char type = 0; type <= 34; ++type) {
        constexpr char kOctave = 30;
        constexpr char kFlatNinth = 25;
        if (type == kOctave || type == kFlatNinth) continue;
        MIDIFileBytes bytes(0);
        bytes.Track().Meta(0, 0x7f, sign(std::string("\0XF02\0\0", 7))).Meta(0, 1, "$Lyrc:1:0:EN");
        // The root is C each time and only the type changes. The importer writes it as a chord
        // symbol, and the parser has to find the same number in that text.
        bytes.Meta(0, 0x7f, sign({1, 0x31, type, 0x7f, 0x7f})).Note(0, 1920, 72);
        const std::unique_ptr<Score> score = Import(bytes);
        for (const Item* const item : score->GetMusic().GetStaveAt(0).GetBarAt(1)->Items())
            if (const auto* const text = dynamic_cast<const Text*>(item)) {
                const String chord = text->GetStyledString().GetPlainText({}, true);
                EXPECT_EQ(ChordSymbolParser(chord, true).GetXFType(), type)
                    << Utf8Buffer(chord).Chars();
            }
    }
}

// Its chord symbols have their own font and characters, and are written again as they were.
TEST_F(MIDIImport, JapaneseSongsStayJapanese) {
    const auto sign = [](std::string bytes) { return "\x43\x7b" + bytes; };
    // The chord has a type and a bass note besides its root, and each of them must come back for
    // the bytes to be equal.
    const std::string chord = sign({1, 0x27, 22, 0x35, 0x7f}); // Bb7(9)/G
    MIDIFileBytes bytes(0);
    bytes.Track().Meta(0, 0x7f, sign(std::string("\0XF02\0\0", 7))).Meta(0, 1, "$Lyrc:1:0:JP");
    bytes.Meta(0, 0x7f, chord).Note(0, 1920, 72);
    const std::unique_ptr<Score> score = Import(bytes);
    // The header of the words says JP, which makes the lyrics Japanese but not the other texts of
    // the score.
    EXPECT_TRUE(score->GetPelluxOptions().GetFlag(PelluxOptions::kJapaneseLyrics));
    EXPECT_FALSE(score->GetPelluxOptions().GetFlag(PelluxOptions::kJapaneseText));
    // Writes the score as an XF file again and looks for the very bytes of the chord.
    EXPECT_TRUE(IsInXFFileOf(*score, chord));
}

// One says its bank and the other one doesn't; both set themselves up twice in the bar before.
TEST_F(MIDIImport, HandsOfXFSongsAreOnePiano) {
    const auto sign = [](std::string bytes) { return "\x43\x7b" + bytes; };
    MIDIFileBytes bytes(0);
    bytes.Track().Meta(0, 0x7f, sign(std::string("\0XF02\0\0", 7)));
    // Channel 0 tells its bank, program and volume, some of them twice; channel 1 tells nothing.
    // They can still be one piano.
    bytes.Meta(0, 0x7f, sign({0x0c, 1, 2})).Message(0, 0xb0, 0, 0).Program(0, 0, 0);
    bytes.Event(0, "\xf0\x05\x7e\x7f\x09\x01\xf7").Program(10, 0, 0).Message(0, 0xb0, 7, 90);
    // The second program change is at tick 10, so 1910 more bring the first notes to the barline
    // at 1920.
    bytes.Message(0, 0xb0, 7, 100).Message(1910, 0x90, 48, 80).Note(0, 1920, 72, 1);
    bytes.Message(0, 0x80, 48, 0);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    EXPECT_EQ(music.GetStaveAt(0).GetInstrument(), music.GetStaveAt(1).GetInstrument());
    EXPECT_EQ(music.GetStaveAt(0).GetChannel().GetChannelNumber(), 0);
    EXPECT_EQ(music.GetStaveAt(1).GetChannel().GetChannelNumber(), 1);
    // Nothing of the set-up may be left as text in the score: settings from before the first note
    // belong to the mixer, and the bar itself is dropped.
    const auto isText = [](const Item* item) { return dynamic_cast<const Text*>(item); };
    for (const auto& stave : music.Staves())
        EXPECT_FALSE(std::ranges::any_of(stave->GetBarAt(1)->Items(), isText));
}

TEST_F(MIDIImport, FindsTheInstrumentAndWordsOfAFewNotes) {
    for (const int format : {0, 1}) {
        MIDIFileBytes bytes(format);
        // Keys 76 and 40 are three octaves apart, and a text stands before them on a channel other
        // than the first. The file is read as one track of all channels and as a track of its own.
        bytes.Track().Meta(0, 1, "dolce").Program(0, 2, 0).Note(0, 480, 76, 2).Note(0, 480, 40, 2);
        const std::unique_ptr<Score> score = Import(bytes);
        const Stave& stave = score->GetMusic().GetStaveAt(0);
        EXPECT_EQ(stave.GetInstrument()->GetDefaultInstrumentName(), u"Piano");
        EXPECT_TRUE(stave.GetBarAt(1)->FindItem(TypeCode::Text, 0, 0));
    }
}

// The volume is said twice, as many programs do, and is the mixer's.
TEST_F(MIDIImport, BothHandsOfAPianoChangeTheirSound) {
    MIDIFileBytes bytes;
    bytes.Track().Meta(0, 3, "Piano").Program(0, 0, 0).Message(0, 0xb0, 7, 90);
    // The new program comes at tick 480, between a note of the right hand and one of the left.
    bytes.Message(0, 0xb0, 7, 90).Note(0, 480, 76).Program(0, 0, 5).Note(0, 480, 40);
    const std::unique_ptr<Score> score = Import(bytes);
    ASSERT_EQ(score->GetMusic().GetNumStaves(), 2);
    for (const auto& stave : score->GetMusic().Staves()) {
        std::string messages;
        for (const Item* const item : stave->GetBarAt(1)->Items())
            if (const auto* text = dynamic_cast<const Text*>(item))
                messages += Utf8Buffer(TextRef(text->GetStyledString().GetText())).Chars();
        // Each stave is told of the new sound once, and the repeated volume leaves no text.
        EXPECT_EQ(messages, "~P 5");
    }
}

// A damaged time, and music that is long.
TEST_F(MIDIImport, LeavesOutHoursOfSilence) {
    // An hour at 120 crotchets a minute, which is 7200 crotchets or 1800 bars of 4/4.
    constexpr int hour = 60 * 120 * 480; // ticks
    const auto countBars = [&](int silence) {
        MIDIFileBytes bytes;
        // The second note starts at 480 plus the silence. Both silences are whole bars, so it
        // falls on the second beat of its bar in either case.
        bytes.Track().Note(0, 480, 60).Note(silence, 480, 62).Note(480, 480, 64);
        bytes.Track().Note(480, 480, 48).Message(480, 0xb0, 1, 5);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        const std::string notes = NotesOf(music, 0);
        // Where bars are left out, the notes must keep their beats, as the place in the bar would
        // be lost if the bare silence were cut.
        EXPECT_TRUE(notes.ends_with("| 0 q r  256 q D4  512 q r  768 q E4")) << silence;
        return music.GetNumBars();
    };
    // One hour stays: 1800 bars pass, and the notes are in bar 1801. Three hours are cut down to
    // the barline, so the notes follow in bar 2.
    EXPECT_EQ(countBars(hour), 1801);
    EXPECT_EQ(countBars(3 * hour), 2);

    // Silence at the end goes as well, even if a marker stands behind it.
    MIDIFileBytes bytes;
    bytes.Track().Note(0, 480, 60).Meta(3 * hour, 6, "Applause");
    EXPECT_EQ(Import(bytes)->GetMusic().GetNumBars(), 1);
}

// Every damaged file gives a score or one message.
TEST_F(MIDIImport, SurvivesDamage) {
    MIDIFileBytes good;
    good.Track().Meta(0, 0x58, "\x04\x02\x18\x08").Meta(0, 0x51, "\x07\xa1\x20");
    // The text holds the name of a chunk, which a reader that searches for "MTrk" would take for a
    // new track.
    good.Meta(0, 1, "a text with MTrk in it").Event(0, "\xf0\x03\x43\x10\xf7");
    good.Track().Program(0, 0, 0);
    for (int i = 0; i < 12; ++i)
        good.Note(i % 3 ? 0 : 20, 240, 50 + 3 * i).Message(0, 0xb0, 64, i);
    const std::string bytes = good.Take();
    const std::string path = std::filesystem::temp_directory_path() / "Damaged.mid";
    const DiskFile file(String::FromUtf8(path.c_str()));
    ImportHost& host = ImportHost::GetQuiet();
    const auto progress = host.ShowProgress(String());
    // Only MIDIFileException is caught, so any other exception fails the test. The damaged files
    // may give a score or that exception, and their result is not looked at.
    const auto tryFile = [&](const std::string& damaged) {
        std::ofstream(path, std::ios::binary) << damaged;
        try {
            return MIDIFileImporter(file, options_).Import(*progress, host) != nullptr;
        } catch (const MIDIFileException&) {
            return false;
        }
    };
    // The undamaged file must be read first: an importer that refused everything would otherwise
    // pass.
    EXPECT_TRUE(tryFile(bytes));
    // Cuts the file short at every 23rd length, from the empty file on, so the end falls in
    // headers, events and texts.
    for (size_t length = 0; length < bytes.size(); length += 23)
        tryFile(bytes.substr(0, length));
    // The engine is started with a fixed number and its sequence is set by the C++ standard, so a
    // failure comes back in the next run.
    std::minstd_rand random(1);
    for (int i = 0; i < 25; ++i) {
        std::string damaged = bytes;
        // Changes up to four bytes. In an assignment the right side is evaluated first, so the
        // value is drawn before the place.
        for (int j = 0; j < 4; ++j)
            damaged[random() % damaged.size()] = static_cast<char>(random());
        tryFile(damaged);
    }
}

// The last note is in bar 1; pedals, keys that nobody holds and the end of the track need no bar.
TEST_F(MIDIImport, SignsBehindTheLastNoteHaveTheirBars) {
    constexpr int bar = 1920;
    const std::string chord{0x43, 0x7b, 1, 0x31, 0, 0x7f, 0x7f};
    const struct {
        int type;
        std::string data;
        int bars;
    } cases[] = {{0x51, "\x07\xa1\x20", 4},
                 {0x58, "\x03\x02\x18\x08", 4},
                 {6, "The door slams", 4},
                 {0x7f, chord, 4},
                 {0x20, "x", 1}};
    // The note ends at 480. The pedal and the release of a key that is up already come at 2400,
    // and the sign at 2400 + 3360 = 5760, where bar 4 begins. The track ends near 7680.
    for (const auto& each : cases) {
        MIDIFileBytes bytes(0);
        bytes.Track().Note(0, 480, 72).Message(bar, 0xb0, 64, 0).Message(0, 0x80, 72, 0);
        bytes.Meta(2 * bar - 480, each.type, each.data).Meta(bar, 0x20, "x");
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        // A tempo, a metre, a marker and a chord each need bar 4 to stand in. The last type, which
        // the score does not show, leaves one bar.
        EXPECT_EQ(music.GetNumBars(), each.bars) << each.type;
        // Only the marker can give a hit point. Its 5760 ticks are twelve crotchets, six seconds
        // at 120, so Time counts hundred-thousandths of a second.
        for (const HitPointInfo& point : music.GetPlaybackData().video.GetHitPoints())
            EXPECT_EQ(point.Time, 600'000); // three bars at 120
    }
}

// To the singer's stave when there is one, as he reads them.
TEST_F(MIDIImport, ChordsOfAnyFileFindTheirStave) {
    const std::string chord{0x43, 0x7b, 1, 0x31, 0, 0x7f, 0x7f}; // C
    const std::string mark{0x43, 0x7b, 3, 0, 8};
    // Gives the number of the stave with the chord, as in "1C". A chord that was copied to both
    // staves would show as two.
    const auto findChords = [](const Music& music) {
        std::string found;
        for (int stave = 0; stave < music.GetNumStaves(); ++stave)
            for (const Item* const item : music.GetStaveAt(stave).GetBarAt(1)->Items())
                if (const auto* text = dynamic_cast<const Text*>(item);
                    text && text->IsChordSymbol())
                    found += std::to_string(stave) +
                             Utf8Buffer(text->GetStyledString().GetPlainText({})).Chars();
        return found;
    };
    for (const int format : {0, 1}) {
        // With two tracks the chord is in the first one, with the flute. With one track it comes
        // after the note of channel 0 and before the program of channel 1.
        MIDIFileBytes bytes(format);
        bytes.Track().Meta(0, 0x7f, mark).Program(0, 0, 73);
        if (format == 1) bytes.Meta(0, 0x7f, chord);
        bytes.Note(0, 480, 72, 0);
        if (format == 1) bytes.Track();
        if (format == 0) bytes.Meta(0, 0x7f, chord);
        bytes.Program(0, 1, 40).Note(0, 480, 76, 1);
        const std::unique_ptr<Score> score = Import(bytes);
        const Music& music = score->GetMusic();
        EXPECT_EQ(findChords(music), format == 1 ? "0C" : "1C"); // its own track, the last channel
        EXPECT_TRUE(music.GetSystemStave().GetBarAt(1)->FindItem(TypeCode::RehearsalMark, 0, 0));
    }

    constexpr int kClarinet = 71;
    MIDIFileBytes bytes(0);
    // The header of the words is the difference from the cases above: the clarinet is now the
    // singer, and the chord goes to it and not to the last channel.
    bytes.Track().Meta(0, 1, "$Lyrc:1:0:EN").Program(0, 0, kClarinet).Meta(0, 0x7f, chord);
    bytes.Note(0, 480, 72, 0).Program(0, 1, 40).Note(0, 480, 76, 1);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetStaveAt(0).GetInstrument()->GetDefaultInstrumentName(), u"Clarinet in B~b");
    const bool isTransposing = music.GetEngravingRules().GetTransposingScore(kFullScore);
    // A clarinet in B flat sounds a tone lower than it is written, so in a transposing score its
    // player reads the C as D.
    EXPECT_EQ(findChords(music), isTransposing ? "0D" : "0C");
    // The file must have the chord as it sounds, C, whichever way the stave shows it.
    EXPECT_TRUE(IsInXFFileOf(*score, chord));
}

TEST_F(MIDIImport, TracksWithoutANameHaveTheInstrumentOfTheirSound) {
    const std::unique_ptr<Score> score =
        Import(MIDIFileBytes().Track().Program(0, 0, 0).Note(0, 480, 72));
    // One note would fit on one stave, but a piano comes with both of its staves.
    EXPECT_EQ(score->GetMusic().GetNumStaves(), 2);
    EXPECT_EQ(score->GetMusic().GetStaveAt(0).GetInstrument()->GetDefaultInstrumentName(),
              u"Piano");
}

// Many programs let all keys go a little early.
TEST_F(MIDIImport, WrittenNotesAreAsLongAsTheyWereWhateverPartOfThemSounds) {
    // The percentage of each length for which the key is down. The gap makes up for the rest, so
    // the notes start at the same ticks in all three rounds.
    for (const int touch : {100, 95, 80}) {
        MIDIFileBytes bytes;
        bytes.Track();
        int gap = 0;
        // Together they fill four bars of 1920 ticks. The note of 2400 is longer than a bar and
        // has to be written with a tie.
        const int lengths[] = {320, 160, 480, 960, 240, 720, 960, 2400, 480, 960};
        for (const int length : lengths) {
            bytes.Note(gap, length * touch / 100, 72);
            gap = length - length * touch / 100;
        }
        const std::unique_ptr<Score> score = Import(bytes);
        std::string found;
        int held = 0;
        for (const auto& bar : score->GetMusic().GetStaveAt(0).Bars())
            for (const Item* const item : bar->Items()) {
                const auto* chord = As<NoteRest>(item);
                if (!chord || !chord->HasNotes()) continue;
                // Adds up the written lengths of tied notes and gives the sum at the last of them,
                // also across a barline.
                held += bar->GetNoteRestEnd(*chord) - chord->Position();
                if (chord->Notes()[0].IsTied()) continue;
                found += std::to_string(std::exchange(held, 0)) + " ";
            }
        // The lengths are those of the file times 256 / 480. The triplet of 320 and 160 ticks is
        // 170 and 86 units, as its second note starts at the rounded 170 and ends at 256.
        EXPECT_EQ(found, "170 86 256 512 128 384 512 1280 256 512 ") << touch;
    }
}

TEST_F(MIDIImport, TheRightHandHasItsOwnStaveWhenTheLeftOneBegins) {
    constexpr int on = 0x90;
    constexpr int off = 0x80;
    MIDIFileBytes bytes;
    // The low A2 is alone in bar 1. In bar 2 the right hand starts at once, and the left one
    // enters only at 480 with E2.
    bytes.Track().Program(0, 0, 0).Note(0, 1920, 45);
    bytes.Message(0, on, 79, 80).Message(0, on, 83, 80).Message(480, on, 40, 80);
    bytes.Message(1440, off, 79, 0).Message(0, off, 83, 0).Message(0, off, 40, 0);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    // The high notes must not share the stave of the bass for the beat on which they are alone.
    // The right hand has a bar's rest first, and the left one a crotchet's rest in bar 2.
    EXPECT_EQ(NotesOf(music, 0), "0 BarRest | 0 w G5 B5");
    EXPECT_EQ(NotesOf(music, 1), "0 w A2 | 0 q r  256 h. E2");
}

TEST_F(MIDIImport, GraceNotesOfAnyNumberGoToTheNoteOfTheirHand) {
    constexpr int on = 0x90;
    constexpr int off = 0x80;
    MIDIFileBytes bytes;
    bytes.Track().Program(0, 0, 0);
    for (int beat = 0; beat < 32; ++beat) {
        // Beat 15, counted from 0, is the last one of bar 4, so the small notes come right before
        // the barline.
        const bool hasGraceNotes = beat == 15;
        bytes.Message(0, on, 43, 80).Message(0, on, 79, 80);
        // In that beat the upper key is let go at 400. A pair of keys and a single one follow with
        // 40 ticks each, and 400 + 40 + 40 is the full beat.
        bytes.Message(hasGraceNotes ? 400 : 480, off, 79, 0);
        if (hasGraceNotes) {
            bytes.Message(0, on, 72, 80).Message(0, on, 76, 80);
            bytes.Message(40, off, 72, 0).Message(0, off, 76, 0).Note(0, 40, 77);
        }
        bytes.Message(0, off, 43, 0);
    }
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    // Both small steps belong to the G5 at the start of bar 5 and take no time of their own. The
    // lower stave keeps its four crotchets, although a bass note was held meanwhile.
    EXPECT_EQ(BarText(*music.GetStaveAt(0).GetBarAt(5)),
              "0 grace e C5 E5  0 grace e F5  0 q G5  256 q G5  512 q G5  768 q G5");
    EXPECT_EQ(BarText(*music.GetStaveAt(1).GetBarAt(5)), "0 q G2  256 q G2  512 q G2  768 q G2");
}

TEST_F(MIDIImport, KeysCanBeHeldForHours) {
    constexpr int tenThousandCrotchets = 4800000;
    MIDIFileBytes bytes;
    // The metre is 126/4, and key 55 goes down at tick 0. The notes above it leave no silence that
    // could be cut out.
    bytes.Track().Meta(0, 0x58, "\x7e\x02\x18\x08").Program(0, 0, 40).Message(0, 0x90, 55, 80);
    // Nine notes of 10000 crotchets each: the held key lasts 90000 crotchets, or 43200000 ticks,
    // and ends with the last of them.
    for (int i = 0; i < 9; ++i)
        bytes.Note(0, tenThousandCrotchets, 72);
    bytes.Message(0, 0x80, 55, 0);
    const std::unique_ptr<Score> score = Import(bytes);
    const Music& music = score->GetMusic();
    // The held G3 must still be written in the last bar, where it is tied from hundreds of bars
    // before: 90000 crotchets need 715 bars of 126.
    EXPECT_NE(BarText(*music.GetStaveAt(0).GetBarAt(music.GetNumBars())).find("G3"),
              std::string::npos);
}

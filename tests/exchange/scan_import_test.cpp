/*
 * Tests the import of OPT scans from end to end: a test composes the bytes with ScanBuilder, the
 * fixture writes them to disk and runs OPTImportFilter, and the score or the messages are checked.
 * Positions count 256 to a crotchet. NotesOf gives a stave as text, with bars parted by "|" and
 * entries as position and pitch; "rest" is a bar rest, and nothing after the colon is a rest with
 * a length of its own. The host lives as long as one test, so its messages pile up over several
 * imports.
 */
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/scan_options.h"
#include "document/score.h"
#include "exchange/imported_music.h"
#include "exchange/scan/opt_import_filter.h"
#include "exchange/scan/opt_importer.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/instrument_parts.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/notes/note_rest.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "support/real_texts.h"
#include "support/scan_builder.h"
#include "texts/scans.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>

namespace {

// Takes scans with the usual options.
class Listener : public ImportHost {
public:
    // Leaves the options as they come and agrees, so that no import waits for an answer.
    bool ChooseOptions(ScanOptions&) override { return true; }
    void ShowMessage(const String& text) override { messages.push_back(text); }

    // Kept so that a test can print why a score is missing, or count the complaints.
    std::vector<String> messages;
};

} // namespace

class ScanImport : public testing::Test {
protected:
    // Runs once for the suite and not for each test, so the tests share the loaded instruments.
    static void SetUpTestSuite() { LoadRealInstruments(); }

    // Gives null when the scan is refused. Each call overwrites the same file, so nothing of an
    // earlier scan is left in it.
    std::unique_ptr<Score> Import(const std::string& bytes) {
        const std::string path = std::filesystem::temp_directory_path() / "Scan.opt";
        // The stream is a temporary, so the file is flushed and closed at the end of this
        // statement, before the filter reads it. Binary mode keeps bytes that look like line ends
        // unchanged.
        std::ofstream(path, std::ios::binary) << bytes;
        ImportRequest request;
        request.file = DiskFile(String::FromUtf8(path.c_str()));
        request.host = &host_;
        OPTImportFilter().Import(request);
        return std::move(request.result);
    }

    Listener host_;
    RealTexts texts_;
};

// A flute with a piano, in G major and three crotchets.
static std::string MakeTrio() {
    using Builder = ScanBuilder;
    constexpr int treble = 0x08;
    constexpr int bass = 0x38;
    // Notes are given as places on the stave, not as pitches: 16 is the middle line, B4 in the
    // treble and D3 in the bass clef, and each step up adds 1.
    constexpr int c5 = 17;
    constexpr int finalBarline = 0x38;
    Builder scan;
    // The lower number of the time is a power of two: 3 and 2 mean 3/4, a bar of 3 * 256 = 768.
    scan.Stave("Flute").Clef(treble).Key(1).Time(3, 2);
    // The slur lasts 2 * 256 = 512, from the first crotchet to the third. Only the first C5
    // carries a sharp.
    scan.Slur(512).Note(Builder::Quarter, c5, 2).Note(Builder::Quarter, c5);
    // One item stands for three silent bars, which gives the flute the same four bars as the
    // piano.
    scan.Note(Builder::Quarter, c5 + 3).Barline().BarRests(3).Barline(finalBarline);
    for (const int clef : {treble, bass}) {
        scan.Stave("Piano").Clef(clef).Key(1).Time(3, 2);
        for (int bar = 1; bar <= 4; ++bar)
            scan.Note(Builder::Half, 16)
                .Note(Builder::Quarter, 16)
                .Barline(bar == 4 ? finalBarline : 0);
    }
    return scan.Get();
}

TEST_F(ScanImport, BuildsTheScoreThatWasScanned) {
    const std::unique_ptr<Score> score = Import(MakeTrio());
    ASSERT_TRUE(score) << testing::PrintToString(host_.messages);
    const Music& music = score->GetMusic();
    // The two neighbouring piano staves make one instrument, so three staves have two instruments.
    EXPECT_EQ(music.GetInstruments().GetInstruments().Count(), 2);
    ASSERT_EQ(music.GetNumStaves(), 3);
    ASSERT_EQ(music.GetNumBars(), 4);
    EXPECT_EQ(music.GetBarLength(2), 768);
    // The sharp of the first C5 still holds for the second in the same bar, and that of F#5 comes
    // from the key.
    EXPECT_EQ(NotesOf(music, 0), "0:C#5 256:C#5 512:F#5 | 0:rest | 0:rest | 0:rest");
    EXPECT_EQ(NotesOf(music, 2), "0:D3 512:D3 | 0:D3 512:D3 | 0:D3 512:D3 | 0:D3 512:D3");
    const auto slurs = Find<Slur>(music.GetStaveAt(0), TypeCode::Slur);
    ASSERT_EQ(slurs.size(), 1);
    EXPECT_EQ(slurs[0]->GetDuration(), 512);
    // Key, time and final barline were given on all three staves, but the system stave must hold
    // each of them once.
    const auto keys = Find<KeySignature>(music.GetSystemStave(), TypeCode::KeySignature);
    ASSERT_EQ(keys.size(), 1);
    EXPECT_EQ(keys[0]->GetSharps(PartSelection()), 1);
    EXPECT_EQ(Find<TimeSignature>(music.GetSystemStave(), TypeCode::TimeSignature).size(), 1);
    const auto barlines = Find<SpecialBarline>(music.GetSystemStave(), TypeCode::SpecialBarline);
    ASSERT_EQ(barlines.size(), 1);
    EXPECT_EQ(barlines[0]->GetBarlineType(), BarlineType::Final);
}

TEST_F(ScanImport, FollowsVoicesTupletsAndRepeats) {
    using Builder = ScanBuilder;
    constexpr int startRepeat = 0x10;
    constexpr int endRepeat = 0x18;
    constexpr int systemEnd = 0x80;
    Builder scan;
    scan.Stave("Flute").Clef(0x08).Time(4, 2);
    // Barlines that follow each other with no notes between them make no empty bars: the break
    // belongs to the bar that ends here, the repeat to the one that begins.
    scan.Note(Builder::Whole, 16).Barline().Barline(systemEnd).Barline(startRepeat);
    // Three crotchets in the time of two, over a second voice that begins with them.
    scan.Tuplet(3, 2, 256).Note(Builder::Quarter, 16);
    // This half note stands between the first and second notes of the tuplet, but belongs to the
    // second voice: it starts at 0 and does not push the next crotchet on.
    scan.Add({1 << 3 | 4, Builder::Half << 2 | 1, 0, 0, 1 << 3 | 0x20, 10});
    scan.Add({1 << 3 | 4, Builder::Quarter << 2, 0, 0, 0, 17}).Note(Builder::Quarter, 18);
    scan.Note(Builder::Half, 19).Words(0x48, "").Barline(endRepeat);
    const std::unique_ptr<Score> score = Import(scan.Get());
    ASSERT_TRUE(score) << testing::PrintToString(host_.messages);
    const Music& music = score->GetMusic();
    // Two crotchets shared by three notes give 512 / 3 = 170.67 each, so the later ones start at
    // 170 and 341, rounded down, and the E5 at 512.
    EXPECT_EQ(NotesOf(music, 0), "0:B4 | 0:B4 0:v2C4 170:C5 341:D5 512:E5");
    EXPECT_EQ(music.GetScoreBar(1).GetOwnBreak(kFullScore), BarBreak::EndOfSystem);
    const auto barlines = Find<SpecialBarline>(music.GetSystemStave(), TypeCode::SpecialBarline);
    ASSERT_EQ(barlines.size(), 2);
    EXPECT_EQ(barlines[0]->GetBarlineType(), BarlineType::StartRepeat);
    // Bars count from 1, so the repeat starts at the second bar, not at the end of the first.
    EXPECT_EQ(barlines[0]->GetBar()->GetIndex(), 2);
}

TEST_F(ScanImport, KeepsCommonTimeAndBeamsOverRests) {
    constexpr int withSymbol = 0x20;
    constexpr int eighth = 4;
    constexpr int beamed = 0x40;
    constexpr int startsBeam = 0x80;
    const auto note = [](int beam) {
        return std::vector<int>{1 << 3 | 4, eighth << 2, 0, 0, beam, 17};
    };
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Add({4 << 3 | 3, (7 - 2) | withSymbol});
    // Two beamed quavers with a quaver rest after each take 4 * 128 = 512, and the half note fills
    // the rest of the bar. Only the first note has the bit that starts a beam.
    scan.Add(note(beamed | startsBeam)).Add({eighth << 4 | 5, 0}).Add(note(beamed));
    scan.Add({eighth << 4 | 5, 0}).Note(ScanBuilder::Half, 17).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    ASSERT_TRUE(score) << testing::PrintToString(host_.messages);
    const Music& music = score->GetMusic();
    const TimeSignature common(4, 4, TimeSignature::CommonTime);
    const auto times = Find<TimeSignature>(music.GetSystemStave(), TypeCode::TimeSignature);
    ASSERT_EQ(times.size(), 1);
    EXPECT_EQ(times[0]->GetText(), common.GetText());
    std::vector<BeamSetting> beams;
    for (const auto* const chord : Find<NoteRest>(music.GetStaveAt(0), TypeCode::NoteRest))
        beams.push_back(chord->Beam());
    using enum BeamSetting;
    // The rest between the beamed notes continues the beam, as does the last note under it. The
    // rest after that note is outside the beam and must not prolong it.
    EXPECT_EQ(beams, std::vector({Start, Continue, Continue, None, None}));
}

// Also where it is silent in the upbeat.
TEST_F(ScanImport, TablatureHasTheBarsOfTheNotesAbove) {
    constexpr int startRepeat = 0x10;
    // The number of lines stands above the two lowest bits, here six.
    constexpr int tablature = 0x80 | 6 << 2;
    ScanBuilder scan;
    scan.Stave("Guitar").Clef(0x08).Time(4, 2).Note(ScanBuilder::Quarter, 17).Barline(startRepeat);
    scan.Note(ScanBuilder::Whole, 17).Barline(0x38);
    // The upbeat has neither notes nor rests on this stave. Its barline must still count as the
    // end of a bar, or the whole note would land in the first bar, under the upbeat of the stave
    // above.
    scan.Stave("Guitar", tablature).Clef(0x48).Barline(startRepeat);
    scan.Note(ScanBuilder::Whole, 17).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    ASSERT_TRUE(score) << testing::PrintToString(host_.messages);
    const Bar& second = *score->GetMusic().GetStaveAt(1).GetBarAt(2);
    EXPECT_TRUE(second.FindItem(TypeCode::NoteRest, 0, 0));
}

TEST_F(ScanImport, ASilentUpbeatHasARestOfItsLength) {
    const auto rest = [](int length) { return std::vector<int>{length << 4 | 5, 0}; };
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Time(4, 2).Note(ScanBuilder::Quarter, 17).Barline();
    scan.Note(ScanBuilder::Whole, 17).Barline(0x38);
    scan.Stave("Oboe").Clef(0x08).Time(4, 2).Add(rest(ScanBuilder::Quarter)).Barline();
    scan.Add(rest(ScanBuilder::Whole)).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    const Stave& oboe = score->GetMusic().GetStaveAt(1);
    // The crotchet rest fills the short upbeat but stays an ordinary rest. Only the whole rest,
    // alone in a full bar, becomes a bar rest.
    EXPECT_TRUE(oboe.GetBarAt(1)->FindItem(TypeCode::NoteRest, 0, 0));
    EXPECT_TRUE(oboe.GetBarAt(2)->FindItem(TypeCode::BarRest, 0, 0));
}

// A half rest can be taken for a whole one.
TEST_F(ScanImport, AWholeRestBeforeNotesHasTheRoomThatTheyLeave) {
    const std::vector<int> wholeRest{ScanBuilder::Whole << 4 | 5, 0};
    const auto bar = [&](ScanBuilder& scan, int crotchets) {
        scan.Add(wholeRest);
        for (int i = 0; i < crotchets; ++i)
            scan.Note(ScanBuilder::Quarter, 17);
        scan.Barline();
    };
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Time(4, 2);
    // With no notes the whole rest becomes a bar rest. Before two crotchets it shrinks to 1024 -
    // 512 = 512, before three to 256, and before four there is no room, so it is dropped.
    for (const int crotchets : {0, 2, 3, 4})
        bar(scan, crotchets);
    scan.Add(wholeRest).Tuplet(3, 2, 256); // three crotchets in the time of two
    for (int i = 0; i < 3; ++i)
        scan.Note(ScanBuilder::Quarter, 17);
    scan.Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    const Music& music = score->GetMusic();
    // In the last bar the tuplet takes 512 in all, not 768, so the rest gets 512 and the notes
    // start at 512, 512 + 170 and 512 + 341.
    EXPECT_EQ(NotesOf(music, 0), "0:rest | 0: 512:C5 768:C5 | 0: 256:C5 512:C5 768:C5 | "
                                 "0:C5 256:C5 512:C5 768:C5 | 0: 512:C5 682:C5 853:C5");
    // Taken at its written length, the rest would make the bars longer than 4 * 256.
    for (int i = 1; i <= music.GetNumBars(); ++i)
        EXPECT_EQ(music.GetBarLength(i), 1024);
}

TEST_F(ScanImport, AWholeRestBehindNotesEndsWithTheBar) {
    const std::vector<int> wholeRest{ScanBuilder::Whole << 4 | 5, 0};
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Time(3, 2);
    scan.Note(ScanBuilder::Half, 17).Add(wholeRest).Barline();
    scan.Note(ScanBuilder::Quarter, 17).Add(wholeRest).Note(ScanBuilder::Quarter, 18).Barline();
    scan.Note(ScanBuilder::Quarter, 17).Add(wholeRest).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    const Music& music = score->GetMusic();
    // In the second bar the rest must leave room for the D5 behind it: 768 - 256 - 256 = 256. In
    // the third it has 512 to fill, which is written as two crotchet rests.
    EXPECT_EQ(NotesOf(music, 0), "0:C5 512: | 0:C5 256: 512:D5 | 0:C5 256: 512:");
    for (int i = 1; i <= music.GetNumBars(); ++i) {
        EXPECT_EQ(music.GetBarLength(i), 768);
        const Bar& bar = *music.GetStaveAt(0).GetBarAt(i);
        for (const Item* const item : bar.Items()) {
            const auto* const chord = As<NoteRest>(item);
            // A bar rest would fail here: beside notes, the rest has to be an ordinary one.
            ASSERT_TRUE(chord);
            EXPECT_LE(bar.GetNoteRestEnd(*chord), 768);
        }
    }
}

TEST_F(ScanImport, ATupletWithoutNotesLeavesRestsInTheirBar) {
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Time(3, 2).Note(ScanBuilder::Half, 17);
    // Counted like the tuplets above, this one would claim 2 * 1024 = 2048, far more than the bar
    // of 768. As no note follows it, the whole rest must still end with the bar, filling the 256
    // after the half note.
    scan.Add({ScanBuilder::Whole << 4 | 5, 0}).Tuplet(9, 2, 1024).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5 512:");
}

TEST_F(ScanImport, ArpeggiosStandBeforeTheirChords) {
    ScanBuilder scan;
    scan.Stave("Harp").Clef(0x08).Time(4, 2);
    // The first number carries the count of notes, and their places close the list. Two half notes
    // fill the bar of 4/4.
    for (const int direction : {1, 2})
        scan.Add({2 << 3 | 4, ScanBuilder::Half << 2, direction, 0, 0, 12, 20});
    const std::unique_ptr<Score> score = Import(scan.Barline(0x38).Get());
    ASSERT_TRUE(score) << testing::PrintToString(host_.messages);
    const auto lines = Find<ArpeggioLine>(score->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    ASSERT_EQ(lines.size(), 2U);
    const PartSelection full;
    // The places 12 and 20 lie four below and four above the middle line, which is 64 either way.
    // The line must reach beyond both notes and stand at least 32 to the left of its chord.
    for (const ArpeggioLine* const line : lines) {
        EXPECT_LE(line->GetDx(full), -32);
        EXPECT_LT(line->GetDy(full), -64); // below the lower note
        EXPECT_GT(line->GetRhDy(full), 64);
    }
    EXPECT_EQ(lines[1]->GetLineStyle()->GetId(), StyleIds::LineStaffArpeggioDown);
}

TEST_F(ScanImport, EveryInstrumentHasAPart) {
    ScanBuilder scan;
    scan.Stave("Flute").Clef(0x08).Time(4, 2).Note(ScanBuilder::Whole, 16).Barline(0x38);
    const std::unique_ptr<Score> score = Import(scan.Get());
    const Music& music = score->GetMusic();
    // Instruments count from 0, so a score with a single one has just this entry.
    EXPECT_EQ(GetInstrumentsWithParts(music), std::set{0});
}

TEST_F(ScanImport, UnknownNamesAreDrumsOnFewLinesOnly) {
    ScanBuilder scan;
    // No lines at all is treated like the usual five; only the stave of two lines may become
    // percussion.
    for (const int lines : {0, 5, 2})
        scan.Stave("Zork", lines << 2).Clef(0x08).Time(4, 2).Note(ScanBuilder::Whole, 16).Barline();
    const std::unique_ptr<Score> score = Import(scan.Get());
    ASSERT_TRUE(score);
    std::string names;
    for (const auto& stave : score->GetMusic().Staves())
        names += Utf8Buffer(stave->GetInstrument()->GetDefaultInstrumentName()).Chars() +
                 std::string(",");
    // The blank before the bracket belongs to the name itself, while the commas come from the
    // loop.
    EXPECT_EQ(names, " [treble staff], [treble staff],Percussion [2 lines],");
}

TEST_F(ScanImport, SurvivesDamage) {
    using Clock = std::chrono::steady_clock;
    const std::string whole = MakeTrio();
    // Cuts the scan after every byte from the eighth on. The whole scan is left out, as that one
    // imports.
    for (size_t length = 8; length < whole.size(); ++length) {
        // The host outlives each import, so without this the count below would include earlier
        // complaints.
        host_.messages.clear();
        const auto start = Clock::now();
        // A cut scan must give no score at all, not the part that could be read, and exactly one
        // message.
        EXPECT_FALSE(Import(whole.substr(0, length))) << length;
        EXPECT_EQ(host_.messages.size(), 1) << length;
        // Guards against counts in damaged data that keep the import busy. The steady clock is not
        // moved by changes of the system time.
        EXPECT_LT(Clock::now() - start, std::chrono::minutes(1)) << length;
    }
    std::string newer = whole;
    // Only this byte differs from a scan that imports, so the refusal can have no other cause.
    newer[10] = 5;
    EXPECT_FALSE(Import(newer));
    EXPECT_FALSE(Import("Backup of a scan"));
    // Earlier messages are still in the list, so only the last one belongs to the backup.
    EXPECT_EQ(host_.messages.back(), String(ResId(Texts::ScanIsBackup)));
}

#include "exchange/musicxml/musicxml_importer.h"

#include "core/disk_folder.h"
#include "core/progress_callback.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "exchange/imported_music.h"
#include "exchange/musicxml_text.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_summary.h"
#include "score/note_rest.h"
#include "score/options/score_options.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/stave_state.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/system_stave.h"
#include "score/text/text_item.h"
#include "support/program_folder.h"
#include "support/real_texts.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

std::string WriteNote(const std::string& pitch, const std::string& type, int duration,
                      const std::string& more = "") {
    return MusicXMLText::Note(pitch, type, duration, more);
}

// Answers every question alike, and remembers what it was told.
class Listener : public ImportHost {
public:
    void ShowMessage(const String& text) override { messages.push_back(text); }
    bool AskYesNo(const String&, bool) override { return ++questions > 0 && answer; }
    bool AskToOpenAnyway(const String&) override { return ++questions > 0 && answer; }
    bool AskGoOn(const String&, bool& asksAgain) override {
        ++questions;
        asksAgain = false;
        return answer;
    }

    std::vector<String> messages;
    int questions = 0;
    bool answer = true;
};

} // namespace

class MusicXMLImport : public testing::Test {
protected:
    static void SetUpTestSuite() { LoadRealInstruments(); }

    std::unique_ptr<Score> Import(const std::string& text) {
        const std::string path = std::filesystem::temp_directory_path() / "Import Test.xml";
        std::ofstream(path) << text;
        const DiskFolder types(String::FromUtf8(ProgramFile("../../../data/MusicXML").c_str()));
        PageSetup page;
        MusicXMLImporter importer(DiskFile(String::FromUtf8(path.c_str())), types, host_, page);
        if (!importer.IsRead() || importer.IsCancelled()) return nullptr;
        std::unique_ptr<Score> score = MakeScoreForImport(page);
        if (!importer.BuildScore(*score)) return nullptr;
        FinishImportedScore(*score);
        return score;
    }

    Listener host_;
    RealTexts texts_;
};

TEST_F(MusicXMLImport, KeepsBarsOfAnyLengthAndSoundsTransposed) {
    const std::string start = "<attributes><key><fifths>%</fifths></key>"
                              "<time><beats>3</beats><beat-type>4</beat-type></time>";
    const auto withKey = [&](const char* key) { return std::string(start).replace(25, 1, key); };
    MusicXMLText text;
    text.Part("Clarinet in Bb");
    text.Measure(withKey("1") +
                 "<transpose><diatonic>-1</diatonic><chromatic>-2</chromatic></transpose>"
                 "</attributes>" +
                 WriteNote("D5", "quarter", 12));
    text.Measure(WriteNote("F#5", "half", 24) + WriteNote("G5", "quarter", 12));
    text.Part("Viola");
    text.Measure(withKey("-1") + "</attributes><note><rest/><duration>36</duration></note>");
    text.Measure("<note><rest/><duration>36</duration></note>");
    const std::unique_ptr<Score> score = Import(text.Get());
    ASSERT_TRUE(score);
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    EXPECT_EQ(music.GetBarLength(1), 256);
    EXPECT_EQ(music.GetBarLength(2), 768);
    EXPECT_EQ(NotesOf(music, 0), "0:C5 | 0:E5 512:F5");
    EXPECT_EQ(NotesOf(music, 1), "0:rest | 0:rest");
    EXPECT_EQ(music.GetTimeSignatureInForce(1).GetTop(), 3);
    // Both read F major: it is one key of the whole score.
    const auto keys = Find<KeySignature>(music.GetSystemStave(), TypeCode::KeySignature);
    ASSERT_EQ(keys.size(), 1U);
    EXPECT_EQ(keys[0]->GetSharps(PartSelection()), -1);
    EXPECT_EQ(music.GetStaveAt(0).GetInstrument()->GetNameText(Instrument::FullName, {}).GetText(),
              u"Clarinet in Bb");
}

// Voices stay on one staff; the notes that one hand plays on the other staff stand there.
TEST_F(MusicXMLImport, DividesVoicesBetweenStaves) {
    const auto note = [&](const char* pitch, int voice, int staff, bool isChord = false) {
        std::string text =
            WriteNote(pitch, "quarter", 12, "<staff>" + std::to_string(staff) + "</staff>");
        text.insert(text.find("<type>"), "<voice>" + std::to_string(voice) + "</voice>");
        if (isChord) text.insert(6, "<chord/>");
        return text;
    };
    MusicXMLText text;
    text.Part("Piano").Measure(
        "<attributes><staves>2</staves></attributes>" + note("C5", 1, 1) + note("E5", 1, 1) +
        note("G3", 1, 2) + note("G4", 1, 1) + note("C4", 1, 1, true) + note("C3", 1, 2, true) +
        "<backup><duration>48</duration></backup>" + note("C2", 5, 2) + note("C2", 5, 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    EXPECT_EQ(NotesOf(music, 0), "0:C5 256:E5 512:G3 768:C4G4");
    EXPECT_EQ(NotesOf(music, 1), "0:C2 256:C2 768:v2C3");
    constexpr uint32_t drawnBelow = 2;
    EXPECT_EQ(music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(512, 1)->CrossStaveType(),
              drawnBelow);
}

// Its stems point up, also where the lower voice has more notes. The clef stands before the
// barline.
TEST_F(MusicXMLImport, TheFirstVoiceOfAStaffStaysTheUpperOne) {
    const auto note = [](const char* pitch, const char* type, int duration, int voice) {
        std::string text = WriteNote(pitch, type, duration);
        return text.insert(text.find("<type>"), "<voice>" + std::to_string(voice) + "</voice>");
    };
    MusicXMLText text;
    text.Part("Choir").Measure(
        note("C5", "half", 24, 1) + note("E5", "half", 24, 1) +
        "<backup><duration>48</duration></backup>" + note("A4", "half", 24, 2) +
        note("G4", "quarter", 12, 2) + note("F4", "quarter", 12, 2) +
        "<attributes><clef><sign>F</sign><line>4</line></clef></attributes>");
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5 0:v2A4 512:E5 512:v2G4 768:v2F4");
    const Bar& bar = *score->GetMusic().GetStaveAt(0).GetBarAt(1);
    EXPECT_TRUE(bar.FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
}

TEST_F(MusicXMLImport, VoicesStandByTheirPitchesHoweverTheyAreNumbered) {
    const auto note = [](const char* pitch, const char* type, int duration, int voice) {
        std::string text = WriteNote(pitch, type, duration);
        return text.insert(text.find("<type>"), "<voice>" + std::to_string(voice) + "</voice>");
    };
    const std::string back = "<backup><duration>48</duration></backup>";
    const auto import = [&](int upper, int lower) {
        MusicXMLText text;
        text.Part("Choir").Measure(
            note("C4", "half", 24, lower) + note("D4", "quarter", 12, lower) +
            note("E4", "quarter", 12, lower) + back + note("C5", "whole", 48, upper));
        return NotesOf(Import(text.Get())->GetMusic(), 0);
    };
    const char* const expected = "0:C5 0:v2C4 512:v2D4 768:v2E4";
    EXPECT_EQ(import(1, 2), expected);
    EXPECT_EQ(import(2, 1), expected);

    // One that joins in for a bar stays the second, also with many notes.
    std::string runs;
    for (int i = 0; i < 16; ++i)
        runs += note("G5", "16th", 3, 1);
    MusicXMLText text;
    text.Part("Choir").Measure(runs + back + note("C5", "whole", 48, 2));
    text.Measure(note("C5", "whole", 48, 2)).Measure(note("C5", "whole", 48, 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(score->GetMusic().GetStaveAt(0).GetBarAt(3)->FindNoteRestAt(0, 1)->Voices(), 1);
}

// Such a rest lasts the bar, whatever its value says.
TEST_F(MusicXMLImport, WholeRestsAreAsLongAsTheirBars) {
    const std::string rest = WriteNote("r", "whole", 18, "<staff>1</staff>");
    const std::string below = "<note><rest/><duration>18</duration><voice>5</voice>"
                              "<type>whole</type><staff>2</staff></note>";
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><time><beats>3</beats><beat-type>8</beat-type></time>"
                               "<staves>2</staves></attributes>" +
                               rest + "<backup><duration>18</duration></backup>" + below);
    text.Measure(WriteNote("C5", "quarter", 18, "<dot/><staff>1</staff>") +
                 "<backup><duration>18</duration></backup>" + below);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(music.GetBarLength(1), 384);
    EXPECT_EQ(music.GetBarLength(2), 384);
    EXPECT_EQ(NotesOf(music, 0), "0:rest | 0:C5");
    EXPECT_EQ(NotesOf(music, 1), "0:rest | 0:rest");
}

// Files write the left hand last: its slur ends in the right hand before it begins.
TEST_F(MusicXMLImport, SlursGoFromHandToHandAndFromAnyNoteOfAChord) {
    const auto note = [](const char* pitch, int staff, const std::string& slur) {
        const std::string place = std::to_string(staff);
        std::string text = WriteNote(
            pitch, "half", 24, "<staff>" + place + "</staff><notations>" + slur + "</notations>");
        return text.insert(text.find("<type>"), "<voice>" + place + "</voice>");
    };
    const std::string start = "<slur type='start' number='1'/>";
    const std::string stop = "<slur type='stop' number='1'/>";
    std::string inChord = note("E3", 2, "<slur type='start' number='2'/>");
    inChord.insert(6, "<chord/>");
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" + note("C5", 1, "") +
                               note("E5", 1, stop) + "<backup><duration>48</duration></backup>" +
                               note("C3", 2, start) + note("C3", 2, "") + inChord);
    text.Measure(note("C5", 1, "") + note("C5", 1, "") +
                 "<backup><duration>48</duration></backup>" + note("C3", 2, "") +
                 note("C3", 2, "<slur type='stop' number='2'/>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_TRUE(Find<Slur>(score->GetMusic().GetStaveAt(0), TypeCode::Slur).empty());
    const auto slurs = Find<Slur>(score->GetMusic().GetStaveAt(1), TypeCode::Slur);
    ASSERT_EQ(slurs.size(), 2U);
    EXPECT_EQ(slurs[0]->Position(), 0);
    EXPECT_EQ(slurs[0]->GetDuration(), 512);
    EXPECT_EQ(slurs[1]->Position(), 512);
    EXPECT_EQ(slurs[1]->GetDuration(), 1024);
}

// The left hand's notes of a chord keep the rhythm that the file tells of the chord.
TEST_F(MusicXMLImport, ChordsOverTwoStavesKeepBeamsAndTupletsOnBoth) {
    const auto note = [](const char* pitch, const char* more, int staff) {
        std::string text = WriteNote(pitch, "eighth", 4,
                                     "<time-modification><actual-notes>3</actual-notes>"
                                     "<normal-notes>2</normal-notes></time-modification><staff>" +
                                         std::to_string(staff) + "</staff>" + more);
        return staff == 1 ? text : text.insert(6, "<chord/>");
    };
    MusicXMLText text;
    text.Part("Piano").Measure(
        "<attributes><time><beats>1</beats><beat-type>4</beat-type></time><staves>2</staves>"
        "</attributes>" +
        note("C5", "<beam number='1'>begin</beam><notations><tuplet type='start'/></notations>",
             1) +
        note("C3", "", 2) + note("D5", "<beam number='1'>continue</beam>", 1) + note("D3", "", 2) +
        note("E5", "<beam number='1'>end</beam><notations><tuplet type='stop'/></notations>", 1) +
        note("E3", "", 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(music.GetBarLength(1), 256);
    EXPECT_EQ(NotesOf(music, 0), "0:C5 85:D5 170:E5");
    EXPECT_EQ(NotesOf(music, 1), "0:C3 85:D3 170:E3");
    EXPECT_EQ(Find<Tuplet>(music.GetStaveAt(1), TypeCode::Tuplet).size(), 1U);
    const Bar& below = *music.GetStaveAt(1).GetBarAt(1);
    EXPECT_EQ(below.FindNoteRestAt(0, 1)->Beam(), BeamSetting::Start);
    EXPECT_EQ(below.FindNoteRestAt(170, 1)->Beam(), BeamSetting::Continue);
}

// The file has the notes and chords that the player reads; without any accidentals, it leaves it to
// the score to show them.
TEST_F(MusicXMLImport, ChordSymbolsGoWithTheWrittenNotes) {
    MusicXMLText text;
    text.Part("Trumpet in Bb")
        .Measure("<attributes><transpose><diatonic>-1</diatonic><chromatic>-2</chromatic>"
                 "</transpose></attributes><harmony><root><root-step>D</root-step></root>"
                 "<kind>dominant</kind></harmony>" +
                 WriteNote("F#5", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    const auto chords = Find<Text>(stave, TypeCode::Text);
    ASSERT_EQ(chords.size(), 1U);
    EXPECT_EQ(chords[0]->GetStyledString().GetPlainText({}), u"D7");
    EXPECT_EQ(stave.GetBarAt(1)->FindNoteRestAt(0, 1)->Notes()[0].GetAccidentalStyle(),
              AccidentalStyle::Automatic);
}

// Files give the notes as they sound. The end can stand in another voice.
TEST_F(MusicXMLImport, NotesUnderOctaveLinesAreWrittenWhereTheyAreRead) {
    const auto shift = [](const std::string& type, int voice) {
        return "<direction><direction-type><octave-shift type=\"" + type +
               "\" size=\"8\"/></direction-type><voice>" + std::to_string(voice) +
               "</voice></direction>";
    };
    MusicXMLText text;
    text.Part("Flute")
        .Measure(WriteNote("C6", "half", 24) + shift("down", 1) + WriteNote("C7", "half", 24))
        .Measure(WriteNote("D7", "half", 24) + shift("stop", 2) + WriteNote("C6", "half", 24));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(NotesOf(music, 0), "0:C6 512:C6 | 0:D6 512:C6");
    const auto lines = Find<OctavaLine>(music.GetStaveAt(0), TypeCode::OctavaLine);
    ASSERT_EQ(lines.size(), 1U);
    EXPECT_EQ(lines[0]->GetLineStyle()->GetId(), StyleIds::LineStaffOctavaPlus8);
    EXPECT_EQ(lines[0]->GetDuration(), 1024);
}

// A bracket has a line for each time that the pedal is down.
TEST_F(MusicXMLImport, PedalLinesLookAsTheyDidAndEndInAnyVoice) {
    const auto pedal = [](const std::string& attributes, int voice = 1) {
        return "<direction><direction-type><pedal " + attributes + "/></direction-type><voice>" +
               std::to_string(voice) + "</voice></direction>";
    };
    const std::string half = WriteNote("C3", "half", 24);
    MusicXMLText text;
    text.Part("Piano")
        .Measure(pedal("type='start' line='no'") + half + pedal("type='stop'", 2) +
                 pedal("type='start' line='yes' sign='yes'") + half)
        .Measure(pedal("type='change' line='yes'") + half + pedal("type='change' line='yes'") +
                 half + half + pedal("type='stop' line='yes'") + pedal("type='sostenuto'") + half +
                 pedal("type='stop'"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto lines = Find<PedalLine>(score->GetMusic().GetStaveAt(0), TypeCode::PedalLine);
    const std::pair<const StyleId&, int> expected[] = {{StyleIds::LineStaffPedalNoline, 512},
                                                       {StyleIds::LineStaffPedalLift, 512},
                                                       {StyleIds::LineStaffPedalLiftAgain, 512},
                                                       {StyleIds::LineStaffPedalLiftFinally, 1024}};
    ASSERT_EQ(lines.size(), std::size(expected));
    for (size_t i = 0; i < lines.size(); ++i) {
        EXPECT_EQ(lines[i]->GetLineStyle()->GetId(), expected[i].first) << i;
        EXPECT_EQ(lines[i]->GetDuration(), expected[i].second) << i;
    }
}

TEST_F(MusicXMLImport, FingersStandAsTheNotesOfTheirChord) {
    const auto note = [](const char* pitch, const std::string& fingers, const char* more = "") {
        std::string text = WriteNote(
            pitch, "whole", 48, "<notations><technical>" + fingers + "</technical></notations>");
        return text.insert(std::string("<note>").size(), more);
    };
    MusicXMLText text;
    text.Part("Piano").Measure(
        note("C5", "<fingering>1</fingering>") +
        note("G5", "<fingering>4</fingering><fingering substitution='yes'>5</fingering>",
             "<chord/>") +
        note("E5", "<fingering>2</fingering><fingering alternate='yes'>3</fingering>", "<chord/>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto texts = Find<Text>(score->GetMusic().GetStaveAt(0), TypeCode::Text);
    ASSERT_EQ(texts.size(), 1U);
    EXPECT_EQ(texts[0]->GetTextStyle()->GetId(), StyleIds::TextStaffSpaceFingering);
    EXPECT_EQ(texts[0]->GetStyledString().GetText(), u"4-5\\n\\2(3)\\n\\1");
}

// Drums are neither transposed nor given keys.
TEST_F(MusicXMLImport, KnowsDrumsByWhatIsWrittenForThem) {
    const std::string drum = "<note><unpitched><display-step>C</display-step>"
                             "<display-octave>5</display-octave></unpitched>"
                             "<duration>48</duration><type>whole</type></note>";
    const std::string clef = "<attributes><clef><sign>percussion</sign></clef></attributes>";
    MusicXMLText text;
    text.Part("Band 1").Measure(drum);
    text.Part("Band 2").Measure(clef + WriteNote("C5", "whole", 48));
    text.Part("Flute").Measure(WriteNote("C5", "whole", 48) + drum);
    text.Part("Effects").Measure("<attributes><staff-details><staff-lines>1</staff-lines>"
                                 "</staff-details></attributes>" +
                                 drum);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 4);
    const struct {
        StaveType::Kind kind;
        int lines;
    } staves[] = {{StaveType::Percussion, 5},
                  {StaveType::Percussion, 5},
                  {StaveType::Pitched, 5},
                  {StaveType::Percussion, 1}};
    for (int i = 0; const auto& expected : staves) {
        const StaveType& type = *music.GetStaveAt(i++).GetStaveTypeAt(1, kBarStart, {});
        EXPECT_EQ(type.Category, expected.kind);
        EXPECT_EQ(type.StaveLines, expected.lines);
    }
}

TEST_F(MusicXMLImport, DrumsStandOnTheLineWhicheverNoteItIsCalled) {
    for (const std::string line : {"E", "B"}) {
        MusicXMLText text;
        text.Part("Triangle")
            .Measure("<attributes><staff-details><staff-lines>1</staff-lines></staff-details></"
                     "attributes>"
                     "<note><unpitched><display-step>" +
                     line +
                     "</display-step><display-octave>4</display-octave></unpitched>"
                     "<duration>48</duration><type>whole</type></note>");
        EXPECT_EQ(NotesOf(Import(text.Get())->GetMusic(), 0), "0:B4");
    }
}

TEST_F(MusicXMLImport, SilentStavesCanBeHiddenAndMarksCountOn) {
    const auto mark = [](const std::string& name) {
        return "<direction><direction-type><rehearsal>" + name +
               "</rehearsal></direction-type></direction>" + WriteNote("r", "whole", 48);
    };
    MusicXMLText text;
    text.Part("Flute").Measure(mark("A")).Measure(mark("B")).Measure(mark("F")).Measure(mark("G"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    Bar& silent = *music.GetStaveAt(0).GetBarAt(1);
    EXPECT_TRUE(silent.MakesStaveVisible({}));
    EXPECT_TRUE(silent.IsEmpty(EditContext()));
    silent.ChangeMakesStaveVisible(false, EditContext());
    EXPECT_FALSE(silent.MakesStaveVisible({}));
    std::string counted;
    for (const auto* const item :
         Find<RehearsalMark>(music.GetSystemStave(), TypeCode::RehearsalMark))
        counted += item->IsConsecutive() ? "on " : std::to_string(item->GetNumber(0)) + " ";
    EXPECT_EQ(counted, "on on 5 on ");
}

// Systems that the file says nothing of stand as far apart as the others, or as the score has it.
TEST_F(MusicXMLImport, SystemsKeepApartWithoutDefaults) {
    const auto gapOfSecond = [&](const std::string& layout) {
        const std::string note = WriteNote("C5", "whole", 48);
        MusicXMLText text;
        text.Part("Flute")
            .Measure("<print><system-layout>" + layout + "</system-layout></print>" + note)
            .Measure("<print new-system='yes'><system-layout><system-margins>"
                     "<left-margin>0</left-margin></system-margins></system-layout></print>" +
                     note);
        const std::unique_ptr<Score> score = Import(text.Get());
        const int own =
            score->GetMusic().GetSystemStave().GetBarAt(2)->GapBelowStave().Get({}).size;
        return own > 0 ? own : score->GetScoreOptions().GetDefaultSystemGap(kFullScore);
    };
    const int usual = gapOfSecond("");
    EXPECT_GE(usual, 200);
    EXPECT_GT(gapOfSecond("<system-distance>300</system-distance>"), usual + 200);
}

// As the file has them, also when the instruments would stand further apart.
TEST_F(MusicXMLImport, PagesHaveTheSystemsAndDistancesOfTheFile) {
    const std::string note = WriteNote("C5", "whole", 48);
    const std::string nextSystem =
        "<print new-system='yes'><system-layout><system-distance>90</system-distance>"
        "</system-layout></print>";
    MusicXMLText text;
    text.Header("<identification><encoding><supports element='print' attribute='new-system' "
                "type='yes' value='yes'/></encoding></identification>"
                "<defaults><system-layout><system-distance>130</system-distance>"
                "<top-system-distance>70</top-system-distance></system-layout>"
                "<staff-layout><staff-distance>60</staff-distance></staff-layout></defaults>");
    text.Part("Soprano").Measure(note).Measure(note);
    text.Measure(nextSystem + note).Measure(note).Measure(nextSystem + note).Measure(note);
    text.Part("Alto").Measure(note).Measure(note).Measure(note).Measure(note).Measure(note);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    std::string breaks;
    for (int bar = 1; bar < 6; ++bar) {
        EXPECT_EQ(music.GetStaveAt(0).GetBarAt(bar)->GapBelowStave().Get({}).size, 320);
        breaks += music.GetScoreBar(bar).GetBreakType(kFullScore, music.GetEngravingRules()) ==
                          BarBreak::MiddleOfSystem
                      ? "-"
                      : "|";
    }
    EXPECT_EQ(breaks, "-|-|-");
    const ScoreOptions& options = score->GetScoreOptions();
    EXPECT_EQ(options.GetDefaultSystemGap(kFullScore), 90 * 16 / 5 + 64); // that of most systems
    EXPECT_EQ(options.GetAboveTopStaveGap(PartSelection(kFullScore)), 70 * 16 / 5);
    EXPECT_EQ(options.GetNameSubsequently(PartSelection(kFullScore)), ScoreOptions::NoNames);
}

TEST_F(MusicXMLImport, BarsHaveTheNumbersOfTheFile) {
    std::string file = MusicXMLText()
                           .Part("Flute")
                           .Measure(WriteNote("C5", "quarter", 12))
                           .Measure(WriteNote("C5", "whole", 48))
                           .Measure(WriteNote("C5", "half", 24))
                           .Measure(WriteNote("C5", "half", 24))
                           .Measure(WriteNote("C5", "whole", 48))
                           .Get();
    const char* const numbers[] = {"0", "1", "2", "X1", "3"};
    for (int i = 0; i < 5; ++i) {
        const std::string counted = "number='" + std::to_string(i + 1) + "'";
        file.replace(file.find(counted), counted.size(),
                     std::string("number=\"") + numbers[i] + '"');
    }
    const std::unique_ptr<Score> score = Import(file);
    std::string found;
    for (int bar = 1; bar <= 5; ++bar)
        found += std::to_string(score->GetMusic().GetSystemStave().GetBarNumber(bar)) + " ";
    EXPECT_EQ(found, "0 1 2 3 3 ");
}

// A tremolo between two notes is written with the value of both at each.
TEST_F(MusicXMLImport, BringsTremolos) {
    const auto tremolo = [](const std::string& type) {
        return "<notations><ornaments><tremolo type='" + type +
               "'>3</tremolo></ornaments></notations>";
    };
    const std::string ratio = "<time-modification><actual-notes>2</actual-notes>"
                              "<normal-notes>1</normal-notes></time-modification>";
    MusicXMLText text;
    text.Part("Violin").Measure(WriteNote("C5", "quarter", 12, tremolo("single")) +
                                WriteNote("E5", "half", 12, ratio + tremolo("start")) +
                                WriteNote("G5", "half", 12, ratio + tremolo("stop")) +
                                WriteNote("E5", "quarter", 6, ratio + tremolo("start")) +
                                WriteNote("G5", "quarter", 6, ratio + tremolo("stop")));
    const std::unique_ptr<Score> score = Import(text.Get());
    std::string found;
    for (const auto* const note :
         Find<NoteRest>(score->GetMusic().GetStaveAt(0), TypeCode::NoteRest))
        found += std::to_string(note->Position()) + ":" + std::to_string(note->GetDuration()) +
                 "/" + std::to_string(note->SingleTremolos()) + "/" +
                 std::to_string(note->DoubleTremolos()) + " ";
    // The beam of quavers counts as a stroke.
    EXPECT_EQ(found, "0:256/3/0 256:256/0/3 512:256/0/0 768:128/0/2 896:128/0/0 ");
    EXPECT_TRUE(Find<Tuplet>(score->GetMusic().GetStaveAt(0), TypeCode::Tuplet).empty());
}

// The second crotchet of a triplet is a triplet of quavers, and so is the first one of the next.
TEST_F(MusicXMLImport, TupletsCanBeInsideOthers) {
    const auto note = [](const char* type, int duration, const char* ratio,
                         const std::string& tuplets = "") {
        return WriteNote("C5", type, duration,
                         "<time-modification><actual-notes>" + std::string(1, ratio[0]) +
                             "</actual-notes><normal-notes>" + ratio[2] +
                             "</normal-notes></time-modification><notations>" + tuplets +
                             "</notations>");
    };
    const std::string start = "<tuplet type='start' number='1'/>";
    const std::string both =
        "<tuplet type='start' number='1'><tuplet-actual><tuplet-number>3</tuplet-number>"
        "<tuplet-type>quarter</tuplet-type></tuplet-actual><tuplet-normal><tuplet-number>2"
        "</tuplet-number><tuplet-type>quarter</tuplet-type></tuplet-normal></tuplet>"
        "<tuplet type='start' number='2'/>";
    const std::string stop = "<tuplet type='stop' number='1'/>";
    const std::string inner = "<tuplet type='start' number='2'/>";
    const std::string innerStop = "<tuplet type='stop' number='2'/>";
    MusicXMLText text;
    text.Part("Flute").Measure(note("quarter", 8, "3:2", start) + note("eighth", 3, "9:4", inner) +
                               note("eighth", 3, "9:4") + note("eighth", 2, "9:4", innerStop) +
                               note("quarter", 8, "3:2", stop) + note("eighth", 3, "9:4", both) +
                               note("eighth", 3, "9:4") + note("eighth", 2, "9:4", innerStop) +
                               note("quarter", 8, "3:2") + note("quarter", 8, "3:2", stop));
    text.Measure("<note><rest/><duration>48</duration><notations><fermata/></notations></note>");
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(music.GetBarLength(1), 1024);
    EXPECT_EQ(NotesOf(music, 0), "0:C5 170:C5 226:C5 283:C5 341:C5 "
                                 "512:C5 568:C5 625:C5 682:C5 853:C5 | 0:rest");
    std::string lengths;
    for (const auto* const tuplet : Find<Tuplet>(music.GetStaveAt(0), TypeCode::Tuplet))
        lengths += std::to_string(tuplet->GetLength()) + " ";
    EXPECT_EQ(lengths, "512 171 512 170 ");
    EXPECT_GT(music.GetScoreBar(2).GetPauseType(), 0);
}

// One sign for both hands where the file gives both the same number.
TEST_F(MusicXMLImport, ArpeggiosReachAlongTheirChords) {
    const auto note = [](const char* pitch, int staff, const char* number) {
        const std::string place = std::to_string(staff);
        std::string text = WriteNote(pitch, "half", 24,
                                     "<staff>" + place + "</staff><notations><arpeggiate" + number +
                                         "/></notations>");
        return text.insert(text.find("<type>"), "<voice>" + place + "</voice>");
    };
    const std::string one = " number='1'";
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                               note("C5", 1, one.c_str()) + note("E5", 1, "") +
                               "<backup><duration>48</duration></backup>" +
                               note("C4", 2, one.c_str()) + note("E4", 2, ""));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto upper = Find<ArpeggioLine>(score->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    const auto lower = Find<ArpeggioLine>(score->GetMusic().GetStaveAt(1), TypeCode::ArpeggioLine);
    ASSERT_EQ(upper.size(), 2U);
    ASSERT_EQ(lower.size(), 1U);
    constexpr int stavesApart = 200;
    const auto lengthOf = [](const Line& line) {
        return line.GetRhDy(PartSelection()) - line.GetDy(PartSelection());
    };
    EXPECT_GT(lengthOf(*upper[0]), stavesApart);
    EXPECT_LT(lengthOf(*upper[1]), stavesApart);
    EXPECT_EQ(lower[0]->Position(), 512);

    // One chord over both staves, the lower notes first.
    const auto chordNote = [&](const char* pitch, int staff) {
        return note(pitch, staff, "").insert(std::string("<note>").size(), "<chord/>");
    };
    MusicXMLText spread;
    spread.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                                 note("C3", 2, "") + chordNote("G3", 2) + chordNote("E5", 1));
    const std::unique_ptr<Score> other = Import(spread.Get());
    const auto whole = Find<ArpeggioLine>(other->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    ASSERT_EQ(whole.size(), 1U);
    EXPECT_GT(lengthOf(*whole[0]), stavesApart);
    EXPECT_TRUE(
        Find<ArpeggioLine>(other->GetMusic().GetStaveAt(1), TypeCode::ArpeggioLine).empty());
}

TEST_F(MusicXMLImport, WritesTupletsGraceNotesAndAccidentals) {
    const std::string triplet = "<time-modification><actual-notes>3</actual-notes>"
                                "<normal-notes>2</normal-notes></time-modification>";
    const std::string grace =
        "<note><grace slash='yes'/><pitch><step>D</step><octave>5</octave></pitch>"
        "<type>eighth</type><notations><slur type='start'/></notations></note>";
    MusicXMLText text;
    text.Part("Flute").Measure(
        WriteNote("C5", "quarter", 8, triplet + "<notations><tuplet type='start'/></notations>") +
        WriteNote("D5", "eighth", 4, triplet + "<notations><tuplet type='stop'/></notations>") +
        grace +
        WriteNote("F#5", "quarter", 12,
                  "<accidental>sharp</accidental><notations><slur type='stop'/></notations>") +
        WriteNote("F#5", "quarter", 12, "<accidental>sharp</accidental>") +
        WriteNote("Bb4", "quarter", 12));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(NotesOf(music, 0), "0:C5 170:D5 256:graceD5 256:F#5 512:F#5 768:Bb4");
    const Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    const auto styleAt = [&](int16_t position) {
        return static_cast<const NoteRest&>(*bar.FindNoteRestCovering(position, 1))
            .Notes()[0]
            .GetAccidentalStyle();
    };
    const Item* const slashed = bar.FindItem(TypeCode::NoteRest, 256, 256);
    EXPECT_TRUE(slashed && static_cast<const NoteRest*>(slashed)->SlashThroughStem());
    EXPECT_EQ(styleAt(256), AccidentalStyle::Automatic);
    EXPECT_EQ(styleAt(512), AccidentalStyle::Shown); // again in the same bar
    EXPECT_EQ(styleAt(768), AccidentalStyle::Hidden);
    const auto tuplets = Find<Tuplet>(music.GetStaveAt(0), TypeCode::Tuplet);
    ASSERT_EQ(tuplets.size(), 1U);
    EXPECT_EQ(tuplets[0]->GetUnit(), 128);
    const auto slurs = Find<Slur>(music.GetStaveAt(0), TypeCode::Slur);
    ASSERT_EQ(slurs.size(), 1U);
    EXPECT_EQ(slurs[0]->GetNoteIndex(true), 1);
}

TEST_F(MusicXMLImport, GuitarsCanBeTunedInAnyWay) {
    std::string strings;
    int line = 0;
    for (const char* open : {"D2", "A2", "D3", "G3", "B3", "D4"})
        strings += "<staff-tuning line='" + std::to_string(++line) + "'><tuning-step>" + open[0] +
                   "</tuning-step><tuning-octave>" + open[1] + "</tuning-octave></staff-tuning>";
    MusicXMLText text;
    text.Part("Guitar").Measure("<attributes><clef><sign>TAB</sign><line>5</line></clef>"
                                "<staff-details><staff-lines>6</staff-lines>" +
                                strings + "</staff-details></attributes>" +
                                WriteNote("D4", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const StaveType& type = *score->GetMusic().GetStaveAt(0).GetStaveTypeAt(1, kBarStart, {});
    ASSERT_TRUE(type.IsTab());
    EXPECT_EQ(type.GetTuning()->front(), 76); // two semitones below E
    EXPECT_EQ(type.StaveLines, 6);
}

// Not every program tells the strings of a tablature, or on which side an ornament stands.
TEST_F(MusicXMLImport, ChoosesWhatFilesLeaveOpen) {
    const std::string trill = "<notations><ornaments><trill-mark/></ornaments></notations>";
    std::string strings;
    int line = 0;
    for (const char* open : {"E2", "A2", "D3", "G3", "B3", "E4"})
        strings += "<staff-tuning line='" + std::to_string(++line) + "'><tuning-step>" + open[0] +
                   "</tuning-step><tuning-octave>" + open[1] + "</tuning-octave></staff-tuning>";
    MusicXMLText text;
    text.Part("Guitar").Measure("<attributes><time><beats>2</beats><beat-type>4</beat-type></time>"
                                "<clef><sign>TAB</sign><line>5</line></clef>"
                                "<staff-details><staff-lines>6</staff-lines>" +
                                strings + "</staff-details></attributes>" +
                                WriteNote("E4", "quarter", 12) +
                                WriteNote("A4", "quarter", 12, trill));
    const std::unique_ptr<Score> score = Import(text.Get());
    ASSERT_TRUE(score);
    const Music& music = score->GetMusic();
    const Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    for (int position : {0, 256})
        EXPECT_NE(bar.FindNoteRestAt(position, 1)->Notes()[0].StringNum(), kNoString) << position;
    const auto symbols = Find<SymbolItem>(music.GetStaveAt(0), TypeCode::SymbolItem);
    ASSERT_EQ(symbols.size(), 1U);
    EXPECT_GT(symbols[0]->GetDy(PartSelection()), 0);
    EXPECT_TRUE(music.GetTimeSignatureInForce(1).IsDrawnBySystem()); // announced before its line
}

TEST_F(MusicXMLImport, ReadsRepeatsWithTheirEndings) {
    const std::string whole = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    text.Part("Flute").Measure("<barline location='left'><repeat direction='forward'/></barline>" +
                               whole);
    text.Measure("<barline location='left'><ending number='1, 3' type='start'/></barline>" + whole +
                 "<barline><ending number='1, 3' type='stop'/>"
                 "<repeat direction='backward' times='3'/></barline>");
    text.Measure("<barline location='left'><ending number='2' type='start'/></barline>" + whole +
                 "<barline><bar-style>light-heavy</bar-style>"
                 "<ending number='2' type='discontinue'/></barline>");
    const std::unique_ptr<Score> score = Import(text.Get());
    const SystemStave& system = score->GetMusic().GetSystemStave();
    std::string barlines;
    for (const auto* const barline : Find<SpecialBarline>(system, TypeCode::SpecialBarline))
        barlines += std::to_string(barline->GetBar()->GetIndex()) + "." +
                    std::to_string(static_cast<int>(barline->GetBarlineType())) + " ";
    EXPECT_EQ(barlines, "1.0 2.1 3.4 ");
    constexpr int afterTwoPasses = 0b11;
    EXPECT_EQ(Find<SpecialBarline>(system, TypeCode::SpecialBarline)[1]->PlayTimes(),
              afterTwoPasses);
    const auto endings = Find<RepeatTimeLine>(system, TypeCode::RepeatTimeLine);
    ASSERT_EQ(endings.size(), 2U);
    EXPECT_EQ(endings[0]->GetDuration(), 1023);
    EXPECT_TRUE(endings[0]->PlaysOnPass(3));
    EXPECT_TRUE(endings[1]->PlaysOnPass(2));
    EXPECT_FALSE(endings[1]->PlaysOnPass(1));
}

// "Fine" alone is a word like others; with its sound it ends the piece for everybody.
TEST_F(MusicXMLImport, AllPlayersSeeWhereToGoOn) {
    const auto direction = [](const std::string& type, const std::string& sound) {
        return "<direction><direction-type>" + type + "</direction-type><sound " + sound +
               "/></direction>";
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    const std::string fine = direction("<words>Fine</words>", "fine='yes'");
    MusicXMLText text;
    text.Part("Flute").Measure(direction("<segno/>", "segno='1'") + whole).Measure(fine + whole);
    text.Measure(whole);
    text.Part("Tuba").Measure(whole).Measure(fine + whole);
    text.Measure(direction("<words>D.S. al Fine</words>", "dalsegno='1'") + whole);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto signs = Find<SystemSymbolItem>(music.GetSystemStave(), TypeCode::SystemSymbolItem);
    ASSERT_EQ(signs.size(), 1U);
    EXPECT_TRUE(signs[0]->GetRepeatMarker());
    std::string words;
    for (const auto* const item : Find<Text>(music.GetSystemStave(), TypeCode::SystemTextItem)) {
        if (item->GetTextStyle()->GetId() != StyleIds::TextSystemRepeat) continue;
        EXPECT_EQ(item->Position(), kBarEnd);
        words += std::to_string(item->GetBar()->GetIndex()) +
                 Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() + " ";
    }
    EXPECT_EQ(words, "2Fine 3D.S. al Fine ");
    for (int i = 0; i < music.GetNumStaves(); ++i)
        EXPECT_TRUE(Find<Text>(music.GetStaveAt(i), TypeCode::Text).empty());
}

TEST_F(MusicXMLImport, KeepsSignsOffTheTitle) {
    const auto gapUnderTitle = [&](const std::string& signs) {
        MusicXMLText text;
        text.Header("<work><work-title>A title that is wide enough for all of the first "
                    "system of this piece</work-title></work>");
        text.Part("Flute").Measure(signs + WriteNote("C7", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        return score->GetMusic().GetSystemStave().GetBarAt(1)->GapBelowStave().Get({}).size;
    };
    const int usual = gapUnderTitle("");
    const int wider = gapUnderTitle(
        "<direction><direction-type><rehearsal>A</rehearsal></direction-type></direction>"
        "<direction><direction-type><segno/></direction-type></direction>"
        "<direction><direction-type><coda/></direction-type></direction>");
    EXPECT_GT(wider, usual);
}

TEST_F(MusicXMLImport, BringsWordsTitlesAndChords) {
    const auto sung = [](const char* pitch, const std::string& lyric) {
        return WriteNote(pitch, "half", 24, "<lyric number='1'>" + lyric + "</lyric>");
    };
    MusicXMLText text;
    text.Header("<work><work-title>Tom &amp; Jerry \\ 2</work-title></work>"
                "<identification><creator type='composer'>A</creator>"
                "<creator type='composer'>B</creator></identification>");
    text.Part("Soprano").Measure(
        "<harmony><root><root-step>C</root-step><root-alter>-1</root-alter></root>"
        "<kind>minor-seventh</kind></harmony>"
        "<direction placement='below'><direction-type><dynamics><mf/></dynamics></direction-type>"
        "</direction>" +
        sung("C5", "<syllabic>begin</syllabic><text>Glo</text>") +
        sung("D5", "<syllabic>end</syllabic><text>ria</text><extend/>"));
    text.Measure("<harmony><root><root-step>G</root-step></root><kind>dominant-13th</kind>"
                 "<offset>12</offset></harmony>" +
                 WriteNote("E5", "half", 24) + WriteNote("r", "half", 24));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto syllables = Find<LyricItem>(music.GetStaveAt(0), TypeCode::LyricItem);
    ASSERT_EQ(syllables.size(), 2U);
    EXPECT_EQ(syllables[0]->GetSyllableType(), LyricItem::Syllable::WithinWord);
    EXPECT_TRUE(syllables[0]->IsCentred(PartSelection(), music.GetEngravingRules()));
    EXPECT_EQ(syllables[0]->GetDuration(), 512);
    EXPECT_EQ(syllables[0]->GetNumNotes(), 1);   // as if it were typed: centred below its note
    EXPECT_EQ(syllables[1]->GetDuration(), 512); // to the last note that is sung
    EXPECT_EQ(syllables[1]->GetNumNotes(), 2);
    std::string words;
    for (const auto* const item : Find<Text>(music.GetStaveAt(0), TypeCode::Text))
        words += Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() +
                 ("@" + std::to_string(item->Position()) + " ");
    EXPECT_EQ(words, "Bm7@0 mf@0 G13@256 ");
    const MusicSummary& summary = music.GetMusicSummary();
    EXPECT_EQ(summary.Get(MusicSummary::Title, {}), u"Tom & Jerry \\ 2");
    EXPECT_EQ(summary.Get(MusicSummary::Composer, {}), u"A, B");
}

TEST_F(MusicXMLImport, ExtendersEndWhereTheFileEndsThem) {
    const auto sung = [](const std::string& lyric) {
        return WriteNote("C5", "quarter", 12, lyric.empty() ? "" : "<lyric>" + lyric + "</lyric>");
    };
    MusicXMLText text;
    text.Part("Alto").Measure(sung("<text>la</text><extend type='start'/>") +
                              sung("<extend type='continue'/>") + sung("<extend type='stop'/>") +
                              sung(""));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto syllables = Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem);
    ASSERT_EQ(syllables.size(), 1U);
    EXPECT_EQ(syllables[0]->GetDuration(), 512);
    EXPECT_EQ(syllables[0]->GetNumNotes(), 3);
}

TEST_F(MusicXMLImport, GivesEveryVerseALineOfItsOwn) {
    std::string lyrics;
    for (const char* const number : {"4", "5", "6", "8"})
        lyrics += std::string("<lyric number='") + number + "'><text>la</text></lyric>";
    MusicXMLText text;
    text.Part("Voice").Measure(WriteNote("C5", "whole", 48, lyrics));
    const std::unique_ptr<Score> score = Import(text.Get());
    std::vector<int> heights;
    for (const auto* const lyric :
         Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem))
        heights.push_back(lyric->GetDy({}));
    ASSERT_EQ(heights.size(), 4U);
    std::ranges::sort(heights, std::greater());
    const int line = heights[0] - heights[1];
    EXPECT_GT(line, 0);
    EXPECT_EQ(heights[2], heights[1] - line);
    EXPECT_EQ(heights[3], heights[1] - 3 * line);
}

// Nothing but the file itself is opened, and everything ends soon.
TEST_F(MusicXMLImport, RefusesHostileAndForeignFiles) {
    const std::string type = "<!DOCTYPE score-partwise PUBLIC \"-//Recordare//DTD MusicXML ";
    std::string laughs = "<!DOCTYPE score-partwise [<!ENTITY l0 'ha'>";
    for (int i = 1; i < 12; ++i) {
        const std::string former = "&l" + std::to_string(i - 1) + ";";
        laughs += "<!ENTITY l" + std::to_string(i) + " '";
        for (int j = 0; j < 10; ++j)
            laughs += former;
        laughs += "'>";
    }
    MusicXMLText plain;
    plain.Part("Flute").Measure(WriteNote("C5", "whole", 48));
    MusicXMLText laughing = plain;
    laughing.Header("<movement-title>&l11;</movement-title>");
    MusicXMLText curious = plain;
    curious.Header("<movement-title>&secret;</movement-title>");
    std::string deep = "<?xml version='1.0'?>";
    for (int i = 0; i < 100000; ++i)
        deep += "<a>";
    const std::string files[] = {
        laughing.Get(laughs + "]>"),
        curious.Get(type + "1.1 Partwise//EN\" \"x\" [<!ENTITY secret SYSTEM '/etc/hostname'>]>"),
        plain.Get(type + "1.1 Timewise//EN\" \"x\">"),
        plain.Get("<!DOCTYPE score-partwise PUBLIC \"-//W3C//DTD XHTML 1.0//EN\" \"x\">"),
        deep,
        "<?xml version='1.0'?><html/>",
        plain.Get().substr(0, 300),
    };
    for (const std::string& file : files) {
        host_.messages.clear();
        EXPECT_FALSE(Import(file)) << file.substr(0, 200);
        EXPECT_EQ(host_.messages.size(), 1U) << file.substr(0, 200);
    }
    EXPECT_FALSE(Import("no XML at all"));
}

TEST_F(MusicXMLImport, AsksAboutVersionsAndFaults) {
    const std::string type = "<!DOCTYPE score-partwise PUBLIC \"-//Recordare//DTD MusicXML ";
    MusicXMLText text;
    text.Part("Flute").Measure("<listening/><listening/>" + WriteNote("C5", "whole", 48));
    for (const char* const version : {"1.1", "4.0"})
        for (const bool answer : {true, false}) {
            host_ = {};
            host_.answer = answer;
            const auto score = Import(text.Get(type + version + " Partwise//EN\" \"x\">"));
            EXPECT_EQ(score != nullptr, answer) << version;
            EXPECT_EQ(host_.questions, 1) << version; // the box was ticked
            EXPECT_TRUE(host_.messages.empty()) << version;
        }
}

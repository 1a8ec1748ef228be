/*
 * Checks what imported scores contain by writing small MusicXML files, importing them and reading
 * the result back. A text is put together part by part and measure by measure, in places edited as
 * a plain string, and goes through the fixture's Import; then staves, bars and options are
 * compared with expected values. Two scales meet here: the files count 12 to a quarter note and
 * the score 256, so 36 in a file is 768 in a bar. Bars are counted from 1 and staves from 0. Tests
 * that look at the listener after several imports reset it in between, since it goes on counting.
 */
#include "exchange/musicxml_import.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music_summary.h"
#include "score/notes/note_rest.h"
#include "score/options/score_options.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "support/score_text.h"

#include <climits>

namespace {

// The clef and lines of a staff whose strings are tuned so, the lowest first.
std::string WriteTablature(std::initializer_list<const char*> strings) {
    std::string text = "<clef><sign>TAB</sign><line>5</line></clef><staff-details><staff-lines>" +
                       std::to_string(strings.size()) + "</staff-lines>";
    int line = 0;
    // A string is two characters, a letter and one digit: "D2" becomes the step D and the octave
    // 2. Raised and lowered strings can't be written this way.
    for (const char* open : strings)
        text += "<staff-tuning line='" + std::to_string(++line) + "'><tuning-step>" + open[0] +
                "</tuning-step><tuning-octave>" + open[1] + "</tuning-octave></staff-tuning>";
    return text + "</staff-details>";
}

// A clarinet in B flat and a viola play in the same key, written with one sharp and with one flat.
// The clarinet's notes and key move down by its two semitones: D5 is expected as C5, and G major
// as F major.
TEST_F(MusicXMLImport, KeepsBarsOfAnyLengthAndSoundsTransposed) {
    const std::string start = "<attributes><key><fifths>%</fifths></key>"
                              "<time><beats>3</beats><beat-type>4</beat-type></time>";
    // Index 25 is the percent sign, behind 12 characters of attributes, 5 of key and 8 of fifths;
    // a change to the text before it moves the index. The replacement is made in a copy, so start
    // serves both parts, and a key of two characters such as -1 fits as well.
    const auto withKey = [&](const char* key) { return std::string(start).replace(25, 1, key); };
    MusicXMLText text;
    text.Part("Clarinet in Bb");
    text.Measure(withKey("1") +
                 "<transpose><diatonic>-1</diatonic><chromatic>-2</chromatic></transpose>"
                 "</attributes>" +
                 WriteNote("D5", "quarter", 12));
    text.Measure(WriteNote("F#5", "half", 24) + WriteNote("G5", "quarter", 12));
    text.Part("Viola");
    // This rest lasts three quarters in a measure where the clarinet has one. Bar 1 is still
    // expected to be 256 long, so such a rest mustn't stretch an upbeat.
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
    // The first bar is shorter than the 768 of 3/4, yet the signature stays as written and isn't
    // replaced by one that fits the bar.
    EXPECT_EQ(music.GetTimeSignatureInForce(1).GetTop(), 3);
    // Both read F major: it is one key of the whole score.
    const auto keys = Find<KeySignature>(music.GetSystemStave(), TypeCode::KeySignature);
    ASSERT_EQ(keys.size(), 1U);
    EXPECT_EQ(keys[0]->GetSharps(PartSelection()), -1);
    EXPECT_EQ(music.GetStaveAt(0).GetInstrument()->GetNameText(Instrument::FullName, {}).GetText(),
              u"Clarinet in Bb");
}

// Whatever other programs call them; names that nobody knows are told by their sound, and so are
// players who are called as singers are.
TEST_F(MusicXMLImport, PlayersGetTheInstrumentThatIsMeant) {
    // A number behind the name tells which player is meant and is kept: "Clarinet 2" gives "Cl.
    // 2". One in front tells how many there are and is dropped: "2 Bassoons" gives "Bsn."
    const struct {
        const char* name;
        const char16_t* instrument;
        const char16_t* shortName;
        // Where this is 0, no program is written to the file. Otherwise it decides between
        // meanings, counted as in General MIDI: Bass with 53, a choir, is a singer, Bass 2 with 35
        // a bass guitar and Bass 3 with 33 a double bass. Tenor stays a singer even with 1, the
        // piano. Contrabasso has no program, so it gets a plain treble staff and keeps its own
        // name. INT_MIN has to be passed over, and the name decides.
        int program = 0; // from 1
    } parts[] = {{"B\u266D Clarinet 2", u"Clarinet in B~b", u"B\u266D Cl. 2"},
                 {"Horn 1 in F", u"Horn in F", u"Hn. 1"},
                 {"Trumpet in B flat", u"Trumpet in B~b", u"B\u266D Tpt."},
                 {"Alto Sax", u"Alto Saxophone", u"A. Sax."},
                 {"Cello", u"Violoncello", u"Vc."},
                 {"Contrabass", u"Double Bass", u"Db."},
                 {"Flute 1,2", u"Flute", u"Fl. 1,2"},
                 {"Cellos", u"Violoncello", u"Vc."},
                 {"Horns 1-4", u"Horn in F", u"Hn. 1-4"},
                 {"2 Clarinets in B\u266D", u"Clarinet in B~b", u"B\u266D Cl."},
                 {"2 Bassoons", u"Bassoon", u"Bsn."},
                 {"Bass Clarinet in B\u266D", u"Bass Clarinet in B~b", u"B. Cl."},
                 {"2 Bass Clarinets in B\u266D", u"Bass Clarinet in B~b", u"B. Cl."},
                 {"Contrabasses", u"Double Bass", u"Db."},
                 {"Fagott", u"Bassoon", u"Bsn.", 71},
                 {"Violin 1 Solo", u"Violin", u"Vln. 1"},
                 {"Violin II", u"Violin II", u"Vln. II"},
                 {"Clarinet", u"Clarinet in B~b", u"B\u266D Cl."},
                 {"Contrabasso", u" [treble staff]", u"Contrabasso"},
                 {"Alto 1", u"Alto Saxophone", u"A. Sax. 1", 66},
                 {"Alto", u"Alto", u"A.", 53},
                 {"Tenor", u"Tenor", u"T.", 1},
                 {"Bass", u"Bass", u"B.", 53},
                 {"Bass 2", u"4-string Bass Guitar", u"Bass 2", 35},
                 {"Bass 3", u"Double Bass", u"Db. 3", 33},
                 {"Flute 2", u"Flute", u"Fl. 2", INT_MIN}}; // damaged
    MusicXMLText text;
    for (const auto& part : parts)
        text.Part(part.name).Measure(WriteNote("C4", "whole", 48));
    std::string file = text.Get();
    for (const auto& part : parts) {
        // Both tags belong to the search, so Bass isn't found in Bass 2. The program goes right
        // behind the closing tag, which keeps it among the data of the same part.
        const std::string end = std::string("<part-name>") + part.name + "</part-name>";
        if (part.program != 0)
            file.insert(file.find(end) + end.size(), "<midi-instrument id='I'><midi-program>" +
                                                         std::to_string(part.program) +
                                                         "</midi-program></midi-instrument>");
    }
    const std::unique_ptr<Score> score = Import(file);
    const Music& music = score->GetMusic();
    // This has to hold before the loop, which takes stave i for part i: one stave for a part, in
    // the order of the file.
    ASSERT_EQ(music.GetNumStaves(), std::ssize(parts));
    for (int i = 0; const auto& part : parts) {
        const Instrument& instrument = *music.GetStaveAt(i++).GetInstrument();
        EXPECT_EQ(instrument.GetDefaultInstrumentName(), part.instrument);
        EXPECT_EQ(instrument.GetNameText(Instrument::ShortName, {}).GetPlainText({}),
                  part.shortName)
            << part.name;
    }
}

// The catalogue's harp has two staves.
TEST_F(MusicXMLImport, AHarpOnOneStaveSoundsAsAHarp) {
    // A part on one staff must not grow to the two of the catalogue, yet has to take over the
    // sound. The 46 counts from 0; General MIDI has the harp at 47 when counting from 1.
    MusicXMLText text;
    text.Part("Harp").Measure(WriteNote("C4", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 1);
    EXPECT_EQ(music.GetStaveAt(0).GetChannel().GetMIDIPatch().program, 46);
}

// The symbol is taken where it agrees with the numbers. Cut time with 2/4 is expected as a plain
// 2/4, since alla breve means 2/2, and a 4/4 without a symbol isn't turned into the sign.
TEST_F(MusicXMLImport, CommonTimeAndAllaBreveAreSigns) {
    const struct {
        const char* time;
        TimeSignature signature;
    } cases[] = {
        {"<time symbol='common'><beats>4</beats><beat-type>4</beat-type></time>",
         TimeSignature(4, 4, TimeSignature::CommonTime)},
        {"<time symbol='cut'><beats>2</beats><beat-type>2</beat-type></time>",
         TimeSignature(2, 2, TimeSignature::CutTime)},
        {"<time><beats>4</beats><beat-type>4</beat-type></time>", TimeSignature(4, 4)},
        {"<time symbol='cut'><beats>2</beats><beat-type>4</beat-type></time>", TimeSignature(2, 4)},
    };
    for (const auto& [time, signature] : cases) {
        MusicXMLText text;
        text.Part("Flute").Measure(std::string("<attributes>") + time + "</attributes>" +
                                   WriteNote("C5", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        const TimeSignature& found = score->GetMusic().GetTimeSignatureInForce(1);
        // The length alone couldn't tell the first case from the third: 4/4 lasts as long with the
        // sign as in numbers. So the symbol is compared too.
        EXPECT_EQ(found.GetText(), signature.GetText());
        EXPECT_EQ(found.GetSymbolNum(), signature.GetSymbolNum());
        EXPECT_EQ(found.GetBarLength(), signature.GetBarLength());
    }
}

// C sharp major sounds like D flat major, which has five flats. An import that went by the sound
// could make the key -5 and part it from notes such as E#5, so the 7 of the file has to come
// through unchanged.
TEST_F(MusicXMLImport, KeysOfSevenSharpsStayWithTheirNotes) {
    MusicXMLText text;
    text.Part("Violin").Measure("<attributes><key><fifths>7</fifths></key></attributes>" +
                                WriteNote("E#5", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto keys =
        Find<KeySignature>(score->GetMusic().GetSystemStave(), TypeCode::KeySignature);
    ASSERT_EQ(keys.size(), 1U);
    EXPECT_EQ(keys[0]->GetSharps(PartSelection()), 7);
}

// On as many lines as the file has, which are five where it says nothing.
TEST_F(MusicXMLImport, DrumsKeepTheirSoundOnOtherLines) {
    // Makes a half note of 24, so two of them fill a measure. An unpitched note has a place on the
    // staff but no pitch, and the step tells this place.
    const auto drum = [](const std::string& step) {
        return "<note><unpitched><display-step>" + step +
               "</display-step><display-octave>5</display-octave></unpitched>"
               "<duration>24</duration><type>half</type></note>";
    };
    const struct {
        const char* name;
        std::string attributes;
        // One letter for each of the two notes. CC writes both at one height, as for a single
        // drum, and the snare of the name stays. CE needs two heights, and the middle is then
        // expected to be a High Floor Tom, though the name is the same.
        std::string steps;
        int lines;
        const char16_t* sound; // in the middle
    } cases[] = {{"Wood Block", "<staff-details><staff-lines>1</staff-lines></staff-details>", "CC",
                  1, u"Low Wood Block"},
                 {"Snare Drum", "", "CC", 5, u"Acoustic Snare"},
                 {"Snare Drum", "", "CE", 5, u"High Floor Tom"}};
    for (const auto& each : cases) {
        MusicXMLText text;
        text.Part(each.name).Measure("<attributes>" + each.attributes + "</attributes>" +
                                     drum(each.steps.substr(0, 1)) + drum(each.steps.substr(1)));
        const std::unique_ptr<Score> score = Import(text.Get());
        const StaveType& type =
            *score->GetMusic().GetStaveAt(0).GetStaveTypeAt(1, kBarStart, PartSelection());
        EXPECT_EQ(type.StaveLines, each.lines);
        const PitchMap& sounds = *type.GetPitchMap();
        // Starts at the middle of the map and goes down past places without a sound, so a drum
        // that lies somewhat lower is found too. This needs a sound at or below the middle, as
        // nothing else ends the loop.
        int place = sounds.GetCentralPosIndex();
        while (sounds.At(place).empty())
            --place;
        EXPECT_EQ(sounds.At(place)[0].Sound, each.sound);
    }
}

// Drums are neither transposed nor given keys.
TEST_F(MusicXMLImport, KnowsDrumsByWhatIsWrittenForThem) {
    const std::string drum = "<note><unpitched><display-step>C</display-step>"
                             "<display-octave>5</display-octave></unpitched>"
                             "<duration>48</duration><type>whole</type></note>";
    const std::string clef = "<attributes><clef><sign>percussion</sign></clef></attributes>";
    MusicXMLText text;
    // The names of these two parts tell nothing. The first has an unpitched note, the second a
    // percussion clef above a pitched note, and either has to be enough for percussion.
    text.Part("Band 1").Measure(drum);
    text.Part("Band 2").Measure(clef + WriteNote("C5", "whole", 48));
    // This one begins with a pitched note and is named as a flute, so a single drum stroke mustn't
    // turn it into percussion.
    text.Part("Flute").Measure(WriteNote("C5", "whole", 48) + drum);
    text.Part("Effects").Measure("<attributes><staff-details><staff-lines>1</staff-lines>"
                                 "</staff-details></attributes>" +
                                 drum);
    text.Part("Percussion").Measure(drum);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 5);
    const struct {
        StaveType::Kind kind;
        int lines;
    } staves[] = {{StaveType::Percussion, 5},
                  {StaveType::Percussion, 5},
                  {StaveType::Pitched, 5},
                  {StaveType::Percussion, 1},
                  {StaveType::Percussion, 5}};
    // Five lines are expected wherever the file gives no number; Effects keeps the one line that
    // it asks for.
    for (int i = 0; const auto& expected : staves) {
        const StaveType& type = *music.GetStaveAt(i++).GetStaveTypeAt(1, kBarStart, {});
        EXPECT_EQ(type.Category, expected.kind);
        EXPECT_EQ(type.StaveLines, expected.lines);
    }
}

TEST_F(MusicXMLImport, DrumsStandOnTheLineWhicheverNoteItIsCalled) {
    // On five lines with a treble clef, E4 is the lowest line and B4 the middle one, so a file may
    // mean its single line by either. Both must become B4; taken literally, E4 would hang two
    // spaces below the line.
    for (const std::string line : {"E", "B"}) {
        MusicXMLText text;
        text.Part("Triangle")
            .Measure("<attributes><staff-details><staff-lines>1</staff-lines></staff-details></"
                     "attributes>"
                     "<note><unpitched><display-step>" +
                     line +
                     "</display-step><display-octave>4</display-octave></unpitched>"
                     "<duration>48</duration><type>whole</type></note>");
        const std::unique_ptr<Score> score = Import(text.Get());
        const Music& music = score->GetMusic();
        EXPECT_EQ(NotesOf(music, 0), "0:B4");
        EXPECT_EQ(music.GetStaveAt(0).GetInstrument()->GetDefaultInstrumentName(), u"Triangle");
    }
}

// An imported rest must not count as content. The bar makes its stave visible at first, is empty
// all the same, and has to obey when it is told to stop.
TEST_F(MusicXMLImport, SilentStavesCanBeHidden) {
    MusicXMLText text;
    text.Part("Flute").Measure(WriteNote("r", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    Bar& silent = *score->GetMusic().GetStaveAt(0).GetBarAt(1);
    EXPECT_TRUE(silent.MakesStaveVisible({}));
    EXPECT_TRUE(silent.IsEmpty(EditContext()));
    silent.ChangeMakesStaveVisible(false, EditContext());
    EXPECT_FALSE(silent.MakesStaveVisible({}));
}

// In the style that has most of them; others are words.
TEST_F(MusicXMLImport, RehearsalMarksShowWhatTheFileSays) {
    const struct {
        // One style holds for the whole score, so the majority decides. Of A, AA and 12 two are
        // letters, and 12 becomes a text; of 12, 13 and Coda two are numbers, and Coda becomes the
        // text. The result shows such texts as 'Text', whatever they say.
        std::vector<const char*> marks;
        const char* shown;
    } cases[] = {{{"A", "B", "F"}, "A B F "},
                 {{"A", "AA", "12"}, "A AA 'Text' "},
                 {{"12", "13", "Coda"}, "12 13 'Text' "},
                 {{"A1", "B1"}, "A1 B1 "}};
    for (const auto& [marks, shown] : cases) {
        MusicXMLText text;
        text.Part("Flute");
        for (const char* const mark : marks)
            text.Measure(std::string("<direction><direction-type><rehearsal>") + mark +
                         "</rehearsal></direction-type></direction>" +
                         WriteNote("C5", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        const Music& music = score->GetMusic();
        constexpr int previous = 100; // marks that count on would show it
        std::string found;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            for (const Item* const item : music.GetSystemStave().GetBarAt(bar)->Items()) {
                if (item->TypeId() == TypeCode::SystemTextItem) found += "'Text' ";
                if (item->TypeId() != TypeCode::RehearsalMark) continue;
                // The file gives no position, so the mark has to stand where the score would put
                // it by itself.
                EXPECT_EQ(item->GetDx(PartSelection()),
                          item->DefaultDx(PartSelection(), music.GetEngravingRules()));
                // A mark with a number of its own takes no notice of the argument, while one that
                // counts on would go on from 100. F after B needs its own number in the same way,
                // since counting would give C.
                const int number = static_cast<const RehearsalMark*>(item)->GetNumber(previous);
                const String mark =
                    FormatMark(music.GetEngravingRules().GetRehearsalMarksStyle(), bar, number);
                found += std::string(Utf8Buffer(TextRef(mark)).Chars()) + " ";
            }
        EXPECT_EQ(found, shown);
    }
}

// Systems that the file says nothing of stand as far apart as the others, or as the score has it.
TEST_F(MusicXMLImport, SystemsKeepApartWithoutDefaults) {
    // Imports two systems and returns the gap that belongs to the second. The layout goes to the
    // first measure, while the second has margins and no distance, so the result shows where a
    // missing distance comes from.
    const auto gapOfSecond = [&](const std::string& layout) {
        const std::string note = WriteNote("C5", "whole", 48);
        MusicXMLText text;
        text.Part("Flute")
            .Measure("<print><system-layout>" + layout + "</system-layout></print>" + note)
            .Measure("<print new-system='yes'><system-layout><system-margins>"
                     "<left-margin>0</left-margin></system-margins></system-layout></print>" +
                     note);
        const std::unique_ptr<Score> score = Import(text.Get());
        // Zero or less stands for no gap of the bar's own, and the default of the score then
        // counts. The distance may thus be kept in either place, since the test is about what
        // results.
        const int own =
            score->GetMusic().GetSystemStave().GetBarAt(2)->GapBelowStave().Get({}).size;
        return own > 0 ? own : score->GetScoreOptions().GetDefaultSystemGap(kFullScore);
    };
    const int usual = gapOfSecond("");
    EXPECT_GE(usual, 200);
    // MusicXML counts distances in tenths of the space between two lines. With 16/5 units to a
    // tenth, as in the next test, 300 tenths are 960 units. A lead of 200 over the usual gap shows
    // that the first system's distance has reached the second.
    EXPECT_GT(gapOfSecond("<system-distance>300</system-distance>"), usual + 200);
}

// As the file has them, also when the instruments would stand further apart.
TEST_F(MusicXMLImport, PagesHaveTheSystemsAndDistancesOfTheFile) {
    const std::string note = WriteNote("C5", "whole", 48);
    // The later systems ask for 90 where the defaults say 130, so the test can tell whether one of
    // them spills into the default gap.
    const std::string nextSystem =
        "<print new-system='yes'><system-layout><system-distance>90</system-distance>"
        "</system-layout></print>";
    MusicXMLText text;
    // The supports element declares that this file writes its new systems, so a measure without a
    // print element goes on in the same line.
    text.Header("<identification><encoding><supports element='print' attribute='new-system' "
                "type='yes' value='yes'/></encoding></identification>"
                "<defaults><system-layout><system-distance>130</system-distance>"
                "<top-system-distance>70</top-system-distance></system-layout>"
                "<staff-layout><staff-distance>60</staff-distance></staff-layout></defaults>");
    text.Part("Soprano").Measure(note).Measure(note);
    text.Measure(nextSystem + note).Measure(note).Measure(nextSystem + note).Measure(note);
    // The alto has five measures and the soprano six; the missing one mustn't stop the import.
    text.Part("Alto").Measure(note).Measure(note).Measure(note).Measure(note).Measure(note);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    std::string breaks;
    for (int bar = 1; bar < 6; ++bar) {
        // A staff distance of 60 tenths is 192 units, from the bottom line of one staff to the top
        // line of the next. The gap also spans the upper staff itself, four spaces of 32, which
        // makes 192 + 128 = 320.
        EXPECT_EQ(music.GetStaveAt(0).GetBarAt(bar)->GapBelowStave().Get({}).size, 320);
        breaks +=
            music.GetScoreBar(bar).EndsSystem(kFullScore, music.GetEngravingRules()) ? "|" : "-";
    }
    // New systems start at bars 3 and 5, so bars 2 and 4 end one.
    EXPECT_EQ(breaks, "-|-|-");
    const ScoreOptions& options = score->GetScoreOptions();
    // The 130 tenths are 416 units, and 480 with the 64 that are added. Above the top stave
    // nothing is added: 70 tenths are 224.
    EXPECT_EQ(options.GetDefaultSystemGap(kFullScore), 130 * 16 / 5 + 64);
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
    // The upbeat is 0, and X1 belongs to a measure that isn't counted: the third and fourth are
    // two halves of one. The fourth bar therefore repeats the 2, and the count goes on with 3.
    const char* const numbers[] = {"0", "1", "2", "X1", "3"};
    for (int i = 0; i < 5; ++i) {
        // Numbers already replaced stand in double quotes, so the later searches, which look for
        // single ones, can't hit them again. The text must have its numbers in single quotes,
        // since replace throws when nothing was found.
        const std::string counted = "number='" + std::to_string(i + 1) + "'";
        file.replace(file.find(counted), counted.size(),
                     std::string("number=\"") + numbers[i] + '"');
    }
    const std::unique_ptr<Score> score = Import(file);
    std::string found;
    for (int bar = 1; bar <= 5; ++bar)
        found += std::to_string(score->GetMusic().GetSystemStave().GetBarNumber(bar)) + " ";
    EXPECT_EQ(found, "0 1 2 2 3 ");
}

TEST_F(MusicXMLImport, GuitarsCanBeTunedInAnyWay) {
    MusicXMLText text;
    // Compared with the usual guitar, the lowest and the highest string are a whole tone down, and
    // the four between them stay.
    text.Part("Guitar").Measure("<attributes>" +
                                WriteTablature({"D2", "A2", "D3", "G3", "B3", "D4"}) +
                                "</attributes>" + WriteNote("D4", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const StaveType& type = *score->GetMusic().GetStaveAt(0).GetStaveTypeAt(1, kBarStart, {});
    ASSERT_TRUE(type.IsTab());
    // Pitches count two to a semitone: D2 is MIDI note 38, doubled 76, and the usual E2 would be
    // 80.
    EXPECT_EQ(type.GetTuning()->front(), 76); // two semitones below E
    EXPECT_EQ(type.StaveLines, 6);
}

TEST_F(MusicXMLImport, TablatureWithoutATuningHasTheUsualStrings) {
    // The name Strings doesn't tell the instrument, so the number of lines has to. Six lines, or
    // no number at all, give a lowest string of E2, which is 40 * 2 = 80. Four give that of a
    // bass, E1, which is 28 * 2 = 56.
    const struct {
        const char* details;
        int lines;
        int lowest;
    } cases[] = {{"", 6, 80},
                 {"<staff-details><staff-lines>6</staff-lines></staff-details>", 6, 80},
                 {"<staff-details><staff-lines>4</staff-lines></staff-details>", 4, 56}};
    for (const auto& each : cases) {
        MusicXMLText text;
        text.Part("Strings").Measure("<attributes><clef><sign>TAB</sign><line>5</line></clef>" +
                                     std::string(each.details) + "</attributes>" +
                                     WriteNote("E3", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        const StaveType& type = *score->GetMusic().GetStaveAt(0).GetStaveTypeAt(1, kBarStart, {});
        ASSERT_TRUE(type.IsTab()) << each.details;
        EXPECT_EQ(type.StaveLines, each.lines);
        EXPECT_EQ(type.GetTuning()->front(), each.lowest);
    }
}

// The frets are those that sound, and no line changes them.
TEST_F(MusicXMLImport, TablatureHasNoOctaveLines) {
    const auto line = [](const std::string& type) {
        return "<direction><direction-type><octave-shift type='" + type +
               "' size='8'/></direction-type></direction>";
    };
    MusicXMLText text;
    // The line encloses a B4 on the first string, which is the seventh fret above an open E4. The
    // note has to stay there, neither an octave up nor down, and the line itself is left out.
    text.Part("Guitar").Measure(
        "<attributes><clef><sign>TAB</sign><line>5</line></clef></attributes>" + line("down") +
        WriteNote("B4", "whole", 48,
                  "<notations><technical><string>1</string></technical>"
                  "</notations>") +
        line("stop"));
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:B4");
    EXPECT_TRUE(Find<Item>(score->GetMusic().GetStaveAt(0), TypeCode::OctavaLine).empty());
}

// Not every program tells the strings of a tablature, or on which side an ornament stands.
TEST_F(MusicXMLImport, ChoosesWhatFilesLeaveOpen) {
    const std::string trill = "<notations><ornaments><trill-mark/></ornaments></notations>";
    MusicXMLText text;
    // The file gives the tuning, but no string for either note and no placement for the trill.
    text.Part("Guitar").Measure(
        "<attributes><time><beats>2</beats><beat-type>4</beat-type></time>" +
        WriteTablature({"E2", "A2", "D3", "G3", "B3", "E4"}) + "</attributes>" +
        WriteNote("E4", "quarter", 12) + WriteNote("A4", "quarter", 12, trill));
    const std::unique_ptr<Score> score = Import(text.Get());
    ASSERT_TRUE(score);
    const Music& music = score->GetMusic();
    const Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // The two quarters begin at 0 and 256. Which string they get isn't laid down here, as E4 and
    // A4 can be played on more than one; they must just have some string.
    for (int position : {0, 256})
        EXPECT_NE(bar.FindNoteRestAt(position, 1)->Notes()[0].StringNum(), kNoString) << position;
    const auto symbols = Find<SymbolItem>(music.GetStaveAt(0), TypeCode::SymbolItem);
    ASSERT_EQ(symbols.size(), 1U);
    EXPECT_GT(symbols[0]->GetDy(PartSelection()), 0);
    EXPECT_TRUE(music.GetTimeSignatureInForce(1).IsDrawnBySystem()); // announced before its line
}

// Nothing but the file itself is opened, and everything ends soon.
TEST_F(MusicXMLImport, RefusesHostileAndForeignFiles) {
    const std::string type = "<!DOCTYPE score-partwise PUBLIC \"-//Recordare//DTD MusicXML ";
    // Each of the eleven entities after l0 stands for ten of the one before. Written out, l11
    // would be "ha" a hundred thousand million times, or 200,000,000,000 characters, from
    // declarations of less than a thousand.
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
    // The variants are copies, so each adds a title to the same small score and otherwise equals
    // it.
    MusicXMLText laughing = plain;
    laughing.Header("<movement-title>&l11;</movement-title>");
    MusicXMLText curious = plain;
    // The entity is declared below as the content of another file on the disk. The import has to
    // fail and not put that text into the title.
    curious.Header("<movement-title>&secret;</movement-title>");
    // One entity of 100,000 characters, used 1000 times, makes 100,000,000. None refers to another
    // here, so a limit on nesting alone wouldn't stop it.
    const std::string longText(100'000, 'x');
    std::string manyTimes = "<movement-title>";
    for (int i = 0; i < 1000; ++i)
        manyTimes += "&long;";
    MusicXMLText stuffed = plain;
    stuffed.Header(manyTimes + "</movement-title>");
    // A hundred thousand elements are opened and none is closed. A reader that calls itself for
    // each level would need a stack as deep as that.
    std::string deep = "<?xml version='1.0'?>";
    for (int i = 0; i < 100000; ++i)
        deep += "<a>";
    // After the three with entities come the timewise form, in which measures contain the parts, a
    // document type of another format, the deep file, a root that is no score, and a file cut off
    // after 300 characters.
    const std::string files[] = {
        laughing.Get(laughs + "]>"),
        stuffed.Get("<!DOCTYPE score-partwise [<!ENTITY long '" + longText + "'>]>"),
        curious.Get(type + "1.1 Partwise//EN\" \"x\" [<!ENTITY secret SYSTEM '/etc/hostname'>]>"),
        plain.Get(type + "1.1 Timewise//EN\" \"x\">"),
        plain.Get("<!DOCTYPE score-partwise PUBLIC \"-//W3C//DTD XHTML 1.0//EN\" \"x\">"),
        deep,
        "<?xml version='1.0'?><html/>",
        plain.Get().substr(0, 300),
    };
    for (const std::string& file : files) {
        // Cleared first, so that the count below belongs to this file. A refusal is to be told
        // once, neither in silence nor twice.
        host_.messages.clear();
        EXPECT_FALSE(Import(file)) << file.substr(0, 200);
        EXPECT_EQ(host_.messages.size(), 1U) << file.substr(0, 200);
    }
    EXPECT_FALSE(Import("no XML at all"));
}

// The last note ends behind all places that a bar can have.
TEST_F(MusicXMLImport, SurvivesNotesThatLeaveTheLongestBar) {
    MusicXMLText text;
    // The forward of 1344 is 112 quarters, and two more notes make 114, where the last note
    // starts. With its 16 quarters it ends at 130, or 33,280 units, while the next test finds room
    // for 124 quarters in a bar.
    text.Part("Flute").Measure("<forward><duration>1344</duration></forward>" +
                               WriteNote("C5", "quarter", 12) + WriteNote("C5", "quarter", 12) +
                               WriteNote("C5", "long", 192));
    const std::unique_ptr<Score> score = Import(text.Get());
    ASSERT_TRUE(score);
    EXPECT_EQ(score->GetMusic().GetNumBars(), 1);

    // Nor is one split that has a duration alone, and lasts for months.
    MusicXMLText months;
    // With no type given, the note values must come from the duration. It is 84,000,000 / 12 =
    // 7,000,000 quarters, or 1,792,000,000 units, which fits into 32 bits. Multiplied by 256
    // before the division it would be 21,504,000,000, which doesn't.
    months.Part("Flute").Measure("<note><pitch><step>C</step><octave>5</octave></pitch>"
                                 "<duration>84000000</duration></note>");
    EXPECT_TRUE(Import(months.Get()));
}

// As chant is written. No note stands where it doesn't belong.
TEST_F(MusicXMLImport, TellsOfMeasuresThatAreTooLong) {
    std::string chant;
    for (int i = 0; i < 200; ++i)
        chant += WriteNote("C5", "quarter", 12, "<lyric><text>a</text></lyric>");
    MusicXMLText text;
    // The chant comes second, so the message has to find the right measure and can't just name the
    // first.
    text.Part("Voice").Measure(WriteNote("C5", "whole", 48)).Measure(chant);
    const std::unique_ptr<Score> score = Import(text.Get());
    // One message tells of the whole measure, however many notes it loses.
    ASSERT_EQ(host_.messages.size(), 1U);
    EXPECT_GE(host_.messages[0].Find(u"measure 2."), 0);
    const auto notes = Find<NoteRest>(score->GetMusic().GetStaveAt(0), TypeCode::NoteRest);
    // One note is from the first measure and 124 are from the chant; the other 76 are left out and
    // not heaped up at the end. Positions begin at 0, so the last note kept starts at 123
    // quarters.
    ASSERT_EQ(notes.size(), 1U + 124);
    EXPECT_EQ(notes.back()->Position(), 123 * kQuarterNote);
}

TEST_F(MusicXMLImport, AsksAboutVersionsAndFaults) {
    const std::string type = "<!DOCTYPE score-partwise PUBLIC \"-//Recordare//DTD MusicXML ";
    MusicXMLText text;
    // Version 1.1 doesn't have this element, so it makes two faults. The listener sets asksAgain
    // to false at the first, and the second must then pass without a question.
    text.Part("Flute").Measure("<listening/><listening/>" + WriteNote("C5", "whole", 48));
    // KnowsLettersByTheirNames expects no question for a 1.1 file without faults, so here the one
    // question is about the faults. For 4.0 one is expected as well: whoever has agreed to go on
    // isn't asked again.
    for (const char* const version : {"1.1", "4.0"})
        for (const bool answer : {true, false}) {
            // The reset has to come before the answer is set, because a fresh listener says yes.
            host_ = {};
            host_.answer = answer;
            const auto score = Import(text.Get(type + version + " Partwise//EN\" \"x\">"));
            EXPECT_EQ(score != nullptr, answer) << version;
            EXPECT_EQ(host_.questions, 1) << version; // the box was ticked
            // Whoever says no knows why nothing opens, so no message may follow.
            EXPECT_TRUE(host_.messages.empty()) << version;
        }
}

// In the lower one, a clarinet in B flat reads the same notes.
TEST_F(MusicXMLImport, KeysAndTranspositionsCanBeThoseOfOneStaff) {
    const auto note = [](const std::string& staff) {
        // The digit of the staff is also the number of the voice, so the two staves don't share
        // one. This works for a single digit.
        return InVoice(staff[0] - '0',
                       WriteNote("D5", "whole", 48, "<staff>" + staff + "</staff>"));
    };
    const auto importWith = [&](const std::string& attributes) {
        MusicXMLText text;
        // The backup goes back by the whole note, so the lower staff begins at 0 as well. Without
        // it, its note would follow that of the upper staff.
        text.Part("Players").Measure("<attributes>" + attributes +
                                     "<staves>2</staves></attributes>" + note("1") +
                                     "<backup><duration>48</duration></backup>" + note("2"));
        return Import(text.Get());
    };
    const auto getKeys = [](const Music& music) {
        std::string keys;
        // The key is read from the state of each stave and not from the system stave, whose keys
        // hold for the whole score, because here the two staves may differ.
        for (int stave = 0; stave < music.GetNumStaves(); ++stave)
            keys += std::to_string(music.GetStaveAt(stave)
                                       .GetPartStateAtBar(PartSelection(), 1, 0)
                                       .GetKeySignature()
                                       ->GetSharps(PartSelection())) +
                    " ";
        return keys;
    };
    std::unique_ptr<Score> score = importWith("<key number='1'><fifths>2</fifths></key>"
                                              "<key number='2'><fifths>-1</fifths></key>");
    EXPECT_EQ(getKeys(score->GetMusic()), "2 -1 ");
    score = importWith("<key><fifths>2</fifths></key><transpose number='2'><diatonic>-1</diatonic>"
                       "<chromatic>-2</chromatic></transpose>");
    // Both staves are written with two sharps. The lower one sounds two semitones down, so D major
    // becomes C major, which is 0, and D5 becomes C5; the upper one keeps both as written.
    EXPECT_EQ(getKeys(score->GetMusic()), "2 0 ");
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:D5");
    EXPECT_EQ(NotesOf(score->GetMusic(), 1), "0:C5");
}

TEST_F(MusicXMLImport, TablatureEndsAtTheNextClef) {
    const std::string note = WriteNote("E4", "whole", 48);
    const std::string tablature = "<clef><sign>TAB</sign><line>5</line></clef>";
    MusicXMLText text;
    text.Part("Guitar").Measure("<attributes>" + tablature + "</attributes>" + note);
    text.Measure("<attributes><clef><sign>G</sign></clef></attributes>" + note);
    text.Measure("<attributes>" + tablature + "</attributes>" + note);
    const std::unique_ptr<Score> score = Import(text.Get());
    // The staves are asked at the start of the bar, so a clef has to change the type before the
    // first note. Bar 3 returns to tablature, which tests the change in both directions.
    for (const int bar : {1, 2, 3})
        EXPECT_EQ(score->GetMusic().GetStaveAt(0).GetStaveTypeAt(bar, kBarStart, {})->IsTab(),
                  bar != 2)
            << bar;
}

// However full the line is.
TEST_F(MusicXMLImport, BarsThatTheFileKeepsInOneLineStayThere) {
    std::string notes;
    // Sixteen notes of 3 fill a measure of 48.
    for (int i = 0; i < 16; ++i)
        notes += WriteNote("C5", "16th", 3);
    MusicXMLText text;
    text.Part("Flute").Measure(notes);
    for (int i = 0; i < 4; ++i)
        text.Measure("<print new-system='no'/>" + notes);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    // In the file, new-system='no' forbids a break in front of its measure, while the score keeps
    // a break with the bar before it. The marks of measures 2 to 5 thus belong to bars 1 to 4, and
    // bar 5 isn't asked.
    for (int bar = 1; bar < 5; ++bar)
        EXPECT_EQ(music.GetScoreBar(bar).GetOwnBreak(kFullScore), BarBreak::MiddleOfSystem);
}

// Where the program names all its breaks. Those that have room need no mark, and those with far too
// many notes flow on.
TEST_F(MusicXMLImport, LinesThatAreALittleTooFullStayWhole) {
    const std::string notes = WriteNote("C5", "half", 24) + WriteNote("C5", "half", 24);
    // Writes one line of barsInLine bars, then a bar that starts a new system, and counts how many
    // bars of the line were marked to hold it together.
    const auto findMarked = [&](int barsInLine) {
        MusicXMLText text;
        text.Header("<identification><encoding><supports element='print' attribute='new-system' "
                    "type='yes' value='yes'/></encoding></identification>");
        text.Part("Flute").Measure(notes);
        // Starts at 1, as the first bar of the line is already written.
        for (int i = 1; i < barsInLine; ++i)
            text.Measure(notes);
        text.Measure("<print new-system='yes'/>" + notes);
        const std::unique_ptr<Score> score = Import(text.Get());
        int marked = 0;
        for (int bar = 1; bar <= barsInLine; ++bar)
            marked += score->GetMusic().GetScoreBar(bar).GetOwnBreak(kFullScore) ==
                      BarBreak::MiddleOfSystem;
        return marked;
    };
    // Six of these bars have room. With seven, bars 1 to 6 are marked, while bar 7 ends the line
    // and needs no such mark. Nine are far too many and stay unmarked. The limits depend on the
    // width that the notes take up, so a change to the spacing or the page can move them.
    EXPECT_EQ(findMarked(6), 0);
    EXPECT_EQ(findMarked(7), 6);
    EXPECT_EQ(findMarked(9), 0);
}

// Also in those of versions that aren't known.
TEST_F(MusicXMLImport, KnowsLettersByTheirNames) {
    MusicXMLText text;
    // XML itself knows five names, such as amp, and these two aren't among them. The file declares
    // neither, so the importer must know them from elsewhere.
    text.Header("<movement-title>Caf&eacute; &Scaron;</movement-title>");
    text.Part("Flute").Measure("<direction><direction-type><rehearsal enclosure='square'>A"
                               "</rehearsal></direction-type></direction>" +
                               WriteNote("C5", "whole", 48));
    for (const std::string version : {"1.0", "1.1", "3.0"}) {
        // A fresh listener for each version, as the questions would otherwise add up.
        host_ = {};
        const std::unique_ptr<Score> score =
            Import(text.Get("<!DOCTYPE score-partwise PUBLIC \"-//Recordare//DTD MusicXML " +
                            version + " Partwise//EN\" \"x\">"));
        ASSERT_TRUE(score);
        EXPECT_EQ(host_.questions, version == "3.0"); // whether it is to be opened
        EXPECT_EQ(score->GetMusic().GetMusicSummary().Get(MusicSummary::Title, {}),
                  u"Caf\u00e9 \u0160");
    }
}

} // namespace

// Makes the worksheets that come with the editor, their list, and the blank sheets:
// worksheets INSTRUMENTS.tree FOLDER
#include "core/files/disk_folder.h"
#include "core/logging/exceptions.h"
#include "core/settings/configuration_file.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/worksheets/worksheet_page.h"
#include "program_resources.h"
#include "score/bars/bar_position.h"
#include "score/housestyle/style_id.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "sheet_writer.h"

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <iterator>

namespace {

// A multiple of 7, so that a step modulo kStepsInOctave counts from C: 35 gives 0 for C, 41 gives
// 6 for B.
constexpr int kC = 35;        // middle C
constexpr int kLine = kC + 6; // of rhythms: the middle one
constexpr int kWhole = 1024;
constexpr const WChar* kLetters[] = {u"C", u"D", u"E", u"F", u"G", u"A", u"B"};

String LetterOf(int step, int alteration = 0) {
    const WChar* const sign = alteration > 0 ? u"\u266F" : alteration < 0 ? u"\u266D" : u"";
    return String(kLetters[step % kStepsInOctave]) + sign;
}

// Steps all over the place, without one twice in a row.
int Jump(int index, int count) {
    // The stride must share no factor with count, or some steps would never come. With a count of
    // 9 the steps run 0, 5, 1, 6, 2, 7, 3, 8, 4 and then start again.
    constexpr int stride = 5;
    return index * stride % count;
}

std::unique_ptr<Score> MakeTrebleNotes() {
    constexpr int questions = 16;  // a note each
    constexpr int lowest = kC - 1; // up to C over the staff
    SheetWriter sheet({u"Notes in the Treble Clef", u"Easy", u"Name the notes."}, questions, 1);
    for (int i = 0; i < questions; ++i) {
        const int step = lowest + Jump(i, questions);
        sheet.AddChord(i + 1, SheetWriter::Question, 0, kWhole, {{step}});
        sheet.AddAnswer(i + 1, LetterOf(step));
    }
    return sheet.Finish();
}

std::unique_ptr<Score> MakeChangingClefs() {
    constexpr int questions = 20;
    constexpr int steps = 9; // those of the staff
    struct {
        const StyleId& clef;
        int lowestLine;
    } const clefs[] = {{StyleIds::ClefTreble, kC + 2},
                       {StyleIds::ClefBass, kC - 10},
                       {StyleIds::ClefAlto, kC - 4},
                       {StyleIds::ClefTenor, kC - 6}};
    SheetWriter sheet({u"Changing Clefs", u"Harder", u"Name the notes. Mind the clefs!"}, questions,
                      1);
    for (int i = 0; i < questions; ++i) {
        // The clefs come round after 4 questions and the places on the staff after 9, so no clef
        // has the same place twice in these 20 questions.
        const auto& [clef, lowestLine] = clefs[i % std::size(clefs)];
        const int step = lowestLine + Jump(i, steps);
        sheet.SetClef(i + 1, clef);
        sheet.AddChord(i + 1, SheetWriter::Question, 0, kWhole, {{step}});
        sheet.AddAnswer(i + 1, LetterOf(step));
    }
    return sheet.Finish();
}

// Compares the semitones with those of the major or perfect interval over as many steps. F to B
// has 3 steps and 6 semitones, one more than the 5 in the table: an augmented 4th. B to F has 4
// steps and 6 semitones, one less than 7: a diminished 5th. Steps must lie between 0 and 7, the
// range of both tables. Between natural notes the difference stays from -1 to 1.
String NameInterval(int steps, int semitones) {
    constexpr const WChar* numbers[] = {u"unison", u"2nd", u"3rd", u"4th",
                                        u"5th",    u"6th", u"7th", u"octave"};
    constexpr int major[] = {0, 2, 4, 5, 7, 9, 11, 12};
    const int difference = semitones - major[steps];
    const int inOctave = steps % kStepsInOctave;
    const bool isPerfect = inOctave == 0 || inOctave == 3 || inOctave == 4;
    const WChar* const quality = difference > 0    ? u"augmented "
                                 : difference == 0 ? isPerfect ? u"perfect " : u"major "
                                 : isPerfect       ? u"diminished "
                                                   : u"minor ";
    return String(quality) + numbers[steps];
}

std::unique_ptr<Score> MakeIntervals() {
    constexpr int questions = 24;
    SheetWriter sheet({u"Name the Interval", u"Medium", u"Name the intervals."}, questions, 1);
    for (int i = 0; i < questions; ++i) {
        // Each time round the intervals stand on other notes.
        const int lower = kC + Jump(i + i / kStepsInOctave, kStepsInOctave);
        // From a 2nd to an octave, and round again. The 2nd comes at i = 0, 7, 14 and 21, on C, A,
        // F and D; without i / kStepsInOctave in lower it would stand on C each time.
        const int steps = 1 + i % kStepsInOctave;
        const int upper = lower + steps;
        sheet.AddChord(i + 1, SheetWriter::Question, 0, kWhole, {{lower}, {upper}});
        // NaturalPitch counts quarter tones, so half the difference is in semitones.
        sheet.AddAnswer(i + 1,
                        NameInterval(steps, (NaturalPitch(upper) - NaturalPitch(lower)) / 2));
    }
    return sheet.Finish();
}

// The step of a major key's first note: fifths up from C.
int TonicOf(int sharps) {
    // Counted in steps. The remainder of a negative number is negative in C++, so an octave is
    // added before the second remainder: one flat gives -4, then 3, the F at 38. The result lies
    // between 35 and 41.
    constexpr int fifth = 4;
    return kC + ((sharps * fifth) % kStepsInOctave + kStepsInOctave) % kStepsInOctave;
}

std::unique_ptr<Score> MakeKeyNames() {
    constexpr int mostSharps = 7;
    constexpr int questions = 2 * mostSharps + 1;
    SheetWriter sheet({u"Name the Key", u"Medium", u"Name the major keys."}, questions, 1);
    for (int i = 0; i < questions; ++i) {
        // 8 shares no factor with 15, and the keys come mixed: 7 flats, 1 sharp, 6 flats, 2 sharps
        // and so on.
        const int sharps = i * 8 % questions - mostSharps; // each of them once
        sheet.SetKey(i + 1, sharps);
        const int tonic = TonicOf(sharps);
        sheet.AddAnswer(i + 1, LetterOf(tonic, GetAlteration(tonic, sharps)));
    }
    return sheet.Finish();
}

std::unique_ptr<Score> MakeScales() {
    constexpr int keys[] = {0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5, 6};
    constexpr int notes = 8;
    constexpr int given = 2;
    SheetWriter sheet({u"Finish the Scale", u"Medium", u"Go on to the octave: a major scale."},
                      static_cast<int>(std::size(keys)), 2);
    int bar = 1;
    for (const int sharps : keys) {
        for (int i = 0; i < notes; ++i) {
            const int step = TonicOf(sharps) + i;
            // Eight crotchets fill two bars: i = 5 falls on the second beat of bar + 1. No key
            // signature is set here, so each note brings its own alteration.
            sheet.AddChord(bar + i / 4, i < given ? SheetWriter::Question : SheetWriter::Answer,
                           i % 4 * kQuarterNote, kQuarterNote,
                           {{step, GetAlteration(step, sharps)}});
        }
        bar += 2;
    }
    return sheet.Finish();
}

std::unique_ptr<Score> MakeRhythms() {
    constexpr int questions = 16;
    // In the order of the rows of patterns, as both are picked by the question's number modulo 4.
    // Each pattern leaves 1, 2, 3, 4 or 6 quavers of its bar, lengths that a single plain or
    // dotted note can have; 5 or 7 would not do.
    constexpr struct { int top, bottom; } times[] = {{2, 4}, {3, 4}, {4, 4}, {6, 8}};
    // What is given of a bar, in quavers: one note fills it up.
    constexpr int patterns[][4][4] = {
        {{1, 1}, {2}, {2, 1}, {3}},
        {{2, 2}, {2}, {4, 1}, {1, 1}},
        {{2, 2, 2}, {4}, {2}, {3, 1, 3}},
        {{3}, {1, 1, 1}, {2, 1}, {3, 2}},
    };
    constexpr int quaver = kQuarterNote / 2;
    SheetWriter sheet({u"Complete the Bars", u"Medium", u"Add one note to each bar, and fill it."},
                      questions, 2);
    // The signatures go in before the notes, because the bar starts and lengths used below depend
    // on them. One stands at the first of each question's two bars and holds for both.
    for (int i = 0; i < questions; ++i)
        sheet.SetTime(2 * i + 1, times[i % 4].top, times[i % 4].bottom);
    for (int bar = 1; bar <= 2 * questions; ++bar) {
        const int question = (bar - 1) / 2;
        // Each time signature comes four times, with other pairs of bars.
        const int round = question / 4;
        // Rounds 0 and 1 take patterns 0, 1 and 2, 3. Rounds 2 and 3 take the same pairs the other
        // way round, 1, 0 and 3, 2, as round / 2 is then 1 and flips the lowest bit.
        const int pattern = ((2 * round + (bar - 1) % 2) ^ (round / 2)) % 4;
        int position = 0;
        for (const int length : patterns[question % 4][pattern]) {
            if (length == 0) continue;
            sheet.AddChord(bar, SheetWriter::Question, position, length * quaver, {{kLine}});
            position += length * quaver;
        }
        // The answer is what is left. Bar 3 is in 3/4 with two crotchets given, which are 4
        // quavers, so 2 quavers remain for it.
        sheet.AddChord(bar, SheetWriter::Answer, position,
                       sheet.GetMusic().GetBarLength(bar) - position, {{kLine}});
    }
    return sheet.Finish();
}

std::unique_ptr<Score> MakeMelody() {
    constexpr int questions = 8;
    constexpr int melody[] = {0, 2, 4, 3, 2, 1, 2, 0}; // steps over the first note of the key
    constexpr int keys[] = {1, -1, 2, -2, 3, -3, 4, -4};
    constexpr int quaver = kQuarterNote / 2;
    // The source takes bar 1 in quavers. Crotchets last twice as long, so each question needs two
    // bars, the first of them bar 2.
    SheetWriter sheet(
        {u"Move the Melody", u"Harder",
         u"Write the melody in crotchets, in the major keys that begin with these notes."},
        questions, 2, true);
    for (int i = 0; i < static_cast<int>(std::size(melody)); ++i)
        sheet.AddChord(1, SheetWriter::Question, i * quaver, quaver, {{kC + melody[i]}});
    sheet.FrameSource();
    int bar = 2;
    for (const int sharps : keys) {
        for (int i = 0; i < static_cast<int>(std::size(melody)); ++i) {
            // The same steps over another tonic move the melody, and the alteration keeps it in
            // the key. With 2 sharps the second note is step 36 + 2, an F, raised to F sharp.
            const int step = TonicOf(sharps) + melody[i];
            sheet.AddChord(bar + i / 4, i == 0 ? SheetWriter::Question : SheetWriter::Answer,
                           i % 4 * kQuarterNote, kQuarterNote,
                           {{step, GetAlteration(step, sharps)}});
        }
        bar += 2;
    }
    return sheet.Finish();
}

// The name is the title that the maker also puts into the score; file is the name on disk, without
// its extension. The score is made only when the sheet's turn comes.
struct Sheet {
    const WChar* category;
    const WChar* file;
    const WChar* name;
    std::unique_ptr<Score> (*make)();
};
constexpr Sheet kSheets[] = {
    {u"Reading", u"TrebleNotes", u"Notes in the Treble Clef", MakeTrebleNotes},
    {u"Reading", u"ChangingClefs", u"Changing Clefs", MakeChangingClefs},
    {u"Intervals", u"IntervalNames", u"Name the Interval", MakeIntervals},
    {u"Keys", u"KeyNames", u"Name the Key", MakeKeyNames},
    {u"Keys", u"Scales", u"Finish the Scale", MakeScales},
    {u"Rhythm", u"Rhythms", u"Complete the Bars", MakeRhythms},
    {u"Writing", u"Melody", u"Move the Melody", MakeMelody},
};

struct Template {
    const WChar* name;
    std::vector<String> instruments;
};
const Template kTemplates[] = {
    {u"Treble Staves", {u" [treble staff]"}},
    {u"Bass Staves", {u" [bass staff]"}},
    {u"Piano Staves", {u"Piano"}},
    {u"Choir Staves", {u"Soprano", u"Alto", u"Tenor", u"Bass"}},
    {u"Rhythm Line", {u"Percussion [1 line]"}},
    {u"Guitar Tablature", {u"Classical Gtr Standard tuning (no rhythms) [tab]"}},
};

void Write(const Score& score, const DiskFolder& folder, const String& name) {
    ScoreOutFile out(DiskFile(folder, name, u"vlm"));
    score.WriteDocument(out);
    out.Close();
}

// The sheets lie in the folder Worksheets, but their list beside it. The list is written last, so
// an exception from a sheet leaves it unwritten.
void MakeWorksheets(const DiskFolder& target) {
    const DiskFolder folder(target, u"Worksheets");
    folder.EnsureExists();
    TreeNode list(u"Worksheets");
    for (const Sheet& sheet : kSheets) {
        Write(*sheet.make(), folder, sheet.file);
        // Sheets of one category share a node: Scales joins KeyNames under Keys.
        TreeNode* category = list.FindChildWithValue(u"Category", sheet.category);
        if (!category) category = list.AddChild(u"Category", sheet.category);
        TreeNode& file = *category->AddChild(u"File", sheet.file);
        file.AddChild(u"Name", sheet.name);
        file.AddChild(u"ts", 0); // its uses are read from it
    }
    WriteConfigurationFile(list, DiskFile(target, u"Worksheets", u"vww").GetPathString(),
                           TreeNodeForm::Text8);
}

void MakeTemplates(const DiskFolder& target) {
    constexpr int bars = 4; // more come when a page is filled
    constexpr int barsInLine = 4;
    const DiskFolder folder(target, u"Templates");
    folder.EnsureExists();
    const EditContext edit;
    for (const Template& blank : kTemplates) {
        const std::unique_ptr<Score> score = MakeManuscriptPaper(blank.instruments, bars);
        if (score->GetMusic().GetNumStaves() == 0)
            std::fprintf(stderr, "worksheets: nobody plays %s\n",
                         Utf8Buffer(TextRef(blank.instruments[0])).Chars());
        for (const auto& instrument : score->GetMusic().GetInstruments().GetInstruments())
            for (const auto name : {Instrument::FullName, Instrument::ShortName})
                instrument->SetName(name, String(), edit);
        HideRests(score->GetMusic());
        ScoreOptions& options = score->GetScoreOptions();
        options.SetUseAutoSystemBreaks(true, edit);
        // The rule works with the group size set next: a new line after every 4 bars.
        options.SetAutoSystemBreakRule(ScoreOptions::BreakEveryNBars, edit);
        options.SetRegularAutoSystemBreakGroupSize(barsInLine, edit);
        Write(*score, folder, blank.name);
    }
}

} // namespace

int main(int count, char** arguments) {
    // Wrong usage ends with 2 and an Exception with 1; the comma operator drops what fprintf
    // returns.
    if (count != 3) return std::fprintf(stderr, "worksheets INSTRUMENTS.tree FOLDER\n"), 2;
    try {
        OpenProgramResources();
        // The instruments must be loaded before any score is made, as worksheets and templates
        // both ask for theirs by name. The tree read from the file lives until this call ends.
        LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(arguments[1])).get());
        const DiskFolder target(DiskFolder(String::FromUtf8(arguments[2])), u"Worksheet Creator");
        MakeWorksheets(target);
        MakeTemplates(target);
        return 0;
    } catch (const Exception& error) {
        return std::fprintf(stderr, "worksheets: %s\n", Utf8Buffer(error.GetMessage()).Chars()), 1;
    }
}

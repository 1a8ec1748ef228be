/*
 * Builds the score of a worksheet, a single treble staff whose bars are all laid out by the
 * constructor. The calls after it put notes, words and signatures into those bars, sharing one
 * score and one edit context. Bars count from 1, and a chord's position from the start of its bar.
 * Time signatures belong before the notes that follow them, as they change where bars start.
 * Finish comes last, since it gives the score away.
 */
#include "sheet_writer.h"

#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/worksheets/worksheet_page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/edits/new_line.h"
#include "score/edits/note_entry.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

namespace {

constexpr int kSemitone = 2; // in quarter tones
constexpr int kNoBarNumbers = 4;

} // namespace

// Sharps come in the order of the table and flats in reverse, so a step's place in it settles
// both. With 2 sharps, F and C at places 0 and 1 are raised. With 2 flats, B at 6 and E at 5 are
// lowered, but A at 4 is not, as -2 is not less than -2. The step must not be negative: its
// remainder would not be in the table, and the loop would run past the end.
int GetAlteration(int step, int sharps) {
    constexpr int sharpenedFirst[] = {3, 0, 4, 1, 5, 2, 6}; // F C G D A E B, from C
    int place = 0;
    while (sharpenedFirst[place] != step % kStepsInOctave)
        ++place;
    if (sharps > place) return 1;
    return sharps < place - 6 ? -1 : 0;
}

SheetWriter::SheetWriter(const SheetText& text, int questions, int barsPerQuestion,
                         bool hasSourceBox)
    : score_(
          MakeManuscriptPaper({u" [treble staff]"}, questions * barsPerQuestion + hasSourceBox)) {
    Music& music = score_->GetMusic();
    Bar& first = *music.GetSystemStave().GetBarAt(1);
    if (Item* const time = first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd))
        first.DeleteItemNoUndo(*time); // 4/4 without a sign, unless a question has another
    music.GetEngravingRules().SetBarNumberFreq(kNoBarNumbers, edit_); // questions have numbers
    music.GetMusicSummary().Set(MusicSummary::Title, text.title, edit_);
    MusicSummary::Worksheet& sheet = music.GetMusicSummary().worksheet;
    sheet.name = text.title;
    sheet.description = text.instructions;
    sheet.difficultyLevel = text.difficulty;
    sheet.isDatafile = true;
    sheet.type = 1;
    sheet.studentsAtComputer = true;
    sheet.numQuestions = questions;
    sheet.hasSourceBox = hasSourceBox;
    WorksheetOptions& options = music.GetExtras().worksheet;
    options.exerciseInstructions = text.instructions;
    options.barsPerQuestion = barsPerQuestion;
    // Students get only voice 1, the questions; the teacher gets voice 2 as well, with the
    // answers.
    options.studentVoices = {true, false, false, false};
    options.teacherVoices = {true, true, false, false};
}

// Defined here, where Score is a complete type, as unique_ptr needs one to delete it.
SheetWriter::~SheetWriter() = default;

Music& SheetWriter::GetMusic() const {
    return score_->GetMusic();
}

void SheetWriter::AddChord(int bar, Voice voice, int position, int duration,
                           const std::vector<SheetNote>& notes) {
    Music& music = GetMusic();
    // Voices are a bit mask: Question gives 1 and Answer gives 2.
    NoteRest chord(0, static_cast<uint8_t>(1 << voice), duration);
    for (const SheetNote& note : notes)
        chord.BuildNotes().Insert(
            Note(note.step, NaturalPitch(note.step) + note.alteration * kSemitone));
    // The step already settles the spelling: the seventh note of F sharp major is E sharp and must
    // not turn into F.
    NoteEntry(music, music.GetStaveAt(0), edit_, NoteEntry::Spelling::AsGiven)
        .InsertNoteRest(chord, music.GetBarStartPosition(bar) + position);
}

void SheetWriter::AddAnswer(int bar, const String& text) {
    constexpr int staveHeight = 128;
    TextStyle* const style =
        GetMusic().GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    GetMusic().GetStaveAt(0).GetBarAt(bar)->AddItem(
        std::make_shared<Text>(0, StyledString(text, style), 1 << Answer, 0,
                               style->GetDefaultY(PartSelection(), staveHeight)));
}

void SheetWriter::SetClef(int bar, const StyleId& clef) {
    Stave& stave = GetMusic().GetStaveAt(0);
    ItemPlacer(GetMusic(), edit_)
        .Add(stave, bar,
             std::make_shared<Clef>(GetMusic().GetHouseStyle().ClefStyles().Find(clef)));
}

void SheetWriter::SetKey(int bar, int sharps) {
    Stave& stave = GetMusic().GetStaveAt(0);
    ItemPlacer(GetMusic(), edit_).Add(stave, bar, std::make_shared<KeySignature>(sharps));
}

void SheetWriter::SetTime(int bar, int top, int bottom) {
    Stave& stave = GetMusic().GetStaveAt(0);
    ItemPlacer(GetMusic(), edit_).Add(stave, bar, std::make_shared<TimeSignature>(top, bottom));
}

// For sheets made with hasSourceBox: on others bar 1 belongs to the first question.
void SheetWriter::FrameSource() {
    constexpr int16_t above = 160; // the middle line
    constexpr int16_t below = -192;
    constexpr int16_t left = -40; // of the first note, and of the barline
    NewLine box;
    box.voices = 1;
    box.duration = GetMusic().GetBarLength(1);
    box.start = {left, below};
    box.end = {left, above};
    LineStyle* const style = GetMusic().GetHouseStyle().LineStyles().Find(StyleIds::LineStaffBox);
    // Without the style, or a line made from it, the source stays unframed and no error is raised.
    if (std::shared_ptr<Line> line = style ? MakeLine(*style, box) : nullptr)
        GetMusic().GetStaveAt(0).GetBarAt(1)->AddItem(std::move(line));
}

std::unique_ptr<Score> SheetWriter::Finish() {
    Music& music = GetMusic();
    HideRests(music);
    // Spacing is reset over the whole score once everything is in it. After the move score_ is
    // null, so no other method may be called on this writer.
    Respacer(music, edit_).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd});
    return std::move(score_);
}

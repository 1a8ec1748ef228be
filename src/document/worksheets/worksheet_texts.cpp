/*
 * Writes the texts around a worksheet: title, instructions, headers, and the notes for the
 * teacher. MakeRoomForTexts measures them before they exist and sets the gap above the music,
 * AddWorksheetTexts replaces old ones with new ones, and FitTitle shrinks a title that is too
 * wide. Measuring and placing share GetHeaderHeight, so the room and the places agree. Page texts
 * hang on the first bar of the system stave, so the functions that add them first make sure that
 * there is a bar.
 */
#include "document/worksheets/worksheet_texts.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/system/user_locale.h"
#include "document/import/score_texts.h"
#include "document/worksheets/worksheet_page.h"
#include "document/worksheets/worksheet_request.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/lines/box_line.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "texts/worksheets.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ctime>

namespace {

// 1/32 spaces.
constexpr int kRoomUnderInstructions = 256;
// Six spaces of the title block need no extra room: GetTitleBlockHeight takes them off.
constexpr int kRoomOfTitle = 192;
constexpr int kRoomAboveMusic = 576;

// A code within the text, not a newline character. It must not go through EscapeCodes, unlike
// titles, file names and other words from the score.
constexpr String kLineBreak = u"\\n\\"_s;

TextStyle* FindStyle(const Music& music, const StyleId& id) {
    return music.GetHouseStyle().TextStyles().Find(id);
}

// Gives 0 without a text or a style, so callers can add heights up without checking.
int MeasureTextHeight(const String& text, TextStyle* style) {
    return text.IsEmpty() || !style
               ? 0
               : StyledString(text, style).Measure(PartSelection()).FullHeight();
}

// Escaped here once, so that the text that is written and the one that RemoveTexts looks for are
// the same.
String GetTitle(const Music& music) {
    return EscapeCodes(music.GetMusicSummary().Get(MusicSummary::Title, PartSelection()));
}

String GetInstructions(const Music& music) {
    return EscapeCodes(music.GetExtras().worksheet.exerciseInstructions);
}

bool HasQuestions(const Music& music) {
    return music.GetMusicSummary().worksheet.isDatafile && music.GetNumBars() > 0;
}

// How far the frame around the source of the questions reaches up.
int GetBoxHeight(const Music& music) {
    int height = 0;
    if (music.GetNumStaves() > 0 && music.GetNumBars() > 0)
        for (const Item* const item : music.GetStaveAt(0).GetBarAt(1)->Items())
            if (const auto* box = As<BoxLine>(item))
                height = std::max(
                    {0, int{box->GetDy(PartSelection())}, int{box->GetRhDy(PartSelection())}});
    return height;
}

// From the music to the top of the instructions.
int GetHeaderHeight(const Music& music, bool hasBox) {
    const int instructions =
        MeasureTextHeight(GetInstructions(music), FindStyle(music, StyleIds::TextStaffTechnique));
    return (instructions ? instructions + kRoomUnderInstructions : 0) +
           (hasBox ? GetBoxHeight(music) : 0);
}

int GetTitleBlockHeight(const Music& music, bool hasBox) {
    const int height =
        MeasureTextHeight(GetTitle(music), FindStyle(music, StyleIds::TextSystemPageAlignedTitle)) +
        GetHeaderHeight(music, hasBox);
    // A block of 400 asks for 208 more; one of 192 or less asks for nothing.
    return std::max(height - kRoomOfTitle, 0);
}

// The month counts from 0 in tm but from 1 in GetMonthName, and the year from 1900. Days below 10
// get a zero, so the 5th is written 05.
String TodayText() {
    const time_t now = time(nullptr);
    tm day{};
    localtime_r(&now, &day);
    constexpr int firstYear = 1900;
    const String number = (day.tm_mday < 10 ? u"0"_s : u""_s) + String(day.tm_mday);
    return UserLocale::GetMonthName(day.tm_mon + 1) + u' ' + number + u", " +
           String(day.tm_year + firstYear);
}

// Those at the top keep their places there, however much stands below them.
SystemTextItem* AddPageText(const Music& music, const String& text, const StyleId& style,
                            int dy = 0) {
    auto item = std::make_shared<SystemTextItem>(0, StyledString(text, FindStyle(music, style)), 0,
                                                 static_cast<int16_t>(dy));
    return static_cast<SystemTextItem*>(music.GetSystemStave().GetBarAt(1)->AddItem(item));
}

// A sheet that was made here and saved as a worksheet has texts already: they are made anew. What
// parts show above their pages stays.
void RemoveTexts(Music& music, bool hasQuestions) {
    const String title = GetTitle(music);
    // Without a title in the summary nothing would replace the one on the page, so that one stays.
    const bool replacesTitle = hasQuestions && title.IsNotEmpty();
    const auto isReplaced = [&](const StyledString& text) {
        // A text without a style gets an empty id, and so matches none of the styles below.
        const StyleId id = text.GetTextStyle() ? text.GetTextStyle()->GetId() : StyleId();
        return id == StyleIds::TextSystemPageAlignedHeaderWorksheetLeft ||
               id == StyleIds::TextSystemPageAlignedHeaderWorksheetRight ||
               id == StyleIds::TextSystemPageAlignedFooterWorksheetLeft ||
               id == StyleIds::TextSystemPageAlignedFooterWorksheetRight ||
               (replacesTitle && id == StyleIds::TextSystemPageAlignedTitle) ||
               (replacesTitle && id == StyleIds::TextSystemPageAlignedHeaderNotp1 &&
                text.GetText() == title);
    };
    for (const auto& bar : music.GetSystemStave().Bars())
        for (const std::shared_ptr<Item>& item : bar->Items().Copy())
            if (const auto* words = As<SystemTextItem>(item);
                words && isReplaced(words->GetStyledString()))
                bar->DeleteItemNoUndo(*item);
    if (!hasQuestions || music.GetNumStaves() == 0) return;
    Bar& first = *music.GetStaveAt(0).GetBarAt(1);
    // Instructions are known by their words, not their style: other technique texts in the bar
    // stay, and so do instructions that were edited on the page.
    for (const std::shared_ptr<Item>& item : first.Items().Copy())
        if (const auto* const text = As<Text>(item);
            text && text->GetStyledString().GetText() == GetInstructions(music))
            first.DeleteItemNoUndo(*item);
}

void AddHeader(const Music& music, const WorksheetRequest& request) {
    if (request.datesStudents)
        AddPageText(music, TodayText(), StyleIds::TextSystemPageAlignedHeaderWorksheetLeft);
    if (request.asksForName)
        AddPageText(music, ResId(Texts::NameToFillIn).GetString(),
                    StyleIds::TextSystemPageAlignedHeaderWorksheetRight);
}

// Leaves out what is off and puts commas only between the rest: off, on, on gives "second, third".
String Join(std::initializer_list<std::pair<bool, int>> choices) {
    String joined;
    for (const auto& [isOn, text] : choices) {
        if (!isOn) continue;
        if (joined.IsNotEmpty()) joined += u", ";
        joined += ResId(text).GetString();
    }
    return joined;
}

// The date, if asked for, stands on a line of its own above the heading for the answers.
// MakeRoomForTexts counts on these two lines when it doubles the height.
void AddNotesForTeacher(Music& music, const WorksheetRequest& request) {
    const MusicSummary::Worksheet& sheet = music.GetMusicSummary().worksheet;
    const String header = (request.datesTeacher ? TodayText() + kLineBreak : String()) +
                          ResId(Texts::Answers).GetString();
    AddPageText(music, header, StyleIds::TextSystemPageAlignedHeaderWorksheetLeft);
    AddPageText(music,
                ResId(Texts::FileHeading).GetString() + u' ' + EscapeCodes(request.fileName) +
                    u".vlm",
                StyleIds::TextSystemPageAlignedFooterWorksheetRight);

    std::vector<String> lines;
    if (request.notesDifficulty)
        lines.push_back(ResId(Texts::Difficulty).GetString() + EscapeCodes(sheet.difficultyLevel));
    if (request.notesCompletion)
        lines.push_back(CompletionSummaryText(sheet.studentsAtComputer, sheet.studentsOnPaper,
                                              sheet.studentsPerform));
    // If neither of the teacher's boxes is ticked, the line is dropped rather than left with a
    // heading alone.
    if (const String teacher = TeacherText(sheet); request.notesTeacher && teacher.IsNotEmpty())
        lines.push_back(ResId(Texts::Teacher).GetString() + teacher);
    if (request.notesGroup)
        lines.push_back(GroupSummaryText(sheet.anySize, sheet.limitedGroupSize, sheet.individual));
    if (lines.empty()) return;
    String notes;
    // The break goes before each line but the first, so there is no empty line at the end to raise
    // the block.
    for (const String& line : lines)
        notes += (notes.IsEmpty() ? String() : kLineBreak) + line;
    const StyleId& style = StyleIds::TextSystemPageAlignedFooterWorksheetLeft;
    const int height = MeasureTextHeight(notes, FindStyle(music, style));
    // The more lines there are, the higher the block is moved. The division is between whole
    // numbers: a height of 250 gives 250 - 19 * 2 = 212, and one below 100 is used as it is.
    AddPageText(music, notes, style, height - 19 * (height / 100)); // its last line stays in place
}

} // namespace

String CompletionText(const MusicSummary::Worksheet& sheet) {
    return Join({{sheet.studentsAtComputer, 4266_text},
                 {sheet.studentsOnPaper, 4267_text},
                 {sheet.studentsPerform, 4268_text}});
}

// The program's name is put in after joining, so it works for either text.
String TeacherText(const MusicSummary::Worksheet& sheet) {
    return Join({{sheet.teacherInvolved, 4261_text}, {sheet.teacherNeedsProgram, 4262_text}})
        .ReplaceAppName();
}

String GroupText(const MusicSummary::Worksheet& sheet) {
    return Join({{sheet.individual, 4265_text},
                 {sheet.limitedGroupSize, 4264_text},
                 {sheet.anySize, 4263_text}});
}

// Fills a temporary sheet with just the three flags that CompletionText reads, so that flags can
// be described without a score.
String CompletionSummaryText(bool atComputer, bool onPaper, bool performed) {
    MusicSummary::Worksheet sheet;
    sheet.studentsAtComputer = atComputer;
    sheet.studentsOnPaper = onPaper;
    sheet.studentsPerform = performed;
    return ResId(Texts::WorkHeading).GetString() + u' ' + CompletionText(sheet);
}

// The flags come in the opposite order to the one in which GroupText lists them. All three are
// bool, so the compiler won't notice if they are swapped.
String GroupSummaryText(bool anySize, bool limitedSize, bool individual) {
    MusicSummary::Worksheet sheet;
    sheet.anySize = anySize;
    sheet.limitedGroupSize = limitedSize;
    sheet.individual = individual;
    return ResId(Texts::GroupHeading).GetString() + u' ' + GroupText(sheet);
}

// For sheets without questions: their title and instructions are left as they are, and only the
// worksheet headers and footers are replaced.
void AddTemplateTexts(Music& music, const WorksheetRequest& request) {
    if (music.GetNumBars() < 1) return;
    RemoveTexts(music, false);
    AddHeader(music, request);
}

void AddWorksheetTexts(Music& music, const WorksheetRequest& request, WorksheetCopy copy) {
    if (music.GetNumBars() < 1) return;
    // Comes first, or a sheet that has such texts already would get them twice.
    RemoveTexts(music, HasQuestions(music));
    if (HasQuestions(music)) {
        if (const String title = GetTitle(music); title.IsNotEmpty()) {
            AddPageText(music, title, StyleIds::TextSystemPageAlignedTitle);
            // The same title in a second style. RemoveTexts finds this one by style and words
            // together, so both must be written from the same title.
            SystemTextItem* const later =
                AddPageText(music, title, StyleIds::TextSystemPageAlignedHeaderNotp1);
            later->SetBindsToBarEnd(false, later->GetBar()->Context(EditContext()));
        }
        // Instructions belong to the top stave, not to the system stave. They are moved sideways
        // to the stave's left end, which is known only after a layout, so FitQuestions has to run
        // before this.
        TextStyle* const technique = FindStyle(music, StyleIds::TextStaffTechnique);
        if (const String instructions = GetInstructions(music);
            instructions.IsNotEmpty() && music.GetNumStaves() > 0)
            music.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<Text>(
                0, StyledString(instructions, technique), 1,
                static_cast<int16_t>(GetOffsetToStaveStart(music, 1, 0)),
                static_cast<int16_t>(GetHeaderHeight(music, request.keepsSourceBox))));
    }
    // A copy gets one or the other: both write a text in the left header style, and would overlap.
    if (copy == WorksheetCopy::Teacher)
        AddNotesForTeacher(music, request);
    else
        AddHeader(music, request);
}

// Call it before the layout is made, as it changes the gap at the first bar. The title is measured
// at the size of its style; FitTitle can only make it smaller later, so the room is enough.
void MakeRoomForTexts(Music& music, const WorksheetRequest& request, WorksheetCopy copy) {
    if (!HasQuestions(music)) return;
    const bool isForStudents = copy == WorksheetCopy::Students;
    int header = 0;
    if (isForStudents && request.asksForName) {
        header = MeasureTextHeight(
            ResId(Texts::NameToFillIn).GetString(),
            FindStyle(music, StyleIds::TextSystemPageAlignedHeaderWorksheetRight));
    } else {
        // Only the height of one line counts, so any words will do.
        header = MeasureTextHeight(
            u"Any text", FindStyle(music, StyleIds::TextSystemPageAlignedHeaderWorksheetLeft));
        // A dated header gets room for two lines: with a line of 90 that is 180.
        if (isForStudents ? request.datesStudents : request.datesTeacher) header *= 2;
    }
    // For a header of 180 and a title block of 208 the gap is 180 + 208 + 576 = 964. It is stored
    // in 16 bits, so a larger value than 32767 is cut to that instead of wrapping round to a
    // negative one.
    const int gap = header + GetTitleBlockHeight(music, request.keepsSourceBox) + kRoomAboveMusic;
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(
        static_cast<int16_t>(std::clamp(gap, 0, INT16_MAX)), EditContext());
}

// Must come after AddWorksheetTexts, which puts the title there. Without a title or its style
// nothing happens.
void FitTitle(Music& music) {
    // A stave is 4 spaces high, or 128 units. So with a stave of 1 mm a unit is 1/128 mm, and
    // times 72 / 25.4 points a millimetre that is 0.0221457.
    constexpr double kPointsInUnit = 0.02214567; // 1/32 space, for a stave of 1 mm
    constexpr int kLargest = 24;
    constexpr int kSmallest = 16;
    const TextStyle* const style = FindStyle(music, StyleIds::TextSystemPageAlignedTitle);
    SystemTextItem* title = nullptr;
    // The first text in the title's style is taken, and later ones are left alone. Styles are
    // compared by pointer, so both must come from the same house style.
    for (const auto& bar : music.GetSystemStave().Bars())
        for (Item* const item : bar->Items())
            if (auto* text = As<SystemTextItem>(item);
                !title && text && text->GetTextStyle() == style)
                title = text;
    if (!style || !title) return;
    const MusicOptions& rules = music.GetEngravingRules();
    const PageGeometry page = rules.GetPageGeometry(kFullScore);
    const float stave = rules.GetStaveHeightmm(kFullScore);
    // The paper between the left and right margins, in the units in which Measure gives widths.
    // These depend on the height of the stave.
    const int room = MmToUnits(page.width - page.left - page.right, stave);
    StyledString& text = title->GetStyledString();
    const PartSelection score;
    double points = text.GetUniformSize(score) * stave * kPointsInUnit;
    // A title that fits keeps its size, even above 24. One of 30 points that is too wide goes to
    // 24, then 22, 20 and so on, and is measured again each time. 16 is the last size that is
    // tested, so it can end at 14, and may still be too wide then.
    while (points >= kSmallest && text.Measure(score).width > room) {
        points = points > kLargest ? kLargest : points - 2;
        // Back from points to units: with a stave of 7 mm, 24 points are 24 / (7 * 0.0221457),
        // rounded to 155.
        text.SetSizeAll(static_cast<float>(std::round(points / (stave * kPointsInUnit))),
                        title->GetBar()->Context(EditContext()));
    }
}

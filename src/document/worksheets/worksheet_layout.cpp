/*
 * Lays out a worksheet as questions of equal length, counted in bars, after an optional first bar
 * for the source box. LayOutQuestions clears the gaps, sets the line breaks, closes the questions
 * with double barlines and then lets the items find their places anew. NumberQuestions is a step
 * of its own and belongs after it, because the numbers get offsets that the layout would set back
 * to 0. A question length of 0 or less leaves the music as it is.
 */
#include "document/worksheets/worksheet_layout.h"

#include "document/worksheets/worksheet_page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/each_item.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>

namespace {

constexpr int kShortQuestion = 4; // shorter ones stand apart from each other
constexpr int16_t kGapBetween = 128;
constexpr int kNoBarNumbers = 4;
constexpr int16_t kNumberDy = 144;

// Between staves and systems there is no room but the usual one.
void ResetGaps(Music& music) {
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i)
        for (const auto& bar : music.GetStave(i).Bars())
            bar->SetGapBelowStave(0, EditContext());
}

// Clefs, keys and times that a bar ends with, for the next one, stand there again after a gap.
void HideSignsAtEnd(Music& music, int bar) {
    const EditContext edit;
    if (bar < music.GetNumBars()) {
        Bar& next = *music.GetSystemStave().GetBarAt(bar + 1);
        // The time signature stands in the next bar, on the system stave, so it is told not to
        // show ahead of its bar. Clefs and keys are items of this bar's own end.
        if (Item* const time = next.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd))
            static_cast<TimeSignature*>(time)->SetDrawnBySystem(false, next.Context(edit));
    }
    for (const auto& stave : music.Staves()) {
        Bar& place = *stave->GetBarAt(bar);
        for (Item* const item : place.Items()) {
            const bool isSign =
                item->TypeId() == TypeCode::Clef || item->TypeId() == TypeCode::KeySignature;
            // Hidden and not deleted, as they still hold for the bars that follow.
            if (isSign && item->Position() == kBarEnd) item->Hide(place.Context(edit));
        }
    }
}

// Those of a sheet that was made here before.
void RemoveNumbers(Music& music, const TextStyle& style) {
    const auto isNumber = [&](const Item& item) {
        const auto* const written = As<Text>(item);
        if (!written || item.Position() != kBarStart) return false;
        const StyledString& text = written->GetStyledString();
        // A number is known by its style, its place at the start of a bar and a text that survives
        // the way through an integer: 12 does, 012 and 3a don't.
        return text.GetTextStyle() == &style && text.GetText() == String(text.GetText().ToInt());
    };
    for (const int stave : {Music::kSystemStaveNumber, 0}) // the first ones stood on the system
        for (const auto& bar : music.GetStave(stave).Bars())
            for (const std::shared_ptr<Item>& item : bar->Items().Copy())
                if (isNumber(*item)) bar->DeleteItemNoUndo(*item);
}

// Frames stay as they were drawn: they keep clear of the notes at both ends.
void ResetPositions(Music& music) {
    const EditContext edit;
    ForEachItem(music, [&](Item& item) {
        if (item.GetDx(edit) != 0 && item.TypeId() != TypeCode::Box)
            item.SetDx(0, item.GetBar()->Context(edit));
    });
    // Signs get their places beside each other again.
    Respacer(music, edit).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd});
}

} // namespace

int GetQuestionsInSystem(const WorksheetOptions& options) {
    if (options.questionsPerSystem > 0) return options.questionsPerSystem;
    // Questions of one or two bars fill a line of four bars; longer ones get a line each.
    return options.barsPerQuestion == 1 ? 4 : options.barsPerQuestion == 2 ? 2 : 1;
}

// The length and questionsInLine must be above 0, as the loop steps by one and divides by the
// other. With a source box, questions of 2 bars and 2 in a line, the box bar is a line of its own,
// the questions end at bars 3, 5, 7 and 9, and lines end at 5 and 9.
void BreakLines(Music& music, bool hasSourceBox, int questionsInLine) {
    const int length = music.GetExtras().worksheet.barsPerQuestion;
    const int last = music.GetNumBars();
    const EditContext edit;
    for (const auto& bar : music.ScoreBars())
        bar->SetBreakType(BarBreak::None, edit);
    const auto endSystem = [&](int bar) {
        music.GetScoreBar(bar).SetBreakType(BarBreak::EndOfSystemOrPage, edit);
        // Behind the last bar there is none to indent, but its break is set all the same.
        if (bar == last) return;
        music.GetScoreBar(bar + 1).SetLhsIndent(0, edit);
        // Multirests must not run on from one question into the next.
        music.GetScoreBar(bar).SetEndsMultirest(true, edit);
    };
    if (hasSourceBox && last > 1) endSystem(1);
    for (int question = 1, end = hasSourceBox + length; end <= last; ++question, end += length) {
        const bool endsSystem = question % questionsInLine == 0;
        // The last question needs no gap, since nothing follows it.
        const bool isApart = length < kShortQuestion && end < last;
        if (isApart && !endsSystem) {
            music.GetScoreBar(end + 1).SetLhsIndent(kGapBetween, edit);
            music.GetScoreBar(end).SetEndsMultirest(true, edit);
        }
        if (endsSystem) endSystem(end);
        if (isApart || endsSystem) HideSignsAtEnd(music, end);
    }
}

void LayOutQuestions(Music& music, bool hasSourceBox) {
    const WorksheetOptions& options = music.GetExtras().worksheet;
    const int length = options.barsPerQuestion;
    if (length <= 0) return;
    ResetGaps(music);
    const EditContext edit;
    music.GetEngravingRules().SetBarNumberFreq(kNoBarNumbers, edit); // questions have numbers
    BreakLines(music, hasSourceBox, GetQuestionsInSystem(options));
    const auto addBarline = [&](int bar) {
        music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SpecialBarline>(BarlineType::Double), true);
    };
    // Bars left over at the end that don't fill a question get no barline, though NumberQuestions
    // still numbers them.
    for (int end = hasSourceBox + length; end <= music.GetNumBars(); end += length)
        addBarline(end);
    if (hasSourceBox) addBarline(1);
    // Comes last, when barlines and hidden signs are settled, since the spacing depends on them.
    ResetPositions(music);
}

void NumberQuestions(Music& music, bool hasSourceBox) {
    const int length = music.GetExtras().worksheet.barsPerQuestion;
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    if (length <= 0 || !style || music.GetNumStaves() == 0) return;
    // Running this again would otherwise put a second number on each question. It reads stave 0,
    // so the test for staves has to come before.
    RemoveNumbers(music, *style);
    // With a source box and questions of 4 bars, the numbers 1, 2 and 3 stand at bars 2, 6 and 10.
    for (int bar = hasSourceBox ? 2 : 1, number = 1; bar <= music.GetNumBars();
         bar += length, ++number)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(std::make_shared<Text>(
            kBarStart, StyledString(String(number), style), kAllVoices,
            static_cast<int16_t>(GetOffsetToStaveStart(music, bar, kBarStart)), kNumberDy));
}

/*
 * Gives questions equal widths in their lines, and fills pages with staves. The work goes in
 * rounds: lay the score out, read positions from the bars, change spacings or breaks, and lay it
 * out again. Positions are those of the full score and hold only until the next change, so a
 * LayOut stands between a change and the next measurement. FillWithStaves works the same way, but
 * adds bars until a new page appears.
 */
#include "document/worksheets/worksheet_page.h"

#include "document/score.h"
#include "document/worksheets/worksheet_layout.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

const PartSelection kScore;

// The lead-in before the bar's x belongs to the bar, so widths measured from here include it.
int GetLeftEnd(const Music& music, int bar) {
    const BarSpacing::LayoutResult& layout = music.GetScoreBar(bar).GetLayout(kFullScore);
    return layout.x - layout.leadIn;
}

int GetRightEnd(const Music& music, int bar) {
    const SpacingList& list = music.GetScoreBar(bar).GetSpacings(kFullScore);
    return list[list.Count() - 1].GetX();
}

// Between the notes, where a bar can grow. Before it stand its start and its first position.
struct Inner {
    int first;
    int last;
};
// In a list of 6 entries that isn't empty, 2 to 4 may grow; entries 0, 1 and 5 keep their gaps. An
// empty list starts growing one entry earlier.
Inner GetInner(const SpacingList& list) {
    return {list.IsEmpty() ? 1 : 2, list.Count() - 2};
}

int GetInnerWidth(const SpacingList& list) {
    const auto [first, last] = GetInner(list);
    return list[last].GetX() - list[first - 1].GetX();
}

// From what the layout made of it to another width.
void Stretch(Music& music, int firstBar, int length, int change) {
    int inner = 0;
    for (int bar = firstBar; bar < firstBar + length; ++bar)
        inner += GetInnerWidth(music.GetScoreBar(bar).GetSpacings(kFullScore));
    if (inner <= 0 || inner + change <= 0) return;
    const double factor = double(inner + change) / inner;
    const auto stretch = [&](SpacingList& list) {
        const auto [first, last] = GetInner(list);
        for (int i = first; i <= last; ++i) {
            // Rounded up, the last question of a full line would go to the next one.
            const int width = static_cast<int>((list[i].GetX() - list[i - 1].GetX()) * factor);
            list[i].SetGapAndLastSpaces(width, SpaceKind::Auto, false);
            list[i].SetLastSpaces(width, SpaceKind::Note, false);
        }
    };
    for (int bar = firstBar; bar < firstBar + length; ++bar)
        music.GetScoreBar(bar).ChangeSpacings(EditContext(), stretch);
}

// What the notes ask for.
int GetWantedWidth(const Music& music, int firstBar, int length) {
    int width = 0;
    for (int bar = firstBar; bar < firstBar + length; ++bar)
        for (const Spacing& entry : music.GetScoreBar(bar).GetSpacings(kFullScore))
            width += entry.GetGapBefore();
    return width;
}

// What the first line has for its bars.
int GetRoomInLine(const Music& music) {
    const MusicOptions& rules = music.GetEngravingRules();
    return rules.GetPageW(kFullScore) - rules.GetPageLMargin(kFullScore) -
           rules.GetPageRMargin(kFullScore) - rules.GetStaffLeftMarginFullNames(kFullScore) -
           rules.GetPreInitClefW() - rules.GetInitClefW() - rules.GetPostInitsW();
}

// The page count itself isn't used: asking for it makes the pages again after Forget.
void LayOut(Score& score) {
    score.GetPages().Forget(kScore);
    score.GetPages().GetPageCount(kScore);
}

} // namespace

// Negative where the position is to the right of the stave's start: a left end at 500 and a
// position at 620 give -120.
int GetOffsetToStaveStart(const Music& music, int bar, int position) {
    return GetLeftEnd(music, bar) -
           music.GetScoreBar(bar).GetXForPosition(kFullScore, position, true);
}

void FitQuestions(Score& score, bool hasSourceBox) {
    Music& music = score.GetMusic();
    const int length = music.GetExtras().worksheet.barsPerQuestion;
    const int first = hasSourceBox ? 2 : 1;
    // Bars left over at the end belong to no question: 9 bars with a source box and 2 bars a
    // question give (9 + 1 - 2) / 2 = 4.
    const int count = length > 0 ? (music.GetNumBars() + 1 - first) / length : 0;
    if (count < 1) return;
    const auto startOf = [&](int question) { return first + question * length; };

    // The widest tells how many fit. One that is longer than a line has to be broken.
    const int room = GetRoomInLine(music);
    int widest = 1;
    for (int question = 0; question < count; ++question)
        widest = std::max(widest, GetWantedWidth(music, startOf(question), length));
    // Never more than there are questions, so that the first line, measured below, is a full one.
    // The clamp needs at least 1 here.
    const int wanted = std::min(GetQuestionsInSystem(music.GetExtras().worksheet), count);
    // Room for 6000 and a widest question of 1700 give 3 in a line, even if 4 are wanted.
    const int inLine = std::clamp(room / widest, 1, wanted);
    if (inLine < wanted) BreakLines(music, hasSourceBox, inLine);
    // With room for 6000, a question of up to 7000 is still squeezed into one line. Beyond that
    // its line may break anywhere, and no widths are evened out.
    if (widest > room * 7 / 6) return LayOut(score); // closer, nobody could read the notes
    // Bars without a break of their own are tied to the next one, so that the layout can't break a
    // line inside a question. Breaks between lines are set by now and stay.
    for (int bar = first; bar < music.GetNumBars(); ++bar)
        if (music.GetScoreBar(bar).GetOwnBreak(kFullScore) == BarBreak::None)
            music.GetScoreBar(bar).SetBreakType(BarBreak::MiddleOfSystem, EditContext());

    LayOut(score);
    int gap = 0; // the widest: lines that get too full are broken anew
    for (int question = 1; question < count; ++question) {
        const int start = startOf(question);
        // A question whose number divides by inLine starts a line, and has no neighbour to its
        // left to measure from.
        if (question % inLine != 0)
            gap = std::max(gap, GetLeftEnd(music, start) - GetRightEnd(music, start - 1));
    }
    const int line = GetRightEnd(music, startOf(inLine) - 1) - GetLeftEnd(music, first);
    // A line of 6000 with 3 questions and gaps of 150 leaves (6000 - 300) / 3 = 1900 for each.
    const int width = (line - (inLine - 1) * gap) / inLine;
    // The last line is indented by the places that stay free: with 8 questions, 3 in a line, one
    // place of width + gap. Without the indent the layout would draw its 2 questions out over the
    // whole line. The new layout is needed because the loop below measures them.
    if (const int rest = count % inLine; rest > 0) {
        music.GetScoreBar(startOf(count - rest))
            .SetRhsIndent((inLine - rest) * (width + gap), EditContext());
        LayOut(score);
    }
    for (int question = 0; question < count; ++question) {
        const int start = startOf(question);
        const int now = GetRightEnd(music, start + length - 1) - GetLeftEnd(music, start);
        Stretch(music, start, length, width - now);
    }
    LayOut(score);
}

// Only a single page with 3 lines or more is spread. It lays out first, as texts may have been
// added since the last layout.
void SpreadQuestions(Score& score) {
    constexpr int kEnough = 3;
    LayOut(score);
    if (score.GetPages().GetPageCount(kScore) == 1 &&
        score.GetPages().GetPage(kScore, 0)->GetSystemCount() >= kEnough)
        score.GetScoreOptions().SetMinHeightToJustify(0, EditContext());
}

// The rests stay in their bars, so the bars keep their contents and lengths; they just aren't
// shown.
void HideRests(const Music& music) {
    const EditContext edit;
    for (const auto& stave : music.Staves()) {
        for (const auto& bar : stave->Bars()) {
            for (Item* const item : bar->Items()) {
                const auto* chord = As<NoteRest>(item);
                const bool isRest =
                    item->TypeId() == TypeCode::BarRest || (chord && chord->IsRest());
                if (isRest) item->Hide(bar->Context(edit));
            }
        }
    }
}

void FillWithStaves(Score& score) {
    constexpr int kStep = 4;
    constexpr int kMostBars = 400;
    Music& music = score.GetMusic();
    const auto isBlank = [](const auto& bar) { return bar->IsEmptyInAllParts(); };
    // One bar with something in it, in any part, and the sheet is left alone.
    if (music.GetNumStaves() == 0 || !std::ranges::all_of(music.ScoreBars(), isBlank)) return;
    const EditContext edit;
    const int length = music.GetTimeSignatureInForce(music.GetNumBars()).GetBarLength();
    LayOut(score);
    const int pages = score.GetPages().GetPageCount(kScore);
    // Adds 4 bars at a time until they spill onto a page that wasn't there before. The limit ends
    // the loop if that never happens. New bars bring new rests, so these are hidden in each round,
    // before the layout.
    while (score.GetPages().GetPageCount(kScore) == pages && music.GetNumBars() < kMostBars) {
        music.AddBars(music.GetNumBars() + 1, kStep, length, edit);
        HideRests(music);
        LayOut(score);
    }
    // Pages count from 0, so this is the first new one. Everything from its first bar on goes,
    // which leaves the old last page full. It is null if the limit came first; then all bars stay.
    if (const Page* const next = score.GetPages().GetPage(kScore, pages)) {
        const int first = next->GetFirstBar();
        music.DeleteBars(first, music.GetNumBars() + 1 - first, edit);
    }
    LayOut(score);
    music.NotifyChanges(edit);
}

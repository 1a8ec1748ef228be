/*
 * Measures the lines that the user keeps together against the room on the page, and either lets
 * new bars join them or breaks them up. Widths come from the stored spacings of the bars, so
 * ReleaseFilledLines has changed bars respaced before it measures. Each KeptLines reads and sets
 * the breaks of one part, the one in its edit context.
 */
#include "score/edits/kept_lines.h"

#include "score/bars/bar_spacing.h"
#include "score/edits/respacer.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"

#include <algorithm>
#include <vector>

namespace {

// The lines of one part, or of the full score.
class KeptLines {
public:
    KeptLines(Music& music, const EditContext& edit) : music_(music), edit_(edit) {}

    void TakeIn(int firstNew, int lastNew);
    bool AreInLine(int first, int last) const; // one of them, with another bar
    void ReleaseFull(int from, int to);

private:
    BarBreak GetBreak(int bar) const { return music_.GetScoreBar(bar).GetOwnBreak(edit_.part); }
    // A kept line is a run of bars where this holds for each but the last.
    bool GoesOnAfter(int bar) const { return GetBreak(bar) == BarBreak::MiddleOfSystem; }
    void Replace(int first, int behind, BarBreak from, BarBreak to);
    // What its bars ask for, and what can't shrink, such as words.
    struct Width {
        int whole = 0;
        int solid = 0;
    };
    Width GetWidth(int first, int last) const;
    bool ReleaseIfFull(int first, int last);
    void ReleasePage(int first, int last, int lines);

    Music& music_;
    const EditContext edit_;
};

void KeptLines::Replace(int first, int behind, BarBreak from, BarBreak to) {
    // The bar `behind` is left out: ReleaseIfFull passes the last bar of the line there, whose own
    // break ends the line and has to stay.
    for (int bar = first; bar < behind; ++bar)
        if (GetBreak(bar) == from) music_.GetScoreBar(bar).SetBreakType(to, edit_);
}

// Empty bars of a part share a rest.
KeptLines::Width KeptLines::GetWidth(int first, int last) const {
    Width width;
    for (int bar = first; bar <= last; ++bar) {
        const BarSpacing& spacing = music_.GetScoreBar(bar);
        // The first bar of the range counts even when it is empty, since the shared rest needs its
        // room once.
        const bool isInMultirest = edit_.part != kFullScore && bar > first &&
                                   spacing.IsEmpty(edit_.part) &&
                                   music_.GetScoreBar(bar - 1).IsEmpty(edit_.part);
        if (isInMultirest) continue;
        const SpacingList& entries = spacing.GetSpacings(edit_.part);
        for (int i = 0; i < entries.Count(); ++i) {
            const Spacing& entry = entries[i];
            // Gaps at the barlines count in full as solid. Between them an entry counts no more
            // than its solid parts: a gap of 90 with 25 at the start and 15 at the end adds 90 to
            // whole and 40 to solid.
            const bool isAtBarline = i < 2 || i == entries.Count() - 1;
            const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
            width.whole += entry.GetGapBefore();
            width.solid +=
                isAtBarline ? entry.GetGapBefore() : std::min<int>(entry.GetGapBefore(), solid);
        }
    }
    return width;
}

bool KeptLines::ReleaseIfFull(int first, int last) {
    const Width width = GetWidth(first, last);
    // A room of 1200 takes up to 1400 in whole and 1260 in solid.
    const int room = GetRoomInLine(music_, edit_.part, first);
    // Notes can stand somewhat closer than they ask for, and words a little.
    const bool fits = width.whole <= room * 7 / 6 && width.solid <= room * 21 / 20;
    // Without room there is nothing to divide by below, so such lines stay as they are.
    if (fits || room <= 0) return false;
    Replace(first, last, BarBreak::MiddleOfSystem, BarBreak::None);
    // Rounded up: 1500 in a room of 1200 makes 2 lines.
    ReleasePage(first, last, (width.whole + room - 1) / room);
    return true;
}

// A locked page takes some lines more when its staves move closer together. For others it may end
// after any line.
void KeptLines::ReleasePage(int first, int last, int lines) {
    // First and last grow to the whole page, or to the ends of the score where no page break is
    // met.
    while (first > 1 && GetBreak(first - 1) != BarBreak::EndOfPage)
        --first;
    while (last < music_.GetNumBars() && GetBreak(last) != BarBreak::EndOfPage)
        ++last;
    int linesBefore = 0;
    for (int bar = first; bar <= last; ++bar)
        linesBefore += RankBreak(GetBreak(bar)) > 0;
    // The page is released when it grows by more than a third. Of 6 lines, one that becomes 3
    // gives 24 against 24 and the page stays locked; one that becomes 4 gives 27 against 24.
    if (3 * (linesBefore - 1 + lines) > 4 * linesBefore)
        Replace(first, last, BarBreak::EndOfSystem, BarBreak::EndOfSystemOrPage);
}

void KeptLines::TakeIn(int firstNew, int lastNew) {
    const bool beginsLine = firstNew == 1 || RankBreak(GetBreak(firstNew - 1)) > 0;
    if (!GoesOnAfter(beginsLine ? lastNew + 1 : firstNew - 1)) return;
    int first = firstNew;
    // The bar behind the new ones is measured with them: with bar 5 new between 4 and 6 of a kept
    // line, 4 to 6 are measured, and bar 5 is tied to 6 if they fit.
    int last = lastNew + 1;
    while (first > 1 && GoesOnAfter(first - 1))
        --first;
    while (last < music_.GetNumBars() && GoesOnAfter(last))
        ++last;

    if (!ReleaseIfFull(first, last))
        music_.GetScoreBar(lastNew).SetBreakType(BarBreak::MiddleOfSystem, edit_);
}

bool KeptLines::AreInLine(int first, int last) const {
    // Starts one bar earlier, as the break that ties the first bar to a line belongs to the bar
    // before it.
    for (int bar = std::max(first - 1, 1); bar <= last; ++bar)
        if (GoesOnAfter(bar)) return true;
    return false;
}

void KeptLines::ReleaseFull(int from, int to) {
    while (from > 1 && GoesOnAfter(from - 1))
        --from;
    for (int first = from; first <= to; ++first) {
        int last = first;
        while (last < music_.GetNumBars() && GoesOnAfter(last))
            ++last;
        if (last > first) ReleaseIfFull(first, last);
        first = last;
    }
}

} // namespace

int GetRoomInLine(const Music& music, int32_t part, int firstBar) {
    const MusicOptions& rules = music.GetEngravingRules();
    const int names = firstBar == 1 ? rules.GetStaffLeftMarginFullNames(part)
                                    : rules.GetStaffLeftMarginShortNames(part);
    return rules.GetPageW(part) - rules.GetPageLMargin(part) - rules.GetPageRMargin(part) - names -
           rules.GetPreInitClefW() - rules.GetInitClefW() - rules.GetPostInitsW();
}

void KeepBarsTogether(Music& music, int firstNew, int lastNew, const EditContext& edit) {
    const auto keepIn = [&](int32_t part) {
        KeptLines(music, EditContext(PartSelection(part), edit)).TakeIn(firstNew, lastNew);
    };
    keepIn(kFullScore); // parts can have taken its breaks over
    for (const int32_t part : music.GetParts().GetPartIds())
        keepIn(part);
}

void ReleaseFullLines(Music& music, const EditContext& edit) {
    KeptLines(music, edit).ReleaseFull(1, music.GetNumBars());
}

void ReleaseFilledLines(Music& music, int firstBar, int lastBar, const EditContext& edit) {
    std::vector<KeptLines> kept;
    for (const int32_t part : music.GetParts().GetPartIds()) {
        const KeptLines lines(music, EditContext(PartSelection(part), edit));
        if (lines.AreInLine(firstBar, lastBar)) kept.push_back(lines);
    }
    if (kept.empty()) return;
    Respacer respacer(music, edit);
    for (int bar = firstBar; bar <= lastBar; ++bar)
        respacer.UpdateBar(bar);
    for (KeptLines& lines : kept)
        lines.ReleaseFull(firstBar, lastBar);
}

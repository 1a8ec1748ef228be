/*
 * Decides whether a multirest begins at a bar of the part, and how far it reaches. Find asks
 * GetJoining about the first bar, tries a tacet run up to a final barline, and otherwise adds bars
 * while the answer stays Joins. GetJoining takes the strictest answer from the bar's breaks,
 * items, splits and line ends. Line ends are gathered once for each finder, so it must not be used
 * on after lines have changed.
 */
#include "layout/multirest_finder.h"

#include "layout/bar_questions.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/items/item.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/playback/repeat_instruction.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// A silent upbeat is empty all the same.
bool IsRestOfUpbeat(const Item& item, const Music& music, int bar) {
    const auto* const rest = As<NoteRest>(item);
    return rest && rest->IsRest() && IsIrregular(music, bar);
}

// The smallest answer of the items of a bar.
int AskItems(const StaveBase& stave, int bar, const StaveState& state, bool isFirst,
             const PartSelection& part, int best) {
    // The answer passed in is the upper limit and can only fall. 0 is Alone, which nothing can
    // undercut, so the search stops there; a missing bar gives it as well.
    const Bar* const asked = stave.GetBarAt(bar);
    if (!asked) return 0;
    for (const Item* item : asked->Items()) {
        if (best == 0) break;
        if (IsRestOfUpbeat(*item, stave.GetMusic(), bar)) continue;
        best = std::min(
            best, item->GetMultirestJoining(part, state, isFirst, item->IsHiddenIn(part), bar));
    }
    return best;
}

// "To Coda" is followed at the end of its bar, also where it stands over the start.
bool LeadsElsewhere(const Music& music, int bar, const PartSelection& part) {
    return std::ranges::any_of(
        music.GetSystemStave().GetBarAt(bar)->Items(), [&](const Item* item) {
            return !item->IsHiddenIn(part) && IsJump(*item, music) && WaitsForBarline(*item);
        });
}

} // namespace

// Source and staves are held by reference, so both must outlive the finder.
MultirestFinder::MultirestFinder(const LayoutSource& source)
    : source_(source), staves_(source.music.GetParts().GetPartStaves(source.part.part)) {}

std::optional<SystemStep> MultirestFinder::Find(int bar) const {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    // Without staves there is nothing to ask, and GetJoining needs a first one for the state of
    // the system stave.
    if (!options.GetShowMultiRests(part) || staves_.empty()) return std::nullopt;
    Joining joining = GetJoining(bar, bar);
    if (joining == Alone) return std::nullopt;

    // A tacet run is tried before the test for upbeats, so it can begin with one. It also passes
    // over breaks and items that would end or split a usual multirest, because CountTacetBars does
    // not ask GetJoining.
    const bool startsMovement = bar == 1 || EndsWith(source_.music, bar - 1, BarlineType::Final);
    if (options.GetUseTacetMultiRests(part) && startsMovement)
        if (const int count = CountTacetBars(bar)) return SystemStep{bar, bar + count - 1, true};

    // Players count no upbeat.
    if (IsIrregular(source_.music, bar)) return std::nullopt;
    // A bar that answers EndsMultirest is still taken in, one that answers Alone is not. From bar
    // 5, with bar 6 joining, the rest covers 5 to 7 if bar 7 ends it and 5 to 6 if bar 7 stands
    // alone. It can also be a single bar.
    int last = bar;
    while (joining == Joins && last < source_.LastBar() && !IsIrregular(source_.music, last + 1)) {
        joining = GetJoining(last + 1, bar);
        if (joining == Alone) break;
        ++last;
    }
    return SystemStep{bar, last};
}

MultirestFinder::Joining MultirestFinder::GetJoining(int bar, int firstBar) const {
    const PartSelection& part = source_.part;
    const BarSpacing& spacing = source_.music.GetScoreBar(bar);
    if (!IsSilent(bar) || spacing.GetPauseType() > 0) return Alone;
    const bool endsHere = spacing.EndsMultirest(part.part) ||
                          !(AllowedAfter(spacing, source_) & SystemContinues) ||
                          LeadsElsewhere(source_.music, bar, part);
    // The order Alone, EndsMultirest, Joins is needed here: answers are combined by taking the
    // smallest.
    int answer = endsHere ? EndsMultirest : Joins;

    const bool isFirst = bar == firstBar;
    const StaveState& systemState = staves_.front()->GetPartStateAtBar(part, bar);
    answer = AskItems(source_.music.GetSystemStave(), bar, systemState, isFirst, part, answer);
    for (const Stave* stave : staves_) {
        if (answer == Alone) return Alone;
        answer = AskItems(*stave, bar, stave->GetPartStateAtBar(part, bar), isFirst, part, answer);
    }
    // SplitsAt gives Alone rather than EndsMultirest because the split lies before this bar, which
    // can then start a multirest itself.
    if (answer == Alone || SplitsAt(bar, firstBar)) return Alone;
    // Line ends are looked up last, and only if they can still change the answer.
    return answer == Joins && EndsLineInside(bar) ? EndsMultirest : static_cast<Joining>(answer);
}

// A multirest stops where a line does, so that the line's length is right.
bool MultirestFinder::EndsLineInside(int bar) const {
    const auto endsOwnLine = [&](const StaveBase& stave) {
        const ItemList& items = stave.GetBarAt(bar)->Items();
        return std::any_of(items.begin(), items.end(), [&](const Item* item) {
            return item->IsLine() && !item->IsHiddenIn(source_.part) &&
                   !item->ChangesDrawState(static_cast<int16_t>(source_.music.GetBarLength(bar)));
        });
    };
    if (endsOwnLine(source_.music.GetSystemStave()) ||
        std::any_of(staves_.begin(), staves_.end(),
                    [&](const Stave* stave) { return endsOwnLine(*stave); }))
        return true;
    // The search goes through all the staves, so its result is kept for later bars.
    if (!lineEnds_) lineEnds_ = FindLineEnds();
    const int32_t start = source_.music.GetScoreBar(bar).GetStartPosition();
    // An end exactly at the bar's start belongs to the bar before, one exactly at its end to this
    // bar. With a start of 1024 and a length of 256, ends from 1025 to 1280 count.
    const auto next = std::upper_bound(lineEnds_->begin(), lineEnds_->end(), start);
    return next != lineEnds_->end() && *next <= start + source_.music.GetBarLength(bar);
}

// Of the lines that reach into another bar.
std::vector<int32_t> MultirestFinder::FindLineEnds() const {
    std::vector<int32_t> ends;
    const auto addEndsOf = [&](const StaveBase& stave) {
        for (const int index : stave.GetStateBars(1, source_.LastBar() + 1)) {
            const Bar& bar = *stave.GetBarAt(index);
            for (const Item* item : bar.Items())
                if (const auto* line = As<Line>(item); line && !item->IsHiddenIn(source_.part))
                    ends.push_back(line->GetEnd());
        }
    };
    addEndsOf(source_.music.GetSystemStave());
    for (const Stave* stave : staves_)
        addEndsOf(*stave);
    // The binary search in EndsLineInside needs them in order.
    std::sort(ends.begin(), ends.end());
    return ends;
}

bool MultirestFinder::SplitsAt(int bar, int firstBar) const {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    // The first bar is never split off, or no multirest could start at a bar where the rule
    // splits.
    if (!options.GetAutoSplitMultiRests(part) || bar == firstBar) return false;
    if (options.GetMultiRestSplittingRule(part) == ScoreOptions::SplitInGroups) {
        const int size = options.GetMultiRestSplittingGroupSize(part);
        // Groups are counted from the first bar of the rest: with a size of 4 and a start at bar
        // 3, splits come before bars 7 and 11. A size of 0 turns them off and is kept from the
        // division.
        return size > 0 && (bar - firstBar) % size == 0;
    }
    const int multiple = options.GetMultiRestSplittingMultiple(part);
    // Here the bar's number counts, not its place in the rest: a multiple of 10 splits before the
    // bars numbered 11 and 21, so the rests end with 10 and 20.
    return multiple > 0 && (source_.music.GetSystemStave().GetBarNumber(bar) - 1) % multiple == 0;
}

// Upbeats, and short bars that end a movement, can have rests of notes.
bool MultirestFinder::IsSilent(int bar) const {
    // The quick answer for an empty bar; otherwise every stave is searched, and rests alone do not
    // make a bar sound. What FindVisitors returns for the bar must be without notes too.
    if (source_.music.GetScoreBar(bar).IsEmpty(source_.part.part)) return true;
    const auto sounds = [](const Item* item) {
        const auto* const chord = As<NoteRest>(item);
        return chord && chord->HasNotes();
    };
    return std::ranges::all_of(staves_, [&](const Stave* stave) {
        const Bar& there = *stave->GetBarAt(bar);
        return std::ranges::none_of(there.Items(), sounds) &&
               std::ranges::none_of(FindVisitors(there, source_.part), sounds);
    });
}

// Silent bars up to a final barline; 0 when music or another song comes first.
int MultirestFinder::CountTacetBars(int bar) const {
    for (int i = bar; i <= source_.LastBar(); ++i) {
        if (!IsSilent(i)) return 0;
        // The first bar is left out, since a tacet run may itself begin a song.
        if (i > bar && BeginsSong(source_.music, i)) return 0;
        if (EndsWith(source_.music, i, BarlineType::Final)) return i - bar + 1;
    }
    // The music ended without a final barline, so this is no tacet, however silent the bars were.
    return 0;
}

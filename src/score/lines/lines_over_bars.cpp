/*
 * Adjusts the starts and lengths of lines so that they still meet their notes and barlines when
 * bars or notes are put in, removed or resized. Most of it first collects the lines that cross a
 * place, then changes their duration or moves them to another bar. EndsOnNote decides throughout
 * whether an end exactly at a boundary belongs to the note behind it or to the barline before it.
 * Order matters: lengthening and shortening work with the times before the bars change,
 * JoinEndings with those after. LineEnds and LinesOverNotes gather their lines before the change
 * and correct them after it.
 */
#include "score/lines/lines_over_bars.h"

#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/lines/line.h"
#include "score/lyrics/held_words.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <vector>

namespace {

// How far back JoinEndings looks for the start of an ending that stops before the new bars.
constexpr int kMostBarsOfEnding = 32;

void SetEnd(Line& line, int32_t end, const EditContext& edit) {
    // An end before the start gives a duration of 0, not a negative one.
    line.SetDuration(std::max(end - line.GetStart(), 0), line.GetBar()->Context(edit));
}

// Tuplets are left out, so nothing here stretches or moves them. The result is a list of its own,
// which lets callers move or remove lines of the bar while they go through it.
std::vector<Line*> FindLinesIn(const Bar& bar) {
    std::vector<Line*> lines;
    for (Item* const item : bar.Items())
        if (auto* line = As<Line>(item); line && item->TypeId() != TypeCode::Tuplet)
            lines.push_back(line);
    return lines;
}

// Those that begin before the bar and reach its first note, or further.
std::vector<Line*> FindLinesInto(const StaveBase& stave, int barIndex) {
    std::vector<Line*> lines;
    const int32_t start = stave.GetBarAt(barIndex)->GetStartPosition();
    const auto collect = [&](int index) {
        for (Line* const line : FindLinesIn(*stave.GetBarAt(index))) {
            const int32_t end = line->GetEnd();
            // With the bar at 1000, a slur that ends at 1000 reaches its first note, while a line
            // that lasts to the end of a sound merely stops at the barline.
            const bool reachesIn = end > start || (end == start && EndsOnNote(*line));
            if (reachesIn && line->GetStart() < start) lines.push_back(line);
        }
    };
    const std::span<const int> running = stave.GetStateBars(0, barIndex - 1);
    for (const int index : std::vector(running.begin(), running.end()))
        collect(index);
    collect(barIndex - 1); // what ends at the barline doesn't run on
    return lines;
}

// The first or the last chord that begins between two times, or -1.
enum class Which : bool { First, Last };
// The start time is included, the end time is not. Chords without notes are passed over. Both
// searches rely on the items of a bar being in order of time.
int32_t FindChord(const StaveBase& stave, uint8_t voices, int32_t from, int32_t to, Which which) {
    const Music& music = stave.GetMusic();
    int32_t found = -1;
    for (int i = music.PositionToBar(from).bar; i <= music.GetNumBars(); ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        if (bar.GetStartPosition() >= to) break;
        for (const Item* const item : bar.Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(voices)) continue;
            const int32_t start = item->GetStart();
            if (!chord->HasNotes() || start < from || start >= to) continue;
            // For the last chord the search goes on, and each later one replaces this.
            found = start;
            if (which == Which::First) return found;
        }
    }
    return found;
}

bool JoinsNotes(const Line& line) {
    const StaveBase& stave = line.GetBar()->GetStave();
    // One more than the end, because FindChord leaves out its upper limit and a chord right at the
    // end has to count.
    const int32_t end = line.GetEnd() + 1;
    const int32_t first = FindChord(stave, line.Voices(), line.GetStart(), end, Which::First);
    // The second search starts one behind the first chord, so that chord can't be found twice. A
    // line from 0 to 256 needs chords at two different times from 0 to 256.
    return first >= 0 && FindChord(stave, line.Voices(), first + 1, end, Which::First) >= 0;
}

// The last note goes, so the one before it becomes the last.
void EndBefore(Line& line, int32_t time, const EditContext& edit) {
    // Words have their own rule, and lines that follow the sound simply stop at the given time.
    if (auto* const word = As<LyricItem>(line)) return EndAtNoteBefore(*word, time, edit);
    if (!EndsOnNote(line)) return SetEnd(line, time, edit);
    const StaveBase& stave = line.GetBar()->GetStave();
    // The search begins behind the start, as a slur or glissando needs a second chord to end on.
    // If there is none before the time, the line is removed and must not be used by the caller
    // afterwards.
    const int32_t last = FindChord(stave, line.Voices(), line.GetStart() + 1, time, Which::Last);
    if (last >= 0) return SetEnd(line, last, edit);
    line.GetBar()->RemoveItem(line, edit);
}

// The end stays.
void MoveStart(Line& line, Bar& to, int32_t start, const EditContext& edit) {
    // Read before the line leaves its bar and gets a new position, since the duration below is
    // worked out from it.
    const int32_t end = line.GetEnd();
    // This pointer holds the line while it belongs to no bar.
    std::shared_ptr<Item> moved = line.GetBar()->DetachItem(line, edit);
    const BarEditContext context = to.Context(edit);
    // Positions count from the start of the bar. A line from 100 to 900 that moves to 400, in a
    // bar that starts at 300, gets position 100 and duration 500.
    line.SetPosition(static_cast<int16_t>(start - to.GetStartPosition()), context);
    line.SetDuration(end - start, context);
    to.InsertItem(std::move(moved), edit, false);
}

// The line begins in music that goes, and reaches over a place behind it.
void BeginAt(Line& line, const BarPlace& place, const EditContext& edit) {
    const StaveBase& stave = line.GetBar()->GetStave();
    const int32_t end = line.GetEnd();
    int32_t start = stave.GetBarAt(place.bar)->GetStartPosition() + place.position;
    // A line that ends by then stays where it is, and so does one that is nothing without its
    // first note.
    if (end <= start || HangsOnFirstNote(line)) return;
    // A slur takes the first chord from there on, but not the one it ends on. If that is the only
    // one left, the result is -1 and the slur isn't moved.
    if (EndsOnNote(line)) start = FindChord(stave, line.Voices(), start, end, Which::First);
    // The chord may lie in a later bar than the place, so its bar is looked up anew.
    if (start >= 0)
        MoveStart(line, *stave.GetBarAt(stave.GetMusic().PositionToBar(start).bar), start, edit);
}

template <typename Change>
void ForEachStave(Music& music, Change change) {
    change(music.GetSystemStave());
    for (const auto& stave : music.Staves())
        change(*stave);
}

} // namespace

bool EndsOnNote(const Line& line) {
    const int type = line.TypeId();
    return type == TypeCode::Slur || type == TypeCode::GlissandoLine || type == TypeCode::LyricItem;
}

bool HangsOnFirstNote(const Line& line) {
    const int type = line.TypeId();
    // Slurs are missing here although they end on notes: they can begin at another chord, as
    // BeginAt does with them.
    return type == TypeCode::GlissandoLine || type == TypeCode::LyricItem ||
           type == TypeCode::ArpeggioLine || type == TypeCode::Tuplet;
}

std::vector<Line*> FindLinesOver(const StaveBase& stave, int32_t time) {
    std::vector<Line*> lines;
    const auto collect = [&](int index) {
        // Both limits are strict, so a line that starts or ends exactly at this time doesn't
        // count.
        for (Line* const line : FindLinesIn(*stave.GetBarAt(index)))
            if (line->GetStart() < time && line->GetEnd() > time) lines.push_back(line);
    };
    // A time behind the music could give a bar that the stave has no entry for.
    const int last =
        std::min(stave.GetMusic().PositionToBar(time).bar, stave.GetNumBarEntries() - 1);
    std::ranges::for_each(stave.GetStateBars(0, last), collect);
    collect(last);
    return lines;
}

void LengthenLinesOver(Music& music, int bar, int32_t time, const EditContext& edit) {
    // Nothing leads into the first bar, and behind the last one there is no music to push on.
    if (bar < 2 || bar > music.GetNumBars()) return;
    ForEachStave(music, [&](const StaveBase& stave) {
        // A line from 500 to 2000 over a bar at 1000 gets 1000 more if that much is put in. It
        // then ends at 3000, where its last note will be.
        for (Line* const line : FindLinesInto(stave, bar))
            line->SetDuration(line->GetDuration() + time, line->GetBar()->Context(edit));
    });
}

void JoinEndings(Music& music, int firstBar, int count, const EditContext& edit) {
    const SystemStave& system = music.GetSystemStave();
    const int32_t start = music.GetBarStartPosition(firstBar);
    if (firstBar < 2 || firstBar + count > music.GetNumBars()) return;
    const auto isEnding = [](const Line* line) {
        return line->TypeId() == TypeCode::RepeatTimeLine;
    };
    // Brackets often stop a little before the barline.
    const auto endsHere = [&](const Line* line) {
        // One less than the end, so that an ending which stops right at the barline counts for the
        // bar before it.
        const int32_t end = line->GetEnd();
        return isEnding(line) && music.PositionToBar(std::max(end - 1, 0)).bar == firstBar - 1;
    };
    // The first one may have been deleted.
    bool followsEnding = FindEndRepeat(*system.GetBarAt(firstBar - 1));
    const int from = std::max(firstBar - kMostBarsOfEnding, 1);
    for (int i = from; i < firstBar && !followsEnding; ++i)
        followsEnding = std::ranges::any_of(FindLinesIn(*system.GetBarAt(i)), endsHere);
    if (!followsEnding) return;
    // The ending now stands behind the new bars. MoveStart keeps its end, so it grows by just
    // these bars.
    for (Line* const line : FindLinesIn(*system.GetBarAt(firstBar + count)))
        if (isEnding(line) && line->Position() <= 0)
            MoveStart(*line, *system.GetBarAt(firstBar), start, edit);
}

void ShortenLinesOver(Music& music, int firstBar, int count, const EditContext& edit) {
    const int behind = firstBar + count;
    const int32_t start = music.GetBarStartPosition(firstBar);
    const int32_t end = music.GetBarStartPosition(behind);
    ForEachStave(music, [&](const StaveBase& stave) {
        for (Line* const line : FindLinesInto(stave, firstBar)) {
            const int32_t lineEnd = line->GetEnd();
            // A slur to the first note behind the bars goes on too, as that note stays.
            const bool goesOn = lineEnd > end || (lineEnd == end && EndsOnNote(*line));
            if (goesOn && behind <= music.GetNumBars())
                SetEnd(*line, lineEnd - (end - start), edit);
            else
                EndBefore(*line, start, edit);
        }
        // Nothing is left behind the last bars for a line to begin at.
        if (behind > music.GetNumBars()) return;
        for (int i = firstBar; i < behind; ++i)
            for (Line* const line : FindLinesIn(*stave.GetBarAt(i)))
                BeginAt(*line, {behind, 0}, edit);
    });
}

void BeginLinesBehind(const StaveBase& stave, const BarPlace& from, const BarPlace& behind,
                      const EditContext& edit) {
    const Music& music = stave.GetMusic();
    if (behind.bar > music.GetNumBars()) return;
    const int32_t start = music.GetBarStartPosition(from.bar) + from.position;
    const int32_t end = music.GetBarStartPosition(behind.bar) + behind.position;
    // Both outer bars are searched, since the passage may begin or end within a bar. The times
    // then sort out which lines begin in it.
    for (int i = from.bar; i <= behind.bar; ++i)
        for (Line* const line : FindLinesIn(*stave.GetBarAt(i)))
            if (line->GetStart() >= start && line->GetStart() < end) BeginAt(*line, behind, edit);
}

LinesOverNotes::LinesOverNotes(const Bar& bar, uint8_t voice, int from, int to) : bar_(bar) {
    // One behind the first position, because the note there is the one that stays and becomes
    // longer.
    const int32_t behindFirst = bar.GetStartPosition() + from + 1;
    const int32_t end = bar.GetStartPosition() + to;
    areNotesSwallowed_ = FindChord(bar.GetStave(), voice, behindFirst, end, Which::First) >= 0;
    if (!areNotesSwallowed_) return;
    for (const Line* const line : FindLinesIn(bar)) {
        // Words are left to EndWordsAtNotes in FitToNotes.
        const bool isOnNotes = EndsOnNote(*line) && line->TypeId() != TypeCode::LyricItem;
        if (!isOnNotes || !line->SharesVoice(voice)) continue;
        const int32_t first = std::max(line->GetStart(), behindFirst);
        const int32_t last = std::min(line->GetEnd() + 1, end);
        // Only lines that join two notes now are kept. One that joins nothing beforehand isn't
        // removed later on account of this change.
        if (FindChord(bar.GetStave(), voice, first, last, Which::First) >= 0 && JoinsNotes(*line))
            lines_.push_back(bar.Items().Share(line));
    }
}

void LinesOverNotes::FitToNotes(const EditContext& edit) const {
    if (areNotesSwallowed_)
        EndWordsAtNotes(bar_.GetStave(), bar_.GetIndex(), bar_.GetIndex(), edit);
    // A line may have left its bar in the meantime; then there is nothing to remove.
    for (const std::shared_ptr<Item>& line : lines_)
        if (Bar* const bar = line->GetBar(); bar && !JoinsNotes(static_cast<const Line&>(*line)))
            bar->RemoveItem(*line, edit);
}

void InterruptLine(Line& line, int32_t from, int32_t to, const EditContext& edit) {
    const int32_t end = line.GetEnd();
    // Nothing to interrupt if the gap is empty or begins where the line has already ended.
    if (from >= std::min(to, end)) return;
    const StaveBase& stave = line.GetBar()->GetStave();
    const BarPlace place = stave.GetMusic().PositionToBar(to);
    if (end > to && place.bar <= stave.GetMusic().GetNumBars()) {
        // The copy takes what lies behind the gap. A line from 0 to 1000 that is interrupted from
        // 300 to 500 ends at 300, and its copy lasts from 500 to 1000.
        std::shared_ptr<Item> rest = line.Clone();
        rest->StorePosition(static_cast<int16_t>(place.position));
        static_cast<Line&>(*rest).SetDurationRaw(end - to);
        stave.GetBarAt(place.bar)->InsertItem(std::move(rest), edit, false);
    }
    SetEnd(line, from, edit);
}

LineEnds::LineEnds(const Music& music, int firstBar, int endBar) {
    const int32_t start = music.GetBarStartPosition(firstBar);
    const auto collect = [&](const StaveBase& stave, int index) {
        for (Line* const line : FindLinesIn(*stave.GetBarAt(index))) {
            const int32_t end = line->GetEnd();
            // Lines without length, and those over by the start of the first bar, don't depend on
            // the new lengths.
            if (line->GetDuration() == 0 || end <= start) continue;
            if (EndsOnNote(*line)) {
                ends_.push_back({line, music.PositionToBar(end)});
                continue;
            }
            // Looking one before the end keeps an end at the barline in the bar it closes. With
            // bars of 1000, an end at 2000 gives position 999 in the second bar, then 1000, which
            // is its length and is stored as kBarEnd.
            BarPlace place = music.PositionToBar(end - 1);
            const bool isBarline =
                ++place.position == music.GetBarLength(std::min(place.bar, music.GetNumBars()));
            if (isBarline) place.position = kBarEnd;
            ends_.push_back({line, place});
        }
    };
    const auto collectAll = [&](const StaveBase& stave) {
        // Lines from earlier bars that run on come first, then those of the changed bars, without
        // endBar itself.
        const std::span<const int> before = stave.GetStateBars(0, firstBar);
        for (const int index : std::vector(before.begin(), before.end()))
            collect(stave, index);
        for (int index = firstBar; index < endBar; ++index)
            collect(stave, index);
    };
    collectAll(music.GetSystemStave());
    for (const auto& stave : music.Staves())
        collectAll(*stave);
}

void LineEnds::Restore(const EditContext& edit) const {
    for (const auto& [line, place] : ends_) {
        const Music& music = line->GetBar()->GetStave().GetMusic();
        const int length = place.bar <= music.GetNumBars() ? music.GetBarLength(place.bar) : 0;
        // An end at the barline follows the new length, others stay at their position if it still
        // exists. In a bar cut from 1000 to 750, kBarEnd and 900 both become 750, while 500
        // remains.
        const int position =
            place.position == kBarEnd ? length : std::min<int>(place.position, length);
        SetEnd(*line, music.GetBarStartPosition(place.bar) + position, edit);
    }
}

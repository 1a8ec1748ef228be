/*
 * Decides what the rhythm of a bar looks like in one view when some of its notes are cues. HasCue
 * is the common test: it tells items that are hidden because of a cue from those hidden for other
 * reasons. GetRestsBehindCues builds on the other checks and fills the time that cues leave empty
 * in the score with rests written by the meter.
 */
#include "score/engraving/shown_rhythm.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/notes/rhythm_notation.h"
#include "score/notes/tuplet_list.h"
#include "score/staves/stave_base.h"

#include <algorithm>

// Small notes that only parts show. Others are the part's own music, such as the answers to a
// question, or rests that the score leaves out.
static bool IsCueNote(const Item& item, int32_t part) {
    const auto* chord = As<NoteRest>(item);
    if (!chord || item.GetVisibility(part) != ItemVisibility::PartsOnly) return false;
    const PartMap<bool>& isSmall = chord->CueNoteSize();
    // Small size in a single part is enough, even where the default is full size. Rests are never
    // cues themselves.
    return chord->HasNotes() &&
           (isSmall.Default() || std::ranges::any_of(isSmall.Overrides(), [](const auto& entry) {
                return entry.value;
            }));
}

static bool HasCue(const Bar& bar, int32_t part) {
    return std::ranges::any_of(bar.Items(),
                               [part](const Item* item) { return IsCueNote(*item, part); });
}

bool IsOnlyElsewhere(const Item& item, const PartSelection& part) {
    if (!item.IsHiddenIn(part) || item.GetVisibility(part.part) == ItemVisibility::Hidden)
        return false;
    // Items without rhythm need no cue to count as shown elsewhere. A note or rest does, and
    // without one in its bar it keeps its room.
    return !item.IsRhythmic() || (item.GetBar() && HasCue(*item.GetBar(), part.part));
}

bool IsInVoice(const Item& item, const PartSelection& part) {
    const auto* rhythm = As<RhythmItem>(item);
    if (!rhythm) return false;
    if (!item.IsHiddenIn(part)) return true;
    return rhythm->NoteCount() == 0 && item.GetVisibility(part.part) == ItemVisibility::Hidden;
}

bool HasOnlyCues(const Bar& bar, const PartSelection& part) {
    const auto isSeen = [&](const Item* item) {
        return item->IsRhythmic() && !item->IsHiddenIn(part);
    };
    // One visible note or rest of any voice is enough to make this false.
    return part.part == kFullScore && HasCue(bar, kFullScore) &&
           std::ranges::none_of(bar.Items(), isSeen);
}

// Whether a tuplet goes on from the item to notes that the view shows, or comes from them.
static bool SharesTuplet(const Item& cue, const Bar& bar, const PartSelection& part) {
    const TupletList tuplets = bar.BuildTupletList(cue.Position(), cue.Voices());
    return !tuplets.IsEmpty() && std::ranges::any_of(bar.Items(), [&](const Item* item) {
        // Of nested tuplets the outermost counts, so a cue in an inner one is still tied to
        // visible notes elsewhere in the outer one.
        const TupletSpan& tuplet = tuplets.Outermost();
        return item->IsMainRhythm() && item->SharesVoice(cue.Voices()) && !item->IsHiddenIn(part) &&
               item->Position() >= tuplet.position && item->Position() < tuplet.end;
    });
}

std::vector<RestBehindCue> GetRestsBehindCues(const Bar& bar, const PartSelection& part) {
    if (part.part != kFullScore || !HasCue(bar, kFullScore) || HasOnlyCues(bar, part)) return {};
    // Whether something visible sounds during the cue. Touching is not enough: for a cue from 256
    // to 512, a note that ends at 256 leaves it empty, while one that ends at 384 fills it. Grace
    // notes take no time, and a visible rhythmic item that isn't a NoteRest fills the whole bar.
    const auto isFilled = [&](int start, int end) {
        return std::ranges::any_of(bar.Items(), [&](const Item* item) {
            if (!item->IsRhythmic() || item->IsHiddenIn(part)) return false;
            const auto* chord = As<NoteRest>(item);
            return !chord || (!chord->IsGraceNote() && item->Position() < end &&
                              bar.GetNoteRestEnd(*chord) > start);
        });
    };
    const RhythmNotation notation(bar.GetStave().GetMusic().GetMeter(bar.GetIndex()),
                                  bar.GetLength());
    std::vector<RestBehindCue> rests;
    // The empty stretch not yet written out. Cues from 0 to 256 and from 256 to 512 grow it to 0
    // to 512, and one at 768 writes that out and opens a new stretch. This relies on the items
    // coming in order of position.
    int from = 0;
    int to = 0;
    const auto add = [&] {
        for (const RhythmNotation::Piece& rest : notation.GetRests(from, to))
            rests.push_back({rest.position, rest.GetEnd(), rest.value});
        from = to;
    };
    for (const Item* item : bar.Items()) {
        if (!item->IsMainRhythm() || !IsOnlyElsewhere(*item, part)) continue;
        const auto& chord = static_cast<const NoteRest&>(*item);
        const int start = chord.Position();
        const int end = bar.GetNoteRestEnd(chord);
        // A cue that is covered only in part gets no rest at all.
        if (isFilled(start, end)) continue;
        // Rests written by the meter wouldn't fit the tuplet, so here the rest takes over the
        // place and value of the cue. What was pending goes first to keep the rests in order, and
        // the next stretch starts behind this one.
        if (SharesTuplet(chord, bar, part)) {
            add();
            rests.push_back({start, end, NoteValue::FromDuration(chord.GetDuration())});
            from = to = std::max(to, end);
            continue;
        }
        if (start > to) {
            add();
            from = start;
        }
        to = std::max(to, end);
    }
    // The last stretch has no later cue to write it out.
    add();
    return rests;
}

bool ShowsCue(const Bar& bar, const PartSelection& part) {
    return part.part != kFullScore && HasCue(bar, part.part);
}

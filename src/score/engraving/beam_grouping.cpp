// Which notes a beam joins.
#include "score/engraving/beam_grouping.h"

#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/engraving/stem_length.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kVoices = 4;

// A note needs flags and a stem, a rest needs flags and a caller that lets beams go on over rests.
// The user's setting against beams holds for both.
bool CanBeBeamed(const EngravedChord& chord, BeamsOverRests overRests) {
    const NoteRest& noteRest = chord.Item();
    return CountFlags(noteRest) > 0 && noteRest.Beam() != BeamSetting::None &&
           (noteRest.IsRest() ? overRests == BeamsOverRests::GoOn : chord.hasStem);
}

// A beam goes over the next barline, unless the music goes on elsewhere. Where its voice has a bar
// of rest, it ends.
bool CanReach(const EngravedChord& from, const EngravedChord& chord) {
    if (from.bar == chord.bar) return true;
    const int bar = chord.bar->GetIndex();
    const Music& music = chord.bar->GetStave().GetMusic();
    // Only the next bar will do. As the chord is compared with the last member of the group, a
    // beam can still cross several barlines, one after the other.
    return bar == from.bar->GetIndex() + 1 && FindBarBeforeEndings(music, bar) == 0 &&
           GoesOnWith(music, bar);
}

// Beams join what is shown: hidden notes are spaces under them, and have beams of their own.
struct OpenBeams {
    BeamGroup shown;
    BeamGroup hidden;

    bool CanReach(const EngravedChord& chord) const {
        // Hidden notes count for the reach only while no shown note is open.
        const BeamGroup& group = shown.empty() ? hidden : shown;
        return group.empty() || ::CanReach(*group.back(), chord);
    }
    void Add(EngravedChord& chord) {
        // A rest has no say of its own: it joins the hidden group only if that one alone is open.
        // With a shown note, a rest, a hidden note and a shown note, the rest first joins the
        // shown group, is dropped again when the hidden note comes, and the two shown notes still
        // share a beam.
        const bool isRest = chord.Item().IsRest();
        const bool isAmongHidden = isRest ? shown.empty() && !hidden.empty() : chord.isHidden;
        // No beam goes on to rests before a hidden note.
        while (isAmongHidden && !shown.empty() && shown.back()->Item().IsRest())
            shown.pop_back();
        (isAmongHidden ? hidden : shown).push_back(&chord);
    }
};

int CountChords(const BeamGroup& group) {
    return static_cast<int>(std::count_if(group.begin(), group.end(), [](const EngravedChord* one) {
        return one->Item().HasNotes();
    }));
}

} // namespace

bool StartsTremolo(const EngravedChord& chord) {
    return chord.layout.tremolo == TremoloEnd::First;
}

int CountBeams(const BeamGroup& group, const EngravedChord& chord) {
    // The strokes are taken from the first chord but count for each member. A pair with one flag
    // each and two strokes has three beams at both stems.
    const int strokes = StartsTremolo(*group.front()) ? group.front()->Item().DoubleTremolos() : 0;
    return CountFlags(chord.Item()) + strokes;
}

int CountLevels(const BeamGroup& group) {
    int levels = 1;
    for (const EngravedChord* const chord : group)
        if (chord->Item().HasNotes()) levels = std::max(levels, CountBeams(group, *chord));
    return levels;
}

const EngravedChord& FirstChord(const BeamGroup& group) {
    // The result is dereferenced unchecked, so the group must contain a note. FindBeamGroups keeps
    // only groups with two or more.
    return **std::find_if(group.begin(), group.end(),
                          [](const EngravedChord* one) { return one->Item().HasNotes(); });
}

const EngravedChord& LastChord(const BeamGroup& group) {
    return **std::find_if(group.rbegin(), group.rend(),
                          [](const EngravedChord* one) { return one->Item().HasNotes(); });
}

bool SpansStaves(const BeamGroup& group) {
    const int shift = FirstChord(group).shift;
    return std::any_of(group.begin(), group.end(), [&](const EngravedChord* chord) {
        return chord->Item().HasNotes() && chord->shift != shift;
    });
}

// Goes through the chords once, in their order, with a pair of open groups for each voice and
// another for its grace notes. The groups hold pointers into the span, so its elements must not
// move while the groups are in use. They are returned in the order in which they closed, which
// need not be that of their first notes.
std::vector<BeamGroup> FindBeamGroups(std::span<EngravedChord> chords, BeamsOverRests overRests) {
    std::vector<BeamGroup> groups;
    std::array<OpenBeams, 2 * kVoices> open;
    const auto close = [&](BeamGroup& group) {
        // A single note keeps its flags, however many rests are beside it. The clear after the
        // move makes the vector fit for the next group.
        if (CountChords(group) > 1) groups.push_back(std::move(group));
        group.clear();
    };
    const auto closeBoth = [&](OpenBeams& beams) {
        close(beams.shown);
        close(beams.hidden);
    };
    for (EngravedChord& chord : chords) {
        const NoteRest& noteRest = chord.Item();
        // A negative index, for want of a single voice, counts as the first voice.
        const int voice = std::max(noteRest.GetSingleVoiceIndex(), 0);
        OpenBeams& graceNotes = open[voice + kVoices]; // they belong to one note
        // An ordinary note or rest ends the grace notes of its voice, but a grace note leaves the
        // ordinary group open, so that the main beam passes over it.
        if (!noteRest.IsGraceNote()) closeBoth(graceNotes);
        OpenBeams& beams = noteRest.IsGraceNote() ? graceNotes : open[voice];

        // A tremolo between two notes joins them, whatever their value.
        const TremoloEnd tremolo = chord.layout.tremolo;
        const bool canBeBeamed = tremolo != TremoloEnd::None || CanBeBeamed(chord, overRests);
        // The second note of a tremolo joins the first unconditionally, and the first one always
        // begins anew. Others go on only if no gap, no start set by the user and no unreachable
        // barline is in the way.
        const bool goesOn = tremolo == TremoloEnd::Second ||
                            (tremolo == TremoloEnd::None && canBeBeamed && !chord.isBehindGap &&
                             noteRest.Beam() != BeamSetting::Start && beams.CanReach(chord));
        // Closing comes before adding, so a chord that starts a beam isn't caught in the old one.
        // A chord that can't be beamed closes the group and joins none.
        if (!goesOn) closeBoth(beams);
        if (canBeBeamed) beams.Add(chord);
        // Closed after adding, so that nothing follows into the pair of a tremolo.
        if (tremolo == TremoloEnd::Second) closeBoth(beams);
    }
    for (OpenBeams& beams : open)
        closeBoth(beams);
    for (const BeamGroup& group : groups) {
        bool isSlashed = false; // one slash goes through the whole group
        for (EngravedChord* chord : group) {
            chord->isBeamed = chord->Item().HasNotes();
            // The first slash stays and those of later chords are cleared, while chords outside
            // the groups keep theirs.
            chord->hasSlash = chord->hasSlash && !isSlashed;
            isSlashed = isSlashed || chord->hasSlash;
        }
    }
    return groups;
}

void ChooseDirection(const BeamGroup& group) {
    if (SpansStaves(group)) {
        int lowest = FirstChord(group).shift;
        for (const EngravedChord* chord : group)
            if (chord->Item().HasNotes()) lowest = std::min(lowest, chord->shift);
        for (EngravedChord* chord : group) {
            if (chord->Item().IsRest()) continue;
            // Negative is up. Notes on the lowest stave point up and those on the staves above it
            // point down, so the stems meet between them. Forced and flipped directions are not
            // consulted here.
            chord->layout.direction = chord->shift == lowest ? -1 : 1;
            PlaceHeadsAtStem(chord->layout);
        }
        return;
    }
    int direction = 0;
    int forced = 0;
    bool isFlipped = false;
    for (const EngravedChord* chord : group) {
        const ChordLayout& layout = chord->layout;
        // If several chords are forced, the last one decides.
        if (layout.unflipped == StemDirection::kForcedUp ||
            layout.unflipped == StemDirection::kForcedDown)
            forced = layout.unflipped;
        // A flip shows only as a difference between the two directions, and the loop at the end
        // overwrites one of them. So the group must come with fresh layouts: after a first call, a
        // note that merely followed the others would pass for a flipped one.
        isFlipped = isFlipped || layout.direction != layout.unflipped;
        direction += layout.unflipped;
    }
    // A flip turns the whole group, whichever way its single notes would point.
    if (isFlipped) {
        // The flip is against what the group would have done unflipped. Directions of -3 and 1 add
        // up to -2, so the group was up and turns down; a sum of 0 counts as down and turns up.
        const bool wasUp = (forced != 0 ? forced : direction) < 0;
        direction = wasUp ? StemDirection::kFlippedDown : StemDirection::kFlippedUp;
    } else if (forced != 0) {
        direction = forced;
    }

    for (EngravedChord* chord : group) {
        if (chord->Item().IsRest()) continue;
        chord->layout.direction = direction;
        PlaceHeadsAtStem(chord->layout);
    }
}

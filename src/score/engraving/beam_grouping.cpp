// Which notes a beam joins.
#include "score/engraving/beam_grouping.h"

#include "score/engraving/stem_length.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kVoices = 4;

bool CanBeBeamed(const EngravedChord& chord, BeamsOverRests overRests) {
    const NoteRest& noteRest = chord.Item();
    return CountFlags(noteRest) > 0 && noteRest.Beam() != BeamSetting::None &&
           (noteRest.IsRest() ? overRests == BeamsOverRests::GoOn : chord.hasStem);
}

int CountChords(const BeamGroup& group) {
    return static_cast<int>(std::count_if(group.begin(), group.end(), [](const EngravedChord* one) {
        return one->Item().HasNotes();
    }));
}

} // namespace

bool StartsTremolo(const EngravedChord& chord) {
    return chord.Item().HasNotes() && chord.Item().DoubleTremolos() > 0;
}

int CountBeams(const BeamGroup& group, const EngravedChord& chord) {
    const int strokes = StartsTremolo(*group.front()) ? group.front()->Item().DoubleTremolos() : 0;
    return CountFlags(chord.Item()) + strokes;
}

const EngravedChord& FirstChord(const BeamGroup& group) {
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

std::vector<BeamGroup> FindBeamGroups(std::span<EngravedChord> chords, BeamsOverRests overRests) {
    std::vector<BeamGroup> groups;
    std::array<BeamGroup, 2 * kVoices> open;
    const auto close = [&](BeamGroup& group) {
        if (CountChords(group) > 1) groups.push_back(std::move(group));
        group.clear();
    };
    for (EngravedChord& chord : chords) {
        const NoteRest& noteRest = chord.Item();
        const int voice = std::max(noteRest.GetSingleVoiceIndex(), 0);
        BeamGroup& group = open[voice + (noteRest.IsGraceNote() ? kVoices : 0)];
        // A tremolo between two notes joins them, whatever their value.
        if (chord.endsTremolo) {
            group.push_back(&chord);
            close(group);
            continue;
        }
        const bool isAlone = !group.empty() && StartsTremolo(*group.front()); // before a barline
        if (isAlone || StartsTremolo(chord)) close(group);
        if (StartsTremolo(chord)) {
            group.push_back(&chord);
            continue;
        }
        // Grace notes belong to one note.
        BeamGroup& graceNotes = open[voice + kVoices];
        if (&group != &graceNotes) close(graceNotes);

        const bool canBeBeamed = CanBeBeamed(chord, overRests);
        if (!canBeBeamed || noteRest.Beam() == BeamSetting::Start) close(group);
        if (canBeBeamed) group.push_back(&chord);
    }
    std::for_each(open.begin(), open.end(), close);
    for (const BeamGroup& group : groups) {
        bool isSlashed = false; // one slash goes through the whole group
        for (EngravedChord* chord : group) {
            chord->isBeamed = chord->Item().HasNotes();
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
        if (layout.unflipped == StemDirection::kForcedUp ||
            layout.unflipped == StemDirection::kForcedDown)
            forced = layout.unflipped;
        isFlipped = isFlipped || layout.direction != layout.unflipped;
        direction += layout.unflipped;
    }
    // A flip turns the whole group, whichever way its single notes would point.
    if (isFlipped) {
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

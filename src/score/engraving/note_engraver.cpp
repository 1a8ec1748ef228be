/*
 * Collects the chords of staves and settles where their stems, beams, dots and articulations go
 * before anything is painted. Add engraves one chord at a time; once all are in, PlaceTogether
 * takes the staves through the same steps side by side, because chords can stand on each other's
 * staves and beams can meet. The steps depend on their order: directions come before columns,
 * columns before stems, and final stems before dots and signs. The stages share the chords of each
 * engraver by pointer, through its beams, its list of standing chords and the links between chords
 * with a common stem.
 */
#include "score/engraving/note_engraver.h"

#include "score/bars/bar.h"
#include "score/engraving/beams_between_staves.h"
#include "score/engraving/beams_of_voices.h"
#include "score/engraving/chord_columns.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tab_rhythm.h"
#include "score/engraving/tie_placement.h"
#include "score/housestyle/note_style.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

// Two chords at one stem show each sign once, those of the second beyond those of the first.
void PutBeyondSigns(const EngravedChord& first, const EngravedChord& second,
                    const EngravingStyles& styles, ArticulationAnchor& anchor) {
    const auto marksAbove = [&](const EngravedChord& chord) {
        return FindMarksAbove(chord.layout, chord.staveType, styles);
    };
    const auto marksBelow = [&](const EngravedChord& chord) {
        return GetShownArticulations(chord.Item()) & ~marksAbove(chord);
    };
    // A sign is dropped from the second chord only if both have it on the same side; one that is
    // above here and below there is shown twice.
    anchor.shownBefore = static_cast<uint16_t>((marksAbove(first) & marksAbove(second)) |
                                               (marksBelow(first) & marksBelow(second)));
    // The outermost sign of the first chord serves as the stem end of the second, so the first
    // needs its articulations placed before this.
    anchor.stemEnd = first.layout.IsStemUp() ? first.articulations.top : first.articulations.bottom;
}

} // namespace

void NoteEngraver::Add(const NoteRest& noteRest, int x, const StaveState& state) {
    const Bar& bar = *state.GetBar();
    const PartSelection& part = styles_.GetPart();
    const ChordSurroundings around = surroundings_.Find(noteRest, bar);
    const DrawnStave* const own = FindDrawn(staves_, state.GetStave());
    // Without its own stave among the drawn ones there is no distance to measure, so the chord is
    // engraved at home even if it would go elsewhere.
    const DrawnStave* const host = own ? FindDrawn(staves_, FindHost(noteRest, part)) : nullptr;
    // Later steps keep pointers into chords_, which can move when it grows, so each chord has to
    // be added before PlaceTogether.
    EngravedChord& chord = chords_.emplace_back(
        host ? EngraveChord(noteRest, GetStateWhereShown(noteRest, part), styles_, around)
             : EngraveChord(noteRest, state, styles_, around));
    chord.x = x;
    chord.homeSize = painter_.GetYSize();
    chord.isBehindGap = (leftOut_ & noteRest.Voices()) != 0;
    // Only the first chord of a voice after a gap is marked. With voices 1 and 3 left out, the
    // bits are 5; a chord of voice 1 takes its bit and leaves 4.
    leftOut_ &= static_cast<uint8_t>(~noteRest.Voices());
    chord.meetsOtherHand = !host && around.free != 0;
    if (!host) return;
    chord.shift = host->y - own->y;
    chord.signsThere = host->signs;
}

void NoteEngraver::PlaceTogether(std::span<NoteEngraver* const> staves) {
    for (NoteEngraver* const stave : staves) {
        stave->FindBeams();
        stave->standing_.clear();
        for (EngravedChord& chord : stave->chords_)
            if (!chord.IsVisitor()) stave->standing_.push_back(&chord);
    }
    // This needs a loop of its own: visitors go into the lists of other engravers, and the loop
    // above would still clear some of those.
    for (NoteEngraver* const stave : staves)
        stave->SendToHosts(staves);
    for (NoteEngraver* const stave : staves) {
        for (EngravedChord* const chord : stave->standing_)
            chord->standing = &stave->standing_;
        PlaceColumns(stave->standing_, stave->styles_);
    }
    std::vector<PlacedBeam> beams;
    for (NoteEngraver* const stave : staves) {
        stave->JoinBeams();
        stave->PlaceStems();
        const DrawnStave* const drawn = FindDrawn(stave->staves_, stave->stave_);
        for (BeamGroup& group : stave->beams_) {
            const EngravedChord& first = FirstChord(group);
            // The pointers to the groups stay valid because JoinBeams has already removed what it
            // drops from this stave.
            if (drawn && first.hasStem && !first.isHidden) beams.push_back({&group, drawn->y});
        }
    }
    if (!beams.empty()) {
        const NoteEngraver& any = *staves.front();
        PartVoices(beams, any.styles_); // the others make way for those of a stave
        KeepBeamsOffOssias(beams, any.staves_, any.styles_);
        PartBeams(beams, any.styles_);
    }
    // Parting the beams can still move stems, so common ones are joined only now.
    for (NoteEngraver* const stave : staves)
        stave->ShareStems();
    // Rests make way for notes and their signs, those of inner voices for those of outer ones.
    const auto place = [&](auto isNow) {
        for (NoteEngraver* const stave : staves)
            for (EngravedChord& chord : stave->chords_)
                if (isNow(chord.Item())) stave->PlaceSigns(chord);
    };
    // The bits of the first two voices.
    constexpr uint8_t outerVoices = 3;
    // The ends of all stems have to be known here, since a dot can meet the flag of another chord.
    for (NoteEngraver* const stave : staves)
        for (EngravedChord& chord : stave->chords_)
            stave->KeepDotsFromFlags(chord);
    place([](const NoteRest& item) { return item.HasNotes(); });
    place([](const NoteRest& item) { return item.IsRest() && item.SharesVoice(outerVoices); });
    place([](const NoteRest& item) { return item.IsRest() && !item.SharesVoice(outerVoices); });
}

void NoteEngraver::FindBeams() {
    beams_ =
        FindBeamGroups(chords_, styles_.Rules().GetAllowBeamsAfterRests() ? BeamsOverRests::GoOn
                                                                          : BeamsOverRests::End);
    for (const BeamGroup& group : beams_)
        ChooseDirection(group);
}

// Where nobody draws the stave that they visit, they are placed alone.
void NoteEngraver::SendToHosts(std::span<NoteEngraver* const> staves) {
    std::vector<NoteEngraver*> hosts;
    for (EngravedChord& chord : chords_) {
        if (!chord.IsVisitor()) continue;
        const auto there = std::ranges::find(staves, chord.stave, &NoteEngraver::stave_);
        NoteEngraver& host = there == staves.end() ? *this : **there;
        host.standing_.push_back(&chord);
        // Each host is noted once and sorted after all of its visitors have arrived.
        if (std::ranges::find(hosts, &host) == hosts.end()) hosts.push_back(&host);
    }
    for (NoteEngraver* const host : hosts)
        std::ranges::stable_sort(host->standing_, {}, GetPlace);
}

// Two voices at common stems have one beam. Where a beam has stems of its own, too, it keeps all.
void NoteEngraver::JoinBeams() {
    const auto hasOwner = [](const EngravedChord* chord) {
        return chord->Item().IsRest() || chord->sharesStemOf;
    };
    std::erase_if(beams_, [&](const BeamGroup& group) {
        // Nothing in such a group has a stem of its own, so the beam of the owners is enough.
        if (std::ranges::all_of(group, hasOwner)) return true;
        // One chord with its own stem keeps the whole beam, so the others give up their common
        // stems; both ends of each link have to be cleared.
        for (EngravedChord* const chord : group) {
            if (!chord->sharesStemOf) continue;
            chord->sharesStemOf->stemSharer = nullptr;
            chord->sharesStemOf = nullptr;
        }
        return false;
    });
}

void NoteEngraver::ShareStems() {
    for (EngravedChord& chord : chords_) {
        if (!chord.sharesStemOf) continue;
        EngravedChord& owner = *chord.sharesStemOf;
        const bool isUp = chord.layout.IsStemUp();
        // The stem has to start at the farther head: with starts at -32 and 16, a stem up begins
        // at -32.
        owner.stemStart = isUp ? std::min(owner.stemStart, chord.stemStart)
                               : std::max(owner.stemStart, chord.stemStart);
        // The end of a beamed stem is fixed by its beam; otherwise the longer stem wins.
        if (!owner.isBeamed)
            owner.stemEnd = isUp ? std::max(owner.stemEnd, chord.stemEnd)
                                 : std::min(owner.stemEnd, chord.stemEnd);
        // The sharer takes over the end as well, because its signs are placed from it.
        chord.stemEnd = owner.stemEnd;
    }
}

void NoteEngraver::PlaceStems() {
    const BeamPainter beams(styles_);
    for (EngravedChord& chord : chords_)
        PlaceStem(chord);
    for (const BeamGroup& group : beams_)
        beams.PlaceStems(group);
}

void NoteEngraver::PlaceStem(EngravedChord& chord) {
    const ChordLayout& layout = chord.layout;
    const NoteRest& noteRest = chord.Item();
    // The heights of a rest are set in PlaceSigns, once the notes around it are placed.
    if (noteRest.IsRest()) return;
    if (layout.hasFrets) return PlaceTabStem(chord, styles_);
    chord.highest = layout.Highest().y;
    chord.lowest = layout.Lowest().y;
    const NoteheadOptions& options = layout.style->GetNoteheadOptions(layout.headSlot);
    const int side = layout.IsStemUp() ? 1 : -1;
    const int shortening =
        layout.IsStemUp() ? options.StemUp_Stem_Offset : options.StemDown_Stem_Offset;
    chord.stemStart = layout.StemStartHead().y + side * styles_.Scale(shortening, chord.size);
    // Stands for chords without a stem, so that their signs still have an end to go by.
    chord.stemEnd = layout.StemSideHead().y;
    if (chord.hasStem)
        chord.stemEnd = side * StemEnd(noteRest, side * layout.StemSideHead().position, styles_) +
                        noteRest.GetDy(styles_.GetPart());
}

// The flag of a stem up hangs down to the dots of low notes, its own or another voice's.
void NoteEngraver::KeepDotsFromFlags(EngravedChord& chord) const {
    if (chord.Item().Dots() == 0 || chord.Item().IsRest() || chord.layout.hasFrets) return;
    constexpr int halfDot = 12; // with some air
    const int gap = 6 + ExtraFlagWidth(styles_.Rules());
    for (const EngravedChord* const each : ChordsBeside(chord)) {
        const EngravedChord& other = *each;
        // The chord is among those beside it, so its own flag is checked in the same loop.
        const bool isOwn = &other == &chord;
        const bool hasFlag = other.hasStem && !other.isBeamed && !other.sharesStemOf &&
                             CountFlags(other.Item()) > 0 && other.layout.IsStemUp();
        const bool isAlone = chord.Item().IsGraceNote() || other.Item().IsGraceNote() ||
                             other.Item().IsHiddenIn(styles_.GetPart());
        // Grace notes and hidden chords don't disturb others, but a flag still counts for the dots
        // of its own chord.
        if (!hasFlag || (isAlone && !isOwn)) continue;
        const SymbolExtents& flag =
            styles_.Extents(styles_.GetSymbol(MusicSymbol::UpFlags - other.Item().DurationCode()));
        const int flagBottom = other.stemEnd + styles_.Scale(flag.bottom, other.size);
        const bool isMet = std::ranges::any_of(chord.layout.heads, [&](const ChordHead& head) {
            const int dot = head.y + (head.isOnLine ? kHalfSpace : 0);
            // For a dot at 16, a flag is in the way if it reaches down to 28 or lower. The flag of
            // another chord matters only if its stem also ends above the dot, beyond 4.
            return flagBottom <= dot + halfDot && (isOwn || dot - halfDot < other.stemEnd);
        });
        // Chords can stand at different offsets, so the flag's right edge is converted to the
        // place of this chord.
        const int flagRight =
            other.offset + other.layout.headWidth - styles_.StemWidth() + flag.right - chord.offset;
        // The dots only move right, as far as the widest flag asks.
        if (isMet) chord.dotsX = std::max(chord.dotsX, flagRight + gap);
    }
}

// Signs stand outside the ties that leave or reach the heads on their side.
void NoteEngraver::KeepFromTies(const EngravedChord& chord, ArticulationAnchor& anchor) const {
    constexpr int room = 14;
    if (GetShownArticulations(chord.Item()) == 0) return;
    const auto keepClear = [&](const EngravedChord& tied) {
        if (tied.Item().Notes().TiedCount() == 0) return;
        for (const PlacedTie& tie : PlaceTies(tied, styles_)) {
            if (tie.above) anchor.highest = chord.highest + room;
            if (!tie.above) anchor.lowest = chord.lowest - room;
        }
    };
    keepClear(chord);
    // Going backwards from here starts with the chord before this one. The chord has to be an
    // element of chords_, not a copy, for the subtraction to hold.
    const auto here = std::make_reverse_iterator(chords_.begin() + (&chord - chords_.data()));
    // Ties that reach this chord belong to the previous one of the same voices, past any grace
    // notes. If that is a rest, it has no ties to avoid.
    const auto before = std::find_if(here, chords_.rend(), [&](const EngravedChord& other) {
        return other.Item().Voices() == chord.Item().Voices() && !other.Item().IsGraceNote();
    });
    if (before != chords_.rend()) keepClear(*before);
}

void NoteEngraver::PlaceSigns(EngravedChord& chord) {
    const NoteRest& noteRest = chord.Item();
    ArticulationAnchor anchor;
    anchor.headCentre = chord.layout.headWidth / 2;
    if (noteRest.IsRest()) {
        const SymbolExtents& extents =
            styles_.Extents(styles_.GetSymbol(MusicSymbol::Rests + noteRest.DurationCode()));
        // For a rest, stemEnd holds its height, which depends on what is already placed beside it.
        chord.stemEnd = FindHeightOfRest(chord, extents) + noteRest.GetDy(styles_.GetPart());
        chord.highest = chord.stemEnd + extents.top;
        chord.lowest = chord.stemEnd + extents.bottom;
        anchor.headCentre = (extents.left + extents.right) / 2;
        anchor.stemEnd = chord.stemEnd;
        // The heights of notes are those of head centres, but these are outer edges; half a space
        // less makes the two comparable.
        anchor.highest = chord.highest - kHalfSpace;
        anchor.lowest = chord.lowest + kHalfSpace;
    } else {
        anchor.stemX = chord.layout.StemX(styles_.StemWidth());
        anchor.highest = chord.highest;
        anchor.lowest = chord.lowest;
        anchor.stemEnd = chord.stemEnd;
        anchor.hasStem = chord.hasStem;
        // Has to follow the heights above, as it overwrites them where there are ties.
        KeepFromTies(chord, anchor);
        if (chord.sharesStemOf) PutBeyondSigns(*chord.sharesStemOf, chord, styles_, anchor);
    }
    // Kept in the chord, since a second chord at the same stem starts its signs from these.
    chord.articulations = PlaceArticulations(chord.layout, anchor, chord.staveType, styles_);
}

/*
 * Works out offsets for the grace notes of a bar and hands them back as a list, without moving
 * anything. The items are walked once: those at one position form a column, ordinary notes and
 * arpeggios there give its left edge, and the grace notes are lined up leftwards from that edge,
 * voice by voice. The search for collisions goes through the same list and needs its order, in
 * which each note of a voice comes after its right-hand neighbour.
 */
#include "score/edits/grace_note_places.h"

#include "score/bars/bar.h"
#include "score/engraving/accidentals.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct GraceNote {
    NoteRest* noteRest;
    int left;
    int right;
    AccidentalList accidentals;
    // Means something only once isPlaced is set, which is asked before another voice is compared
    // with it.
    int dx = 0;
    bool isPlaced = false;
};

// Whether heads or accidentals of two voices would cover each other at one place.
bool CoverEachOther(const GraceNote& one, const GraceNote& other) {
    // Heads one step apart would touch, and F and F sharp cannot share a place. Two equal notes
    // can, and so can F and A.
    const auto isBeside = [&](const Note& note) {
        return std::ranges::any_of(other.noteRest->Notes(), [&](const Note& beside) {
            const int distance = std::abs(note.Diat() - beside.Diat());
            return distance == 1 || (distance == 0 && note.Chrom2() != beside.Chrom2());
        });
    };
    // Accidentals at the same position do not count against each other; others do as soon as their
    // heights meet.
    const auto isCovered = [&](const Accidental& accidental) {
        return std::ranges::any_of(other.accidentals, [&](const Accidental& beside) {
            return accidental.position != beside.position && accidental.bottom <= beside.top &&
                   accidental.top >= beside.bottom;
        });
    };
    return std::ranges::any_of(one.noteRest->Notes(), isBeside) ||
           std::ranges::any_of(one.accidentals, isCovered);
}

// The grace notes at one position, and how far the notes there reach to the left, with the sign of
// a broken chord.
struct GraceColumn {
    std::vector<GraceNote> notes;
    // Can only go below 0, so without ordinary notes the row starts from the position itself.
    int edge = 0;

    void PlaceVoice(uint8_t voices, int gap, std::vector<SignColumns::Place>& places) {
        int right = edge - gap;
        // Backwards, because the last grace note stands nearest to the main note.
        for (auto note = notes.rbegin(); note != notes.rend(); ++note) {
            if (note->noteRest->Voices() != voices) continue;
            // From right to left, as the other voices were placed.
            for (auto other = notes.rbegin(); other != notes.rend(); ++other) {
                // With right at -10, a note that reaches from -3 to 12 would cover -25 to -10.
                // Another at -30 that reaches from -2 to 12 covers -32 to -18, so they overlap. If
                // they also cover each other in height, right becomes -32, and the rest of the
                // loop compares from there.
                const bool isInWay = other->isPlaced && other->noteRest->Voices() != voices &&
                                     right - note->right + note->left < other->dx + other->right &&
                                     right > other->dx + other->left;
                if (isInWay && CoverEachOther(*note, *other)) right = other->dx + other->left;
            }
            note->dx = right - note->right;
            note->isPlaced = true;
            places.push_back({note->noteRest, note->dx});
            right = note->dx + note->left;
        }
    }
};

} // namespace

std::vector<SignColumns::Place> GetGraceNotePlaces(const Bar& bar, const PartSelection& part) {
    std::vector<SignColumns::Place> places;
    const ItemList& items = bar.Items();
    if (bar.GetStave().IsSystemStave() ||
        std::none_of(items.begin(), items.end(), [](const Item* one) { return IsGraceNote(*one); }))
        return places;

    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    const Music& music = stave.GetMusic();
    const EngravingStyles styles(music, part);
    const int gap = music.GetHouseStyle().Spacing().GetExtraSpaceAfterLastGraceNote(part);
    // Starts before the bar and is carried along with the items, so each one is measured in the
    // clef and key in force at its place.
    StaveState state = stave.GetPartStateAtBar(part, bar.GetIndex(), kBeforeBarStart);
    for (int i = 0; i < items.Count();) {
        GraceColumn column;
        const int16_t position = items.At(i)->Position();
        state.ReachPosition(position);
        // This loop advances the index for the outer one as well. It counts on items of one
        // position standing next to each other.
        for (; i < items.Count() && items.At(i)->Position() == position; ++i) {
            Item& item = *items.At(i);
            int16_t left = 0;
            int16_t right = 0;
            if (auto* chord = As<NoteRest>(item);
                chord && item.GetExtent(part, state, left, right)) {
                if (IsGraceNote(item)) {
                    GraceNote& note = column.notes.emplace_back(chord, left, right);
                    CollectAccidentals(*chord, state, styles, note.accidentals);
                } else {
                    column.edge = std::min<int>(column.edge, left);
                }
            } else if (item.TypeId() == TypeCode::ArpeggioLine &&
                       item.GetExtent(part, state, left, right)) {
                column.edge = std::min<int>(column.edge, left + item.GetDx(part));
            }
            // Only after measuring, so that an item affects those behind it and not itself.
            item.ApplyToState(state, bar.GetIndex());
        }
        // Voices are single bits, 1, 2, 4 and so on. Lower ones are placed first, and later ones
        // give way to them.
        for (uint8_t voice = 1; voice <= kAllVoices && !column.notes.empty(); voice <<= 1)
            column.PlaceVoice(voice, gap, places);
    }
    return places;
}

std::vector<SignColumns::Place> GetGraceNoteCollisions(const Bar& bar, const PartSelection& part) {
    std::vector<SignColumns::Place> places = GetGraceNotePlaces(bar, part);
    const Item* next = nullptr;
    int moved = 0; // how far left of its ordinary place the next one stands
    for (SignColumns::Place& place : places) {
        const Item& item = *place.item;
        const bool isBeforeNext =
            next && next->Position() == item.Position() && next->Voices() == item.Voices();
        // A note keeps its ordinary distance from its right-hand neighbour, so it shifts by as
        // much as that one has. With ordinary places -20 and -40 and notes now at -26 and -38, the
        // first stays at -26 and moved is 6. The second may stand at -46 at the latest, so its -38
        // is a collision.
        const int latest = isBeforeNext ? place.dx - moved : place.dx;
        moved = place.dx - std::min<int>(latest, item.GetDx(part));
        place.dx -= moved;
        next = &item;
    }
    // Notes that stand far enough to the left came out with the offset they already have.
    std::erase_if(places, [&](const SignColumns::Place& place) {
        return place.item->GetDx(part) == place.dx;
    });
    return places;
}

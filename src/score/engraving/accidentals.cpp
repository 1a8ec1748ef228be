/*
 * CollectAccidentals decides which signs a chord shows and which positions each covers; it can add
 * several chords to one list. The stacking functions then give each sign its x. They keep an
 * outline with the place where the next sign may end at every position, and move it left as signs
 * are placed, so that signs share a column where they do not overlap. The obstacles have to be
 * filled in before that, since heads and ledger lines shape the outline at its start.
 */
#include "score/engraving/accidentals.h"

#include "core/maths.h"
#include "score/engraving/read_accidentals.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <climits>

namespace {

constexpr int kMostAccidental = 4; // quarter tones: a double sharp

// 0 when the note shows none.
int ChooseSymbol(AccidentalStyle style, int written, int inForce, bool isForced) {
    // The value is added to the number of a natural, so the symbols have to stand in order of
    // quarter tones: a flat is the natural's number - 2. The clamp keeps the sum within the nine
    // signs from -4 to 4.
    const int value = std::clamp(written, -kMostAccidental, kMostAccidental);
    switch (style) {
    case AccidentalStyle::Automatic:
        return written == inForce && !isForced ? 0 : MusicSymbol::PlainNatural + value;
    case AccidentalStyle::Bracketed:
        return MusicSymbol::BracketedNatural + value;
    case AccidentalStyle::Hidden:
    case AccidentalStyle::Shown:
        break;
    }
    constexpr int flat = -2;
    // Shown and hidden signs come here. After a double flat (-4) a flat gets a natural before it,
    // and likewise a sharp after a double sharp, while the automatic style shows the plain sign.
    if (value == flat && inForce == 2 * flat) return MusicSymbol::NaturalFlat;
    if (value == -flat && inForce == -2 * flat) return MusicSymbol::NaturalSharp;
    return MusicSymbol::PlainNatural + value;
}

// Places the signs one after another, each time the one that can stand farthest right.
class AccidentalStack {
public:
    AccidentalStack(std::span<Accidental> accidentals, const AccidentalObstacles& obstacles,
                    const EngravingStyles& styles);
    void PlaceAll();
    int LeftEnd() const { return *std::min_element(edges_.begin(), edges_.end()); }

private:
    int EdgeOf(const Accidental& accidental) const {
        // The sign has to clear whatever reaches farthest left along its height, so the smallest
        // edge counts.
        const auto first = edges_.begin() + (accidental.bottom - lowest_);
        return *std::min_element(first, first + (accidental.top - accidental.bottom + 1));
    }
    size_t ChooseNext(int& x) const;
    void Place(Accidental& accidental, int right);

    const EngravingStyles& styles_;
    std::vector<Accidental*> waiting_;
    std::vector<int> edges_; // where the next sign may end, for every position from lowest_ on
    int lowest_ = INT_MAX;
    int legerLineShift_;
    bool isFromTop_ = true;
};

AccidentalStack::AccidentalStack(std::span<Accidental> accidentals,
                                 const AccidentalObstacles& obstacles,
                                 const EngravingStyles& styles)
    : styles_(styles) {
    int highest = INT_MIN;
    for (Accidental& accidental : accidentals) {
        lowest_ = std::min<int>(lowest_, accidental.bottom);
        highest = std::max<int>(highest, accidental.top);
        // These point into the caller's list, which must not grow or shrink until all signs are
        // placed.
        waiting_.push_back(&accidental);
    }
    const int gap = styles.Rules().GetAccidentalFirstHGap();
    legerLineShift_ = styles.LegerLineProtrusion(obstacles.headWidth) - gap / 2;
    for (int position = lowest_; position <= highest; ++position) {
        int edge = obstacles.left - gap;
        // A position stands for the strip from it up to the next half space, so a head covers its
        // own position and the one below. Without reversed heads the bounds are crossed and
        // nothing matches.
        if (position >= obstacles.reversedBottom - 1 && position <= obstacles.reversedTop)
            edge -= obstacles.headWidth;
        const bool isAtLegerLines =
            (obstacles.highest >= kFirstLegerLine && position > kFirstLegerLine) ||
            (obstacles.lowest <= -kFirstLegerLine && position < -kFirstLegerLine);
        edges_.push_back(isAtLegerLines ? edge - legerLineShift_ : edge);
    }
}

size_t AccidentalStack::ChooseNext(int& x) const {
    const bool prefersTop = styles_.Rules().GetTopAccidentalAtRight();
    size_t best = 0;
    // Halved, so that taking the ledger line shift from it cannot overflow when a single sign is
    // left.
    x = INT_MIN / 2;
    for (size_t i = 0; i < waiting_.size(); ++i) {
        const int edge = EdgeOf(*waiting_[i]);
        int threshold = x;
        if (prefersTop) {
            // The last sign waiting is still taken when it ends up to the ledger line shift
            // farther left than the best one; otherwise the ledger lines of a high note would give
            // the right column to a lower sign.
            if (isFromTop_ && i + 1 == waiting_.size()) threshold -= legerLineShift_;
            if (!isFromTop_ && i == 0) threshold += legerLineShift_;
        }
        // Signs of a chord wait from low to high, so on equal edges the later, higher one wins
        // here, and otherwise the first one found stays.
        if (edge > threshold || (edge == threshold && (prefersTop || isFromTop_))) {
            best = i;
            x = edge;
        }
    }
    return best;
}

void AccidentalStack::Place(Accidental& accidental, int right) {
    const SymbolExtents& extents = styles_.Extents(*accidental.symbol);
    // The user's offset moves this sign only, as the edge below leaves it out. With right at -10,
    // a symbol from 0 to 20 and a gap of 4, x is -30 and the next sign ends at -34.
    accidental.x = right - styles_.Scale(extents.right, accidental.size) + accidental.offset;
    const int width = styles_.Scale(extents.Width(), accidental.size);
    const int edge = right - width - styles_.Rules().GetAccidentalHGap();
    for (int position = accidental.bottom; position <= accidental.top; ++position)
        edges_[position - lowest_] = edge;
}

// Every new column starts at the other end of the chord: signs stand in a zigzag.
void AccidentalStack::PlaceAll() {
    // The first sign is always a new column. Take three signs with equal edges, of which only
    // neighbours overlap: the top one goes first and the direction turns, the bottom one fits at
    // the same x, and the middle one starts the second column.
    int last = INT_MAX;
    while (!waiting_.empty()) {
        int x = 0;
        const size_t next = ChooseNext(x);
        if (x < last) {
            isFromTop_ = !isFromTop_;
            last = x;
        }
        Place(*waiting_[next], x);
        // Erased in place, not swapped with the last one: ChooseNext relies on the order of those
        // that remain.
        waiting_.erase(waiting_.begin() + static_cast<std::ptrdiff_t>(next));
    }
}

} // namespace

void CollectAccidentals(const NoteRest& noteRest, const StaveState& state,
                        const EngravingStyles& styles, AccidentalList& accidentals) {
    if (state.IsOnTablature()) return;
    const bool isOnDrums = state.GetStaveType() && state.GetStaveType()->GetPitchMap();
    const ReadAccidentals read(noteRest, state);
    const NoteList& notes = noteRest.Notes();
    for (int i = 0; i < notes.Count(); ++i) {
        const Note& note = notes[i];
        // A cue for the drummer that was copied from a trumpet has its pitches still.
        if (isOnDrums && note.GetAccidentalStyle() == AccidentalStyle::Automatic) continue;
        if (!styles.House().GetNoteStyle(note.NoteStyle()).HasAccidentals) continue;
        const int step = GetShownStep(noteRest, note, state);
        // Quarter tones from the natural of the step shown: F sharp gives 2, and the same pitch
        // shown on the step of G gives -2.
        const int written = note.Chrom2() - state.NaturalPitchOf(step);
        const ReadAccidentals::Sign inForce = read.FindInForce(note);
        // A note in brackets has its accidental within them.
        const bool isInBrackets =
            note.HasWideOption() && note.GetAccidentalStyle() == AccidentalStyle::Bracketed;
        // Where the accidental in force is not clear, or is contradicted, the note gets its sign
        // even if the pitch agrees with it.
        const int number =
            ChooseSymbol(isInBrackets ? AccidentalStyle::Shown : note.GetAccidentalStyle(), written,
                         inForce.accidental, !inForce.isClear || read.IsContradicted(note));
        if (number == 0) continue;

        Accidental accidental;
        accidental.noteRest = &noteRest;
        accidental.symbol = &styles.GetSymbol(number);
        accidental.note = static_cast<int16_t>(i);
        // When the note is shown on another step than its own, the sign moves along with it.
        accidental.position =
            static_cast<int16_t>(state.GetNoteStavePosition(note) + step - note.Diat());
        accidental.offset = static_cast<int16_t>(note.GetAccidentalOffset());
        accidental.isHidden = note.GetAccidentalStyle() == AccidentalStyle::Hidden;
        const bool isThere =
            std::any_of(accidentals.begin(), accidentals.end(), [&](const Accidental& other) {
                return other.symbol == accidental.symbol && other.position == accidental.position;
            });
        if (isThere) continue;

        // To the nearest half space: only the thin ends of the strokes reach farther.
        const SymbolExtents& extents = styles.Extents(*accidental.symbol);
        const int gap = styles.Rules().GetAccidentalVGap();
        // If a half space were 16 units, a symbol from -40 to 40 with a gap of 4 would give -3
        // below and 2 above: six strips, the top one named by its lower edge, hence the - 1.
        const int below = FloorDivide(extents.bottom - gap + kHalfSpace / 2, kHalfSpace);
        const int above = -FloorDivide(-(extents.top + gap - kHalfSpace / 2), kHalfSpace) - 1;
        accidental.bottom = static_cast<int16_t>(accidental.position + below);
        // At least one position is covered, however flat the symbol, or EdgeOf would look through
        // an empty range.
        accidental.top = static_cast<int16_t>(accidental.position + std::max(above, below));
        accidentals.push_back(accidental);
    }
}

void AccidentalObstacles::AddChord(const ChordLayout& chord) {
    headWidth = std::max(headWidth, chord.headWidth);
    highest = std::max<int>(highest, chord.Highest().position);
    lowest = std::min<int>(lowest, chord.Lowest().position);
    // With the stem up, reversed heads stand on its right, out of the way of the signs.
    if (!chord.hasReversedHeads || chord.IsStemUp()) return;
    for (const ChordHead& head : chord.heads) {
        if (!head.isReversed) continue;
        reversedTop = std::max<int>(reversedTop, head.position);
        reversedBottom = std::min<int>(reversedBottom, head.position);
    }
}

int StackAccidentals(std::span<Accidental> accidentals, const AccidentalObstacles& obstacles,
                     const EngravingStyles& styles) {
    // The stack needs at least one sign, as its outline would have no edge to answer otherwise.
    if (accidentals.empty()) return 0;
    AccidentalStack stack(accidentals, obstacles, styles);
    stack.PlaceAll();
    return stack.LeftEnd();
}

int StackVisibleAndHidden(AccidentalList& accidentals, const AccidentalObstacles& obstacles,
                          const EngravingStyles& styles) {
    // Stable, because the stack relies on the order of the notes. The caller's list is reordered,
    // so indices into it do not hold afterwards.
    const auto hidden = std::stable_partition(accidentals.begin(), accidentals.end(),
                                              [](const Accidental& one) { return !one.isHidden; });
    const int left = StackAccidentals({accidentals.begin(), hidden}, obstacles, styles);
    if (hidden == accidentals.end()) return left;
    AccidentalObstacles rest = obstacles;
    // Without visible signs left is 0, and the hidden ones start right at the heads.
    rest.left += left;
    return StackAccidentals({hidden, accidentals.end()}, rest, styles);
}

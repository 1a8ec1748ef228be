/*
 * PlaceArticulations takes the marks of a chord as bits, divides them between the two sides with
 * FindMarksAbove, and stacks each side outwards from the stem end or the outermost head. Both
 * stacks write to the same layout, whose top and bottom grow with every sign. Lower bits stand
 * nearer to the chord.
 */
#include "score/engraving/articulations.h"

#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawing_context.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

constexpr int kBits = 16;
constexpr uint16_t kMarksOfRests = 0xF000;
constexpr uint16_t kStaccatos = 0x000F;

int FloorToSpace(int y) {
    // Plain division would round towards zero and so upwards below the middle line. With a space
    // of 32, 40 gives 32 and -40 gives -64.
    return (y >= 0 ? y / kSpace : -((-y + kSpace - 1) / kSpace)) * kSpace;
}

// Works with heights away from the chord, so that stacks above and below are one case.
class ArticulationStacker {
public:
    ArticulationStacker(const ChordLayout& chord, const StaveType* type,
                        const EngravingStyles& styles, ArticulationLayout& layout)
        : noteRest_(*chord.noteRest), type_(type), styles_(styles), layout_(layout),
          size_(static_cast<uint8_t>(noteRest_.GetSizeFlags(styles.GetPart()))) {}

    void Stack(uint16_t marks, int x, int start, bool above);

private:
    int OutermostLine() const { return type_ ? type_->Height() / 2 : 2 * kSpace; }
    int ClearStave(int height, int bit, int signHeight) const;

    const NoteRest& noteRest_;
    const StaveType* type_;
    const EngravingStyles& styles_;
    ArticulationLayout& layout_;
    uint8_t size_;
};

// Inside the stave some signs stand in the spaces; all others go outside.
int ArticulationStacker::ClearStave(int height, int bit, int signHeight) const {
    const MusicOptions& rules = styles_.Rules();
    const int line = OutermostLine();
    // On tablature no sign stands between the lines, whatever the house style says of signs in the
    // stave.
    if (type_ && type_->IsTab()) return std::max(height, line + type_->StaveLineSeparation);
    if (height > line) return height;
    if (rules.GetArticulationInStave() >> bit & 1) {
        // Spaces are centred half a space off the middle line, unless a line is there already, as
        // on staves with an even number of lines.
        const int toSpace = type_ && type_->HasLineAt(kHalfSpace) ? 0 : kHalfSpace;
        // Rounds up to the next centre of a space and answers the near edge of a sign centred on
        // it. With a space of 32, height 20 and a sign 8 high, the centre is 48 and the answer 44.
        return FloorToSpace(height + kSpace - 1 - toSpace) + toSpace - signHeight / 2;
    }
    return line + rules.GetArticulationHeadGap();
}

void ArticulationStacker::Stack(uint16_t marks, int x, int start, bool above) {
    const int dy = noteRest_.ArticDy().Get(styles_.GetPart());
    const int first = above ? MusicSymbol::ArticulationsAbove : MusicSymbol::ArticulationsBelow;
    int height = above ? start : -start;
    for (int bit = 0; bit < kBits; ++bit) {
        if (!(marks >> bit & 1)) continue;
        const Symbol& symbol = styles_.GetSymbol(first + bit);
        if (symbol.IsEmpty()) continue;
        const SymbolExtents& extents = styles_.Extents(symbol);
        const int signHeight = styles_.Scale(extents.Height(), size_);
        height = ClearStave(height, bit, signHeight);

        // The edge that faces the chord goes to the height reached. For a symbol from -5 to 5 at
        // height 100, y is 105 above the chord and -105 below it.
        const int nearEdge = styles_.Scale(above ? extents.bottom : extents.top, size_);
        const int y = (above ? height : -height) - nearEdge + dy;
        height += signHeight;
        // The user's shift is in the place of the signs but not in height, so it moves the whole
        // stack and has no say in which space a sign gets.
        const int outerEdge = (above ? height : -height) + dy;
        layout_.signs.push_back(
            {&symbol, bit, x - (extents.left + extents.right) / 2, y, outerEdge});
        if (above)
            layout_.top = std::max(layout_.top, outerEdge);
        else
            layout_.bottom = std::min(layout_.bottom, outerEdge);
        height += styles_.Rules().GetArticulationSeparation();
    }
}

} // namespace

bool IsPause(const ArticulationSign& sign) {
    constexpr int firstPause = 12;
    // The same four bits as kMarksOfRests, the only ones that a rest shows.
    return sign.bit >= firstPause;
}

uint16_t GetShownArticulations(const NoteRest& noteRest) {
    return noteRest.IsRest() ? noteRest.Artic() & kMarksOfRests : noteRest.Artic();
}

uint16_t FindMarksAbove(const ChordLayout& chord, const StaveType* type,
                        const EngravingStyles& styles) {
    const NoteRest& noteRest = *chord.noteRest;
    const uint16_t marks = GetShownArticulations(noteRest);
    // What no case below changes stays above: marks of rests, and of notes with the stem down.
    uint16_t above = marks;
    // With two voices on the stave, each keeps its signs on its own side; a lower voice without
    // stem side as well.
    if (chord.IsForced())
        above = chord.IsStemUp() ? marks : 0;
    else if (noteRest.HasNotes() && chord.IsStemUp() && !(type && type->ArticulationsAbove))
        above = marks & styles.Rules().GetArticulationAbove();
    // A flip exchanges the sides for all marks at once, after every other rule.
    return noteRest.FlipArticulation().Get(styles.GetPart()) ? marks & ~above : above;
}

ArticulationLayout PlaceArticulations(const ChordLayout& chord, const ArticulationAnchor& anchor,
                                      const StaveType* type, const EngravingStyles& styles) {
    const NoteRest& noteRest = *chord.noteRest;
    const MusicOptions& rules = styles.Rules();
    ArticulationLayout layout;
    // Set before the early return, so that a chord without marks still answers its own extent.
    layout.top = std::max(anchor.highest, anchor.stemEnd);
    layout.bottom = std::min(anchor.lowest, anchor.stemEnd);
    const uint16_t marks = GetShownArticulations(noteRest) & ~anchor.shownBefore;
    if (marks == 0) return layout;

    int atStem = anchor.stemX;
    enum { AllAtStem, AllAtHead, StaccatosAtStem };
    const int position = rules.GetArticulationXPos();
    // One staccato decides for the whole stack: unless all stand at the stem or all at the head,
    // its company goes to the stem with it, and marks without one are centred on the head.
    const bool isAtHead = position == AllAtHead || (position != AllAtStem && !(marks & kStaccatos));
    if (!anchor.hasStem || isAtHead)
        atStem = anchor.headCentre;
    else if (position == StaccatosAtStem && rules.GetStaccatosHalfCentred())
        atStem = (anchor.headCentre + anchor.stemX) / 2;

    const int headGap = rules.GetArticulationHeadGap() + kHalfSpace;
    const int stemGap = rules.GetArticulationStemGap();
    ArticulationStacker stacker(chord, type, styles, layout);
    const auto stack = [&](uint16_t some, bool above) {
        if (some == 0) return;
        // Only the side to which the stem points starts from its end; the other one starts from
        // the outermost head there.
        const bool isAtStem = anchor.hasStem && chord.IsStemUp() == above;
        const int head = above ? anchor.highest : anchor.lowest;
        const int gap = isAtStem ? stemGap : headGap;
        stacker.Stack(some, isAtStem ? atStem : anchor.headCentre,
                      (isAtStem ? anchor.stemEnd : head) + (above ? gap : -gap), above);
    };

    // FindMarksAbove starts from all marks of the chord, so those shown before have to be taken
    // out again here.
    const uint16_t above = FindMarksAbove(chord, type, styles) & marks;
    stack(above, true);
    stack(marks & ~above, false);
    return layout;
}

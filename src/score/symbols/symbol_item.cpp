/*
 * Places, draws and stores a symbol that belongs to the notes of one stave. The name of the symbol
 * decides its side: behind the note, before it, as a breath, or centred on it like an ornament.
 * ResetPosition works out the offsets from that side and the layout of the chord, and stores them
 * in the item. Drawing later compares the stored height with the usual ones to tell whether
 * somebody moved the symbol, and only unmoved symbols give way to their surroundings. A change to
 * the usual heights therefore has to reach both sides.
 */
#include "score/symbols/symbol_item.h"

#include "score/bars/bar.h"
#include "score/engraving/chord_layout.h"
#include "score/engraving/chord_surroundings.h"
#include "score/engraving/stave_signs.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <iterator>

namespace {

// Counting from the type code times 1000 keeps these ids apart from those of other types that
// number theirs this way.
enum UndoId : int32_t { kSymbolId = TypeCode::SymbolItem * 1000, kSizeId };

} // namespace

SymbolItem::SymbolItem(Symbol* symbol, int16_t position, uint8_t voices, int16_t dx, int16_t dy,
                       uint8_t size)
    : Item(position, voices, dx, dy), symbol_(symbol), size_(size) {}

// Hands over the old symbol before it is replaced, and leaves no undo step when nothing changes.
// Undo comes back through here too, by way of ApplyPlainUndoValue.
void SymbolItem::SetSymbol(Symbol* symbol, const BarEditContext& context) {
    if (symbol == symbol_) return;
    RecordProperty(*this, kSymbolId, symbol_, context);
    symbol_ = symbol;
}

void SymbolItem::SetSize(uint8_t size, const BarEditContext& context) {
    if (size == size_) return;
    RecordProperty(*this, kSizeId, size_, context);
    size_ = size;
}

bool SymbolItem::IsRepeatSymbol() const {
    constexpr const WChar* names[] = {u"Segno", u"CODA", u"to coda", u"small d.s."};
    return symbol_ && std::any_of(std::begin(names), std::end(names), [&](const WChar* name) {
               return symbol_->GetName().EqualsNoCase(name);
           });
}

// Becomes null when the other score has no counterpart. The item stays, but its symbol is no
// longer drawn.
void SymbolItem::RemapStyles(const StyleMapper& mapper) {
    symbol_ = mapper.MapSymbol(symbol_);
}

// Mirrors the default height at the middle of the stave. With a default of 100 and a symbol 20
// high this is -120, so that a symbol with its foot at its dy fills -120 to -100 instead of 100 to
// 120.
int SymbolItem::GetUsualHeightBelow(const PartSelection& part, const MusicOptions& rules) const {
    return -DefaultDy(part, rules) - (symbol_ ? symbol_->Height(part) : 0);
}

// Both the usual height above and its mirror image below count as unmoved. Without engraving rules
// there is nothing to compare with, and the answer is no.
bool SymbolItem::IsMoved(const StaveState& state, int) const {
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules) return false;
    const int dy = GetDy(state.GetPart());
    return !DefaultPosition(*rules).IsUsualDy(dy) &&
           dy != GetUsualHeightBelow(state.GetPart(), *rules);
}

void SymbolItem::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    Item::DrawOnStave(x, painter, state);
    if (!symbol_) return;
    const PartSelection& part = painter.GetPart();
    const int dy = GetDy(part);
    const auto draw = [=, this, &painter] {
        // The size bits are cleared again after the symbol, or they would carry over to what is
        // drawn next.
        painter.AddSizeBits(size_);
        painter.DrawSymbol({.item = this}, *symbol_, {x, dy});
        painter.ClearSizeBits();
    };
    // Ornaments that nobody moved keep clear of their notes.
    const MusicOptions* const rules = painter.GetEngravingRules();
    const bool isOrnament = GetSide() == Side::Middle && rules && !IsMoved(state, 0);
    const int raise = state.GetSigns() ? state.GetSigns()->GetHost().raise : 0;
    // The cheap tests come first, since IsBesideVisitor lays out a whole chord. The symbol then
    // follows its note to the height where the other stave shows it, and the painter gets its
    // origin and lift back afterwards.
    if (!isOrnament && raise != 0 && IsBesideVisitor(part)) {
        // Clicks mean it where it is drawn.
        const int y = painter.GetYOrigin();
        const uint8_t size = painter.GetYSize();
        painter.SetYOrigin(y + raise, size);
        painter.SetLift(raise);
        draw();
        painter.SetLift(0);
        return painter.SetYOrigin(y, size);
    }
    if (!isOrnament) return draw();
    // An unmoved ornament of the lower hand is stored above but shown below. With dy at 100 and a
    // usual height below of -120, the raise is -220. One that is stored below already needs none.
    const bool goesBelow = dy > 0 && BelongsToLowerHand(*this, part);
    StaveSigns::Draw(state.GetSigns(), painter,
                     {.kind = SignKind::Trill,
                      .isAbove = dy > 0 && !goesBelow,
                      .raise = goesBelow ? GetUsualHeightBelow(part, *rules) - dy : 0,
                      .type = state.GetStaveType()},
                     draw);
}

// At the height of a note that is shown on another stave, and not where somebody put it.
bool SymbolItem::IsBesideVisitor(const PartSelection& part) const {
    // Needs an item that is in a bar. Rests and centred symbols never count as beside a visitor.
    const NoteRest* const note = GetBar()->FindNoteRestAt(Position(), Voices());
    if (GetSide() == Side::Middle || !note || note->IsRest() || !FindHost(*note, part))
        return false;
    const EngravingStyles styles(GetBar()->GetStave().GetMusic(), part);
    const int usual = GetDyBeside(*note, GetStateWhereShown(*note, part), styles);
    const int dy = GetDy(part);
    // The side of a breath depends on whether the stem is forced down, which can change after its
    // height was stored. So the opposite line is accepted too.
    return dy == usual || (GetSide() == Side::Breath && dy == -usual);
}

// At the height of the note; breaths stand on the upper line, those of a lower voice on
// the lowest.
int SymbolItem::GetDyBeside(const NoteRest& note, const StaveState& state,
                            const EngravingStyles& styles) const {
    const ChordSurroundings around =
        SurroundingsFinder(styles.GetPart()).Find(note, *note.GetBar());
    const ChordLayout chord = LayOutChord(note, state, styles, around);
    // A chord from -8 to 40 gives 16, halfway between its outer notes.
    if (GetSide() != Side::Breath) return (chord.Highest().y + chord.Lowest().y) / 2;
    // Half the height of the stave: five lines that are 32 apart give 4 * 32 / 2 = 64.
    const int edge = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation() / 2;
    return chord.IsForced() && !chord.IsStemUp() ? -edge : edge;
}

// Goes by the name alone, in either case, so renaming a symbol in the house style can change where
// it belongs. No symbol, or a name that is not in the list, means centred.
SymbolItem::Side SymbolItem::GetSide() const {
    constexpr struct {
        const WChar* name;
        Side side;
    } besideNotes[] = {{u"Fall", Side::BehindNote},      {u"Long fall", Side::BehindNote},
                       {u"Doit", Side::BehindNote},      {u"Scoop", Side::BeforeNote},
                       {u"Plop", Side::BeforeNote},      {u"Comma", Side::Breath},
                       {u"Breath mark", Side::Breath},   {u"Caesura", Side::Breath},
                       {u"Curved caesura", Side::Breath}};
    for (const auto& [name, side] : besideNotes)
        if (symbol_ && symbol_->GetName().EqualsNoCase(name)) return side;
    return Side::Middle;
}

// Symbols have their middle at that of their note, or stand at its height beside it.
void SymbolItem::ResetPosition(const BitMask192&, const StaveState& state,
                               const BarEditContext& context, bool horizontal, bool vertical) {
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules) return;
    constexpr int gap = 8; // beside the note
    int dx = DefaultDx(context, *rules);
    int dy = DefaultDy(context, *rules);
    const SymbolExtents extents = symbol_ ? symbol_->GetExtents(context) : SymbolExtents();
    const NoteRest* const note =
        GetBar() ? GetBar()->FindNoteRestAt(Position(), Voices()) : nullptr;
    // A rest has no head to stand beside, so even a fall or a breath is centred on it.
    const Side side = note && note->HasNotes() ? GetSide() : Side::Middle;
    // Centres the symbol in two steps, here and with half the head width below. A symbol from -4
    // to 20 over a head 26 wide gets -8 + 13 = 5 and then fills 1 to 25, around 13.
    if (side == Side::Middle) dx -= (extents.left + extents.right) / 2;
    if (note && state.GetStave()) {
        const EngravingStyles styles(state.GetStave()->GetMusic(), context);
        // A note that is shown on another stave has to be laid out with the state of that stave.
        const StaveState there =
            FindHost(*note, context) ? GetStateWhereShown(*note, context) : state;
        const ChordLayout chord = LayOutChord(*note, there, styles, {});
        if (side == Side::Middle) dx += chord.headWidth / 2;
        // Taking off the left extent puts the edge of the symbol, not its origin, at the gap. A
        // head of 26, one dot with a gap of 10 and a left extent of -4 give 26 + 10 + 8 + 4 = 48,
        // so the ink begins at 44.
        if (side == Side::BehindNote)
            dx += chord.headWidth + note->Dots() * rules->GetNoteDotGap() + gap - extents.left;
        if (side == Side::BeforeNote || side == Side::Breath) { // clear of accidentals and flags
            int16_t left = 0;
            int16_t right = 0;
            // GetExtent works on a copy, so the state of the caller stays as it is.
            StaveState home(state);
            note->GetExtent(context, home, left, right);
            // Before a note that reaches to -14, a symbol with a right extent of 20 gets -14 - 8 -
            // 20 = -42 and ends at -22.
            dx += side == Side::Breath ? right + gap - extents.left : left - gap - extents.right;
        }
        if (side != Side::Middle)
            dy = GetDyBeside(*note, there, styles);
        else if (dy > 0 && BelongsBelow(*this))
            dy = GetUsualHeightBelow(context, *rules);
    }
    if (horizontal) SetDx(static_cast<int16_t>(dx), context);
    if (vertical && !context.clear) SetDy(static_cast<int16_t>(dy), context);
}

void SymbolItem::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                     const BarEditContext& context) {
    switch (id) {
    case kSymbolId:
        return SetSymbol(value.AsRecord<StyleRef<Symbol>>(), context);
    case kSizeId:
        return SetSize(static_cast<uint8_t>(value.AsInt()), context);
    default:
        return Item::ApplyPlainUndoValue(id, value, context);
    }
}

// SystemSymbolItem writes these fields ahead of its own, so their order matters to both types.
// Read has to follow it.
void SymbolItem::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.WriteSymbolRef(u"Symbol", symbol_);
    stream.UInt8(u"Size", size_);
    stream.SizedSection([] {});
}

void SymbolItem::Read(ScoreInStream& stream) {
    Item::Read(stream);
    symbol_ = stream.ReadSymbolRef(u"Symbol");
    stream.UInt8(u"Size", size_);
    stream.SizedSection([] {});
}

/*
 * Handles symbols that belong to a whole system, such as a segno or coda. One item can be drawn at
 * several places in the system, each with its own height and visibility for every part, and
 * positions_ keeps these instead of the single height of the base class. The name of the symbol
 * also decides which playback marker the item carries, so the marker is set whenever an item is
 * built or read. Default heights are raised until the symbol clears the stave, and the same rule
 * is used again to tell whether somebody moved it.
 */
#include "score/bars/bar.h"
#include "score/bars/system_places.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/position_aids.h"
#include "score/repeat_marker.h"
#include "score/staves/stave_base.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/symbols/symbol_item.h"

#include <algorithm>
#include <cstdlib>

// The base class gets a height of 0, because GetDy and SetDy of this type go to positions_.
SystemSymbolItem::SystemSymbolItem(Symbol* symbol, int16_t position, int16_t dx, int dy,
                                   uint8_t size)
    : SymbolItem(symbol, position, kAllVoices, dx, 0, size), positions_(dy) {
    UpdatePlaybackMarker();
}

// No symbol reaches into the stave.
static int GetHeightOver(const Symbol* symbol, int wanted) {
    constexpr int aboveStave = 64 + 16;
    const int bottom = symbol ? symbol->GetExtents(PartSelection()).bottom : 0;
    // Raises the symbol until its lowest point is at least 80 above the middle. One that reaches
    // down to -10 with a wanted height of 70 gets 90, while a wanted height of 100 stays.
    return std::max(wanted, aboveStave - bottom);
}

int SystemSymbolItem::GetDefaultDy(const Symbol* symbol, const MusicOptions& rules) {
    return GetHeightOver(symbol, rules.GetDefaultPosition(TypeCode::SystemSymbolItem).DefaultDy);
}

// Answers for one place at a time, so a copy that was moved does not tie down the others. An item
// outside a bar has no rules to compare with and counts as unmoved.
bool SystemSymbolItem::IsMoved(const StaveState& state, int place) const {
    if (!GetBar()) return false;
    const MusicOptions& rules = GetBar()->GetStave().GetMusic().GetEngravingRules();
    const int dy = positions_.GetDy(state.GetPart(), place);
    const auto isPlacedBy = [&](int wanted) {
        constexpr int sameInOtherFont = 8; // whose symbol reaches down a little further
        // With a height of 96 expected, 104 still counts as unmoved and 105 as moved.
        return std::abs(dy - GetHeightOver(GetSymbolDef(), wanted)) <= sameInOtherFont;
    };
    const EditableTypeOptions& usual = DefaultPosition(rules);
    // Earlier default heights count as unmoved too, so symbols that were placed by them keep
    // giving way to other signs.
    return !isPlacedBy(usual.DefaultDy) && std::ranges::none_of(usual.EarlierDy, isPlacedBy);
}

// Segno and coda mark places that playback can jump to, while "to coda" is the jump itself. The
// marker follows the name as it is at this moment, so this has to run after the symbol is set.
void SystemSymbolItem::UpdatePlaybackMarker() {
    if (!GetSymbolDef()) return;
    const String& name = GetSymbolDef()->GetName();
    const auto mark = [&](RepeatMarker::Kind kind, RepeatMarker::Type type) {
        SetRepeatMarker(std::make_unique<RepeatMarker>(RepeatMarker{.kind = kind, .type = type}));
    };
    if (name.EqualsNoCase(u"Segno") || name == u"small d.s.")
        mark(RepeatMarker::Place, RepeatMarker::Segno);
    if (name.EqualsNoCase(u"CODA")) mark(RepeatMarker::Place, RepeatMarker::Coda);
    if (name.EqualsNoCase(u"to coda")) mark(RepeatMarker::Jump, RepeatMarker::Coda);
}

void SystemSymbolItem::DrawInSystemPass(int x, MusicPainter& painter,
                                        SystemStaveState& state) const {
    const Symbol* const symbol = GetSymbolDef();
    if (!symbol) return;
    const PartSelection& part = painter.GetPart();
    for (int place = 0; place < SystemItemPositions::kPlaces; ++place) {
        const DrawnStave* const stave = state.GetSystemObjectStave(place);
        // A place can have no stave in this system, or be hidden in this part. Each is skipped on
        // its own.
        if (!stave || !positions_.IsShown(part, place)) continue;
        const StaveType* const type = state.GetStaveTypeOf(*stave);
        const int halfHeight = type ? type->Height() / 2 : 0;
        const int dy = positions_.GetDy(part, place);
        // Below the system the height counts downwards to the top edge of the symbol. A top extent
        // of 40 and a height of 90 give -40 - 90 = -130, so the symbol begins 90 under the middle.
        const int y =
            place == SystemItemPositions::kBelowSystem ? -symbol->GetExtents(part).top - dy : dy;
        // A named object, so that it lasts until the end of this round of the loop and the drawing
        // below happens within it.
        const StaveOrigin origin(painter, *stave, true);
        const auto draw = [=, this, &painter] {
            painter.AddSizeBits(GetSize());
            // The place goes along as the sub-part, which tells the copies of one item apart.
            painter.DrawSymbol(
                {.item = this, .subPart = static_cast<uint8_t>(place), .priority = 128}, *symbol,
                {x, y});
            painter.ClearSizeBits();
            DrawPositionAids(*this, {x, y}, halfHeight, painter);
        };
        // The kind depends on whether this copy was moved: fixed if it was, and an ordinary repeat
        // sign if not.
        StaveSigns::Draw(stave->signs, painter,
                         {.kind = IsMoved(state, place) ? SignKind::Fixed : SignKind::Repeat,
                          .isAbove = y > 0,
                          .type = type},
                         draw);
    }
}

void SystemSymbolItem::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                      const BarEditContext& context) {
    // Heights and visibility have their own ids, which positions_ recognises. What it turns down
    // belongs to the base class.
    if (!positions_.ApplyUndoValue(*this, id, value, context))
        SymbolItem::ApplyUndoValue(id, value, context);
}

void SystemSymbolItem::ResetPosition(const BitMask192& selected, const StaveState& state,
                                     const BarEditContext& context, bool horizontal,
                                     bool vertical) {
    // The base class sets only the sideways position. Its height would be a single one that goes
    // by the notes of a stave, whereas here each selected place gets the default.
    SymbolItem::ResetPosition(selected, state, context, horizontal, false);
    if (!vertical || context.clear || !state.GetEngravingRules()) return;
    const int dy = GetDefaultDy(GetSymbolDef(), *state.GetEngravingRules());
    positions_.SetDyByMask(*this, dy, selected, context);
}

void SystemSymbolItem::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    SymbolItem::ResetDesign(selected, context);
    positions_.ShowAll(*this, context);
}

bool SystemSymbolItem::DiffersInParts(const PartSelection& part, const Music& music,
                                      int index) const {
    return positions_.DiffersInParts(part.part, music.GetParts().GetRemovedPartIds()) ||
           SymbolItem::DiffersInParts(part, music, index);
}

// The fields of the base class come first, with an empty section of their own, then the positions
// with another. Read has to take both sections.
void SystemSymbolItem::Serialize(ScoreOutStream& stream) const {
    SymbolItem::Serialize(stream);
    positions_.Write(stream);
    stream.SizedSection([] {});
}

void SystemSymbolItem::Read(ScoreInStream& stream) {
    SymbolItem::Read(stream);
    positions_.Read(stream);
    stream.SizedSection([] {});
    // Has to wait until the symbol is read, since the constructor ran before its name was known.
    UpdatePlaybackMarker();
}

#include "view/tools/guitar_frame_tool.h"

#include "commands/command.h"
#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/text/text_item.h"
#include "texts/placing.h"

#include <algorithm>

static constexpr PlacingToolTraits kTraits{Command::GuitarFrameTool, Texts::ChordDiagram,
                                           Texts::ClickToPlaceChordDiagram, Texts::AddChordDiagram,
                                           Snap::ChordDiagram};

GuitarFrameTool::GuitarFrameTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                                 std::shared_ptr<const GuitarFrame> frame)
    : PlacingTool(part, owner, &score, kTraits), frame_(std::move(frame)) {}

namespace {

// From the baseline of a typed chord symbol to the point of the diagram that stands clear of it, in
// 1/32 spaces.
constexpr int kOverSymbol = 24;

void MoveOverSymbol(GuitarFrame& frame, const EditContext& edit) {
    Bar& bar = *frame.GetBar();
    for (const Item* const item : bar.Items()) {
        if (item->TypeId() != TypeCode::Text || item->Position() != frame.Position()) continue;
        if (!static_cast<const Text*>(item)->IsChordSymbol()) continue;
        const int clear = item->GetDy(edit) + kOverSymbol;
        if (frame.GetDy(edit) < clear) frame.SetDy(static_cast<int16_t>(clear), bar.Context(edit));
    }
}

} // namespace

// The pointer holds the diagram in its middle.
std::optional<FoundPlace> GuitarFrameTool::FindPlace(const ToolClick& click) const {
    constexpr int halfWidth = 24;
    ToolClick moved = click;
    moved.x -= halfWidth;
    return PlacingTool::FindPlace(moved);
}

PlacingTool::Placed GuitarFrameTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const auto frame = std::static_pointer_cast<GuitarFrame>(frame_->Clone());
    const BarEditContext building(EditContext(target.part, nullptr), 0);
    frame->StorePosition(target.place.position);
    frame->SetDx(static_cast<int16_t>(target.place.dx), building);
    frame->SetDy(static_cast<int16_t>(target.place.dy), building);
    Item* const added = Add(target, GetStave(target), target.place.bar, frame, edit);
    if (added && !target.isClick) MoveOverSymbol(*frame, edit);
    return {added};
}

/*
 * Places a copy of one chord diagram over a stave. FindPlace shifts the click to the left before
 * the base class looks for a place, and PlaceItem sets position and offsets on a fresh copy, which
 * it then adds.
 */
#include "view/tools/guitar_frame_tool.h"

#include "commands/command.h"
#include "score/chords/guitar_frame.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::GuitarFrameTool, Texts::ChordDiagram,
                                           Texts::ClickToPlaceChordDiagram, Texts::AddChordDiagram,
                                           Snap::ChordDiagram};

GuitarFrameTool::GuitarFrameTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                                 std::shared_ptr<const GuitarFrame> frame)
    : PlacingTool(part, owner, &score, kTraits), frame_(std::move(frame)) {}

// The pointer holds the diagram in its middle.
std::optional<FoundPlace> GuitarFrameTool::FindPlace(const ToolClick& click) const {
    constexpr int halfWidth = 24;
    ToolClick moved = click;
    moved.x -= halfWidth;
    return PlacingTool::FindPlace(moved);
}

PlacingTool::Placed GuitarFrameTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    // The tool can be used again, so its own frame stays as it is.
    const auto frame = std::static_pointer_cast<GuitarFrame>(frame_->Clone());
    // The frame isn't in a bar yet: its offsets are set without the running edit, which only Add
    // receives.
    const BarEditContext building(EditContext(target.part, nullptr), 0);
    frame->StorePosition(target.place.position);
    frame->SetDx(static_cast<int16_t>(target.place.dx), building);
    frame->SetDy(static_cast<int16_t>(target.place.dy), building);
    return {Add(target, GetStave(target), target.place.bar, frame, edit)};
}

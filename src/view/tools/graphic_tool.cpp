/*
 * Places a picture at the clicked spot of a stave. The target score first takes the picture data
 * into its own collection, and the new item then refers to that data, at the scale that the
 * picture itself gives.
 */
#include "view/tools/graphic_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/pictures/graphic.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::GraphicTool, Texts::Picture, 0,
                                           Texts::AddPicture, Snap::Symbol};

GraphicTool::GraphicTool(const PartSelection& part, ToolOwner& owner,
                         std::shared_ptr<const GraphicData> picture)
    : PlacingTool(part, owner, nullptr, kTraits), picture_(std::move(picture)) {}

PlacingTool::Placed GraphicTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    // The item gets a pointer to what KeepGraphic returns, not to picture_, which may go away with
    // the tool while the score lives on.
    GraphicData& picture = KeepGraphic(target.score.GetMusic().GetExtras().graphics, *picture_);
    float xScale = 1;
    float yScale = 1;
    picture.GetNaturalScale(xScale, yScale);
    return {Add(target, GetStave(target), target.place.bar,
                std::make_shared<Graphic>(&picture, target.place.position,
                                          static_cast<int16_t>(target.place.dx),
                                          static_cast<int16_t>(target.place.dy), xScale, yScale),
                edit)};
}

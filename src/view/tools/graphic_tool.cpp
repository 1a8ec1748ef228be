#include "view/tools/graphic_tool.h"

#include "commands/command.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/pictures/graphic.h"

#include <algorithm>

static constexpr PlacingToolTraits kTraits{Command::GraphicTool, 18042_text, 0, 5123_text,
                                           Snap::Symbol};

GraphicTool::GraphicTool(const PartSelection& part, ToolOwner& owner,
                         std::shared_ptr<const GraphicData> picture)
    : PlacingTool(part, owner, nullptr, kTraits), picture_(std::move(picture)) {}

// The score's own copy. Pictures that show the same share one.
static GraphicData& KeepPicture(const GraphicData& picture, GraphicDataList& pictures) {
    const auto same = std::find_if(pictures.begin(), pictures.end(),
                                   [&](const auto& each) { return each->SameAs(picture); });
    if (same != pictures.end()) return **same;
    return *pictures.emplace_back(std::make_unique<GraphicData>(
        picture.GetBits(), picture.GetWidth(), picture.GetXDensity(), picture.GetYDensity()));
}

PlacingTool::Placed GraphicTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    GraphicData& picture = KeepPicture(*picture_, target.score.GetMusic().GetExtras().graphics);
    float xScale = 1;
    float yScale = 1;
    picture.GetNaturalScale(xScale, yScale);
    return {Add(target, GetStave(target), target.place.bar,
                std::make_shared<Graphic>(&picture, target.place.position,
                                          static_cast<int16_t>(target.place.dx),
                                          static_cast<int16_t>(target.place.dy), xScale, yScale),
                edit)};
}

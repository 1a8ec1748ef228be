/*
 * Places a picture on a stave, with a horizontal and a vertical scale that can differ between
 * parts. Resize, ResetDesign and ApplyUndoValue change the scales through SetXScale and SetYScale,
 * which store a value together with the id that later leads ApplyUndoValue back to the same
 * setter. Drawing turns pixels and scale into a size, with the item's vertical offset as one edge
 * of the picture.
 */
#include "score/pictures/graphic.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/items/style_mapper.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <cmath>

namespace {

enum UndoId : int32_t { kXScaleId = TypeCode::Graphic * 1000, kYScaleId };

constexpr float kUnitsPerPixel = 4;         // at scale 1
constexpr float kShortestSide = 18.285715F; // a millimetre

// Files may hold any scale.
int SideOf(uint32_t pixels, float scale) {
    // Converting a float that is not a number or is out of range to int is undefined, so the side
    // is clamped first and a side that is not finite becomes 0. A hundred pixels at scale 0.5 give
    // 200.
    constexpr float longest = INT16_MAX;
    const float side = kUnitsPerPixel * static_cast<float>(pixels) * scale;
    return std::isfinite(side) ? static_cast<int>(std::clamp(side, -longest, longest)) : 0;
}

} // namespace

Graphic::Graphic(GraphicData* data, int16_t position, int16_t dx, int16_t dy, float xScale,
                 float yScale)
    : Item(position, kAllVoices, dx, dy), data_(data), xScale_(xScale), yScale_(yScale) {}

void Graphic::RemapStyles(const StyleMapper& mapper) {
    data_ = mapper.MapGraphicData(data_);
}

void Graphic::SetXScale(float scale, const BarEditContext& context) {
    if (!ChangesPartValue(xScale_, scale, context)) return;
    StorePartValue(*this, xScale_, scale, kXScaleId, context);
}

void Graphic::SetYScale(float scale, const BarEditContext& context) {
    if (!ChangesPartValue(yScale_, scale, context)) return;
    StorePartValue(*this, yScale_, scale, kYScaleId, context);
}

void Graphic::Resize(const Scales& from, bool keepAspect, int dx, int dy,
                     const BarEditContext& context) {
    // The height is a divisor below.
    if (!data_ || data_->GetHeight() == 0) return;
    const float width = kUnitsPerPixel * static_cast<float>(data_->GetWidth());
    const float height = kUnitsPerPixel * static_cast<float>(data_->GetHeight());
    // The drag is turned into a share of the unscaled size: for a picture 100 pixels wide, width
    // is 400 and dx = 40 adds 0.1. A negative dy makes the picture taller.
    float x = from.x + static_cast<float>(dx) / width;
    float y = from.y - static_cast<float>(dy) / height;
    // Both scales become their average, so 1.1 and 1 give 1.05. The lower limit comes from the
    // shorter side, so the separate limits below cannot pull the two apart again: at 400 by 100 it
    // is about 0.18.
    if (keepAspect) x = y = std::max((x + y) / 2, kShortestSide / std::min(width, height));
    SetXScale(std::max(x, kShortestSide / width), context);
    SetYScale(std::max(y, kShortestSide / height), context);
}

void Graphic::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Item::ResetDesign(selected, context);
    if (!data_) return;
    float x = 1;
    float y = 1;
    data_->GetNaturalScale(x, y);
    SetXScale(x, context);
    SetYScale(y, context);
}

void Graphic::ApplyUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) {
    switch (id) {
    case kXScaleId:
        return SetXScale(static_cast<float>(value.AsReal()), context);
    case kYScaleId:
        return SetYScale(static_cast<float>(value.AsReal()), context);
    default:
        return Item::ApplyUndoValue(id, value, context);
    }
}

void Graphic::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    Item::DrawOnStave(x, painter, state);
    if (!data_ || data_->GetHeight() == 0) return;
    const PartSelection& part = painter.GetPart();
    const int y = GetDy(part);
    const int width = SideOf(data_->GetWidth(), GetXScale(part));
    const int height = SideOf(data_->GetHeight(), GetYScale(part));
    painter.DrawBitmap({.item = this}, data_->GetBitmap(), {x, y - height, x + width, y});
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenRangeSelect);
    // Moves the handle inwards from the corner by the pen's width, or not at all if the style is
    // not found.
    const int inset = pen ? pen->Width : 0;
    painter.DrawHandle(*this, ResizeHandle, Line::kHandlePriority,
                       {x + width - inset, y - height + inset}, MusicPainter::HandleSeen::WithItem);
}

void Graphic::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.WriteGraphicDataReference(data_);
    stream.PerPart(u"XScale", xScale_);
    stream.PerPart(u"YScale", yScale_);
    stream.SizedSection([] {});
}

// Must take the fields in the order in which Serialize writes them, the empty section at the end
// included.
void Graphic::Read(ScoreInStream& stream) {
    Item::Read(stream);
    data_ = stream.ReadGraphicDataReference();
    stream.PerPart(u"XScale", xScale_);
    stream.PerPart(u"YScale", yScale_);
    stream.SizedSection([] {});
}

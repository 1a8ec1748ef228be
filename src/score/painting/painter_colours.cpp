// The rule that decides in which colour an object is drawn, and whether it can be clicked.
#include "graphics/gui_color.h"
#include "score/editable.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"

namespace {

// DrawBitmap compares with this same value to fade a picture, so the two must change together.
constexpr Colour kHiddenColour = 0xC0C0C0;
// IsSelectionColour lists this value too, to tint selected pictures.
constexpr Colour kSelectedColour = 0x1C1CE0; // of what has no colour of its own
constexpr Colour kFaintSelectedColour = 0x8D8DEF;
// Objects with a place of their own in the part.
constexpr Colour kPartPositionColour = 0xF98300;
constexpr Colour kSelectedPartPositionColour = 0xFCD200;
constexpr Colour kFaintPartPositionColour = 0xFDE980;

} // namespace

// A range is asked by stave and bar as well, while a selection of single objects needs an entry
// for the item.
bool MusicPainter::IsSelected(const Editable* item) const {
    if (!item || !music_ || !HasFlag(PaintsSelection)) return false;
    const MusicSelectionList& selection = music_->GetSelectionList();
    return selection.IsRange() ? selection.IsSelected(GetPart(), *item, stave_, GetBar())
                               : selection.FindEntry(GetPart(), *item) != nullptr;
}

// In a range all sub-parts count as selected. Otherwise the entry's mask decides, and IsSelected
// must come first because the entry is used without a test for null.
bool MusicPainter::IsSubItemSelected(const Editable* item, int subPart) const {
    if (!IsSelected(item)) return false;
    const MusicSelectionList& selection = music_->GetSelectionList();
    return selection.IsRange() || selection.FindEntry(GetPart(), *item)->GetMask().Test(subPart);
}

// The first rule that fits decides: handle, hidden, no item or music, place in the part, then the
// item's own colour. The region flag is set before any of them returns.
Colour MusicPainter::ItemColour(const DrawRequest& request, bool* regionFlag) const {
    const auto has = [&](DrawRequest::Flag flag) { return (request.flags & flag) != 0; };
    const Editable* const item = request.item;
    const ViewOptions& view = GetViewOptions();

    // True if any sub-part is selected, whereas isSelected asks about the one in the request. With
    // sub-part 1 selected, a request for sub-part 0 has only the first.
    const bool isAnySelected = IsSelected(item);
    const bool isSelected = has(DrawRequest::Highlighted) ||
                            (isAnySelected && IsSubItemSelected(item, request.subPart));
    const bool isHighlighted =
        has(DrawRequest::Highlighted) || (has(DrawRequest::Selectable) && isSelected);
    const bool isFaint = has(DrawRequest::Handle);
    const bool isHiddenInPart = item && item->IsHiddenIn(GetPart());
    const bool isHidden =
        has(DrawRequest::Hidden) || (has(DrawRequest::MayBeHidden) && isHiddenInPart);
    const bool showsHidden = view.hiddenObjects && HasFlag(PaintsHiddenObjects);

    if (regionFlag) {
        // A handle can be clicked unless its item is hidden and hidden objects are not shown.
        // Other objects also stay clickable while a part of them is selected.
        const bool isOut = isFaint ? !showsHidden && isHiddenInPart
                                   : isHidden && !showsHidden && !isSelected && !isAnySelected;
        *regionFlag = has(DrawRequest::Selectable) && !isOut;
    }

    // Such a handle is not drawn, but its region flag is already set.
    if (isFaint && !isHighlighted) return kNoColour;
    if (isHidden && !isHighlighted)
        return showsHidden || isSelected || isAnySelected ? kHiddenColour : kNoColour;

    const bool isLight = isHidden || isFaint;
    if (!item || !music_) {
        if (!isHighlighted) return 0;
        return isLight ? kFaintSelectedColour : kSelectedColour;
    }

    const bool showsPartPositions =
        GetPart().part == kFullScore ? view.partPositionsInScores : view.partPositionsInParts;
    // Comes before the item's own colour and so wins over it.
    if (HasFlag(PaintsPartPositions) && showsPartPositions &&
        item->DiffersInParts(GetPart(), *music_, request.subPart)) {
        if (!isHighlighted) return kPartPositionColour;
        return isLight ? kFaintPartPositionColour : kSelectedPartPositionColour;
    }

    const bool usesOwnColour =
        (has(DrawRequest::KeepsColour) || HasFlag(PaintsOwnColours)) && IsItemType(item->TypeId());
    const Colour colour = item->DrawColour(GetPart(), isHighlighted, !usesOwnColour);
    return isLight ? LightenColour(colour) : colour;
}

Colour MusicPainter::ItemPlainColour(const DrawRequest& request) const {
    if (!request.item) return 0;
    return request.item->DrawColour(GetPart(), IsSubItemSelected(request.item, request.subPart),
                                    true);
}

// A forced colour replaces the colours that are drawn, but kNoColour stays, so that what is hidden
// does not appear.
Colour MusicPainter::DrawColour(const DrawRequest& request, bool* regionFlag) const {
    const Colour colour = ItemColour(request, regionFlag);
    return hasForcedColour_ && colour != kNoColour ? forcedColour_ : colour;
}

Colour MusicPainter::DrawPlainColour(const DrawRequest& request) const {
    return hasForcedColour_ ? forcedColour_ : ItemPlainColour(request);
}

/*
 * Adds to the item names what scripts can read and set on lines, and builds the tuplet names on
 * top of those. Both tables assume that the item of the place has the matching class and cast it
 * without a check. Ends are worked out from the line's place in the whole score and turned back
 * into a bar and a position.
 */
#include "interpreter/sk_rvalue.h"
#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/legacy_style_numbers.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/signatures/tuplet.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

#include <algorithm>

namespace {

constexpr String kHighlightId = u"line.highlight"_s;

// The cast is not checked, so only functions in tables used for lines may call this.
Line& LineOf(const ScriptPlace& place) {
    return static_cast<Line&>(*place.item);
}

BarPlace GetEnd(const ScriptPlace& place) {
    return place.music.PositionToBar(LineOf(place).GetEnd());
}

bool SetDuration(const ScriptPlace& place, const skRValue& value) {
    const int last = place.music.GetNumBars();
    const int32_t end = place.music.GetBarStartPosition(last) + place.music.GetBarLength(last);
    // A duration is cut at the end of the score: with the end at 4096 and a start at 3840, 1000
    // becomes 256.
    const int32_t duration = std::min(value.ToInteger(), end - place.item->GetStart());
    // Negative either because the script asked for it or because the line starts behind the end of
    // the score. Nothing has been changed yet.
    if (duration < 0) return false;
    ItemPlacer(place.music, place.Edit()).SetLineDuration(LineOf(place), duration);
    return true;
}

bool GetStyle(const ScriptPlace& place, skRValue& value) {
    const LineStyle* const style = LineOf(place).GetLineStyle();
    // A highlight is told by its type and not by its style, as its style may be that of an
    // ordinary line. Here it answers with text, while other lines give a number, 0 if they have no
    // style.
    if (place.item->TypeId() == TypeCode::HighLight)
        value = u"-1"_s;
    else
        value = style ? LineLegacyIndex(style->GetId(), false) : 0;
    return true;
}

bool GetStyleId(const ScriptPlace& place, skRValue& value) {
    const LineStyle* const style = LineOf(place).GetLineStyle();
    // The same test as in GetStyle, but this id is one that AddLine understands. A line without a
    // style gives an empty text.
    if (place.item->TypeId() == TypeCode::HighLight)
        value = kHighlightId;
    else
        value = style ? style->GetId().Text() : String();
    return true;
}

// Valid only for the entries of TupletNames, where the item is a tuplet.
const Tuplet& TupletOf(const ScriptPlace& place) {
    return static_cast<const Tuplet&>(*place.item);
}

} // namespace

const ScriptNames& LineNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"EndBarNumber", MakeGetter([](const ScriptPlace& place) {
                 // The end of a line may resolve to a bar behind the last one, so scripts are
                 // given the last bar at most.
                 return std::min(GetEnd(place).bar, place.music.GetNumBars());
             })},
            {u"EndPosition", MakeGetter([](const ScriptPlace& place) {
                 return static_cast<int>(GetEnd(place).position);
             })},
            {u"Duration",
             MakeGetter([](const ScriptPlace& place) { return LineOf(place).GetDuration(); })},
            {u"Style", GetStyle},
            {u"StyleId", GetStyleId},
            {u"StyleAsText", MakeGetter([](const ScriptPlace& place) {
                 const LineStyle* const style = LineOf(place).GetLineStyle();
                 // A line without a style still gets a name here, so scripts always have text to
                 // compare.
                 return style ? style->GetName() : u"TieLine"_s;
             })},
        },
        {{u"Duration", SetDuration}},
        {},
    };
    return names;
}

const ScriptNames& TupletNames() {
    static const ScriptNames names = {
        &LineNames(),
        {
            {u"PlayedDuration",
             MakeGetter([](const ScriptPlace& place) { return TupletOf(place).GetLength(); })},
            {u"Text", MakeGetter([](const ScriptPlace& place) {
                 return TupletOf(place).GetText().GetPlainText(place.part);
             })},
            {u"Unit",
             MakeGetter([](const ScriptPlace& place) { return TupletOf(place).GetUnit(); })},
            {u"Left",
             MakeGetter([](const ScriptPlace& place) { return TupletOf(place).GetLeft(); })},
            {u"Right",
             MakeGetter([](const ScriptPlace& place) { return TupletOf(place).GetRight(); })},
        },
        {},
        {},
    };
    return names;
}

/*
 * Picks the kind of place that an item looks for in the music, by its type code, when it is
 * dragged or dropped as a copy. A dropped item falls back to the answer for dragging, then to that
 * for lines, so types named in neither list still get a place. The last two functions turn a found
 * place into the stave and height for an object of the whole system.
 */
#include "view/edit/item_snap.h"

#include "layout/page.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/text/system_text_item.h"

#include <cstdlib>

std::optional<Snap> SnapOfDragged(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::Clef:
        return Snap::Clef;
    case TypeCode::KeySignature:
        return Snap::Barline;
    case TypeCode::LyricItem:
        return Snap::Lyric;
    case TypeCode::GuitarFrame:
        return Snap::ChordDiagram;
    case TypeCode::RehearsalMark:
        return Snap::BarStart;
    case TypeCode::Text:
        if (static_cast<const Text&>(item).IsTimeOfStave() ||
            static_cast<const Text&>(item).IsFootnote())
            return std::nullopt;
        return Snap::Symbol;
    case TypeCode::SymbolItem:
    case TypeCode::SystemSymbolItem:
        return Snap::Symbol;
    case TypeCode::SystemTextItem:
        if (static_cast<const SystemTextItem&>(item).KeepsToPage()) return std::nullopt;
        return Snap::Symbol;
    default:
        return std::nullopt;
    }
}

// Slurs go from note to note, and endings from barline to barline.
Snap SnapOfLine(const Line& line) {
    // Endings are told apart by type before IsMagnetic is asked, so its answer has no effect on
    // them.
    if (line.TypeId() == TypeCode::RepeatTimeLine) return Snap::RepeatEnding;
    return line.IsMagnetic() ? Snap::Slur : Snap::Symbol;
}

Snap SnapOfDropped(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::TimeSignature:
        return Snap::TimeSignature;
    case TypeCode::Tuplet:
        return Snap::Tuplet;
    case TypeCode::StaveTypeChange:
        return Snap::StaveType;
    case TypeCode::Transposition:
        return Snap::Clef;
    case TypeCode::SpecialBarline:
        return Snap::Barline;
    case TypeCode::Graphic:
        return Snap::Symbol;
    default:
        if (const std::optional<Snap> snap = SnapOfDragged(item)) return *snap;
        const auto* line = As<Line>(item);
        return line ? SnapOfLine(*line) : Snap::Nearest;
    }
}

void CountFromFirstStave(const Page& page, FoundPlace& place) {
    const System* const system = page.FindSystemOfBar(place.bar);
    if (!system || place.dy >= 0) return;
    const StaveLayout& first = system->GetStaves().front();
    // The height on the page stays the same: 40 above a stave that lies 400 under the first one,
    // -40 becomes 360.
    for (const StaveLayout& stave : system->GetStaves())
        if (stave.index == place.stave) place.dy += stave.y - first.y;
    place.stave = first.index;
}

std::optional<int16_t> HeightOfSystemText(const TextStyle& style, const Music& music,
                                          const FoundPlace& place, const PartSelection& part) {
    const StaveType* const type =
        music.GetNumStaves() == 0
            ? nullptr
            : music.GetStaveAt(place.stave).GetStaveTypeAt(place.bar, place.position, part);
    const int staveHeight = type ? type->Height() : 0;
    // The test takes dy as counted from the middle of the stave: with a height of 128, -64 to 64
    // gives none and 65 counts. Without staves only a dy of 0 gives none.
    if (std::abs(place.dy) <= staveHeight / 2) return std::nullopt;
    // Only the difference from the style is kept: -100 with a default of -80 gives -20.
    return static_cast<int16_t>(place.dy - style.GetDefaultY(part, staveHeight));
}

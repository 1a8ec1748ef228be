/*
 * Finds what the styles of an item correspond to in the house style of the score it is copied
 * into. Matching goes by identifier, by name or by place in the table, depending on the kind of
 * style. Text and line styles fall back on another of their kind. What has no match comes out as
 * null, or as -1 for note styles.
 */
#include "score/style_mapper.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/text/score_text_source.h"

namespace {

// The entry of the same identifier, or else the last one of the same kind.
template <typename Style, typename SameKind>
Style* MapByKind(const StyleTable<Style>& table, const Style* style, SameKind sameKind) {
    if (!style) return nullptr;
    Style* found = table.Find(style->GetId());
    if (found && sameKind(*found)) return found;
    // Forgets an entry with the right identifier but of another kind, which would otherwise be
    // returned when the loop finds nothing.
    found = nullptr;
    for (const auto& entry : table)
        if (sameKind(*entry)) found = entry.get();
    return found;
}

} // namespace

StyleMapper::StyleMapper(const Music& from, Music& to)
    : from_(from.GetHouseStyle()), to_(to.GetHouseStyle()), toMusic_(&to),
      textSource_(&to.GetTextSource()) {}

StaveType* StyleMapper::MapStaveType(const StaveType* type) const {
    return type ? to_.StaveTypes().FindByName(type->GetName()) : nullptr;
}

ClefStyle* StyleMapper::MapClefStyle(const ClefStyle* style) const {
    return style ? to_.ClefStyles().Find(style->GetId()) : nullptr;
}

TextStyle* StyleMapper::MapTextStyle(const TextStyle* style) const {
    return MapByKind(to_.TextStyles(), style,
                     [&](const TextStyle& other) { return other.IsCompatible(*style); });
}

LineStyle* StyleMapper::MapLineStyle(const LineStyle* style) const {
    return MapByKind(to_.LineStyles(), style,
                     [&](const LineStyle& other) { return other.Category == style->Category; });
}

// Symbols match by their place in the table, not by name or identifier.
Symbol* StyleMapper::MapSymbol(const Symbol* symbol) const {
    const int position = symbol ? from_.Symbols().PositionOf(*symbol) : -1;
    return position < 0 ? nullptr : &to_.Symbols().At(position);
}

// The same style can have different indexes in the two scores, so the name decides: one at 2 here
// that stands at 5 there gives 5. The first of several equal names wins.
int StyleMapper::MapNoteStyleIndex(int index) const {
    const auto& fromStyles = from_.NoteStyles();
    const auto& toStyles = to_.NoteStyles();
    if (index < 0 || index >= static_cast<int>(fromStyles.size())) return -1;
    for (size_t i = 0; i < toStyles.size(); ++i)
        if (toStyles[i]->GetName() == fromStyles[index]->GetName()) return static_cast<int>(i);
    return -1;
}

GraphicData* StyleMapper::MapGraphicData(const GraphicData* picture) const {
    if (!picture || !toMusic_) return nullptr;
    return &KeepGraphic(toMusic_->GetExtras().graphics, *picture);
}

#include "score/selection/whole_item.h"

#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/note_rest.h"

BitMask192 GetWholeItem(const Item& item) {
    if (item.TypeId() == TypeCode::LyricItem) return BitMask192(LyricItem::kTextPart);
    if (item.TypeId() == TypeCode::Tuplet) return BitMask192(0); // its number and bracket
    if (item.IsLine()) return BitMask192(Line::WholeHandle);
    const auto* const chord = As<NoteRest>(item);
    BitMask192 whole(0);
    for (int i = 1; chord && i < chord->NoteCount(); ++i)
        whole.Set(NoteRestPart::Notes + i);
    return whole;
}

/*
 * Deals with time signatures that a single stave has for itself, which are text items at the start
 * of a bar. One function finds such a text, one walks back through the bars to see whether its
 * time holds already, and one draws it ahead of its bar.
 */
#include "score/signatures/time_of_stave.h"

#include "score/bars/bar.h"
#include "score/bars/system_places.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_base.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

Text* FindTimeOfStave(const Bar& bar) {
    for (Item* const item : bar.Items()) {
        // Relies on the items being in order of position: the first one elsewhere ends the search.
        if (item->Position() != kBarStart) break;
        if (item->TypeId() != TypeCode::Text) continue;
        auto* const text = static_cast<Text*>(item);
        if (text->IsTimeOfStave()) return text;
    }
    return nullptr;
}

bool IsTimeInForce(const Text& time, const Bar& bar) {
    const PartSelection part;
    const StaveBase& stave = bar.GetStave();
    const Music& music = stave.GetMusic();
    // Plain text is compared, so a difference in style alone does not count.
    const String wanted = time.GetStyledString().GetPlainText(part);
    // Goes back to the nearest sign, which alone decides. In the bar itself the stave's own sign
    // is skipped, being the one in question, but that of all staves counts. In earlier bars the
    // stave's own goes first. Bar 0 is not looked at, and with no sign found the answer is false.
    for (int i = bar.GetIndex(); i > 0; --i) {
        const Text* const own = i < bar.GetIndex() ? FindTimeOfStave(*stave.GetBarAt(i)) : nullptr;
        if (own) return own->GetStyledString().GetPlainText(part) == wanted;
        const Item* const ofAll = music.GetSystemStave().GetBarAt(i)->FindItem(
            TypeCode::TimeSignature, kBarStart, kBarStart);
        if (ofAll)
            return static_cast<const TimeSignature*>(ofAll)
                       ->MakeText(part, music)
                       .GetPlainText(part) == wanted;
    }
    return false;
}

void DrawCautionaryTime(const Text& time, int x, const DrawnStave& stave, MusicPainter& painter,
                        const SystemStaveState& state) {
    if (time.IsHiddenIn(painter.GetPart())) return;
    const TextStyle& style = *time.GetTextStyle();
    const StaveType* const type = state.GetStaveTypeOf(stave);
    const StaveOrigin origin(painter, stave, style.GetSizes() > 1);
    const int y = style.GetDefaultY(painter.GetPart(), type ? type->Height() : 0);
    // Flags of 0 leave out Selectable and Handle.
    time.GetStyledString().Draw({.item = &time, .flags = 0}, painter, {x, y},
                                {.alignment = style.GetAlignment()});
}

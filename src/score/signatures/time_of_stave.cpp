#include "score/signatures/time_of_stave.h"

#include "score/bar.h"
#include "score/music.h"
#include "score/signatures/time_signature.h"
#include "score/stave_base.h"
#include "score/system_stave.h"
#include "score/text/text_item.h"

Text* FindTimeOfStave(const Bar& bar) {
    for (Item* const item : bar.Items()) {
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
    const String wanted = time.GetStyledString().GetPlainText(part);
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

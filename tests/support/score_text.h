#pragma once

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <string>

// What stands in a bar, as short as a musician would say it: position, voice (from the second on)
// and what sounds there. "0 q C5  256 q.r  v2 0 bar rest"
inline std::string BarText(const Bar& bar) {
    std::string text;
    for (const Item* item : bar.Items()) {
        if (!text.empty()) text += "  ";
        if (item->Voices() != 1 && item->IsRhythmic())
            text += "v" + std::to_string(item->GetSingleVoiceIndex() + 1) + " ";
        text += std::to_string(item->Position()) + " ";
        if (item->TypeId() != TypeCode::NoteRest) {
            text += Utf8Buffer(TextRef(item->TypeName())).Chars();
            continue;
        }
        const auto& noteRest = static_cast<const NoteRest&>(*item);
        if (noteRest.IsGraceNote()) text += "grace ";
        const NoteValue value{noteRest.DurationCode(), noteRest.Dots()};
        text += Utf8Buffer(TextRef(DurationLetterCode(value))).Chars();
        if (noteRest.IsRest()) text += " r";
        for (const Note& note : noteRest.Notes()) {
            text += std::string(" ") + Utf8Buffer(TextRef(note.PitchText(true))).Chars();
            if (note.IsTied()) text += note.IsTiedWithSlide() ? "/" : "~";
        }
    }
    return text;
}

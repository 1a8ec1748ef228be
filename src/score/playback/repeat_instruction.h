#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

class Item;
class Music;
class SystemTextItem;

// The numbers of MusicKeyword::repeatBehaviour: what an instruction to repeat asks for.
enum class RepeatBehaviour : uint8_t {
    DaCapoAlCoda,
    DaCapoAlFine,
    DalSegnoAlCoda,
    DalSegnoAlFine,
    Fine,
    ToCoda,
    Coda,
    Segno,
    GoTo, // the mark of the same name
    Mark,
    None,
};

// Coda, segno and marks: others lead there.
bool IsRepeatPlace(RepeatBehaviour behaviour);

// The end of words that a text has at a place, -1 when it has others there. Blanks inside them
// don't count: "D. C." is "D.C.".
int FindEndOfWords(const String& text, int start, const String& words);

// Its style is one for words that are followed, such as "D.C." and "3x".
bool CanSayRepeats(const SystemTextItem& text);

// What a text or symbol of the system stave asks for, and the name behind "Go to" and "Mark". The
// longest instruction of a text counts.
RepeatBehaviour ReadRepeatInstruction(const Item& item, const Music& music, String& name);

// Whether playback is led elsewhere, or ends.
bool IsJump(const Item& item, const Music& music);
// At the next barline, unless the text says that it means its own place.
bool WaitsForBarline(const Item& jump);

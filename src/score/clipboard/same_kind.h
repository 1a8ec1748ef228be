#pragma once

class Item;

// Whether a sign that is pasted onto another takes its place: the same words, another dynamic,
// syllable or chord symbol, lines of the same style, the same symbol, for the same voice.
bool IsSameKindOfSign(const Item& a, const Item& b);

#pragma once

class Item;

// Whether a sign that is pasted onto another takes its place: words of the same style, lines of the
// same style, the same symbol, for the same voice.
bool IsSameKindOfSign(const Item& a, const Item& b);

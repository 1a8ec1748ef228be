#pragma once

#include "core/text/chars.h"

class String;

// How the instruments of a family are held together at the left of a score. Instruments name the
// family; neighbours of one family share a bracket.
struct BracketKind {
    enum Kind { OwnBracket, Brace, None, Bracket, Voices };

    const WChar* name;
    Kind kind;
};

// Null for a name that there is none of.
const BracketKind* FindBracketKind(const String& name);

/*
 * Maps the family names that instruments carry to the kind of bracket that holds the family
 * together, by a plain search through a constant table.
 */
#include "score/instruments/bracket_kind.h"

#include "core/text/text.h"

namespace {

constexpr BracketKind kKinds[] = {
    {u"NoBracket", BracketKind::None},
    {u"WoodwindBracket", BracketKind::Bracket},
    {u"BrassBracket", BracketKind::Bracket},
    {u"TimpaniBracket", BracketKind::OwnBracket},
    {u"PercussionBracket", BracketKind::Bracket},
    {u"SingerBracket", BracketKind::Voices},
    {u"KeyboardBracket", BracketKind::Brace},
    {u"GuitarBracket", BracketKind::Voices},
    {u"StringsBracket", BracketKind::Bracket},
    {u"BBCornetBracket", BracketKind::Bracket},
    {u"BBHornBracket", BracketKind::Bracket},
    {u"BBBaritoneBracket", BracketKind::Bracket},
    {u"BBTromboneBracket", BracketKind::Bracket},
    {u"BBEuphoniumBracket", BracketKind::Bracket},
};

} // namespace

// The result points into the static table: it stays valid as long as the program runs, and callers
// don't own it.
const BracketKind* FindBracketKind(const String& name) {
    for (const BracketKind& kind : kKinds)
        if (name == kind.name) return &kind;
    return nullptr;
}

/*
 * Maps the type code of a stave, bar or item to the table of names that scripts can use on it.
 * Related types, such as text on a stave and on the system, share one table.
 */
#include "scripting/names/script_names.h"

#include "score/items/type_codes.h"

const ScriptNames& NamesOfType(int type) {
    switch (type) {
    case TypeCode::Stave:
        return StaveNames();
    case TypeCode::SystemStave:
        return SystemStaveNames();
    case TypeCode::Bar:
        return BarNames();
    case TypeCode::NoteRest:
        return NoteRestNames();
    case TypeCode::Text:
    case TypeCode::SystemTextItem:
        return TextNames();
    case TypeCode::LyricItem:
        return LyricNames();
    case TypeCode::Tuplet:
        return TupletNames();
    case TypeCode::SymbolItem:
    case TypeCode::SystemSymbolItem:
        return SymbolNames();
    case TypeCode::TimeSignature:
        return TimeSignatureNames();
    case TypeCode::KeySignature:
        return KeySignatureNames();
    case TypeCode::SpecialBarline:
        return BarlineNames();
    case TypeCode::Clef:
        return ClefNames();
    case TypeCode::RehearsalMark:
        return RehearsalMarkNames();
    case TypeCode::GuitarFrame:
        return GuitarFrameNames();
    default:
        // Line types are recognised by a test instead of being listed. Any other code gets the
        // general item names, so callers always receive a table.
        return IsLineType(type) ? LineNames() : ItemNames();
    }
}

#pragma once

#include "core/text/utf16_string.h"

#include <unordered_map>

class skRValue;
class skRValueArray;
struct ScriptPlace;

// What scripts can ask of a kind of object, by name. A handler that answers false leaves the name
// to the table behind it, in the end to what every object answers.
struct ScriptNames {
    using Getter = bool (*)(const ScriptPlace& place, skRValue& value);
    using Setter = bool (*)(const ScriptPlace& place, const skRValue& value);
    using Method = bool (*)(const ScriptPlace& place, const skRValueArray& arguments,
                            skRValue& result);

    const ScriptNames* base;
    std::unordered_map<String, Getter> getters;
    std::unordered_map<String, Setter> setters;
    std::unordered_map<String, Method> methods;
};

// For what always has a value: `read` works it out from the place. It captures nothing.
template <typename Read>
ScriptNames::Getter MakeGetter(Read) {
    return [](const ScriptPlace& place, skRValue& value) {
        value = Read{}(place);
        return true;
    };
}

const ScriptNames& ScoreNames();
// Of a score, too: what files for the viewer on web pages tell of it.
const ScriptNames& ScoreViewerNames();
const ScriptNames& SelectionNames();

// "Type" and "IsALine", which all below answer.
const ScriptNames& EditableNames();
const ScriptNames& StaveNames();
const ScriptNames& SystemStaveNames();
const ScriptNames& BarNames();
const ScriptNames& ItemNames();
const ScriptNames& NoteRestNames();
const ScriptNames& LineNames();
const ScriptNames& TextNames();
const ScriptNames& LyricNames();
const ScriptNames& TupletNames();
const ScriptNames& SymbolNames();
const ScriptNames& TimeSignatureNames();
const ScriptNames& KeySignatureNames();
const ScriptNames& BarlineNames();
const ScriptNames& ClefNames();
const ScriptNames& RehearsalMarkNames();
const ScriptNames& GuitarFrameNames();

// By a TypeCode.
const ScriptNames& NamesOfType(int type);

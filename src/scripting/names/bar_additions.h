#pragma once

class skRValue;
class skRValueArray;
class String;
struct ScriptPlace;

// The methods by which scripts add to a bar. They answer the new object.
bool AddBarNumber(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddLine(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddLyric(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddText(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
// Staves have this method, too: errors name the one that was called.
bool AddNote(const String& method, const ScriptPlace& place, const skRValueArray& arguments,
             skRValue& result);
bool AddGuitarFrame(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddKeySignatureFromText(const ScriptPlace& place, const skRValueArray& arguments,
                             skRValue& result);
bool AddKeySignature(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddClef(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddSymbol(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);
bool AddTimeSignature(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result);

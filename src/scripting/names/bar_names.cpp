/*
 * Builds the table of what a script can read, set and call on a bar, on top of the names that
 * EditableNames gives to every object. Entries receive a ScriptPlace, which tells the bar, its
 * stave, the part and the music. Small getters are written in the table itself, while the methods
 * that add something are those declared in bar_additions.h.
 */
#include "interpreter/sk_rvalue_array.h"
#include "scripting/names/bar_additions.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/respacer.h"
#include "score/music.h"
#include "score/staves/system_stave.h"

namespace {

bool SetBreakType(const ScriptPlace& place, const skRValue& value) {
    const int type = value.ToInteger();
    // Unmarked itself is refused and None is the highest value accepted. The test comes before the
    // cast, so no number outside the enum gets through.
    if (type <= static_cast<int>(BarBreak::Unmarked) || type > static_cast<int>(BarBreak::None))
        return false;
    place.ForgetHistory();
    place.bar->GetSpacing().SetBreakType(static_cast<BarBreak>(type), place.Edit());
    return true;
}

bool GetNthObject(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const int index = arguments[0].ToInteger();
    // A negative index gives a null object instead of an error, and is never passed to At.
    result = place.ObjectOrNull(index < 0 ? nullptr : place.bar->Items().At(index));
    return true;
}

bool Respace(const ScriptPlace& place, const skRValueArray&, skRValue&) {
    const int bar = place.bar->GetIndex();
    // Both ends name the same bar, so only this one is spaced anew.
    Respacer(place.music, place.Edit()).ResetRange({bar, kBarStart}, {bar, kBarEnd});
    return true;
}

} // namespace

const ScriptNames& BarNames() {
    // Built on the first call and kept until the program ends, so the returned reference stays
    // valid.
    static const ScriptNames names = {
        &EditableNames(),
        {
            {u"BarObjectCount",
             MakeGetter([](const ScriptPlace& place) { return place.bar->Items().Count(); })},
            {u"Length",
             MakeGetter([](const ScriptPlace& place) { return place.bar->GetLength(); })},
            {u"ParentStaff",
             MakeGetter([](const ScriptPlace& place) { return place.Object(*place.stave); })},
            {u"BarNumber",
             MakeGetter([](const ScriptPlace& place) { return place.bar->GetIndex(); })},
            {u"ExternalBarNumber", MakeGetter([](const ScriptPlace& place) {
                 // BarNumber gives the plain index. This one asks the system stave, which knows
                 // the number to show for that index.
                 return place.music.GetSystemStave().GetBarNumber(place.bar->GetIndex());
             })},
            {u"BreakType", MakeGetter([](const ScriptPlace& place) {
                 // Reading takes the current part and the engraving rules into account, so the
                 // answer can depend on more than the value that was set.
                 return static_cast<int>(place.bar->GetSpacing().GetBreakType(
                     place.part.part, place.music.GetEngravingRules()));
             })},
        },
        {{u"BreakType", SetBreakType}},
        {
            {u"NthBarObject", GetNthObject},
            {u"Respace", Respace},
            {u"AddBarNumber", AddBarNumber},
            {u"AddLine", AddLine},
            {u"AddLyric", AddLyric},
            {u"AddText", AddText},
            {u"AddNote",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
                 // AddNote wants the name of the called method for its errors, so it cannot stand
                 // in the table directly like the others.
                 return AddNote(u"Bar.AddNote"_s, place, arguments, result);
             }},
            {u"AddGuitarFrame", AddGuitarFrame},
            {u"AddKeySignatureFromText", AddKeySignatureFromText},
            {u"AddKeySignature", AddKeySignature},
            {u"AddClef", AddClef},
            {u"AddSymbol", AddSymbol},
            {u"AddTimeSignature", AddTimeSignature},
        },
    };
    return names;
}

/*
 * Carries out what scripts ask of a place in a score. Reading uses the most particular thing that
 * is set, changes go through the current ScriptRun, and staves, bars and items are wrapped into
 * script objects that share the place's owner. Mistakes are reported here too, with the values
 * from ScriptCall.
 */
#include "scripting/script_place.h"

#include "core/logging/errors.h"
#include "document/score.h"
#include "interpreter/sk_interpreter.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_call.h"
#include "scripting/script_run.h"

const Editable* ScriptPlace::GetObject() const {
    if (item) return item;
    if (bar) return bar;
    return stave ? stave : settings;
}

// Counts on stave being set whenever bar is. The system stave is ruled out first because the cast
// is meant for a Stave.
std::optional<StaveState> ScriptPlace::GetState() const {
    if (!item || !bar || stave->IsSystemStave()) return {};
    return static_cast<Stave*>(stave)->GetPartStateBefore(part, bar->GetIndex(), *item);
}

std::optional<StaveState> ScriptPlace::GetState(int position) const {
    if (!bar || stave->IsSystemStave()) return {};
    return static_cast<Stave*>(stave)->GetPartStateAtBar(part, bar->GetIndex(),
                                                         static_cast<int16_t>(position));
}

// Needs a current run. The first request for a score opens its undo step.
const EditContext& ScriptPlace::Edit() const {
    return ScriptRun::GetCurrent()->GetEdit(score);
}

BarEditContext ScriptPlace::BarEdit() const {
    return bar->Context(Edit());
}

void ScriptPlace::ForgetHistory() const {
    ScriptRun::GetCurrent()->ForgetHistory(score);
}

void ScriptPlace::Notify() const {
    ScriptRun::GetCurrent()->Notify(score);
}

skRValue ScriptPlace::ScoreObject() const {
    return skRValue(std::make_unique<EditableScriptObject>(owner));
}

skRValue ScriptPlace::Object(StaveBase& ofStave) const {
    return skRValue(std::make_unique<EditableScriptObject>(owner, ofStave));
}

skRValue ScriptPlace::Object(Bar& ofBar) const {
    return skRValue(std::make_unique<EditableScriptObject>(owner, ofBar));
}

skRValue ScriptPlace::Object(Item& ofItem, int ofNote) const {
    return skRValue(std::make_unique<EditableScriptObject>(
        owner, ofItem.GetBar()->Items().Share(&ofItem), ofNote));
}

// An item outside a bar counts as null, since Object() reaches it through its bar.
skRValue ScriptPlace::ObjectOrNull(const Item* ofItem) const {
    return ofItem && ofItem->GetBar() ? Object(const_cast<Item&>(*ofItem)) : NullObject();
}

bool ReportScriptError(const String& where, const String& message) {
    const String place = skInterpreter::GetCurrent()->DescribePlace();
    ScriptRun* const run = ScriptRun::GetCurrent();
    // The key holds the place in the script, so a mistake repeated in a loop shows once, but the
    // same mistake elsewhere shows again. Without a run each one is shown.
    if (run && !run->IsFirstMistake(place + where + message)) return false;
    const String lines[] = {where + u" - " + message, where + ScriptCall::DescribeValues(), place};
    ShowMessage(lines[0] + u'\n' + lines[1] + u'\n' + lines[2]);
    return false;
}

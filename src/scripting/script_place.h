#pragma once

#include "interpreter/sk_rvalue.h"
#include "score/edit_context.h"
#include "score/staves/stave_state.h"

#include <memory>
#include <optional>

class Bar;
class Editable;
class Item;
class Music;
class Score;
class ScriptScore;
class StaveBase;

// What a script asks about: a score, or something in it. The more is set, the closer it looks; the
// most particular thing answers.
struct ScriptPlace {
    static constexpr int kNoNote = -1;

    const std::shared_ptr<ScriptScore>& owner;
    Score& score;
    Music& music;
    PartSelection part; // that the script sees
    StaveBase* stave = nullptr;
    Bar* bar = nullptr;
    Item* item = nullptr;
    int note = kNoNote;                 // of a chord
    const Editable* settings = nullptr; // the selection or the engraving rules

    // What the place is about; null for the score itself.
    const Editable* GetObject() const;
    // What is in force at the item, or at a position of the bar; nothing on the system stave.
    std::optional<StaveState> GetState() const;
    std::optional<StaveState> GetState(int position) const;

    // For changes: see ScriptRun.
    const EditContext& Edit() const;
    BarEditContext BarEdit() const;
    void ForgetHistory() const;
    void Notify() const;

    // Objects for scripts. An item has to stand in a bar.
    skRValue ScoreObject() const;
    skRValue Object(StaveBase& ofStave) const;
    skRValue Object(Bar& ofBar) const;
    skRValue Object(Item& ofItem, int ofNote = kNoNote) const;
    skRValue ObjectOrNull(const Item* ofItem) const;
};

// Mistakes of a script that don't end it: a message of what is wrong, with which values and in
// which line; once a run, since most come from loops. Answers false.
bool ReportScriptError(const String& where, const String& message);
inline constexpr String kOutOfRange = u"Parameter out of range"_s;
inline constexpr String kWrongCount = u"Wrong number of parameters"_s;

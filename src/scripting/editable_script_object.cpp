/*
 * Answers what scripts ask of a score and the things in it by turning the request into a fresh
 * ScriptPlace and giving that to handlers found by name. The object holds staves, bars and items
 * by weak pointers only, so GetPlace has to resolve and check them before handlers, indexing or
 * loops use them. GetNames then picks the table for the kind, and Answer searches it and its
 * bases. Reading and calling fall back on VellomarExecutable when no table answers.
 */
#include "scripting/editable_script_object.h"

#include "document/score.h"
#include "interpreter/sk_rvalue_array.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "scripting/names/script_names.h"
#include "scripting/script_call.h"
#include "scripting/script_iterators.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"

namespace {

// Being alive is not enough, because an undo record can keep a removed bar. The bar counts only if
// its stave is in the music and still has this very bar at the bar's own index. The system stave
// is not looked up among the music's staves.
bool IsInScore(const Bar* bar, const Music& music) {
    if (!bar) return false;
    const StaveBase& stave = bar->GetStave();
    return (stave.IsSystemStave() || music.ContainsStave(static_cast<const Stave&>(stave))) &&
           stave.GetBarAt(bar->GetIndex()) == bar;
}

// The names that a thing answers, then those of its base.
template <typename Handler, typename... Arguments>
bool Answer(const ScriptNames& names, std::unordered_map<String, Handler> ScriptNames::*table,
            const String& name, Arguments&&... arguments) {
    // A handler that returns false does not end the search: the same name is tried in the base
    // tables. The arguments are passed on without being forwarded, since more than one handler may
    // get them.
    for (const ScriptNames* each = &names; each; each = each->base) {
        const auto found = (each->*table).find(name);
        if (found != (each->*table).end() && found->second(arguments...)) return true;
    }
    return false;
}

} // namespace

EditableScriptObject::EditableScriptObject(std::shared_ptr<ScriptScore> owner)
    : owner_(std::move(owner)), kind_(Kind::Score) {}

EditableScriptObject::EditableScriptObject(std::shared_ptr<ScriptScore> owner, StaveBase& stave)
    : owner_(std::move(owner)), kind_(Kind::SystemStave) {
    // For the system stave stave_ stays empty, and GetPlace takes that stave from the music
    // instead.
    if (stave.IsSystemStave()) return;
    kind_ = Kind::Stave;
    const Music& music = stave.GetMusic();
    // The stave must be in its music's list, because its number is used as the index there. The
    // list supplies the shared pointer that a weak one can be made from.
    stave_ = music.Staves()[static_cast<size_t>(music.GetStaveNumber(stave))];
}

// The bar's index must be up to date, as it finds the shared pointer in the stave's own list.
EditableScriptObject::EditableScriptObject(std::shared_ptr<ScriptScore> owner, Bar& bar)
    : owner_(std::move(owner)), kind_(Kind::Bar),
      bar_(bar.GetStave().Bars()[static_cast<size_t>(bar.GetIndex())]) {}

EditableScriptObject::EditableScriptObject(std::shared_ptr<ScriptScore> owner,
                                           const std::shared_ptr<Item>& item, int note)
    : owner_(std::move(owner)), kind_(Kind::Item), note_(note), item_(item) {}

std::unique_ptr<EditableScriptObject>
EditableScriptObject::OfSelection(std::shared_ptr<ScriptScore> owner) {
    // Built as a score object first, then given its real kind. No weak pointer is needed, since
    // GetPlace finds the selection through the music.
    auto object = std::make_unique<EditableScriptObject>(std::move(owner));
    object->kind_ = Kind::Selection;
    return object;
}

std::unique_ptr<EditableScriptObject>
EditableScriptObject::OfRules(std::shared_ptr<ScriptScore> owner) {
    auto object = std::make_unique<EditableScriptObject>(std::move(owner));
    object->kind_ = Kind::Rules;
    return object;
}

// The kind number is compared before the cast, which still gives null if another class answers
// with the same number.
EditableScriptObject* EditableScriptObject::From(skExecutable* object) {
    return object && object->GetObjectKind() == kObjectKind
               ? dynamic_cast<EditableScriptObject*>(object)
               : nullptr;
}

ScriptPlace EditableScriptObject::GetPlace() const {
    Score& score = owner_->Require();
    Music& music = score.GetMusic();
    // Needs a script run in progress, which tells the part of the score that the script works on.
    ScriptPlace place{owner_, score, music, ScriptRun::GetCurrent()->GetPart(score)};
    place.note = note_;
    // The score keeps what is found here alive for as long as the place is used.
    if (kind_ == Kind::SystemStave) {
        place.stave = &music.GetSystemStave();
    } else if (kind_ == Kind::Stave) {
        place.stave = stave_.lock().get();
        if (!place.stave || !music.ContainsStave(static_cast<Stave&>(*place.stave)))
            ScriptScore::RaiseGone();
    } else if (kind_ == Kind::Bar || kind_ == Kind::Item) {
        // For a bar object item_ is empty, so place.item stays null. For an item the bar comes
        // from the item itself, and an expired item leaves the bar null, which IsInScore rejects.
        place.item = item_.lock().get();
        place.bar = kind_ == Kind::Bar ? bar_.lock().get()
                    : place.item       ? place.item->GetBar()
                                       : nullptr;
        if (!IsInScore(place.bar, music)) ScriptScore::RaiseGone();
        place.stave = &place.bar->GetStave();
    } else if (kind_ == Kind::Selection) {
        place.settings = &music.GetSelectionList();
    } else if (kind_ == Kind::Rules) {
        place.settings = &music.GetEngravingRules();
    }
    return place;
}

const ScriptNames& EditableScriptObject::GetNames(const ScriptPlace& place) const {
    switch (kind_) {
    case Kind::Score:
        return ScoreNames();
    case Kind::Selection:
        return SelectionNames();
    case Kind::Rules:
        return EditableNames();
    default:
        return NamesOfType(place.GetObject()->TypeId());
    }
}

// Looks at the score alone, without GetPlace: true does not mean that a stave, bar or item is
// still in it.
bool EditableScriptObject::ToBool() const {
    return owner_->GetScore() != nullptr;
}

// A name that no table sets gives false; unlike reading, setting does not go on to
// VellomarExecutable.
bool EditableScriptObject::SetAttribute(const String& name, const String&, const skRValue& value) {
    const ScriptPlace place = GetPlace();
    const ScriptCall call(value);
    return Answer(GetNames(place), &ScriptNames::setters, name, place, value);
}

bool EditableScriptObject::GetAttribute(const String& name, const String& qualifier,
                                        skRValue& value) {
    const ScriptPlace place = GetPlace();
    // The base class is asked last, so a name that the tables answer hides the same name there.
    return Answer(GetNames(place), &ScriptNames::getters, name, place, value) ||
           VellomarExecutable::GetAttribute(name, qualifier, value);
}

bool EditableScriptObject::GetArrayMember(const skRValue& index, const String&, skRValue& value) {
    const ScriptPlace place = GetPlace();
    const int at = index.ToInteger();
    if (at < 0) return false;
    if (kind_ == Kind::Score) {
        // The index counts the staves of the current part, not those of the whole score: if the
        // part shows two staves, 1 gives the second and 2 gives false.
        const auto& staves = place.music.GetParts().GetPartStaves(place.part.part);
        if (at >= static_cast<int>(staves.size())) return false;
        value = place.Object(*staves[static_cast<size_t>(at)]);
    } else if (kind_ == Kind::Stave || kind_ == Kind::SystemStave) {
        Bar* const bar = place.stave->GetBarAt(at);
        if (!bar) return false;
        value = place.Object(*bar);
    } else if (kind_ == Kind::Bar) {
        Item* const item = place.bar->Items().At(at);
        if (!item) return false;
        // Only a whole chord has members. An object that already stands for one note has note_ set
        // and gives false, as do the selection and the rules.
        value = place.Object(*item);
    } else if (auto* chord = As<NoteRest>(place.item);
               kind_ == Kind::Item && chord && note_ == ScriptPlace::kNoNote) {
        if (at >= chord->NoteCount()) return false;
        value = place.Object(*place.item, at);
    } else {
        return false;
    }
    return true;
}

bool EditableScriptObject::CallMethod(const String& name, const skRValueArray& arguments,
                                      skRValue& result) {
    const ScriptPlace place = GetPlace();
    const ScriptCall call(arguments);
    return Answer(GetNames(place), &ScriptNames::methods, name, place, arguments, result) ||
           VellomarExecutable::CallMethod(name, arguments, result);
}

std::unique_ptr<skExecutableIterator> EditableScriptObject::CreateIterator() {
    const ScriptPlace place = GetPlace();
    // Without a type, a loop over the score gives staves and a loop over a stave gives bars, while
    // bars and the selection give things of any type.
    switch (kind_) {
    case Kind::Score:
        return IterateScore(place, TypeCode::Stave);
    case Kind::Selection:
        return IterateSelection(place, Bar::kAnyType);
    case Kind::Stave:
    case Kind::SystemStave:
        return IterateStave(place, TypeCode::Bar);
    case Kind::Bar:
        return IterateBar(place, Bar::kAnyType);
    case Kind::Item:
        return place.item->TypeId() == TypeCode::NoteRest ? IterateNotes(place) : nullptr;
    case Kind::Rules:
        break;
    }
    return nullptr;
}

std::unique_ptr<skExecutableIterator>
EditableScriptObject::CreateTypedIterator(const String& type) {
    // Scripts may write Staff for Stave. An unknown type gives no iterator, and this is settled
    // before GetPlace, so it does not raise an error even if the object is gone.
    const int code = TypeCodeFromName(type == u"Staff" ? u"Stave"_s : type);
    if (code < 0) return nullptr;
    const ScriptPlace place = GetPlace();
    switch (kind_) {
    case Kind::Score:
        return IterateScore(place, code);
    case Kind::Selection:
        return IterateSelection(place, code);
    case Kind::Stave:
    case Kind::SystemStave:
        return IterateStave(place, code);
    case Kind::Bar:
        return IterateBar(place, code);
    // Items and rules have no typed loops, though a chord can be walked without a type.
    default:
        return nullptr;
    }
}

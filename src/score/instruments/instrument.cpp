/*
 * Keeps the staves, pitch limits and names of an instrument in a score, and makes their changes
 * undoable. Names and their offsets are stored per part: a part can override the value of the full
 * score. Changes of text and font are made on a copy, which SetNameText compares, stores and
 * announces, so most edits of names meet there. Stored values carry an id from UndoId, and the
 * undo methods turn that id back into the setter to call. Setters return early when nothing
 * changes, which spares a redraw and an undo step.
 */
#include "score/instruments/instrument.h"

#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument_list.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/text/score_text_source.h"
#include "score/text/text_properties.h"
#include "score/undo/action.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// The ranges follow each other without gaps, and the undo methods decode them by arithmetic. The
// offset of a name is 2 * name, plus 1 for y: y of the short name is 2 * 1 + 1 = 3 after the
// start, and 3 / 2 gives name 1 again. A new id inside a range shifts the later ones.
enum UndoId : int32_t {
    kFirstOffsetId = TypeCode::Instrument * 1000, // x and y of the full name, then of the short one
    kFirstLimitId = kFirstOffsetId + 4,
    kFirstTextId = kFirstLimitId + 4,
    kEndId = kFirstTextId + 2,
};

constexpr ItemTypeSet kNameProperties{UserProperty::TextSize, UserProperty::TextFont,
                                      UserProperty::TextBold, UserProperty::TextItalic,
                                      UserProperty::TextUnderline};

// Only text and style count; whether the name is shown is not compared.
bool SameText(const StyledString& a, const StyledString& b) {
    return a.GetText() == b.GetText() && a.GetTextStyle() == b.GetTextStyle();
}

// Remembers one stave put in or taken out. It holds references and owns neither object, so both
// must outlive the action, even while the stave is out of the instrument.
class InstrumentStaveAction : public Action {
public:
    InstrumentStaveAction(Kind kind, Instrument& instrument, Stave& stave, int index)
        : Action(kind), instrument_(instrument), stave_(stave), index_(index) {}

    void Undo(const EditContext& context) override {
        // Undoing goes through the ordinary methods, which record the opposite action if the
        // context is recording.
        if (GetKind() == Kind::Added) return instrument_.RemoveStave(stave_, context);
        instrument_.InsertStave(stave_, index_, context);
    }

private:
    Instrument& instrument_;
    Stave& stave_;
    int index_;
};

} // namespace

// The limits are listed in the order in which Limit indexes them. The order comes from a search by
// name, so a changed copy of an entry still gets its place, and an entry outside the list gets 0.
Instrument::Instrument(Music& music, const DefaultInstrument& entry)
    : music_(music),
      defaultInstrumentName_(entry.GetName()), limits_{entry.topNote, entry.bottomNote,
                                                       entry.comfTopNote, entry.comfBottomNote},
      order_(GetScoreInstruments().IndexOf(&entry)), group_(entry.bracketGroup),
      partClef_(entry.partClef), glissType_(entry.glissType) {
    // The full name starts without what stands in brackets, so "Piano [treble staff]" shows as
    // "Piano".
    const String names[NameKinds] = {entry.GetBaseName(), entry.GetShortName()};
    for (int name = 0; name < NameKinds; ++name)
        names_[name].text = PartMap(MakeInstrumentNameText(names[name], music));
}

int Instrument::IndexOfStave(const Stave& stave) const {
    const auto found = std::find(staves_.begin(), staves_.end(), &stave);
    return found == staves_.end() ? -1 : static_cast<int>(found - staves_.begin());
}

// The index must lie between 0 and the number of staves; the latter appends. The stave's link back
// to its instrument is set here too, so that both sides agree.
void Instrument::InsertStave(Stave& stave, int index, const EditContext& edit) {
    if (edit.IsRecording()) {
        edit.AddAction(
            std::make_unique<InstrumentStaveAction>(Action::Kind::Added, *this, stave, index));
    }
    edit.Changes().SetInstrumentsChanged(true);
    staves_.insert(staves_.begin() + index, &stave);
    stave.SetInstrument(this);
}

void Instrument::RemoveStave(Stave& stave, const EditContext& edit) {
    // Taken before erasing, since undo needs it to put the stave back in its place. A stave of
    // another instrument is ignored.
    const int index = IndexOfStave(stave);
    if (index < 0) return;
    staves_.erase(staves_.begin() + index);
    edit.Changes().SetInstrumentsChanged(true);
    if (edit.IsRecording()) {
        edit.AddAction(
            std::make_unique<InstrumentStaveAction>(Action::Kind::Removed, *this, stave, index));
    }
}

void Instrument::SetLimit(Limit limit, uint8_t pitch, const EditContext& edit) {
    uint8_t& current = limits_[static_cast<size_t>(limit)];
    if (pitch == current) return;
    edit.Changes().RedrawAllStaves();
    // Has to come before the assignment below, as it records the old value.
    RecordProperty(*this, kFirstLimitId + static_cast<int32_t>(limit), current,
                   BarEditContext(edit, 0));
    current = pitch;
}

// Stores the text for the part in the context, or for the full score. A new full name is also
// passed on to the parts, which may be named after the instrument; a short name is not.
void Instrument::SetNameText(NameKind name, const StyledString& text, const EditContext& edit) {
    PartMap<StyledString>& texts = names_[name].text;
    // With force or clear the call goes on even for equal text: clearing an override matters
    // although the text looks the same.
    if (SameText(texts.Get(edit.part), text) && !edit.force && !edit.clear) return;
    edit.Changes().SetInstrumentsChanged(true);
    edit.Changes().RedrawAllStaves(); // it stands at every system
    StorePartValue(*this, texts, text, kFirstTextId + static_cast<int>(name),
                   BarEditContext(edit, 0));
    if (name == FullName) music_.GetParts().FollowName(*this, edit);
}

// Changes the characters and keeps the style, starting from the text that the part now shows.
void Instrument::SetName(NameKind name, const String& text, const EditContext& edit) {
    StyledString changed = GetNameText(name, edit);
    changed.SetText(text);
    EditContext inPart(edit);
    const PartMap<StyledString>& texts = names_[name].text;
    // When a part's own text becomes equal to the default again, its override is dropped instead
    // of stored, so the part follows later changes of the full score.
    inPart.clear |= edit.part != kFullScore && texts.HasOverride(edit.part) &&
                    SameText(changed, texts.Default());
    SetNameText(name, changed, inPart);
}

// Hiding and showing are not symmetrical. Hiding touches one text: the part's own, or that of the
// full score if the part has none. Showing reaches the full score and each part with a text of its
// own. Neither is recorded for undo.
void Instrument::SetNameShown(NameKind name, bool shown, const PartSelection& part) {
    PartMap<StyledString>& texts = names_[name].text;
    const BarEditContext unrecorded(EditContext(), 0);
    if (!shown)
        return texts.Override(texts.HasOverride(part.part) ? part.part : kFullScore)
            .SetShown(false, unrecorded);
    texts.Override(kFullScore).SetShown(true, unrecorded);
    // Only existing overrides are touched; calling Override for other parts could detach them from
    // the full score.
    for (int32_t own : music_.GetParts().GetPartIds())
        if (texts.HasOverride(own)) texts.Override(own).SetShown(true, unrecorded);
}

ItemCreateSpec Instrument::GetNameProperty(NameKind name, int id, const PartSelection& part) const {
    return GetTextProperty(GetNameText(name, part), id, part);
}

void Instrument::SetNameProperty(NameKind name, const ItemCreateSpec& value,
                                 const EditContext& edit) {
    StyledString changed = GetNameText(name, edit);
    // The copy is changed without recording, so that the only undo step is the one that
    // SetNameText makes for the whole text.
    SetTextProperty(changed, value, BarEditContext(EditContext(edit.part), 0));
    SetNameText(name, changed, edit);
}

ItemTypeSet Instrument::GetUserPropertyIds() const {
    return Editable::GetUserPropertyIds().Union(kNameProperties);
}

// Text properties of an instrument are those of its full name; the short name is reached through
// GetNameProperty.
ItemCreateSpec Instrument::GetUserProperty(int id, const PartSelection& part) const {
    return kNameProperties.Contains(id) ? GetNameProperty(FullName, id, part)
                                        : Editable::GetUserProperty(id, part);
}

void Instrument::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (kNameProperties.Contains(value.Id()))
        SetNameProperty(FullName, value, context);
    else
        Editable::SetUserProperty(value, context);
}

// Resets the selected names. With clear, it starts from the text of the full score as it is;
// otherwise it takes the part's text and gives it the font of the score.
void Instrument::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    for (NameKind name : {FullName, ShortName}) {
        if (!selected.Test(name)) continue;
        StyledString changed =
            GetNameText(name, PartSelection(context.clear ? kFullScore : context.part));
        changed.SetOwner(&music_.GetTextSource());
        if (!context.clear) changed.RefontForScore(BarEditContext(EditContext(context.part), 0));
        SetNameText(name, changed, EditContext(PartSelection(context.part), context));
    }
}

void Instrument::SetNameDx(NameKind name, int dx, const EditContext& edit) {
    // Narrowed before the comparison, so that it is made with the value that would be stored.
    const auto value = static_cast<int16_t>(dx);
    if (!ChangesPartValue(names_[name].dx, value, edit)) return;
    edit.Changes().RedrawAllStaves();
    StorePartValue(*this, names_[name].dx, value, kFirstOffsetId + 2 * name,
                   BarEditContext(edit, 0));
}

void Instrument::SetNameDy(NameKind name, int dy, const EditContext& edit) {
    const auto value = static_cast<int16_t>(dy);
    if (!ChangesPartValue(names_[name].dy, value, edit)) return;
    edit.Changes().RedrawAllStaves();
    StorePartValue(*this, names_[name].dy, value, kFirstOffsetId + 2 * name + 1,
                   BarEditContext(edit, 0));
}

// Adds to the offsets that the part sees now. The result tells whether a name was selected, not
// whether it really changed place: moving by 0 also gives true.
bool Instrument::MoveNames(int dx, int dy, const BitMask192& selected, const EditContext& edit) {
    bool moved = false;
    for (NameKind name : {FullName, ShortName}) {
        if (!selected.Test(name)) continue;
        SetNameDx(name, GetNameDx(name, edit) + dx, edit);
        SetNameDy(name, GetNameDy(name, edit) + dy, edit);
        moved = true;
    }
    return moved;
}

// Goes through the setters with offset 0, so a reset can be undone like a move.
void Instrument::ResetPosition(const BitMask192& selected, const StaveState&,
                               const BarEditContext& context, bool horizontal, bool vertical) {
    for (NameKind name : {FullName, ShortName}) {
        if (!selected.Test(name)) continue;
        if (horizontal) SetNameDx(name, 0, context);
        if (vertical) SetNameDy(name, 0, context);
    }
}

bool Instrument::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    if (index < 0 || index >= NameKinds) return Editable::DiffersInParts(part, music, index);
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    // For the full score, asks whether some part differs, leaving out removed parts, whose
    // overrides may still be stored. For a part, asks only about its own override.
    const auto differs = [&](const PartMap<int16_t>& map) {
        return part.part == kFullScore ? map.HasOverrideOutside(removed)
                                       : map.HasOverride(part.part);
    };
    const bool isEither = part.part != kFullScore || index == ShortName;
    const bool x = differs(names_[index].dx);
    const bool y = differs(names_[index].dy);
    return (isEither ? x || y : x && y) || Editable::DiffersInParts(part, music, index);
}

void Instrument::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                     const BarEditContext& context) {
    // Limits alone are handled here; names and offsets, which depend on the part, go through
    // ApplyUndoValue.
    if (id < kFirstLimitId || id >= kFirstTextId)
        return Editable::ApplyPlainUndoValue(id, value, context);
    SetLimit(static_cast<Limit>(id - kFirstLimitId), static_cast<uint8_t>(value.AsInt()), context);
}

void Instrument::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                const BarEditContext& context) {
    if (id >= kFirstTextId && id < kEndId) {
        return SetNameText(static_cast<NameKind>(id - kFirstTextId), value.AsRecord<StyledString>(),
                           context);
    }
    if (id < kFirstOffsetId || id >= kFirstLimitId)
        return Editable::ApplyUndoValue(id, value, context);
    const auto name = static_cast<NameKind>((id - kFirstOffsetId) / 2);
    // Works because the first id is a multiple of 1000 and so even: even ids are x, odd ones y.
    if (id % 2 == 0)
        SetNameDx(name, value.AsInt(), context);
    else
        SetNameDy(name, value.AsInt(), context);
}

// Turns "~#" and "~b" into real sharp and flat signs, in the house style's text style for
// instrument names. A plain "b" or "#" stays a letter, so "Tuba" is not harmed.
StyledString MakeInstrumentNameText(const String& name, const Music& music) {
    constexpr WChar accidentalMark = u'~';
    StyledString text(String(),
                      music.GetHouseStyle().TextStyles().Find(StyleIds::TextInstrumentname));
    int from = 0;
    while (true) {
        const int mark = name.FindFirst(accidentalMark, from);
        const WChar accidental = mark < 0 ? 0 : name.At(mark + 1);
        if (accidental != u'#' && accidental != u'b') break;
        text.AppendText(name.Mid(from, mark - from));
        text.AppendText(accidental == u'#' ? u"\u266F" : u"\u266D");
        // Skips the mark and its letter. In "Clarinet in B~b" the mark is at 13: "Clarinet in B"
        // and a flat are appended, and from becomes 15, the end of the name, so nothing is left to
        // add.
        from = mark + 2;
    }
    text.AppendText(name.Mid(from));
    return text;
}

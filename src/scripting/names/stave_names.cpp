/*
 * Gives scripts the names of staves and of the system stave. StaveBaseNames holds what both
 * answer, and the two public tables put their own names in front of it. Reading goes straight to
 * the stave, its instrument or its channel, while changes pass place.Edit() along and record in
 * its Changes what else has to follow, such as playback. Methods that add something take a
 * position in the whole score, which HandToBar turns into a bar and a position in it before a
 * method for bars does the work.
 */
#include "interpreter/sk_rvalue_array.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/append_bars.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/clef_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "scripting/names/bar_additions.h"
#include "scripting/names/script_names.h"
#include "scripting/names/stave_number.h"
#include "scripting/script_place.h"
#include "sounds/midi_connections.h"

#include <algorithm>

namespace {

// Right for ordinary staves alone, since the cast is unchecked. Handlers that the system stave can
// reach, those in StaveBaseNames and SystemStaveNames, must use place.stave instead.
Stave& StaveOf(const ScriptPlace& place) {
    return static_cast<Stave&>(*place.stave);
}

StaveChannel& ChannelOf(const ScriptPlace& place) {
    return StaveOf(place).GetChannel();
}

// A bar and what stands in it; the first entry holds what is in force at the start.
Item* FindInitial(const ScriptPlace& place, int type) {
    // Entry 0 comes before the first bar of music, which is bar 1.
    return place.stave->GetBarAt(0)->FindItem(type, kBarStart, kBarEnd);
}

// Null both when no clef stands at the start and when the clef has no style for the part; callers
// treat the two alike.
const ClefStyle* GetInitialClefStyle(const ScriptPlace& place) {
    const Item* const clef = FindInitial(place, TypeCode::Clef);
    return clef ? static_cast<const Clef*>(clef)->GetClefStyle(place.part) : nullptr;
}

// A stave without an instrument reads as an empty name here, whereas SetInstrumentName refuses it,
// as there is nothing to hold the name.
template <Instrument::NameKind Kind>
bool GetInstrumentName(const ScriptPlace& place, skRValue& value) {
    const Instrument* const instrument = StaveOf(place).GetInstrument();
    value =
        instrument ? instrument->GetNameText(Kind, place.part).GetPlainText(place.part) : String();
    return true;
}

template <Instrument::NameKind Kind>
bool SetInstrumentName(const ScriptPlace& place, const skRValue& value) {
    Instrument* const instrument = StaveOf(place).GetInstrument();
    if (!instrument) return false;
    instrument->SetName(Kind, value.ToString(), place.Edit());
    // The name belongs to the instrument, not to this stave, so the change is recorded for
    // instruments.
    place.Edit().Changes().SetInstrumentsChanged(true);
    return true;
}

// A setting of the mixer with its range.
struct MixerSetting {
    const WChar* name;
    // Both ends are allowed values, in the numbers scripts use. SetMixerSetting checks them before
    // it calls set, so set need not check again.
    int low;
    int high;
    // These two translate between the numbers of scripts and those of the channel and must stay
    // inverse to each other. Lambdas without captures convert to such pointers, which lets the
    // table be constexpr.
    int (*get)(const StaveChannel& channel);
    void (*set)(StaveChannel& channel, int value, const EditContext& edit);
};

// Changes one byte in a copy and hands back the whole patch, so the other bytes keep their values.
// The cast wraps -1, which the banks allow, to 255, and that is what a script then reads.
template <uint8_t MIDIPatch::*Byte>
void SetPatchByte(StaveChannel& channel, int value, const EditContext& edit) {
    MIDIPatch patch = channel.GetMIDIPatch();
    patch.*Byte = static_cast<uint8_t>(value);
    channel.SetMIDIPatch(patch, edit);
}

// Scripts count from the silent one.
constexpr int kMostMuteMode = static_cast<int>(MuteMode::Muted);

constexpr MixerSetting kMixerSettings[] = {
    {u"MuteMode", 0, kMostMuteMode,
     [](const StaveChannel& channel) {
         // The order is reversed: 0 in a script is MuteMode::Muted, and kMostMuteMode is the mode
         // with value 0. The same subtraction undoes itself in the setter.
         return kMostMuteMode - static_cast<int>(channel.GetMuteMode());
     },
     [](StaveChannel& channel, int value, const EditContext& edit) {
         channel.SetMuteMode(static_cast<MuteMode>(kMostMuteMode - value), edit);
     }},
    {u"Channel", 1, 16, [](const StaveChannel& channel) { return channel.GetChannelNumber() + 1; },
     [](StaveChannel& channel, int value, const EditContext& edit) {
         // Scripts count channels from 1 and the channel counts from 0, so 10 is stored as 9.
         channel.SetChannelNumber(value - 1, edit);
     }},
    {u"Pan", -100, 100, [](const StaveChannel& channel) { return channel.GetPan(); },
     [](StaveChannel& channel, int value, const EditContext& edit) {
         channel.SetPan(value, edit);
     }},
    {u"Volume", 0, 127, [](const StaveChannel& channel) { return channel.GetVolume(); },
     [](StaveChannel& channel, int value, const EditContext& edit) {
         channel.SetVolume(value, edit);
     }},
    {u"Distance", 0, 255, [](const StaveChannel& channel) { return channel.GetDistance(); },
     [](StaveChannel& channel, int value, const EditContext& edit) {
         channel.SetDistance(value, edit);
     }},
    {u"BankHigh", -1, 255,
     [](const StaveChannel& channel) { return int{channel.GetMIDIPatch().bankHigh}; },
     SetPatchByte<&MIDIPatch::bankHigh>},
    {u"BankLow", -1, 255,
     [](const StaveChannel& channel) { return int{channel.GetMIDIPatch().bankLow}; },
     SetPatchByte<&MIDIPatch::bankLow>},
    {u"Program", 0, 127,
     [](const StaveChannel& channel) { return int{channel.GetMIDIPatch().program}; },
     SetPatchByte<&MIDIPatch::program>},
};

// The tables hold plain function pointers, which cannot carry a row number, so the index is a
// template argument and each row gets its own function.
template <size_t Index>
bool GetMixerSetting(const ScriptPlace& place, skRValue& value) {
    value = kMixerSettings[Index].get(ChannelOf(place));
    return true;
}

template <size_t Index>
bool SetMixerSetting(const ScriptPlace& place, const skRValue& value) {
    const MixerSetting& setting = kMixerSettings[Index];
    const int number = value.ToInteger();
    // Checked before anything changes: a Volume of 128 is above 127, so it is reported under
    // "Stave.Volume" and the channel stays as it was.
    if (number < setting.low || number > setting.high)
        return ReportScriptError(u"Stave." + String(setting.name), kOutOfRange);
    setting.set(ChannelOf(place), number, place.Edit());
    place.Edit().Changes().SetStavePlaybackChanged(true);
    return true;
}

// The folds over the comma run one assignment for each index, so a new row in kMixerSettings gets
// its getter and setter without further changes.
template <size_t... Index>
void AddMixerSettings(ScriptNames& names, std::index_sequence<Index...>) {
    ((names.getters[kMixerSettings[Index].name] = GetMixerSetting<Index>), ...);
    ((names.setters[kMixerSettings[Index].name] = SetMixerSetting<Index>), ...);
}

// Without any, all staves are in focus already.
bool SetShowInFocus(const ScriptPlace& place, const skRValue& value) {
    const bool isOn = value.ToBool();
    const auto& staves = place.music.Staves();
    const bool isAnyShown = std::any_of(staves.begin(), staves.end(), [&](const auto& stave) {
        return stave->ShowInFocus().Get(place.part);
    });
    // Switching off is skipped when no stave of the score is marked for this part, which avoids an
    // edit without effect. Switching on always goes through.
    if (isOn || isAnyShown) StaveOf(place).SetShowInFocus(isOn, place.Edit());
    return true;
}

bool GetNthBar(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const int bar = arguments[0].ToInteger();
    // Entry 0 can be fetched from the system stave alone. In a score of 8 bars, NthBar(0) on an
    // ordinary stave reports an error, while 1 to 8 work on both. The system stave leaves the
    // result untouched for a bad number, without a report.
    const int first = place.stave->IsSystemStave() ? 0 : 1;
    if (bar >= first && bar <= place.music.GetNumBars())
        result = place.Object(*place.stave->GetBarAt(bar));
    else if (!place.stave->IsSystemStave())
        ReportScriptError(u"Stave.NthBar"_s, kOutOfRange);
    return true;
}

// Checks the count first, as the number is read from arguments[0]. Bar 0 is accepted for every
// kind of stave, unlike in GetNthBar. Both failures are reported here, so callers need not do it.
bool IsBarNumber(const ScriptPlace& place, const skRValueArray& arguments, const String& where) {
    if (arguments.Count() != 1)
        return ReportScriptError(
            where, u"Wrong number of arguments. You should pass the bar number only"_s);
    const int bar = arguments[0].ToInteger();
    return (bar >= 0 && bar <= place.music.GetNumBars()) || ReportScriptError(where, kOutOfRange);
}

// What stands at the very start of the bar counts in it. Keys stand on staves: the system has that
// of the first one.
const Item* FindKeyInForce(const ScriptPlace& place, int bar) {
    // The cast gives null for the system stave, and then the first stave of the part stands in. A
    // part without staves has no key to offer, and the callers turn that null into a script value
    // with ObjectOrNull.
    Stave* stave = dynamic_cast<Stave*>(place.stave);
    if (!stave) {
        const auto& staves = place.music.GetParts().GetPartStaves(place.part.part);
        if (staves.empty()) return nullptr;
        stave = staves.front();
    }
    return stave->GetPartStateAtBar(place.part, bar, 0).GetKeySignature();
}

bool GetCurrentKeySignature(const ScriptPlace& place, const skRValueArray& arguments,
                            skRValue& result) {
    // A bad argument answers false here, while GetCurrentTimeSignature answers true after the same
    // report and leaves its result unset.
    if (!IsBarNumber(place, arguments, u"Stave.CurrentKeySignature()"_s)) return false;
    result = place.ObjectOrNull(FindKeyInForce(place, arguments[0].ToInteger()));
    return true;
}

bool GetCurrentTimeSignature(const ScriptPlace& place, const skRValueArray& arguments,
                             skRValue& result) {
    // The time signature is asked of the music as a whole, so neither stave nor part plays a role.
    if (IsBarNumber(place, arguments, u"SystemStave::CurrentTimeSignature()"_s))
        result = place.ObjectOrNull(&place.music.GetTimeSignatureInForce(arguments[0].ToInteger()));
    return true;
}

using BarMethod = bool (*)(const ScriptPlace&, const skRValueArray&, skRValue&);

// Finds the bar of a position in the whole score, the first argument, and has it do the rest. Bars
// are added when the position lies behind the last one.
bool HandToBar(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result,
               BarMethod method, const String& where) {
    // Callers must have made sure that there is at least one argument.
    const int32_t position = arguments[0].ToInteger();
    if (position < 0) return ReportScriptError(where, kOutOfRange);
    // Comes after the check of the position and before the first possible change, so a negative
    // position leaves the history alone.
    place.ForgetHistory();
    BarPlace found = place.music.PositionToBar(position);
    // With 8 bars and a position that falls into bar 10, missing is 2. Those bars must be appended
    // before GetBarAt is asked for bar 10. A position within the music gives 0 or less and adds
    // nothing.
    const int missing = found.bar - place.music.GetNumBars();
    if (missing > 0)
        AppendBars(place.music, missing, place.music.GetLengthOfNewBars(), place.Edit());
    // A copy, so that the caller's place keeps its own bar.
    ScriptPlace inBar = place;
    inBar.bar = place.stave->GetBarAt(found.bar);
    if (!inBar.bar) return ReportScriptError(where, kOutOfRange);
    skRValueArray handed;
    // The position in the score is replaced by the one in the bar, and the other arguments follow
    // in their order, so the method sees the list it expects from a script that calls it on a bar.
    handed.Add(int32_t{found.position});
    for (int i = 1; i < arguments.Count(); ++i)
        handed.Add(arguments[i]);
    const bool isHandled = method(inBar, handed, result);
    // Success is judged by the result, not by isHandled, because a method can answer true after
    // merely reporting an error. Without a new object, the bars appended above are taken away
    // again.
    const bool isRefused = result.GetKind() != skRValue::kObject;
    if (missing > 0 && isRefused) RemoveAppendedBars(place.music, missing, place.Edit());
    return isHandled;
}

// Checks just that there is a position for HandToBar; what follows it is left to AddLine.
bool AddLineToStave(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Stave.AddLine"_s;
    if (arguments.Count() < 1) return ReportScriptError(where, kWrongCount);
    return HandToBar(place, arguments, result, AddLine, where);
}

bool AddClefToStave(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Stave.AddClef"_s;
    if (arguments.Count() < 2) return ReportScriptError(where, kWrongCount);
    return HandToBar(place, arguments, result, AddClef, where);
}

bool AddSymbolToStave(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Stave.AddSymbol"_s;
    if (arguments.Count() < 2) return ReportScriptError(where, kWrongCount);
    return HandToBar(place, arguments, result, AddSymbol, where);
}

bool AddTextToSystem(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"SystemStave.AddText"_s;
    if (arguments.Count() != 3) return ReportScriptError(where, kWrongCount);
    return HandToBar(place, arguments, result, AddText, where);
}

bool AddNoteToStave(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    // Static, so that the lambda below can use it without capturing it. A lambda with a capture
    // would not convert to a BarMethod.
    static constexpr String where = u"Stave.AddNote"_s;
    const auto addNote = [](const ScriptPlace& inBar, const skRValueArray& handed,
                            skRValue& added) { return AddNote(where, inBar, handed, added); };
    // Takes 3 to 7 arguments. Whatever happens, the method answers true, so a failed call is not
    // passed on to the base table.
    if (arguments.Count() < 3 || arguments.Count() > 7)
        ReportScriptError(where, kWrongCount);
    else
        HandToBar(place, arguments, result, addNote, where);
    return true;
}

// "Flute", or "Woodwind:Flute".
const DefaultInstrument* FindDefinition(const String& text) {
    // In "Woodwind:Flute" the colon is at 8, so the name starts at 9. Text that ends with its
    // first colon is kept whole, since nothing would be left. The first entry with an equal
    // cleaned name wins, and null means that none has it.
    const int colon = text.FindFirst(u':', 0);
    const String name = colon >= 0 && colon + 1 < text.Length() ? text.Mid(colon + 1) : text;
    for (const auto& entry : GetScoreInstruments().GetEntries())
        if (CleanInstrumentName(entry->GetFullName()) == name) return entry.get();
    return nullptr;
}

// Gives the stave the sound that the output has for an instrument. It stays on its channel when
// that can play it.
bool SetSound(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    const String where = u"Stave.SetSound"_s;
    if (arguments.Count() < 1) return ReportScriptError(where, kWrongCount);
    const DefaultInstrument* const instrument = FindDefinition(arguments[0].ToString());
    StaveChannel& channel = ChannelOf(place);
    const MIDIEquipment* const output = FindEquipment(place.music, channel);
    // All lookups are done before the first change, so an unknown instrument or a missing output
    // leaves the channel as it was.
    if (!instrument || !output || !output->type) return ReportScriptError(where, kOutOfRange);

    const auto choice = output->type->ChooseBestPatch(instrument->GetName(),
                                                      CountChannelsBeside(place.music, channel));
    // Without a suitable patch the old sound stays, but the mix below is still set and the call
    // still succeeds.
    if (choice) {
        const MIDINamedPatch* const sound =
            output->type->FindNamedPatch(choice->patch, choice->channel);
        // Keeps the present channel just when the chosen patch is listed and can be played there.
        // Otherwise the stave moves to the channel of the choice, unless that is negative and so
        // names none.
        const bool keepsChannel = sound && sound->IsOnChannel(channel.GetChannelNumber());
        if (!keepsChannel && choice->channel >= 0)
            channel.SetChannelNumber(choice->channel, place.Edit());
        channel.SetMIDIPatch(choice->patch, place.Edit());
    }
    // The second argument may be left out and then counts as true; false keeps the present pan,
    // volume and distance.
    if (arguments.Count() < 2 || arguments[1].ToBool()) {
        // A temporary channel, made from the instrument merely to read its default mix.
        const StaveChannel mix(*instrument);
        channel.SetPan(mix.GetPan(), place.Edit());
        channel.SetVolume(mix.GetVolume(), place.Edit());
        channel.SetDistance(mix.GetDistance(), place.Edit());
    }
    place.Edit().Changes().SetStavePlaybackChanged(true);
    return true;
}

// Serves both kinds of stave, so its handlers may use only what the system stave has too.
const ScriptNames& StaveBaseNames() {
    static const ScriptNames names = {
        &EditableNames(),
        {
            {u"BarCount",
             MakeGetter([](const ScriptPlace& place) { return place.music.GetNumBars(); })},
            {u"NumBars",
             MakeGetter([](const ScriptPlace& place) { return place.music.GetNumBars(); })},
            {u"InitialKeySignature", MakeGetter([](const ScriptPlace& place) {
                 // Asks at the start of bar 1, so a key signature standing there already counts as
                 // the initial one.
                 return place.ObjectOrNull(FindKeyInForce(place, 1));
             })},
            {u"IsSystemStaff",
             MakeGetter([](const ScriptPlace& place) { return place.stave->IsSystemStave(); })},
        },
        {},
        {{u"NthBar", GetNthBar}, {u"CurrentKeySignature", GetCurrentKeySignature}},
    };
    return names;
}

ScriptNames MakeStaveNames() {
    ScriptNames names{&StaveBaseNames(), {}, {}, {}};
    names.getters = {
        {u"InitialClefStyle",
         [](const ScriptPlace& place, skRValue& value) {
             // Without a style the value stays unset and false passes the name on to the base
             // table.
             const ClefStyle* const style = GetInitialClefStyle(place);
             if (style) value = style->GetName();
             return style != nullptr;
         }},
        {u"InitialClefStyleId",
         [](const ScriptPlace& place, skRValue& value) {
             const ClefStyle* const style = GetInitialClefStyle(place);
             if (style) value = style->GetId().Text();
             return style != nullptr;
         }},
        {u"InstrumentName",
         [](const ScriptPlace& place, skRValue& value) {
             // Here the number is the one in the whole score, from the music, not the number in
             // the part that the function GetStaveNumber gives. The instrument itself is not asked
             // for, so no check for null is needed.
             value = StaveDisplayName(place.music, place.music.GetStaveNumber(*place.stave),
                                      place.part, false);
             return true;
         }},
        {u"FullInstrumentName", GetInstrumentName<Instrument::FullName>},
        {u"ShortInstrumentName", GetInstrumentName<Instrument::ShortName>},
        {u"DefaultInstrumentName", MakeGetter([](const ScriptPlace& place) {
             const Instrument* const instrument = StaveOf(place).GetInstrument();
             return instrument ? CleanInstrumentName(instrument->GetDefaultInstrumentName())
                               : String();
         })},
        {u"NumStavesInSameInstrument", MakeGetter([](const ScriptPlace& place) {
             const Instrument* const instrument = StaveOf(place).GetInstrument();
             // A stave without an instrument counts as standing alone.
             return instrument ? instrument->GetStaveCount() : 1;
         })},
        {u"ShowInFocusOnStaves", MakeGetter([](const ScriptPlace& place) {
             return StaveOf(place).ShowInFocus().Get(place.part);
         })},
        {u"Solo", MakeGetter([](const ScriptPlace& place) { return ChannelOf(place).IsSolo(); })},
        {u"StaffNum",
         MakeGetter([](const ScriptPlace& place) { return GetStaveNumber(place, *place.stave); })},
    };
    names.setters = {
        {u"ShowInFocusOnStaves", SetShowInFocus},
        {u"Solo",
         [](const ScriptPlace& place, const skRValue& value) {
             // Kept out of kMixerSettings because it is a switch without a range, so it has to
             // report the change in playback itself.
             ChannelOf(place).SetSolo(value.ToBool(), place.Edit());
             place.Edit().Changes().SetStavePlaybackChanged(true);
             return true;
         }},
        {u"FullInstrumentName", SetInstrumentName<Instrument::FullName>},
        {u"ShortInstrumentName", SetInstrumentName<Instrument::ShortName>},
    };
    // Must come after both assignments above, since they replace the whole maps and would drop the
    // mixer's entries.
    AddMixerSettings(names, std::make_index_sequence<std::size(kMixerSettings)>());
    names.methods = {
        {u"AddLine", AddLineToStave},     {u"AddClef", AddClefToStave},
        {u"AddSymbol", AddSymbolToStave}, {u"AddNote", AddNoteToStave},
        {u"SetSound", SetSound},
    };
    return names;
}

} // namespace

// Counts from 1 within the part. A stave that is not in the part gives one more than the part has,
// such as 4 for a part of 3, so a caller cannot tell failure from the number alone.
int GetStaveNumber(const ScriptPlace& place, const StaveBase& stave) {
    const MusicParts::StaveList& staves = place.music.GetParts().GetPartStaves(place.part.part);
    return static_cast<int>(std::find(staves.begin(), staves.end(), &stave) - staves.begin()) + 1;
}

const ScriptNames& StaveNames() {
    static const ScriptNames names = MakeStaveNames();
    return names;
}

// Has no getters or setters of its own, so names of instruments and the mixer are not offered and
// StaveOf is never reached for the system stave. AddSymbol can be shared with ordinary staves
// because its handler works through place.stave.
const ScriptNames& SystemStaveNames() {
    static const ScriptNames names = {
        &StaveBaseNames(),
        {},
        {},
        {
            {u"CurrentTimeSignature", GetCurrentTimeSignature},
            {u"AddText", AddTextToSystem},
            {u"AddSymbol", AddSymbolToStave},
        },
    };
    return names;
}

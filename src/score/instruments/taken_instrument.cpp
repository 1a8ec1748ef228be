#include "score/instruments/taken_instrument.h"

#include "core/text/text_functions.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/name_in_new_pitch.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>

const DefaultInstrument* FindTakenInstrument(const Transposition* change) {
    return change && change->GetInstrumentName().IsNotEmpty()
               ? GetDefaultInstruments().FindByName(change->GetInstrumentName())
               : nullptr;
}

InstrumentRange GetRangeInForce(const Instrument& player, const Transposition* change) {
    using Limit = Instrument::Limit;
    if (const DefaultInstrument* const taken = FindTakenInstrument(change))
        return {taken->bottomNote, taken->topNote, taken->comfBottomNote, taken->comfTopNote};
    return {player.GetLimit(Limit::Bottom), player.GetLimit(Limit::Top),
            player.GetLimit(Limit::ComfBottom), player.GetLimit(Limit::ComfTop)};
}

// As "Solo Flute" is, and "Drums" for a drum set.
static bool IsNamedAfterInstrument(const Instrument& player, const PartSelection& part) {
    const DefaultInstrument* const own =
        GetDefaultInstruments().FindByName(player.GetDefaultInstrumentName());
    if (!own) return false;
    const String name = player.GetNameText(Instrument::FullName, part).GetPlainText(part).ToLower();
    StringList words;
    SplitText(own->GetPlainBaseName().ToLower(), u" ", words, true);
    constexpr int shortest = 3; // not "in"
    return std::ranges::any_of(words, [&](const String& word) {
        return word.Length() >= shortest && name.Contains(word);
    });
}

String GetNameWithInstrument(const Instrument& player, Instrument::NameKind name,
                             const DefaultInstrument& taken, const PartSelection& part) {
    const StyledString& own = player.GetNameText(name, part);
    if (own.IsEmpty() || !IsNamedAfterInstrument(player, part)) return own.GetText();
    // Some scores have the full names on all pages.
    const bool isFull = own.GetText() == player.GetNameText(Instrument::FullName, part).GetText();
    const String text = isFull ? taken.GetBaseName() : taken.GetShortName();
    return MakeInstrumentNameText(text, player.GetStaves().front()->GetMusic()).GetText();
}

String GetNameAtBar(const Instrument& player, Instrument::NameKind name, const Stave& stave,
                    int bar, const PartSelection& part) {
    // Before the first bar there can be several: each that the user chose leaves the old one.
    const Transposition* const first = stave.GetPartStateAtBar(part, 1).GetTransposition();
    const Transposition* const now = stave.GetPartStateAtBar(part, bar).GetTransposition();
    const String& own = player.GetNameText(name, part).GetText();
    if (!now || now == first) return own;
    if (const DefaultInstrument* const taken = FindTakenInstrument(now))
        return GetNameWithInstrument(player, name, *taken, part);
    const int steps = first ? first->GetDiatonic(part, true) : 0;
    const int quarterTones = first ? first->GetChromatic2(part, true) : 0;
    return NameInNewPitch(own, now->GetDiatonic(part, true) - steps,
                          now->GetChromatic2(part, true) - quarterTones);
}

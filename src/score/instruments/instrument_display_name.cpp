/*
 * Finds a readable label for an instrument or one of its staves. The name in the score is tried
 * first, then the catalogue's dialog name in brackets, then whatever the default name leads to; a
 * later source is asked only while the text is still blank. The letter of a stave comes last,
 * after the cutting, so a label can be longer than maxLength.
 */
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

constexpr int kNoLimit = -1;

String Cut(const String& text, int maxLength) {
    return maxLength == kNoLimit ? text : text.First(maxLength);
}

// Names that the score does not show stand in brackets.
String InBrackets(const String& text, int maxLength) {
    // The two brackets count towards the limit: with 10, 8 characters of the text remain.
    return u"[" + Cut(text, maxLength == kNoLimit ? kNoLimit : maxLength - 2) + u"]";
}

String DialogNameOf(const String& name) {
    const DefaultInstrument* const entry = GetDefaultInstruments().FindByName(name);
    return entry ? entry->GetDialogName() : String();
}

} // namespace

String InstrumentDisplayName(const Instrument* instrument, const PartSelection& part,
                             int staveIndex, const String& defaultName, int maxLength,
                             bool shortName) {
    // Room for both brackets and one character, so that InBrackets never cuts to less than 1.
    constexpr int shortest = 3;
    if (maxLength != kNoLimit) maxLength = std::max(maxLength, shortest);

    String name;
    if (instrument) {
        const auto kind = shortName ? Instrument::ShortName : Instrument::FullName;
        name = Cut(instrument->GetNameText(kind, part).GetPlainText(part), maxLength);
        if (name.Trimmed().IsEmpty()) {
            name = DialogNameOf(instrument->GetDefaultInstrumentName());
            if (name.IsNotEmpty()) name = InBrackets(name, maxLength);
        }
    }
    if (name.Trimmed().IsEmpty()) {
        const String wanted = defaultName.IsEmpty() && instrument
                                  ? instrument->GetDefaultInstrumentName()
                                  : defaultName;
        String unnamed;
        name = GetDefaultInstruments().GetUnnamedDialogName(wanted, unnamed)
                   ? InBrackets(unnamed, maxLength)
                   : Cut(DialogNameOf(wanted), maxLength);
    }
    if (staveIndex < 0) return name;

    constexpr int letters = 26;
    // Index 0 gives "a" and 25 gives "z"; from 26 on there is only "+".
    const WChar letter = staveIndex < letters ? static_cast<WChar>(u'a' + staveIndex) : u'+';
    return name + u" (" + letter + u")";
}

String StaveDisplayName(const Music& music, int stave, const PartSelection& part, bool shortName) {
    const Instrument* const instrument = music.GetStaveAt(stave).GetInstrument();
    // With an instrument on staves 3 to 5, stave 4 gets index 1 of 3, and so "(b)".
    int index = 0, count = 0;
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        if (music.GetStaveAt(i).GetInstrument() != instrument) continue;
        if (i < stave) ++index;
        ++count;
    }
    return InstrumentDisplayName(instrument, part, count > 1 ? index : -1, String(), -1, shortName);
}

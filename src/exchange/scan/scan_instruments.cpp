/*
 * Creates the instruments for a scan's staves, found by their names, chosen by the user, or
 * unnamed. New ones are added below the staves that are there, so the staves of the music stay in
 * the order of the scan; the importer relies on that when it matches them by index.
 */
#include "exchange/scan/scan_instruments.h"

#include "core/resources/res_id.h"
#include "exchange/scan/scan_file.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "texts/scans.h"

namespace {

const DefaultInstrumentList& GetList() {
    // The score's own list comes first, and the default one serves when that is empty.
    return GetScoreInstruments().Count() > 0 ? GetScoreInstruments() : GetDefaultInstruments();
}

const DefaultInstrument& GetUnnamed() {
    const DefaultInstrument* const entry =
        GetList().GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
    // Unnamed staves have nothing else to fall back on, so the import ends here.
    if (!entry) throw OPTImporterException(ResId(Texts::NoInstrumentForUnnamedStaves));
    return *entry;
}

// The same instrument on a tablature stave; else a guitar with as many strings.
const DefaultInstrument* FindTablature(const DefaultInstrument* found, int strings) {
    const DefaultInstrumentList& list = GetDefaultInstruments();
    const String usual = u"Classical Gtr Standard tuning [tab]";
    String name = found ? found->GetName().Replace(u"[notation]", u"[tab]") : usual;
    if (!name.Contains(u"[tab]")) name += u" [tab]";
    // From "Lute [notation]" this tries "Lute [tab]", "Lute Standard tuning [tab]" and "Lute
    // Standard tuning (no rhythms) [tab]", and takes the first that exists.
    for (const String& candidate : {name, name.Replace(u"[tab]", u"Standard tuning [tab]"),
                                    name.Replace(u"[tab]", u"Standard tuning (no rhythms) [tab]")})
        if (const DefaultInstrument* const entry = list.FindByName(candidate)) return entry;
    const WChar* const byStrings = strings == 4 ? u"4-string Bass Guitar [tab]"
                                   : strings == 5
                                       ? u"5-string Bass Guitar [tab]"
                                       : u"Classical Gtr Standard tuning (no rhythms) [tab]";
    const DefaultInstrument* const entry = list.FindByName(byStrings);
    // This can still be null, if nothing was found by name either.
    return entry ? entry : found;
}

const DefaultInstrument& FindByName(const ScanStave& stave) {
    const DefaultInstrumentList& list = GetList();
    // Fetched before the search, to tell a real find from the unnamed instrument. A list without
    // one throws even if the stave's name is known.
    const DefaultInstrument* const unnamed = &GetUnnamed();
    const DefaultInstrument* found =
        stave.name.IsEmpty() ? nullptr : list.FindForImportedName(stave.name, false);
    // The short name is tried only when the full one led to nothing better than the unnamed
    // instrument, and its result replaces that one, even if it is null.
    if ((!found || found == unnamed) && stave.shortName.IsNotEmpty())
        found = list.FindForImportedName(stave.shortName, true);
    constexpr int ordinaryLines = 5; // anybody can have them
    // Lines of tablature are strings, so they say nothing about percussion.
    if (!found && !stave.isTablature && stave.lines < ordinaryLines)
        found = GetDefaultInstruments().GetPercussionForLines(stave.lines);
    // Last, so that an instrument found by name can be exchanged for its tablature form.
    if (stave.isTablature) found = FindTablature(found, stave.lines);
    return found ? *found : *unnamed;
}

void SetNames(Instrument& instrument, const ScanStave& stave) {
    instrument.SetName(Instrument::FullName, stave.name, EditContext());
    instrument.SetName(Instrument::ShortName, stave.shortName, EditContext());
}

// With exactly as many staves as are there for it.
void Create(Music& music, const DefaultInstrument& entry, const std::vector<ScanStave>& staves,
            size_t first, size_t count) {
    // A copy, as the entry belongs to a list that other staves use too.
    DefaultInstrument wanted = entry;
    wanted.numStaves = static_cast<int>(count);
    SetNames(music.GetInstruments().Create(wanted, music.GetNumStaves(), EditContext()),
             staves[first]);
}

} // namespace

// Staves that follow each other under one name are one instrument, when it has several.
void CreateScanInstruments(Music& music, const std::vector<ScanStave>& staves, bool byName) {
    for (size_t i = 0; i < staves.size();) {
        const DefaultInstrument& entry = byName ? FindByName(staves[i]) : GetUnnamed();
        size_t count = 1;
        const auto belongs = [&](const ScanStave& stave) {
            // The limit holds only for staves joined by name: three that each start an instrument
            // called "Piano", with an entry of two staves, become one of two and one of one.
            // Staves that do not start an instrument join without a limit.
            const bool isSame = stave.name == staves[i].name && stave.name.IsNotEmpty() &&
                                static_cast<int>(count) < entry.numStaves;
            return !stave.startsInstrument || isSame;
        };
        while (i + count < staves.size() && belongs(staves[i + count]))
            ++count;
        Create(music, entry, staves, i, count);
        i += count;
    }
}

void CreateChosenInstruments(Music& music, const std::vector<const DefaultInstrument*>& chosen,
                             const std::vector<ScanStave>& staves) {
    size_t first = 0;
    for (const DefaultInstrument* const entry : chosen) {
        const auto count = static_cast<size_t>(entry->numStaves);
        // An instrument that needs more staves than are left ends the choice. With three staves
        // and two chosen instruments of two staves each, only the first is created and the third
        // stave becomes unnamed.
        if (first + count > staves.size()) break;
        // Chosen instruments keep their own names; those of the scan are not set.
        music.GetInstruments().Create(*entry, music.GetNumStaves(), EditContext());
        first += count;
    }
    for (; first < staves.size(); ++first)
        Create(music, GetUnnamed(), staves, first, 1);
}

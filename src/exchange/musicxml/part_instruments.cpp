#include "exchange/musicxml/part_instruments.h"

#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"
#include "texts/musicxml.h"

#include <algorithm>

namespace {

// "Flute 1" is a flute, as are "Flutes".
String WithoutPlayerNumber(const String& name) {
    const String trimmed = name.Trimmed();
    const int blank = trimmed.FindLast(u' ');
    const String last = trimmed.Mid(static_cast<unsigned>(blank + 1));
    const bool isNumber = std::ranges::all_of(
        last, [](WChar unit) { return IsDigitChar(unit) || String(u"IVX.").FindFirst(unit) >= 0; });
    return blank > 0 && isNumber ? trimmed.First(blank) : trimmed;
}

String MakeSingular(const String& name) {
    String singular = WithoutPlayerNumber(name) + u" ";
    singular = singular.Replace(u"s ", u" ");
    return singular.Trimmed();
}

bool IsDrum(const DefaultInstrument& instrument) {
    return instrument.clef == u"clef.percussion";
}

// What is written for them tells most. Some programs count channels part by part: the tenth can be
// any instrument then, as its name says.
bool IsForDrums(const ScorePart& part, const DefaultInstrument* named) {
    return part.beginsWithDrumClef || (part.drumNotes > 0 && part.pitchedNotes == 0) ||
           (part.isOnDrumChannel && !named);
}

// The one of that name, if it has as many lines as the file says.
const DefaultInstrument* ChooseDrums(const ScorePart& part, const DefaultInstrument* named) {
    constexpr int usualLines = 5;
    const DefaultInstrument* const plain = GetDefaultInstruments().GetPercussionForLines(
        part.staveLines > 0 ? part.staveLines : usualLines);
    const bool hasItsLines =
        part.staveLines == 0 || !plain || (named && named->staveType == plain->staveType);
    return named && IsDrum(*named) && hasItsLines ? named : plain;
}

// Names that others gave their instruments, when the part has as many staves; else a piano, and
// plain staves for what it lacks.
std::vector<const DefaultInstrument*> ChooseInstruments(const ScorePart& part) {
    const DefaultInstrumentList& list =
        GetScoreInstruments().Count() > 0 ? GetScoreInstruments() : GetDefaultInstruments();
    const DefaultInstrument* const plain =
        list.GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
    const String name = part.name.Replace(u"\n", u" ").Trimmed();
    const DefaultInstrument* found = name.IsEmpty() ? nullptr : list.FindBestMatch(name);
    if (!found && name.IsNotEmpty()) found = list.FindBestMatch(WithoutPlayerNumber(name));
    if (!found && name.IsNotEmpty()) found = list.FindBestMatch(MakeSingular(name));
    if (IsForDrums(part, found)) {
        const DefaultInstrument* const drums = ChooseDrums(part, found);
        if (drums) return std::vector(static_cast<size_t>(part.staveCount), drums);
    }
    if (!found) found = plain;
    if (found && found->numStaves == part.staveCount) return {found};
    found = list.GetDefaultForStaveCount(part.staveCount);
    if (!found) return {};
    std::vector<const DefaultInstrument*> instruments{found};
    for (int staves = found->numStaves; plain && staves < part.staveCount; ++staves)
        instruments.push_back(plain);
    return instruments;
}

// In the order of the staves; none when the names shall decide.
std::vector<const DefaultInstrument*> AskForInstruments(const std::vector<ScorePart>& parts,
                                                        ImportHost& host) {
    if (host.AskYesNoNotAgain(ResId(Texts::ChooseInstrumentsAutomatically), true)) return {};
    std::vector<String> staves;
    for (const ScorePart& part : parts)
        for (int i = 1; i <= part.staveCount; ++i)
            staves.push_back(part.staveCount == 1
                                 ? part.name
                                 : String(ResId(Texts::InstrumentOfStave), part.name, String(i)));
    return host.ChooseInstruments(staves);
}

void CreateChosen(Music& music, std::vector<ScorePart>& parts,
                  const std::vector<const DefaultInstrument*>& chosen) {
    for (const DefaultInstrument* const entry : chosen)
        music.GetInstruments().Create(*entry, music.GetNumStaves(), EditContext());
    int stave = 0;
    for (ScorePart& part : parts) {
        part.firstStave = stave;
        part.staveCount = std::clamp(part.staveCount, 0, music.GetNumStaves() - stave);
        stave += part.staveCount;
    }
    ConnectNewStaves(music);
}

} // namespace

void CreateInstruments(Music& music, std::vector<ScorePart>& parts, ImportHost& host) {
    const std::vector<const DefaultInstrument*> chosen = AskForInstruments(parts, host);
    if (!chosen.empty()) return CreateChosen(music, parts, chosen);
    const EditContext building;
    for (ScorePart& part : parts) {
        part.firstStave = music.GetNumStaves();
        bool isFirst = true;
        for (const DefaultInstrument* const entry : ChooseInstruments(part)) {
            Instrument& instrument =
                music.GetInstruments().Create(*entry, music.GetNumStaves(), building);
            if (isFirst && part.name.IsNotEmpty()) {
                const String& shortName =
                    part.abbreviation.IsEmpty() ? part.name : part.abbreviation;
                instrument.SetName(Instrument::FullName, EscapeCodes(part.name), building);
                instrument.SetName(Instrument::ShortName, EscapeCodes(shortName), building);
            }
            isFirst = false;
        }
        part.staveCount = std::min(part.staveCount, music.GetNumStaves() - part.firstStave);
    }
    ConnectNewStaves(music);
}

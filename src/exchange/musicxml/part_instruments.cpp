#include "exchange/musicxml/part_instruments.h"

#include "core/resources/res_id.h"
#include "core/text/text_functions.h"
#include "document/import/import_host.h"
#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/stave_type_provider.h"
#include "score/housestyle/style_edits.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/midi_patch.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "texts/musicxml.h"

#include <algorithm>
#include <utility>

namespace {

// "2", "II.", "1-2", and the sign in "1 & 2".
bool IsNumber(const String& word) {
    return std::ranges::all_of(word, [](WChar unit) {
        return IsDigitChar(unit) || String(u"IVX.,-\u2013&+/").FindFirst(unit) >= 0;
    });
}

struct PlayerName {
    String instrument;
    String number;
};

// "Flute 1" is a flute, as are "Flutes", and "Horn 1 in F" a "Horn in F". A number before the name
// is no player's: it counts them.
PlayerName SplitName(const String& name) {
    StringList words;
    SplitText(name, u" ", words, true);
    if (words.Count() > 1 && IsDigitChar(words[0].At(0)) && IsNumber(words[0])) words.RemoveAt(0);
    PlayerName player;
    for (const String& word : words) {
        String& place =
            player.instrument.IsNotEmpty() && IsNumber(word) ? player.number : player.instrument;
        place += place.IsEmpty() ? word : u' ' + word;
    }
    return player;
}

String WithoutPlayerNumber(const String& name) {
    return SplitName(name).instrument;
}

// Of each word: "Bass Clarinets in A".
String MakeSingular(const String& name) {
    StringList words;
    SplitText(WithoutPlayerNumber(name), u" ", words, true);
    String singular;
    for (const String& word : words) {
        const bool isPlural = word.EndsWith(u"s") && !word.EndsWith(u"ss");
        singular += (isPlural ? word.First(word.Length() - 1) : word) + u" ";
    }
    return singular.Trimmed();
}

// As the catalogue writes them: "B\u266D Clarinet" and "Clarinet in B flat" are a "Clarinet in Bb".
String SpellKeyAtEnd(const String& name) {
    const String plain = WithoutPlayerNumber(name)
                             .Replace(u"\u266D", u"b")
                             .Replace(u"-flat", u"b")
                             .Replace(u" flat", u"b");
    const int blank = plain.FindFirst(u' ');
    const bool beginsWithKey = blank == 1 || (blank == 2 && plain.At(1) == u'b');
    if (!beginsWithKey) return plain;
    return plain.Mid(static_cast<unsigned>(blank + 1)) + u" in " + plain.First(blank);
}

// What others call the instruments of the catalogue.
constexpr const WChar* kOtherNames[][2] = {
    {u"Cello", u"Violoncello"},
    {u"Contrabass", u"Double Bass"},
    {u"Contrabasses", u"Double Bass"},
    {u"Kontrabass", u"Double Bass"},
    {u"Double Basses", u"Double Bass"},
    {u"Upright Bass", u"Double Bass"},
    {u"String Bass", u"Double Bass"},
    {u"Fretless Bass", u"Fretless Bass Guitar [notation]"},
    {u"E-Bass", u"4-string Bass Guitar"},
    {u"Synth Bass", u"4-string Bass Guitar"},
    {u"Horn", u"Horn in F"},
    {u"French Horn", u"Horn in F"},
    {u"English Horn", u"Cor Anglais"},
    {u"Soprano Sax", u"Soprano Saxophone"},
    {u"Alto Sax", u"Alto Saxophone"},
    {u"Tenor Sax", u"Tenor Saxophone"},
    {u"Baritone Sax", u"Baritone Saxophone"},
    {u"Drumset", u"Drum Set"},
    {u"Wood Block", u"Wood Blocks"},
    {u"Cymbal", u"Cymbals"},
};

const DefaultInstrument* FindNamed(const DefaultInstrumentList& list, const String& name) {
    if (name.IsEmpty()) return nullptr;
    const String kind = SpellKeyAtEnd(name);
    const String singular = MakeSingular(kind);
    for (const auto& [other, own] : kOtherNames)
        if (kind.EqualsNoCase(other) || singular.EqualsNoCase(other)) return list.FindByName(own);
    if (const auto* const old = list.FindByOldName(kind)) return old;
    for (const String& spelled : {name, WithoutPlayerNumber(name), kind, singular})
        if (const auto* const found = list.FindBestMatch(spelled)) return found;
    return nullptr;
}

// "Clarinet": the usual one that is called so at the start. A "Contrabasso" is no contrabassoon.
const DefaultInstrument* FindShortened(const DefaultInstrumentList& list, const String& name) {
    const String start = WithoutPlayerNumber(name) + u' ';
    if (name.IsEmpty()) return nullptr;
    for (const auto& entry : list.GetEntries())
        if (entry->isCommon && entry->GetName().First(start.Length()).EqualsNoCase(start))
            return entry.get();
    return nullptr;
}

// Sounds that are nobody's own in the catalogue, and who plays them, too.
constexpr struct {
    int program;
    const WChar* instrument;
} kFurtherSounds[] = {
    {32, u"Double Bass"}, // plucked
    {34, u"4-string Bass Guitar"}, {36, u"4-string Bass Guitar"}, {37, u"4-string Bass Guitar"},
    {38, u"4-string Bass Guitar"}, {39, u"4-string Bass Guitar"},
};

const WChar* FindPlayerOfFurtherSound(int program) {
    for (const auto& sound : kFurtherSounds)
        if (sound.program == program) return sound.instrument;
    return nullptr;
}

// As it sounds, for names that nobody knows; one that many play rather than others.
const DefaultInstrument* FindSounding(const DefaultInstrumentList& list, const ScorePart& part) {
    if (const WChar* const player = FindPlayerOfFurtherSound(part.program))
        return list.FindByName(player);
    const DefaultInstrument* found = nullptr;
    for (const auto& entry : list.GetEntries())
        if (part.program >= 0 && entry->program == part.program && !entry->isObsolete &&
            entry->numStaves == part.staveCount &&
            (!found || (entry->isCommon && !found->isCommon)))
            found = entry.get();
    return found;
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

// The one of that name, on as many lines as the file has. "Percussion" can be anything, and so can
// a "Snare Drum" that has notes at several places of five lines.
const DefaultInstrument* ChooseDrums(const ScorePart& part, const DefaultInstrument* named) {
    constexpr int setOfDrums = 5;
    const bool isDrum = named && IsDrum(*named);
    const bool isAny = isDrum && named->GetName() == u"Percussion [1 line]";
    const bool isOne = isDrum && named->staveType.ToInt() == 1;
    const bool isSeveral = part.staveLines == setOfDrums && part.drumPlaces.size() > 1;
    if (isDrum && !isAny && !(isOne && isSeveral)) return named;
    const DefaultInstrument* const plain =
        GetDefaultInstruments().GetPercussionForLines(part.staveLines);
    return plain || !isDrum ? plain : named;
}

// Drums sound the same on other lines than the catalogue has.
void FitDrumLines(Music& music, Stave& stave, int lines) {
    const StaveType& own = *stave.GetInitialStaveType();
    const DefaultInstrument* const plain = GetDefaultInstruments().GetPercussionForLines(lines);
    if (!plain || !own.GetPitchMap() || own.StaveLines == lines) return;
    const EditContext building;
    HouseStyle& house = music.GetHouseStyle();
    const int drum = std::max(own.GetName().FindFirst(u'('), 0);
    const String name = String(lines) + (lines == 1 ? u" line " : u" lines ") +
                        own.GetName().Mid(static_cast<unsigned>(drum));
    StaveType* type = house.StaveTypes().FindByName(name);
    if (!type) {
        auto copy =
            std::make_unique<StaveType>(*ProvideStaveType(house, plain->staveType, building));
        copy->SetName(name);
        copy->SetCompulsory(false);
        copy->SetPitchMap(*own.GetPitchMap());
        type = AddStyle(house.StaveTypes(), std::move(copy), NewStyleId::Derive, building);
    }
    stave.SetInitialStaveType(type);
}

// "Bass" and "Alto 1" can be players, too: those that have no words, and the sound of another
// instrument. Many singers have that of a piano.
bool IsNoSinger(const ScorePart& part) {
    constexpr int piano = 0;
    constexpr int firstVoice = 52;
    constexpr int lastVoice = 54;
    return !part.hasLyrics && part.program > piano &&
           (part.program < firstVoice || part.program > lastVoice);
}

// The one with as many staves, of those that are called alike: an organ can have pedals.
const DefaultInstrument* FindWithStaves(const DefaultInstrumentList& list,
                                        const DefaultInstrument& found, int staves) {
    if (found.numStaves == staves) return &found;
    for (const auto& entry : list.GetEntries())
        if (entry->numStaves == staves && !entry->isObsolete &&
            entry->GetFullName() == found.GetFullName())
            return entry.get();
    return nullptr;
}

struct Choice {
    std::vector<const DefaultInstrument*> instruments;
    bool isMeant = true; // else they stand in for another one
    int program = -1;    // that the other one sounds with
};

// Names that others gave their instruments, when the part has as many staves; else a piano, and
// plain staves for what it lacks.
Choice ChooseInstruments(const ScorePart& part) {
    const DefaultInstrumentList& list =
        GetScoreInstruments().Count() > 0 ? GetScoreInstruments() : GetDefaultInstruments();
    const DefaultInstrument* const plain =
        list.GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
    String name = part.name.Replace(u"\n", u" ").Trimmed();
    const TextRef solo = u" solo"; // the catalogue's "Solo" sings
    if (name.ToLower().EndsWith(solo)) name = name.First(name.Length() - solo.length);
    const DefaultInstrument* found = FindNamed(list, name);
    if (IsForDrums(part, found)) {
        const DefaultInstrument* const drums = ChooseDrums(part, found);
        if (drums) return {std::vector(static_cast<size_t>(part.staveCount), drums)};
    }
    const bool isSinger = found && found->bracketGroup == FindBracketKind(u"SingerBracket");
    if (!found || (isSinger && IsNoSinger(part))) {
        const DefaultInstrument* const sounding = FindSounding(list, part);
        if (sounding) found = sounding;
    }
    if (!found) found = FindShortened(list, name);
    const int program = part.program < 0 && found ? found->program : part.program;
    if (found) found = FindWithStaves(list, *found, part.staveCount);
    if (found) {
        const WChar* const player = FindPlayerOfFurtherSound(part.program);
        const bool hasOwnSound = player && found->GetName() == player;
        return {{found}, true, hasOwnSound ? part.program : -1};
    }
    found = part.staveCount == 1 ? plain : list.GetDefaultForStaveCount(part.staveCount);
    if (!found) return {};
    Choice choice{{found}, false, program};
    for (int staves = found->numStaves; plain && staves < part.staveCount; ++staves)
        choice.instruments.push_back(plain);
    return choice;
}

// The catalogue has short names, but seldom knows which of several players it is.
void SetNames(Instrument& instrument, const ScorePart& part, bool isMeant) {
    if (part.name.IsEmpty()) return;
    const EditContext building;
    const PartSelection score;
    instrument.SetName(Instrument::FullName, EscapeFileText(part.name), building);
    StyledString shortName = instrument.GetNameText(Instrument::ShortName, score);
    const String number = SplitName(part.name).number;
    if (part.abbreviation.IsNotEmpty() || !isMeant || shortName.GetPlainText(score).IsEmpty()) {
        const String& own = part.abbreviation.IsEmpty() ? part.name : part.abbreviation;
        instrument.SetName(Instrument::ShortName, EscapeFileText(own), building);
    } else if (number.IsNotEmpty() && SplitName(shortName.GetPlainText(score)).number.IsEmpty()) {
        shortName.AppendText(u" " + number);
        instrument.SetNameText(Instrument::ShortName, shortName, building);
    }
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
    std::vector<std::pair<int, int>> ownSounds; // programs by stave
    for (ScorePart& part : parts) {
        part.firstStave = music.GetNumStaves();
        const Choice choice = ChooseInstruments(part);
        for (const DefaultInstrument* const entry : choice.instruments) {
            const int stave = music.GetNumStaves();
            Instrument& instrument = music.GetInstruments().Create(*entry, stave, building);
            if (stave == part.firstStave) SetNames(instrument, part, choice.isMeant);
            if (IsDrum(*entry)) FitDrumLines(music, music.GetStaveAt(stave), part.staveLines);
        }
        part.staveCount = std::min(part.staveCount, music.GetNumStaves() - part.firstStave);
        for (int i = 0; i < part.staveCount && choice.program >= 0; ++i)
            ownSounds.emplace_back(part.firstStave + i, choice.program);
    }
    ConnectNewStaves(music);
    for (const auto& [stave, program] : ownSounds)
        music.GetStaveAt(stave).GetChannel().SetMIDIPatch(
            {.program = static_cast<uint8_t>(program)}, building);
}

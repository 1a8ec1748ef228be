#include "exchange/midi/midi_instruments.h"

#include "core/text/chars.h"
#include "document/import/midi_import_options.h"
#include "document/import/score_texts.h"
#include "score/housestyle/style_id.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/drum_channel.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"

#include <algorithm>

namespace {

constexpr int kUsualReverbController = 91;
constexpr int kNamedScore = 1000; // more than any range gives
constexpr int kCommonScore = 40;  // as much as notes out of the range cost
constexpr int kOtherNotationScore = 2000;

// "Horn in F 2": that player's instrument.
String WithoutPlayerNumber(const String& name) {
    int length = name.Length();
    while (length > 0 && IsDigitChar(name.At(length - 1)))
        --length;
    return length > 0 && length < name.Length() && name.At(length - 1) == u' '
               ? name.First(length).Trimmed()
               : name;
}

// "Cellos" and "Celli 2" mean one of those whose section sounds like all strings together.
bool IsSectionOf(const DefaultInstrument& entry, const String& name) {
    constexpr struct {
        const WChar* start;
        const WChar* player;
    } kSections[] = {{u"viola", u"Viola"},
                     {u"cell", u"Violoncello"},
                     {u"bass", u"Double Bass"},
                     {u"contrabass", u"Double Bass"}};
    const String lower = name.ToLower();
    return std::ranges::any_of(kSections, [&](const auto& section) {
        return lower.StartsWith(section.start) && entry.GetName() == section.player;
    });
}

// One stave is enough for what lies above the bass, or below the treble.
bool IsForOneHand(const ChannelInfo& info) {
    constexpr int kLowestInTreble = 104; // the E below middle C
    constexpr int kHighestInBass = 138;  // the A above it
    return info.lowest >= kLowestInTreble || info.highest <= kHighestInBass;
}

// Most devices have their drums where General MIDI has them.
int FindDrumChannel(const MIDIDeviceType& soundSet) {
    const DefaultInstrument* const drums =
        GetDefaultInstruments().GetFirstOfKind(DefaultInstrument::Kind::UnnamedDrum);
    const PatchGroup* const kits = drums ? soundSet.FindBestSounds(drums->GetName()) : nullptr;
    if (!kits || kits->patches.empty()) return kDrumChannel;
    const MIDINamedPatch& kit = *kits->patches.front();
    return kit.IsOnChannel(kDrumChannel) ? kDrumChannel : kit.FirstChannel();
}

// Low lines of pads, voices and others that the catalogue has in the treble. Where the instrument
// transposes, its players know their ledger lines.
bool BelongsInBass(const DefaultInstrument& entry, const ChannelInfo& info) {
    constexpr int kLowForTreble = 114; // the A below middle C
    constexpr int kHighForBass = 134;  // the G above it
    const bool isInTreble = entry.numStaves == 1 && StyleId(entry.clef) == StyleIds::ClefTreble;
    return isInTreble && entry.partChrom2 == 0 && info.GetMeanPitch() < kLowForTreble &&
           info.highest <= kHighForBass;
}

} // namespace

MIDIInstruments::MIDIInstruments(Music& music, const MIDIImportOptions& options)
    : music_(music), options_(options), reverbController_(kUsualReverbController) {
    if (!options.useThisSoundSet) return;
    soundSet_ = GetMIDIDeviceTypes().Find(options.soundSet);
    if (!soundSet_) return;
    drumChannel_ = FindDrumChannel(*soundSet_);
    const int reverb = soundSet_->GetController(u"Reverb");
    if (reverb > 0) reverbController_ = reverb;
}

const DefaultInstrument* MIDIInstruments::Choose(const ChannelInfo& info) {
    if (!info.HasNotes()) return nullptr;
    const bool isDrums = info.channel == drumChannel_;
    if (soundSet_ && info.patch && !isDrums) {
        if (const DefaultInstrument* const entry = ChooseBySound(info)) return entry;
        wereAllFound_ = false;
    }
    return isDrums ? GetDefaultInstruments().GetFirstOfKind(DefaultInstrument::Kind::UnnamedDrum)
                   : ChooseByRange(info);
}

// Among those with the sound, the one that the track is named after: clarinets in B flat and in E
// flat sound alike, and read other notes.
const DefaultInstrument* MIDIInstruments::ChooseBySound(const ChannelInfo& info) const {
    const String name =
        WithoutPlayerNumber(info.name.Replace(u"\u266D", u"b").Replace(u"\u266F", u"#"));
    return soundSet_
        ->ChooseBestSoundForImport(
            *info.patch,
            [&](const DefaultInstrument& entry) {
                const bool isNamed = name.IsNotEmpty() &&
                                     (name == entry.GetPlainFullName() || IsSectionOf(entry, name));
                // Most fretted instruments are there twice, for tablature and for notes.
                const bool isForTab = entry.GetName().EndsWith(u" [tab]");
                return entry.RangeScore(info.lowest, info.highest) + (isNamed ? kNamedScore : 0) +
                       (entry.isCommon ? kCommonScore : 0) -
                       (isForTab != options_.importAsTab ? kOtherNotationScore : 0);
            })
        .instrument;
}

const DefaultInstrument* MIDIInstruments::ChooseByRange(const ChannelInfo& info) const {
    constexpr int kMiddleC = 120;
    using Kind = DefaultInstrument::Kind;
    const Kind kind = !IsForOneHand(info)              ? Kind::DefaultMultiStave
                      : info.GetMeanPitch() < kMiddleC ? Kind::UnnamedBass
                                                       : Kind::UnnamedTreble;
    return GetDefaultInstruments().GetFirstOfKind(kind);
}

// The first stave that comes later in the order of scores.
int MIDIInstruments::FindPlace(const DefaultInstrument& entry) const {
    if (options_.keepTrackOrder) return music_.GetNumStaves();
    const int order = GetScoreInstruments().IndexOf(&entry);
    const auto later = std::ranges::find_if(music_.Staves(), [&](const auto& stave) {
        return stave->GetInstrument() && stave->GetInstrument()->GetOrder() > order;
    });
    return static_cast<int>(later - music_.Staves().begin());
}

std::vector<Stave*> MIDIInstruments::Create(const DefaultInstrument& entry,
                                            const ChannelInfo& info) {
    constexpr size_t kMostStaves = 2;
    const EditContext building;
    DefaultInstrument wanted = entry;
    if (options_.oneStavePerTrack) wanted.numStaves = 1;
    if (BelongsInBass(wanted, info)) wanted.clef = StyleIds::ClefBass.Text();
    Instrument& instrument = music_.GetInstruments().Create(wanted, FindPlace(entry), building);
    ConnectNewStaves(music_);
    std::vector<Stave*> staves = instrument.GetStaves();
    const bool hasOutput =
        info.port < static_cast<int>(music_.GetPlaybackData().connections.size());
    if (options_.keepPortNumbers && hasOutput)
        for (Stave* const stave : staves)
            stave->GetChannel().SetConnection(info.port, building);
    if (staves.size() > kMostStaves) staves.resize(kMostStaves);
    if (info.patch)
        for (Stave* const stave : staves)
            ApplySound(*stave, info);
    if (options_.keepTrackNames && info.name.IsNotEmpty())
        for (const Instrument::NameKind kind : {Instrument::FullName, Instrument::ShortName})
            instrument.SetName(kind, EscapeFileText(info.name), building);
    return staves;
}

void MIDIInstruments::ApplySound(Stave& stave, const ChannelInfo& info) const {
    constexpr int kMostMIDI = 127;
    const EditContext building;
    StaveChannel& channel = stave.GetChannel();
    if (info.patch) channel.SetMIDIPatch(*info.patch, building);
    if (info.volume) channel.SetVolume(*info.volume, building);
    if (info.pan) channel.SetPan(*info.pan * 200 / kMostMIDI - 100, building);
    if (info.reverb) {
        constexpr int kMostDistance = 200;
        const int average = music_.GetPlaybackData().options.GetAverageReverb();
        const int distance = *info.reverb * 100 * 100 / kMostMIDI / (average > 0 ? average : 50);
        channel.SetDistance(std::min(distance, kMostDistance), building);
    }
}

/*
 * Writes into a score what a MIDI file tells beside its notes, from keys and tempi to title and
 * markers. Signs go from ticks to a position of the score and from there to a bar, so the music
 * must have its bars before they are added. AddOthers runs its parts in order, with tempi ahead of
 * markers, whose hit points are kept as times; AddKeys is not among them and has to be called by
 * itself. Title, start time and tempi come from the first chunk alone, the rest from all chunks.
 */
#include "exchange/midi/midi_signs.h"

#include "core/files/disk_file.h"
#include "document/import/score_texts.h"
#include "document/score.h"
#include "document/score_data_cache.h"
#include "exchange/midi/midi_bars.h"
#include "score/edits/item_placer.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/signatures/key_signature.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

constexpr double kMinute = 60e6; // microseconds

// As many decimals as it takes to come back to the same length of a crotchet.
String GetTempoText(int microseconds) {
    // 500000 gives 120 without decimals. 497925 is about 120.5: rounded to 121 it would come back
    // as 495868, so one decimal is needed. The length must be more than zero.
    constexpr int kMostDecimals = 3;
    const double tempo = kMinute / microseconds;
    int decimals = 0;
    for (double scale = 1; decimals < kMostDecimals; ++decimals, scale *= 10)
        if (std::lround(kMinute * scale / std::round(tempo * scale)) == microseconds) break;
    return String(static_cast<float>(tempo), decimals, true);
}

bool IsForAll(const MIDIFileEvent& event) {
    using Kind = MIDIFileEvent::Kind;
    return event.kind == Kind::SystemExclusive || event.kind == Kind::Escape;
}

} // namespace

// Anything behind the music goes to the last position of the last bar. The limit is applied before
// the cast, so that a far-off time is not cut to 32 bits.
BarPlace MIDISigns::FindPlace(const Music& music, int64_t ticks) const {
    const int64_t end = music.GetBarStartPosition(music.GetNumBars() + 1) - 1;
    return music.PositionToBar(static_cast<int32_t>(std::min(file_.ToPosition(ticks), end)));
}

// A key a little beside a barline is meant for the bar that begins there. Shortly before the end
// of the last bar there is no next one, and the key stays where it is.
BarPlace MIDISigns::FindPlaceOfKey(const Music& music, const MIDIFileEvent& event) const {
    const BarPlace place = FindPlace(music, event.ticks);
    if (place.position < MIDIBars::kNearBarline) return {place.bar, 0};
    const bool isForNextBar =
        place.bar < music.GetNumBars() &&
        music.GetBarLength(place.bar) - place.position < MIDIBars::kNearBarline;
    return isForNextBar ? BarPlace{place.bar + 1, 0} : place;
}

void MIDISigns::AddKeys(Music& music) const {
    struct Key {
        int64_t ticks;
        int sharps;
        bool isMajor;
        const MIDIFileEvent* event;
    };
    constexpr int kMostSharps = 7;
    std::vector<Key> keys;
    for (const MIDIChunk& chunk : file_.GetChunks())
        for (const MIDIFileEvent& event : chunk.events) {
            if (!event.IsMeta(MIDIFileEvent::KeySignature) || event.data.size() < 2) continue;
            // The byte is signed: 0xfd means -3, three flats.
            const int sharps = static_cast<int8_t>(event.GetByte(0));
            if (std::abs(sharps) <= kMostSharps)
                keys.push_back({event.ticks, sharps, event.GetByte(1) == 0, &event});
        }
    // Keys of all chunks are put in one order. Those at the same time stay in the order of their
    // chunks.
    std::ranges::stable_sort(keys, {}, &Key::ticks);
    // C major is in force from the start, so a file that begins with it gets no signature. A key
    // repeated in several tracks is written once, as the loop passes over what is already in
    // force.
    Key inForce{0, 0, true, nullptr};
    ItemPlacer placer(music, EditContext());
    for (const Key& key : keys) {
        if (key.sharps == inForce.sharps && key.isMajor == inForce.isMajor) continue;
        inForce = key;
        const BarPlace place = FindPlaceOfKey(music, *key.event);
        placer.Add(music.GetSystemStave(), place.bar,
                   std::make_shared<KeySignature>(key.sharps, key.isMajor, place.position));
    }
}

// All are played. Those that hold for less than a bar belong to a player who slows down or lingers:
// nobody wants to read them, nor the old tempo once more after them. Sequencers repeat tempi that
// are in force; here they would outlast a change of the first one, unseen. Until a file tells its
// tempo, it has the usual one.
void MIDISigns::AddTempi(Music& music) const {
    // 60000000 / 120 = 500000.
    constexpr int kUsual = static_cast<int>(kMinute) / MIDIInFile::kUsualTempo;
    struct Tempo {
        int64_t ticks;
        int length; // of a crotchet, in microseconds
    };
    std::vector<Tempo> tempi;
    for (const MIDIFileEvent& event : file_.GetChunks()[0].events) {
        if (!event.IsMeta(MIDIFileEvent::Tempo) || event.data.size() < 3) continue;
        // In real time the ticks of a crotchet were worked out for the usual tempo. With tempi
        // left empty, just that one is set below, and notes keep their true lengths.
        if (file_.IsInRealTime()) break;
        // 07 a1 20 gives 458752 + 41216 + 32 = 500000. A length of zero is dropped below, since
        // GetTempoText divides by it.
        const int length = event.GetByte(0) << 16 | event.GetByte(1) << 8 | event.GetByte(2);
        const bool isInForce = !tempi.empty() && tempi.back().length == length;
        if (length > 0 && !isInForce) tempi.push_back({event.ticks, length});
    }
    // A hidden mark at the very start, for the time until the first tempo of the file.
    if (tempi.empty() || file_.ToPosition(tempi[0].ticks) > 0)
        AddMetronomeMark(music, {}, u"q", GetTempoText(kUsual), false);
    constexpr int kHardly = 50; // part of a tempo that nobody hears
    int shown = 0;
    for (size_t i = 0; i < tempi.size(); ++i) {
        const Tempo& tempo = tempi[i];
        const bool isLast = i + 1 == tempi.size();
        // Nothing follows the last tempo, so it counts as just long enough to be shown.
        const int64_t time =
            isLast ? kWholeNote
                   : file_.ToPosition(tempi[i + 1].ticks) - file_.ToPosition(tempo.ticks);
        // Compared with the last tempo shown, not the last one played, so that small steps add up.
        // After 500000 the limit is 10000: 505000 is not new, 512000 is. A return from a short
        // slowing down differs by nothing and stays hidden.
        const bool isNew = std::abs(tempo.length - shown) > shown / kHardly;
        // The first tempo is shown however short it is, if the options allow marks at all.
        const bool isShown = shown == 0 || (isNew && time >= kWholeNote);
        if (isShown) shown = tempo.length;
        AddMetronomeMark(music, FindPlace(music, tempo.ticks), u"q", GetTempoText(tempo.length),
                         isShown && options_.showMetronomeMarks);
    }
}

void MIDISigns::AddStartTime(Music& music, const MIDIFileEvent& event) const {
    if (event.data.size() < 4) return;
    constexpr int32_t kFrameTypes[] = {0, 1, 5, 4}; // of the two bits beside the hours
    // The first byte holds both: 0x41 has 2 in these bits, which gives type 5, and hour 1 in the
    // five bits below.
    const int32_t type =
        options_.frameRateFromFile ? kFrameTypes[event.GetByte(0) >> 5 & 3] : options_.frameRate;
    const EditContext building;
    const int64_t start =
        TimecodeToTime(event.GetByte(0) & 0x1f, event.GetByte(1), event.GetByte(2),
                       event.GetByte(3), static_cast<TimecodeFrameType>(type));
    // Score and video get the same start, so they begin together.
    VideoSettings& video = music.GetPlaybackData().video;
    video.SetScoreStartTime(start, building);
    video.SetVideoStartTime(start, building);
    music.GetEngravingRules().SetTimeCodeFrameRate(type, building);
    music.GetEngravingRules().SetTimeCodeDisplay(0, building);
}

void MIDISigns::AddSystemExclusive(Music& music, const MIDIFileEvent& event) const {
    if (!options_.keepOtherMessages || event.data.empty()) return;
    // The bytes are written as decimals: 0x41 0x10 of a system exclusive event become "~X 65, 16".
    String text = event.kind == MIDIFileEvent::Kind::SystemExclusive ? u"~X " : u"~D ";
    for (size_t i = 0; i < event.data.size(); ++i)
        text += (i > 0 ? u", " : u"") + String(static_cast<int>(event.GetByte(i)));
    AddSystemText(music, FindPlace(music, event.ticks), StyleIds::TextSystemTempo, text);
}

void MIDISigns::AddMarkers(Score& score) const {
    Music& music = score.GetMusic();
    ScoreDataCache times(score);
    std::set<std::pair<int64_t, std::string>> known; // some programs write them into every track
    for (const MIDIChunk& chunk : file_.GetChunks())
        for (const MIDIFileEvent& event : chunk.events) {
            if (!event.IsMeta(MIDIFileEvent::Marker)) continue;
            const String name = event.GetText();
            // Time and text together make a marker known, so the same name at another time is
            // kept. The set needs the text as UTF-8 to compare it.
            if (!known.emplace(event.ticks, Utf8Buffer(name).Chars()).second) continue;
            const BarPlace place = FindPlace(music, event.ticks);
            if (!options_.markersAsHitPoints) {
                AddSystemText(music, place, StyleIds::TextSystemTempo, EscapeFileText(name));
                continue;
            }
            // A hit point has a time instead of a bar, so the place found above is turned into
            // one.
            const int64_t time =
                times.TimeOfPosition({times.GetOrder().Find(place.bar), place.bar, place.position});
            music.GetPlaybackData().video.AddHitPoint({time, name}, false, EditContext());
        }
}

// The first name of the first track, and what else it says.
void MIDISigns::AddTitle(Music& music) const {
    String title;
    String others;
    for (const MIDIFileEvent& event : file_.GetChunks()[0].events) {
        const bool isName = event.IsMeta(MIDIFileEvent::TrackName);
        const bool isOther =
            event.IsMeta(MIDIFileEvent::Text) || event.IsMeta(MIDIFileEvent::Marker);
        // An empty name does not count, and the next one can still be the title. Later names,
        // texts and markers are gathered only in format 1.
        if (isName && title.IsEmpty())
            title = event.GetText();
        else if (file_.GetFormat() == 1 && (isName || isOther))
            others += event.GetText() + u"\n";
    }
    // In format 0 a missing name is not replaced by that of the file.
    if (title.IsEmpty() && file_.GetFormat() == 1) title = file_.GetName();
    AddSummaryText(music, MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle,
                   MakeFieldReadable(title));
    if (others.IsNotEmpty())
        music.GetMusicSummary().Set(MusicSummary::MoreInfo, others, EditContext());
}

void MIDISigns::AddCopyright(Music& music) const {
    String notices;
    for (const MIDIChunk& chunk : file_.GetChunks())
        for (const MIDIFileEvent& event : chunk.events) {
            const String notice =
                event.IsMeta(MIDIFileEvent::Copyright) ? event.GetText() : String();
            // Looks for the notice anywhere in what is gathered, so repeats in other tracks are
            // left out. So is "rights reserved" after "all rights reserved".
            if (notice.IsNotEmpty() && notices.Find(notice) < 0)
                notices += (notices.IsEmpty() ? String() : String(u", ")) + notice;
        }
    AddSummaryText(music, MusicSummary::Copyright, StyleIds::TextSystemPageAlignedCopyright,
                   MakeFieldReadable(notices));
}

void MIDISigns::AddOthers(Score& score, bool hasTitle) const {
    Music& music = score.GetMusic();
    if (!hasTitle) AddTitle(music);
    // If there are several, the last one holds.
    for (const MIDIFileEvent& event : file_.GetChunks()[0].events)
        if (event.IsMeta(MIDIFileEvent::SMPTEOffset)) AddStartTime(music, event);
    AddCopyright(music);
    // Messages from before the cut are left out; CutStart has moved them all to the start of the
    // music.
    for (const MIDIChunk& chunk : file_.GetChunks())
        for (const MIDIFileEvent& event : chunk.events)
            if (IsForAll(event) && !event.isOfSetUp) AddSystemExclusive(music, event);
    AddTempi(music);
    AddMarkers(score);
}

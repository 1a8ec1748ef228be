/*
 * Renders a score through the playback engine and turns the resulting events into the bytes of a
 * standard MIDI file. The events of all bars are gathered along with the meters, sorted by time
 * and track, and thinned of overruled keys and tempi; then each is appended to the byte string of
 * its track. Track 0 takes what belongs to no stave, and in the layout for instruments the others
 * follow it. Tracks keep their last tick and the sounds they have told, so events must arrive in
 * order of time. The code page has to be chosen between rendering and writing the first text.
 */
#include "exchange/midi/midi_file_writer.h"

#include "core/files/disk_file.h"
#include "core/files/new_file.h"
#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "core/text/code_page.h"
#include "exchange/midi/midi_file_format.h"
#include "playback/libraries/library_playback.h"
#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "score/bars/bar.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/playback/playback_data.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "texts/document.h"
#include "texts/midi_files.h"

#include <algorithm>
#include <string_view>
#include <tuple>

namespace {

// A whole note is therefore 1024, the number that AddMeter divides by.
constexpr int kTicksOfMusic = 256; // a crotchet
constexpr int kAllStaves = -1;
constexpr int kHighestMeta = 0x7f; // others are between the player and its output

std::string MakeData(const std::vector<uint8_t>& data) {
    return MakeMIDILength(data.size()) + std::string(data.begin(), data.end());
}

std::string MakeMeta(MetaType type, const std::vector<uint8_t>& data) {
    return std::string{'\xff', static_cast<char>(type)} + MakeData(data);
}

// The packed message holds its status in the lowest byte and its data in the two above. Program
// changes and channel pressure have one data byte; a reader would take a second one for the start
// of the next event.
std::string MakeMessage(ShortMessage message) {
    const int status = message & 0xf0;
    const bool hasOneByte = status == kProgramChange || status == kChannelPressure;
    std::string bytes{static_cast<char>(message & 0xff), static_cast<char>(message >> 8 & 0x7f)};
    if (!hasOneByte) bytes += static_cast<char>(message >> 16 & 0x7f);
    return bytes;
}

// Of several tempi or keys at one time the last one counts.
void RemoveOverruled(std::vector<MIDIEvent>& events, MetaType type) {
    int32_t next = -1;
    // Going from the back, the first event met at a time is the one that counts, and earlier ones
    // at that time are erased. Erasing at i moves only events already seen, so the index stays
    // right. Each is compared just with the next one of its type, so the list must be sorted:
    // tempi at 0, 512 and 512 leave the first and the third.
    for (size_t i = events.size(); i-- > 0;) {
        if (events[i].metaType != type) continue;
        const int32_t time = events[i].time;
        if (time == next) events.erase(events.begin() + static_cast<ptrdiff_t>(i));
        next = time;
    }
}

// Every stave has its keys: those of the first one without any of its own stand for all.
int FindKeyStave(const Music& music) {
    // Disabled keys, and keys that aren't for one stave only, don't set a stave apart.
    const auto isOwn = [](const Item* item) {
        const auto* key = As<KeySignature>(item);
        return key && key->IsOneStaffOnly() && key->Enabled().Default();
    };
    for (int stave = 0; stave < music.GetNumStaves(); ++stave) {
        bool hasOwn = false;
        for (int bar = 0; bar <= music.GetNumBars() && !hasOwn; ++bar)
            hasOwn = std::ranges::any_of(music.GetStaveAt(stave).GetBarAt(bar)->Items(), isOwn);
        if (!hasOwn) return stave;
    }
    // Each stave has keys of its own, or there are no staves.
    return 0;
}

struct SummaryText {
    MetaType type;
    MusicSummary::Field field;
};
constexpr SummaryText kSummaryTexts[] = {{MetaType::TrackName, MusicSummary::Title},
                                         {MetaType::Text, MusicSummary::Composer},
                                         {MetaType::Rights, MusicSummary::Copyright}};

String GetSummaryText(const Music& music, MusicSummary::Field field) {
    const String text = music.GetMusicSummary().Get(field, PartSelection());
    return field == MusicSummary::Copyright ? text.Replace(u"\u00a9", u"(C)") : text;
}

// A 4/4 bar is 1024 long, so a first bar of 256 gives 1024 - 256 = 768. A first bar longer than
// its meter gives 0, as does music without bars.
int32_t FindUpbeatOffset(const Music& music) {
    if (music.GetNumBars() == 0) return 0;
    return std::max(music.GetMeter(1).BarLength() - music.GetBarLength(1), 0);
}

} // namespace

// offset_ copies upbeatOffset_, which the class declares earlier and so sets first. meter_ begins
// as the meter that WriteMeter puts at the start, so AddMeter adds a signature only where a bar
// departs from it.
MIDIFileWriter::MIDIFileWriter(const Music& music, const PlaybackPreferences& preferences,
                               int resolution, Tracks tracks)
    : music_(music), preferences_(preferences), resolution_(resolution), layout_(tracks),
      keyStave_(FindKeyStave(music)),
      order_(music, music.GetPlaybackData().options.GetPlayRepeats()),
      entryCount_(order_.GetCount()), upbeatOffset_(FindUpbeatOffset(music)),
      offset_(upbeatOffset_), meter_(music.GetTimeSignatureInForce(1).GetMeter()) {
    // MakeTracks asks IsSilent, so this list must be full before it runs.
    for (const auto& stave : music.Staves())
        isSilent_.push_back(stave->GetChannel().GetMuteMode() == MuteMode::Muted);
    // Every stave begins at track 0. With Tracks::One it stays there, and everything lands in the
    // single track.
    trackOfStave_.resize(isSilent_.size());
    tracks_.resize(1);
    if (tracks == Tracks::OfInstruments) MakeTracks();
}

// Staves of no instrument have tracks of their own.
void MIDIFileWriter::MakeTracks() {
    // A group without a heard stave gets no track; its staves stay at 0, and IsWritten keeps their
    // notes out. If one stave is heard, the muted ones beside it get the track's number too. That
    // number is the size of tracks_ before the new track is added, so it is stored before the
    // push_back: the first group gets 1.
    const auto addTrack = [&](const std::vector<Stave*>& staves, const String& name) {
        const auto isHeard = [&](const Stave* stave) {
            return !IsSilent(music_.GetStaveNumber(*stave));
        };
        if (std::ranges::none_of(staves, isHeard)) return;
        for (const Stave* const stave : staves)
            trackOfStave_[music_.GetStaveNumber(*stave)] = static_cast<int>(tracks_.size());
        tracks_.push_back({.name = name, .bytes = {}, .sounds = {}});
    };
    const PartSelection score;
    for (const auto& instrument : music_.GetInstruments().GetInstruments())
        addTrack(instrument->GetStaves(),
                 instrument->GetNameText(Instrument::FullName, score).GetPlainText(score));
    for (const auto& stave : music_.Staves())
        if (!stave->GetInstrument()) addTrack({stave.get()}, String());
}

void MIDIFileWriter::Append(Track& track, int32_t time, const std::string& message) const {
    // Every place is rounded by itself, so that tracks never drift apart.
    const int64_t tick = (int64_t{time} * resolution_ + kTicksOfMusic / 2) / kTicksOfMusic;
    // At 96 ticks a crotchet, times 85 and 171 become ticks 32 and 64, so the second delta is 32.
    // The format has no negative deltas: an event that comes too early gets 0 and slides to the
    // last tick.
    const int64_t delta = std::max(tick - track.lastTick, int64_t{0});
    track.lastTick += delta;
    track.bytes += MakeMIDILength(static_cast<uint64_t>(delta)) + message;
}

// --- What concerns all ------------------------------------------------------------------------

void MIDIFileWriter::WriteStart() {
    const auto add = [&](Track& track, MetaType type, const String& text) {
        if (text.IsEmpty()) return;
        MIDIEvent event;
        event.SetText(type, text, codePage_);
        Append(track, 0, MakeMeta(type, event.data));
    };
    for (const auto& [type, field] : kSummaryTexts)
        add(tracks_[0], type, GetSummaryText(music_, field));
    WriteMeter();
    // The first track has no name of its own, so add skips it here; its name is the title among
    // the summary texts.
    for (Track& track : tracks_)
        add(track, MetaType::TrackName, track.name);
}

// Western, which all programs read, or UTF-8 for all texts where that lacks a character of any.
void MIDIFileWriter::ChooseCodePage(const std::vector<MIDIEvent>& events) {
    constexpr int kWestern = 0;
    constexpr int kUtf8 = -1;
    // A text is Western if it survives being encoded and decoded that way. It is compared with its
    // round trip through the default encoding instead of with itself, so that a change SetText
    // makes in both cases doesn't count as a lost character.
    const auto isWestern = [](const String& text) {
        MIDIEvent event;
        event.SetText(MetaType::Text, text, kWestern);
        const auto* const bytes = reinterpret_cast<const char*>(event.data.data());
        const String back = DecodeText(bytes, static_cast<int>(event.data.size()), kWestern);
        event.SetText(MetaType::Text, text);
        return back == event.GetText();
    };
    const bool areWestern =
        std::ranges::all_of(
            kSummaryTexts,
            [&](const auto& row) { return isWestern(GetSummaryText(music_, row.field)); }) &&
        std::ranges::all_of(tracks_, isWestern, &Track::name) &&
        std::ranges::all_of(events, [&](const MIDIEvent& event) {
            return event.metaType != MetaType::Lyric || isWestern(event.GetText());
        });
    codePage_ = areWestern ? kWestern : kUtf8;
}

void MIDIFileWriter::WriteMeter() {
    MIDIEvent event;
    event.SetTimeSignature(music_.GetTimeSignatureInForce(1).GetMeter());
    Append(tracks_[0], 0, MakeMeta(event.metaType, event.data));
}

// Files know bars by their time signatures alone: an irregular bar gets one of its own.
void MIDIFileWriter::AddMeter(const PerformanceOrderEntry& span, int32_t time,
                              std::vector<MIDIEvent>& events) {
    if (span.played <= 1) return; // an upbeat has its rest before it
    const int length = span.GetLength(music_);
    if (length <= 0) return;
    const Meter& inForce = music_.GetTimeSignatureInForce(span.bar).GetMeter();
    if (length == inForce.GetBarLength()) {
        // 3/4 and 6/8 are both 768 long, so a regular bar is compared by its numbers and not by
        // its length.
        const bool isWritten =
            meter_.numerator == inForce.numerator && meter_.denominator == inForce.denominator;
        if (isWritten) return;
        meter_ = inForce;
    } else {
        // Irregular bars of the same length in a row share one signature. The next regular bar
        // finds that meter_ differs and writes its own again.
        if (length == meter_.GetBarLength()) return;
        // Tries finer note values until one divides the length. For 640, a crotchet of 256 leaves
        // 128 over but a quaver of 128 fits, so the bar becomes 640 * 8 / 1024 = 5, that is 5/8.
        int denominator = 4;
        while (denominator < 64 && length % (1024 / denominator) != 0)
            denominator *= 2;
        meter_ = {length * denominator / 1024, denominator, {}};
    }
    events.emplace_back(time, kAllStaves, 0).SetTimeSignature(meter_);
}

// --- Events -----------------------------------------------------------------------------------

// Whether the message says something new about the sound of its channel. Another bank makes the
// device forget the program.
bool MIDIFileWriter::IsNews(ShortMessage message, ChannelSounds& sounds) const {
    // What is new is also recorded in sounds, so asking twice gives a different answer. Changes
    // that the options switch off are neither sent nor recorded, and messages other than banks and
    // programs always pass.
    const PlayingOptions& options = music_.GetPlaybackData().options;
    ChannelSound& sound = sounds[message & 15];
    const int first = message >> 8 & 0x7f;
    const int second = message >> 16 & 0x7f;
    const int status = message & 0xf0;
    const bool isBankHigh = status == kControlChange && first == kBankHighController;
    const bool isBankLow = status == kControlChange && first == kBankLowController;
    if (isBankHigh) {
        if (sound.bankHigh == second || !options.GetSendBankChangesMSB()) return false;
        // A fresh sound leaves the low bank and the program unknown, so both are told again even
        // if their numbers are the same as before.
        sound = {.bankHigh = second};
    } else if (isBankLow) {
        if (sound.bankLow == second || !options.GetSendBankChangesLSB()) return false;
        sound.bankLow = second;
        sound.program = kUnknown;
    } else if (status == kProgramChange) {
        if (sound.program == first || !options.GetSendProgramChanges()) return false;
        sound.program = first;
    }
    return true;
}

// Tracks share channels, but each of them tells its sounds: other programs open them alone.
void MIDIFileWriter::WriteMessage(Track& track, int32_t time, ShortMessage message) {
    // Both questions come before the test because IsNews records as well as answers: inside the ||
    // the second call could be skipped and track.sounds would fall behind. If track 1 sets a
    // channel to program 5 and track 2 then does the same, that is no news for all but is news in
    // track 2, so it is written.
    const bool isNewsForAll = IsNews(message, sounds_);
    const bool isNewsInTrack = IsNews(message, track.sounds);
    if (isNewsForAll || isNewsInTrack) Append(track, time, MakeMessage(message));
}

// Staves that share a channel can have sounds of their own.
void MIDIFileWriter::WriteSound(Track& track, int32_t time, int channel, const MIDIPatch& patch) {
    // Banks go before the program, since IsNews forgets the program at a new bank and a program
    // sent earlier would be lost.
    const auto writeBank = [&](int controller, uint8_t bank) {
        if (bank != MIDIPatch::kNoBank)
            WriteMessage(track, time, PackMessage(kControlChange | channel, controller, bank));
    };
    writeBank(kBankHighController, patch.bankHigh);
    writeBank(kBankLowController, patch.bankLow);
    if (patch.program != kNoProgram)
        WriteMessage(track, time, PackMessage(kProgramChange | channel, patch.program));
}

// A sounding note brings its patch along: the sound is written right before it at the same time,
// and IsNews drops whatever both the channel and the track have already been told.
void MIDIFileWriter::WriteChannelMessage(Track& track, int32_t time, const MIDIEvent& event) {
    if ((event.message & 0xf0) == kNoteOn && !event.IsNoteOff())
        WriteSound(track, time, event.message & 15, event.patch);
    WriteMessage(track, time, event.message);
}

// Key signatures carry the index of the stave they come from, yet belong in the first track with
// what concerns all.
size_t MIDIFileWriter::GetTrack(const MIDIEvent& event) const {
    const bool isForAll = event.staveIndex < 0 || event.metaType == MetaType::KeySignature;
    return isForAll ? 0 : static_cast<size_t>(trackOfStave_[event.staveIndex]);
}

void MIDIFileWriter::WriteEvent(const MIDIEvent& event) {
    // What holds from the start holds for the rest before an upbeat, too.
    const bool isOfStart = event.time <= 0 && (event.metaType == MetaType::KeySignature ||
                                               event.metaType == MetaType::Tempo);
    // With an offset of 768, a tempo at time 0 is written at 0 while a note at time 0 moves to
    // 768.
    const int32_t time = isOfStart ? 0 : event.time + offset_;
    Track& track = tracks_[GetTrack(event)];
    switch (event.kind) {
    case EventKind::Channel:
        return WriteChannelMessage(track, time, event);
    case EventKind::SystemExclusive:
    case EventKind::SystemExclusivePart:
        // The value of the kind is itself the status byte that opens the event.
        return Append(track, time, static_cast<char>(event.kind) + MakeData(event.data));
    case EventKind::Meta:
        if (static_cast<int>(event.metaType) <= kHighestMeta)
            Append(track, time, MakeMeta(event.metaType, event.data));
    }
}

void MIDIFileWriter::WriteEvents(std::vector<MIDIEvent>& events) {
    for (MIDIEvent& event : events) {
        // Lyrics were rendered before the code page was chosen, so they are encoded anew to match
        // the other texts.
        if (event.metaType == MetaType::Lyric)
            event.SetText(MetaType::Lyric, event.GetText(), codePage_);
        WriteEvent(event);
    }
}

bool MIDIFileWriter::IsWritten(const MIDIEvent& event) const {
    // This comes before the test for silence, so the keys are written even if the stave they are
    // taken from is muted.
    if (event.metaType == MetaType::KeySignature) return event.staveIndex == keyStave_;
    if (event.metaType == MetaType::TimeSignature) return false; // lengths of bars decide on them
    return event.staveIndex < 0 || !IsSilent(event.staveIndex);
}

std::vector<MIDIEvent> MIDIFileWriter::Render() {
    TracedBars traces(music_);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(music_, outputs, MIDIRenderer::Purpose::File);
    renderer.SetPlaysCueNotes(layout_ == Tracks::OfInstruments);
    const LibraryPlayback libraries(preferences_);
    const auto prepared = libraries.Prepare(music_, outputs, order_);
    renderer.SetLibraries(prepared.get());
    const auto first = order_.Entries().begin();
    renderer.BeginRender({first, first + entryCount_});
    renderer.PrepareStart(0, kBarStart, traces);
    std::vector<MIDIEvent> events; // beside those that are played
    for (; !renderer.IsAtEnd(); renderer.AdvanceEntry()) {
        const PerformanceOrderEntry& span = renderer.GetSpan();
        // AddMeter needs the start of the bar, so it is called before AdvanceTime moves on by the
        // length that RenderBar returns.
        AddMeter(span, renderer.GetTime(), events);
        const int length = renderer.RenderBar();
        AddSigns(span, renderer.GetBarStartTick(), events);
        renderer.AdvanceTime(length);
    }
    // Bars bring events for those before them, such as a glissando that leads to their first note.
    for (MIDIEvent& event : renderer.GetPending())
        if (IsWritten(event)) events.push_back(std::move(event));
    SortEvents(events);
    // Who reads several tracks takes them in their order at each time, which tells the sounds of
    // channels that they share. Messages to the whole device can make it forget them.
    std::ranges::stable_sort(events, {}, [&](const MIDIEvent& event) {
        const bool isForDevice = event.staveIndex < 0 && event.IsSystemExclusive();
        return std::tuple(event.time, GetTrack(event), !isForDevice);
    });
    RemoveOverruled(events, MetaType::KeySignature);
    RemoveOverruled(events, MetaType::Tempo);
    return events;
}

// --- The file ---------------------------------------------------------------------------------

void MIDIFileWriter::Write(const DiskFile& file) {
    // The order is fixed: ChooseCodePage needs the rendered lyrics, WriteStart already encodes
    // texts, and the start must be in the tracks before any event because Append only moves
    // forward. Tracks keep their bytes, so a writer serves for one file.
    std::vector<MIDIEvent> events = Render();
    ChooseCodePage(events);
    WriteStart();
    WriteEvents(events);
    // Format 0 allows a single track, which holds here because MakeTracks runs only for the other
    // layout.
    const int format = layout_ == Tracks::One ? 0 : 1;
    std::string bytes = MakeMIDIHeader(format, tracks_.size(), resolution_);
    // A delta of one tick, the end-of-track event and its length of 0. The size is given because a
    // string_view made from the bare literal would stop at the zero byte.
    constexpr std::string_view kEndOfTrack("\x01\xff\x2f\x00", 4);
    for (Track& track : tracks_) {
        track.bytes += kEndOfTrack;
        bytes += MakeMIDIChunk("MTrk", track.bytes);
    }
    bytes += MakeMoreChunks();
    // All bytes exist by now, so an exception while rendering comes before any file is opened.
    NewFile out(file.GetPath());
    if (out.Descriptor() < 0)
        throw FileOpenWriteFailedException(ResId(Texts::CannotOpenForWriting));
    if (!out.Write(bytes.data(), bytes.size()) || !out.PutInPlace(true))
        throw FileSaveFailedException(ResId(Texts::CannotWriteScore));
}

/*
 * Turns a MIDI file into a score, with Import leading through all steps. Bars come first, because
 * staves and notes need their positions. Then the file is divided into slots, one for each track,
 * or one for each channel in format 0; their messages tell which instruments to create. A slot
 * keeps pointers to its chunk and its staves, and one without staves is passed over from then on.
 * Notes are written slot by slot, and lyrics, chords and layout follow, since they look at
 * finished staves.
 */
#include "exchange/midi/midi_file_importer.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/midi_import_options.h"
#include "document/import/score_texts.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "exchange/midi/midi_bars.h"
#include "exchange/midi/midi_signs.h"
#include "exchange/midi/midi_text_messages.h"
#include "exchange/midi/piano_hands.h"
#include "exchange/midi/xf_signs.h"
#include "score/bars/bar.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/renotation_options.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_in_event.h"
#include "texts/midi_files.h"
#include "transcription/midi_notation_converter.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <span>
#include <utility>

namespace {

constexpr float kImportTempo = 100; // notes are heard as if they were played at that speed
constexpr int kChannels = 16;
constexpr int kNoReverb = -1;
constexpr int kShortNote = 32; // a demisemiquaver

// Staves become smaller until all of them fit on the page.
void FitStaves(Music& music) {
    constexpr float kStaveAndGap = 2; // stave heights
    const EditContext building;
    MusicOptions& rules = music.GetEngravingRules();
    const PageGeometry page = rules.GetPageGeometry(building);
    const float room = page.height - page.top - page.bottom;
    // Each stave is reckoned at twice its height. On a page with 240 mm of room, 20 staves of 7 mm
    // would need 280, so they get 240 / 40 = 6 mm. Staves that fit keep their size.
    const float staves = static_cast<float>(music.GetNumStaves()) * kStaveAndGap;
    if (staves * rules.GetStaveHeightmm(building) > room)
        rules.SetStaveHeightmm(room / staves, building);
}

// Files don't say how the music ends, but for those with notation.
void AddFinalBarline(const Music& music) {
    Bar& last = *music.GetSystemStave().GetBarAt(music.GetNumBars());
    // A special barline at the start of the bar says nothing about its end, so it doesn't count.
    const bool hasOther = std::ranges::any_of(last.Items(), [](const Item* item) {
        return item->TypeId() == TypeCode::SpecialBarline && item->Position() != kBarStart;
    });
    if (!hasOther) last.AddItem(std::make_shared<SpecialBarline>(BarlineType::Final));
}

// What is to be read at its place, also where nothing sounds.
bool IsSign(const MIDIFileEvent& event) {
    // GetEnd makes the bars reach as far as the last of these, so a type left out here can lie
    // behind the last bar.
    constexpr uint8_t kSigns[] = {MIDIFileEvent::Text,          MIDIFileEvent::Lyric,
                                  MIDIFileEvent::Marker,        MIDIFileEvent::Tempo,
                                  MIDIFileEvent::TimeSignature, MIDIFileEvent::KeySignature};
    if (event.kind != MIDIFileEvent::Kind::Meta) return false;
    return std::ranges::find(kSigns, event.meta) != std::end(kSigns) || XFSigns::IsChord(event) ||
           XFSigns::IsRehearsalMark(event);
}

} // namespace

// xf_ is read from file_, and channels_ from xf_, so the members must be declared in this order.
MIDIFileImporter::MIDIFileImporter(const DiskFile& file, const MIDIImportOptions& options)
    : file_(file), options_(options), xf_(file_), channels_(xf_.GetChannels()) {
    // The set-up is cut off only after xf_ and channels_ have been read; all later steps work with
    // the shortened file.
    if (xf_.IsPresent()) file_.CutStart(XFInfo::FindSetUpLength(file_));
}

MIDIFileImporter::~MIDIFileImporter() = default;

bool MIDIFileImporter::Slot::Contains(const MIDIFileEvent& event) const {
    return event.kind == MIDIFileEvent::Kind::Channel &&
           (channel == kAllChannels || channel == static_cast<int>(event.message & 15));
}

// In a track whose hands have a channel each, the one whose notes are lower.
std::optional<int> MIDIFileImporter::Slot::FindLeftHand() const {
    std::map<int, ChannelInfo> hands;
    for (const MIDIFileEvent& event : chunk->events)
        if (Contains(event))
            hands[static_cast<int>(event.message & 15)].AddMessage(event, kNoReverb);
    // Channels that only have controllers or programs are no hands.
    std::erase_if(hands, [](const auto& hand) { return !hand.second.HasNotes(); });
    if (hands.size() != 2) return std::nullopt;
    // The map is sorted by channel, so these names are only an assumption until the means are
    // compared. With equal means the higher channel is taken as the left hand.
    const auto& [first, upper] = *hands.begin();
    const auto& [second, lower] = *hands.rbegin();
    return upper.GetMeanPitch() < lower.GetMeanPitch() ? first : second;
}

void MIDIFileImporter::FindSlots(int reverbController) {
    for (const MIDIChunk& chunk : file_.GetChunks()) {
        if (chunk.type != MIDIChunk::Type::Track) continue;
        // In format 0 all channels share one track. Its slots are made even for silent channels,
        // so that a slot's index is its channel number; FindStaves and the XF steps rely on that.
        const bool byChannel = file_.GetFormat() == 0;
        const size_t first = slots_.size();
        for (int i = 0; i < (byChannel ? kChannels : 1); ++i)
            slots_.push_back({.chunk = &chunk,
                              .channel = byChannel ? i : kAllChannels,
                              .info = {},
                              .staves = {}});
        for (const MIDIFileEvent& event : chunk.events) {
            if (event.kind == MIDIFileEvent::Kind::Channel) {
                const size_t slot = byChannel ? event.message & 15 : 0;
                slots_[first + slot].info.AddMessage(event, reverbController);
            } else if (!byChannel && event.IsMeta(MIDIFileEvent::TrackName)) {
                // A later name replaces an earlier one, but an empty one doesn't. In format 0 the
                // name would belong to no single channel.
                if (const String name = event.GetText(); name.IsNotEmpty())
                    slots_[first].info.name = name;
            } else if (event.IsMeta(MIDIFileEvent::Port) && !event.data.empty()) {
                slots_[first].info.port = event.GetByte(0);
            }
        }
    }
}

// Of the last note, or the last sign. Fingers that come up a little late, and pedals after them,
// need no bar.
int64_t MIDIFileImporter::GetEnd() const {
    constexpr int64_t kLate = 64;
    int64_t end = 0;
    for (const MIDIChunk& chunk : file_.GetChunks()) {
        std::map<std::pair<int, int>, int> presses; // some programs release all keys in the end
        for (const MIDIFileEvent& event : chunk.events) {
            const int64_t position = file_.ToPosition(event.ticks);
            // The end is exclusive: a note that begins at 1024 gives 1025, and in 4/4 that asks
            // for a second bar, while 1024 would not.
            if (IsSign(event)) end = std::max(end, position + 1);
            if (event.kind != MIDIFileEvent::Kind::Channel) continue;
            const MIDIInEvent message{0, event.message};
            const std::pair key(message.GetChannel(), message.GetKey());
            if (message.IsNoteOn()) {
                ++presses[key];
                end = std::max(end, position + 1);
            } else if (message.IsNoteOff() && presses[key] > 0) {
                // A release without a press is passed over, so keys that are let go once more at
                // the end of a file don't lengthen it. One that counts is taken 64 earlier: 1080
                // becomes 1016 and stays within a first bar of 1024.
                --presses[key];
                end = std::max(end, position - kLate);
            }
        }
    }
    return end;
}

// Every 50 ms are often enough for a window; its owner sees to that.
bool MIDIFileImporter::Advance(ProgressCallback& progress, size_t events) {
    // False asks to stop, and Import then gives up the score.
    eventsDone_ += events;
    return progress.SetPosition(static_cast<int>(eventsDone_));
}

// What stands exactly in time was written, not played: its demisemiquavers are meant.
bool MIDIFileImporter::HasExactShortNotes(const Slot& slot) const {
    const auto isOn = [](int64_t position, int64_t grid, int64_t rounding = 1) {
        // True up to the rounding on either side of a grid point: with a grid of 32, positions 31
        // to 33 are on it, 34 is not.
        return (position + rounding) % grid <= 2 * rounding;
    };
    bool hasShort = false;
    for (const MIDIFileEvent& event : slot.chunk->events) {
        if (!slot.Contains(event) || !MIDIInEvent{0, event.message}.IsNoteOn()) continue;
        const int64_t position = file_.ToPosition(event.ticks);
        // Thirds of a quaver fall at multiples of 42.67, so the position is tripled to stay whole:
        // 43 gives 129, which is within 3 of 128.
        const bool isInTriplet = isOn(position * 3, int64_t{kShortNote} * 4, 3);
        // A single note beside both grids is enough to take the slot for played.
        if (!isOn(position, kShortNote) && !isInTriplet) return false;
        // Only a start at an odd demisemiquaver, such as 96, calls for the finer grid; 64 is on
        // the semiquaver grid too.
        hasShort = hasShort || (isOn(position, kShortNote) && !isOn(position, 2 * kShortNote));
    }
    return hasShort;
}

// Lists when each note of the slot is pressed and released, in ticks and in the order of the
// presses, for FindWrittenTouch.
std::vector<KeyTimes> MIDIFileImporter::FindKeyTimes(const Slot& slot) const {
    std::vector<KeyTimes> notes;
    std::map<ShortMessage, size_t> down; // by channel and key
    for (const MIDIFileEvent& event : slot.chunk->events) {
        const MIDIInEvent message{0, event.message};
        if (!slot.Contains(event) || (!message.IsNoteOn() && !message.IsNoteOff())) continue;
        // Drops the kind of message and the velocity, so that a release finds its press: 0x643C90
        // and 0x403C80 both give 0x3C00.
        const ShortMessage key = event.message & 0xff0f;
        // A key that is struck again while it is down ends its earlier note there.
        if (const auto held = down.find(key); held != down.end()) {
            notes[held->second].up = event.ticks;
            down.erase(held);
        }
        if (!message.IsNoteOn()) continue;
        down[key] = notes.size();
        // Until a release is found, the note ends where it begins.
        notes.push_back({event.ticks, event.ticks});
    }
    return notes;
}

void MIDIFileImporter::ConvertNotes(Music& music, const Slot& slot,
                                    const MIDIInstruments& instruments) {
    MIDINotationConverter converter(music, slot.staves, options_.notation, EditContext(),
                                    instruments.GetSoundSet());
    converter.SetStrings(strings_);
    converter.GetTiming().SetTempo(kImportTempo);
    converter.GetTiming().SetFlexibility(0);
    // A grid other than the default was chosen by the user and is kept: then neither an exact
    // touch nor short notes are looked for.
    const bool isUsual = options_.notation.GetGrid() == RenotationOptions().GetGrid(); // not a wish
    const auto touch = isUsual ? FindWrittenTouch(FindKeyTimes(slot), file_) : std::nullopt;
    if (touch)
        converter.SetExact(*touch);
    else if (isUsual && HasExactShortNotes(slot))
        converter.GetTiming().SetGrid(kShortNote);
    // Channels tell the hands apart only where one slot writes on two staves; CreateHands and
    // CreatePiano give each hand a slot and a stave of its own.
    if (slot.staves.size() == 2)
        if (const std::optional<int> left = slot.FindLeftHand()) converter.SetLeftHand(*left);
    const int32_t end = music.GetBarStartPosition(music.GetNumBars() + 1);
    int32_t position = 0;
    int bar = 0;
    for (const MIDIFileEvent& event : slot.chunk->events) {
        if (!slot.Contains(event)) continue;
        const int64_t place = file_.ToPosition(event.ticks);
        // A note past the last bar ends the reading, as can happen when the score couldn't hold
        // all bars. Other messages that late are moved to the end, so releases still reach the
        // notes they belong to.
        if (place > end && MIDIInEvent{0, event.message}.IsNoteOn()) break;
        position = static_cast<int32_t>(std::min<int64_t>(place, end));
        // A bar waits for the next one to pass: most of its notes have ended by then.
        while (bar < music.GetNumBars() && music.GetBarStartPosition(bar + 1) <= position)
            ++bar;
        // At position 2100 in 4/4, bar is 3 and all before the start of bar 2 is written; bar 2
        // still waits for late releases.
        converter.WriteBarsBefore(music.GetBarStartPosition(std::max(bar - 1, 1)));
        converter.ProcessEvent({.time = 0, .message = event.message}, position);
    }
    converter.Finish(position);
}

void MIDIFileImporter::AddTexts(const Music& music, const Slot& slot, int reverbController) const {
    // The slot must be an element of slots_, as its index is found from its address. In format 0
    // the words are left to the last slot that has staves.
    MIDITextMessages messages(options_, reverbController);
    // The words of a format 0 file belong to none of its channels, and stand once.
    const bool hasWords = file_.GetFormat() != 0 ||
                          std::none_of(slots_.begin() + (&slot - slots_.data()) + 1, slots_.end(),
                                       [](const Slot& later) { return !later.staves.empty(); });
    const int32_t end = music.GetBarStartPosition(music.GetNumBars() + 1);
    for (const MIDIFileEvent& event : slot.chunk->events) {
        const int64_t position = file_.ToPosition(event.ticks);
        if (position >= end) break;
        const bool isWords =
            hasWords && event.IsMeta(MIDIFileEvent::Text) && !XFInfo::IsHeader(event);
        String text;
        // Messages of the set-up are passed on too, before their text is dropped, so that MakeText
        // sees the channel's messages without gaps.
        if (slot.Contains(event)) text = messages.MakeText(event.message);
        if (event.isOfSetUp) continue; // the mixer has it
        if (isWords) text = EscapeFileText(event.GetText());
        if (text.IsEmpty()) continue;
        // Every stave has a sound of its own; all else goes to the channel that they share.
        const bool isForEach = !isWords && ChoosesSound(event.message);
        // Needs at least one stave, which Import checks before the call.
        for (Stave* const stave : std::span(slot.staves).first(isForEach ? slot.staves.size() : 1))
            AddStaveText(*stave, music.PositionToBar(static_cast<int32_t>(position)),
                         StyleIds::TextStaffTechnique, text);
    }
}

// Their own track, when it has notes; else the one whose notes begin with most of the words.
const MIDIFileImporter::Slot* MIDIFileImporter::FindSinger(const MIDIChunk& chunk,
                                                           const MIDILyrics& lyrics) const {
    // Where an XF file names its melody channel, that decides alone: if the channel was left out,
    // its words are left out too, and no other stave is tried.
    const int melody = xf_.GetMelodyChannel();
    if (xf_.IsPresent() && melody != XFChannels::kNone)
        return FindStaves(melody).empty() ? nullptr : &slots_[melody];
    const auto own = std::ranges::find_if(slots_, [&](const Slot& slot) {
        return slot.chunk == &chunk && slot.channel == kAllChannels && !slot.staves.empty();
    });
    if (own != slots_.end()) return &*own;
    const Slot* best = nullptr;
    int mostMatches = -1;
    for (const Slot& slot : slots_) {
        if (slot.staves.empty()) continue;
        const int matches = lyrics.CountMatches(*slot.staves[0]);
        // Among tracks with equally many matches, the nearest one before the words wins, else the
        // first. Since mostMatches begins at -1, a slot without any match is still taken when
        // there is nothing better.
        const bool isBefore = slot.chunk < &chunk && matches == mostMatches && matches > 0;
        if (matches <= mostMatches && !isBefore) continue;
        mostMatches = matches;
        best = &slot;
    }
    return best;
}

void MIDIFileImporter::AddLyrics(Music& music) const {
    for (const MIDIChunk& chunk : file_.GetChunks()) {
        // Words are gathered for each track, so that every track with lyrics finds its own singer.
        MIDILyrics lyrics;
        for (const MIDIFileEvent& event : chunk.events)
            if (event.IsMeta(MIDIFileEvent::Lyric))
                lyrics.Add(file_.ToPosition(event.ticks), xf_.ReadWords(event));
        if (lyrics.IsEmpty()) continue;
        if (const Slot* const singer = FindSinger(chunk, lyrics))
            lyrics.AddTo(music, *singer->staves[0]);
    }
}

// The user may leave some of them out.
void MIDIFileImporter::ChooseXFChannels(MIDIInstruments& instruments, ImportHost& host) {
    // Indexes slots_ by channel, so there must be a slot for each of them; CreateInstruments sees
    // to that. A channel for which no instrument is found starts out as not wanted.
    for (size_t i = 0; i < channels_.instruments.size(); ++i) {
        channels_.instruments[i] = instruments.Choose(slots_[i].info);
        channels_.areWanted[i] = channels_.instruments[i];
    }
    // The host changes a copy, so that the suggestions remain when it answers false.
    XFChannels chosen = channels_;
    if (host.ChooseOptions(chosen)) channels_ = chosen;
}

// Both hands of a piano play on one instrument, when they have its sound. They keep their channels,
// by which keyboards show each of them its keys.
void MIDIFileImporter::CreateHands(MIDIInstruments& instruments) {
    // The right hand leads when there is one; a left hand alone is handled as the main slot.
    const int first =
        channels_.rightHand != XFChannels::kNone ? channels_.rightHand : channels_.leftHand;
    if (!channels_.IsGuided() || options_.oneStavePerTrack) return;
    Slot& main = slots_[static_cast<size_t>(first)];
    Slot* const left = channels_.HasTwoHands() ? &slots_[channels_.leftHand] : nullptr;
    // Hands that sound different are left without staves here, and the loop in CreateInstruments
    // gives them separate instruments.
    if (left && !left->info.SoundsLike(main.info)) return;
    // Joined in a copy: the slots keep what they say about their own hand.
    ChannelInfo both = main.info;
    if (left) both.Join(left->info);
    if (!both.patch) both.patch.emplace(); // as it sounds when no program is chosen
    const DefaultInstrument* const entry = instruments.Choose(both);
    if (!entry || entry->numStaves != 2) return;
    const std::vector<Stave*> staves = instruments.Create(*entry, both);
    // The upper stave is the right hand's. A left hand alone gets the lower one, and the upper one
    // stays empty.
    main.staves = {staves[first == channels_.rightHand ? 0 : 1]};
    main.staves[0]->GetChannel().SetChannelNumber(first, EditContext());
    if (!left) return;
    left->staves = {staves[1]};
    staves[1]->GetChannel().SetChannelNumber(channels_.leftHand, EditContext());
    // The instrument was created with the sound of both, which is the main hand's if that chose
    // one, so the other hand gets its own again.
    instruments.ApplySound(*staves[1], left->info);
}

// Many files keep the hands of a pianist on two tracks.
bool MIDIFileImporter::CreatePiano(MIDIInstruments& instruments, size_t index) {
    const auto plays = [](const Slot& slot) { return slot.info.HasNotes(); };
    Slot& first = slots_[index];
    // The partner is the next slot that has notes; silent tracks between the two don't matter.
    const auto second =
        std::find_if(slots_.begin() + static_cast<ptrdiff_t>(index) + 1, slots_.end(), plays);
    if (options_.oneStavePerTrack || !plays(first) || second == slots_.end()) return false;
    // JoinHands is also told whether these two are the only slots that play at all.
    const auto both =
        JoinHands(first.info, second->info, std::ranges::count_if(slots_, plays) == 2);
    const DefaultInstrument* const entry = both ? instruments.Choose(*both) : nullptr;
    if (!entry || entry->numStaves != 2) return false;
    const std::vector<Stave*> staves = instruments.Create(*entry, *both);
    // The higher mean pitch gets the upper stave. With equal means the first slot goes to the
    // lower one.
    const bool isFirstHigher = first.info.GetMeanPitch() > second->info.GetMeanPitch();
    first.staves = {staves[isFirstHigher ? 0 : 1]};
    // Having staves now, this slot is skipped when the loop in CreateInstruments comes to it.
    second->staves = {staves[isFirstHigher ? 1 : 0]};
    instruments.ApplySound(*second->staves[0], second->info);
    return true;
}

void MIDIFileImporter::CreateInstruments(MIDIInstruments& instruments, ImportHost& host) {
    // Channels are used as indexes below, so a file with too few slots is treated like any other.
    const bool isXF = xf_.IsPresent() && slots_.size() >= XFChannels::kCount;
    if (isXF) {
        ChooseXFChannels(instruments, host);
        CreateHands(instruments);
    }
    for (size_t i = 0; i < slots_.size(); ++i) {
        Slot& slot = slots_[i];
        // In an XF file, slots from kCount on are never wanted.
        const bool isWanted = !isXF || (i < XFChannels::kCount && channels_.areWanted[i]);
        if (!isWanted) {
            slot.staves.clear();
            continue;
        }
        // Staves may be there already, from CreateHands or as the second half of a piano. A pair
        // is tried before an instrument for the slot alone; if Choose finds none, the slot stays
        // without staves.
        if (!slot.staves.empty() || (!isXF && CreatePiano(instruments, i))) continue;
        if (const DefaultInstrument* const entry = instruments.Choose(slot.info))
            slot.staves = instruments.Create(*entry, slot.info);
    }
}

const std::vector<Stave*>& MIDIFileImporter::FindStaves(int channel) const {
    // Static, because a reference is returned: channels that don't exist, kNone among them if it
    // is out of range, share this empty list.
    static const std::vector<Stave*> none;
    return channel >= 0 && channel < static_cast<int>(slots_.size()) ? slots_[channel].staves
                                                                     : none;
}

// That of the melody. Where none is told, its own track's or the last one's.
Stave* MIDIFileImporter::FindChordStave(const MIDIChunk& chunk) const {
    if (const int melody = xf_.GetMelodyChannel(); melody != XFChannels::kNone)
        return FindStaves(melody).empty() ? nullptr : FindStaves(melody)[0];
    Stave* last = nullptr;
    for (const Slot& slot : slots_) {
        if (slot.staves.empty()) continue;
        last = slot.staves[0];
        // Stops at the chunk's own track. Without a match the loop runs on, and the upper stave of
        // the last slot that has any remains.
        if (slot.channel == kAllChannels && slot.chunk == &chunk) break;
    }
    return last;
}

void MIDIFileImporter::AddXFSigns(Music& music) const {
    const XFSigns signs(file_, music);
    const bool areJapanese = xf_.IsPresent() && channels_.hasJapaneseChords;
    for (const MIDIChunk& chunk : file_.GetChunks())
        if (Stave* const stave = FindChordStave(chunk)) signs.AddChords(chunk, *stave, areJapanese);
    signs.AddRehearsalMarks();
    if (xf_.IsPresent())
        signs.AddFingerings(
            channels_.leftHand, [&](int channel) -> const auto& { return FindStaves(channel); });
}

std::unique_ptr<Score> MIDIFileImporter::Import(ProgressCallback& progress, ImportHost& host) {
    // One more than there are events, so that the bar isn't full while signs, lyrics and layout
    // are still to come.
    progress.SetRange(0, static_cast<int>(file_.GetEventCount()) + 1);
    progress.SetPositionAndMessage(0, ResId(Texts::WritingNotes));
    std::unique_ptr<Score> score =
        MakeScoreForImport(options_.page, frets_, host.LoadPaper(options_.scoreTemplate));
    Music& music = score->GetMusic();
    PreferOutput(music, options_.playDevice);
    // MakeIn needs a score without staves, so this comes before any instrument is created.
    isCutOff_ = !MIDIBars(file_).MakeIn(music, GetEnd());

    MIDIInstruments instruments(music, options_);
    // The controller that means reverb is known from the instruments, so they are set up before
    // FindSlots reads the messages.
    const int reverb = instruments.GetReverbController();
    FindSlots(reverb);
    CreateInstruments(instruments, host);
    PlaceSignsAtWords(music);
    wereAllSoundsFound_ = instruments.WereAllSoundsFound();

    const MIDISigns signs(file_, options_);
    // Keys are in place before the converter gets the music; the other signs wait until the notes
    // are written.
    signs.AddKeys(music);
    for (const Slot& slot : slots_) {
        if (!slot.staves.empty()) {
            ConvertNotes(music, slot, instruments);
            AddTexts(music, slot, reverb);
        }
        // The slots of a chunk stand side by side, and its events count once, after the last of
        // them. The test for the last slot comes first, so that nothing is read behind the end of
        // the list.
        const bool isChunkDone = &slot == &slots_.back() || (&slot + 1)->chunk != slot.chunk;
        if (isChunkDone && !Advance(progress, slot.chunk->events.size())) return nullptr;
    }
    signs.AddOthers(*score, xf_.IsPresent() && xf_.AddTitles(music));
    // Needs the notes, since FindSinger compares the words with what stands on the staves.
    AddLyrics(music);
    AddXFSigns(music);
    if (xf_.IsPresent()) xf_.KeepLanguage(score->GetPelluxOptions());
    // Looks for a closing barline in the last bar, so whatever the steps above put there must be
    // in place.
    AddFinalBarline(music);
    ArrangeStaves(*score);
    FitStaves(music);
    FinishImportedScore(*score);
    return score;
}

/*
 * Follows how a stave sounds while processors go through the bars in playing order, and turns
 * changes into messages for the library. EnterBar sets the place that the other methods count
 * from, so it comes before them in each bar. Program, pressed key, techniques and volume are
 * remembered here, and the selecting methods compare against them to send just what differs.
 * Messages go through AddMessage, which finds the played bar for a tick and drops them while the
 * library's ways are off; the remembered state moves on even then.
 */
#include "playback/libraries/stave_sound_state.h"

#include "playback/render/stave_outputs.h"
#include "score/bars/bar.h"
#include "score/bars/repeated_bar.h"
#include "score/bars/songs.h"
#include "score/instruments/stave_channel.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_message.h"

#include <algorithm>
#include <bit>

namespace {

// The data bytes of MIDI messages have seven bits.
constexpr int kHighestValue = 127;

// Null for rests and grace notes.
const NoteRest* AsChord(const Item& item) {
    const auto* chord = As<NoteRest>(item);
    if (!chord || !item.IsMainRhythm()) return nullptr;
    return chord->HasNotes() ? chord : nullptr;
}

} // namespace

// The stave's channel must have a device type, because the pointer to it is dereferenced at once.
// The reference to the stave's changes stays valid when other staves are added, since a map
// doesn't move its values.
StaveSoundState::StaveSoundState(const Stave& stave, const StaveOutputs& outputs,
                                 const KeySwitchTables& tables, const PlaybackDictionary& words,
                                 const PlayedTimes& times, PlaybackOverlay& overlay)
    : device_(*outputs.GetDeviceType(stave.GetChannel())), outputs_(outputs), tables_(tables),
      words_(words), times_(times), changes_(overlay.AddStave(stave, times.GetOrder().GetCount())),
      play_(stave) {
    UpdateNamedPatch();
}

const PlayingOptions& StaveSoundState::GetOptions() const {
    return GetStave().GetMusic().GetPlaybackData().options;
}

// --- Places -----------------------------------------------------------------------------------

void StaveSoundState::EnterBar(int playedBar, const Bar& bar) {
    playedBar_ = playedBar;
    bar_ = &bar;
    barStart_ = times_.GetBarStart(playedBar);
    barLength_ = bar.GetLength();
    // A song whose first bar is reached by a repeat isn't begun anew; it gets the expression noted
    // for that bar instead.
    const bool beginsSong =
        !times_.GoesBack(playedBar) && BeginsSong(GetStave().GetMusic(), bar.GetIndex());
    if (beginsSong) GoBackTo(first_);
    if (!times_.IsReturnedTo(bar.GetIndex())) return;
    // Noted after a new song was reset, so that a later return finds the song's beginning and not
    // the end of the song before. The first visit just notes it. Later ones restore it if the
    // music went back right here: in the order 1 2 1 2, the second bar 2 simply goes on from bar
    // 1.
    const auto [known, isFirstTime] = expressions_.try_emplace(bar.GetIndex(), GetExpression());
    if (!isFirstTime && times_.GoesBack(playedBar)) GoBackTo(known->second);
}

// A technique with a pending end is left out, because its line was under way and its end would be
// missing after the jump.
StaveSoundState::Expression StaveSoundState::GetExpression() const {
    Expression expression{program_, programBefore_, volume_, attack_, techniques_};
    for (const End& end : ends_) // of lines, which a jump leaves
        std::erase(expression.techniques, end.technique);
    return expression;
}

// The order matters: techniques come first, because SelectKeySwitch chooses by them and
// IsSustained asks for them. The messages go to the start of the bar as it is played now.
void StaveSoundState::GoBackTo(const Expression& before) {
    const int32_t tick = times_.GetStart(playedBar_);
    ends_.clear();
    techniques_ = before.techniques;
    if (before.program != program_) {
        AddProgram(before.program, tick);
        SetProgram(before.program);
    }
    // SetProgram clears this, so it is restored afterwards. SelectKeySwitch needs it to find the
    // way back from a technique's program.
    programBefore_ = before.programBefore;
    SelectKeySwitch(tick);
    // Compared before SetLevels overwrites the old volume.
    const bool isOtherVolume = volume_ != before.volume;
    SetLevels(before.volume, before.attack);
    if (isOtherVolume && IsSustained()) AddVolume(volume_, tick);
}

// What stands before the place where a jump leads into the bar counts there.
int32_t StaveSoundState::GetTick(int16_t position) const {
    return std::max(ResolveBarPosition(position, barStart_, barLength_),
                    times_.GetStart(playedBar_));
}

int32_t StaveSoundState::GetTick(const Item& item) const {
    return GetTick(item.Position());
}

// A grace note ends where it stands, as it takes no time of its own. Other notes are cut off at
// the end of the bar.
int32_t StaveSoundState::GetNoteEnd(const NoteRest& chord) const {
    const int position =
        chord.IsGraceNote() ? chord.Position() : chord.GetBar()->GetNoteRestEnd(chord);
    return barStart_ + std::min(position, barLength_);
}

// The note played earliest decides, so that the key is down before the whole chord: live starts of
// -20 and 5 give 20 ticks before its place. Late starts don't delay it, and nothing comes before
// tick 0.
int32_t StaveSoundState::GetKeySwitchStart(const NoteRest& chord) const {
    int earliest = 0;
    if (GetOptions().GetLiveMode())
        for (const Note& note : chord.Notes())
            if (note.HasLiveFlag(Note::UseLiveStart))
                earliest = std::min(earliest, note.LiveStart());
    return std::max(GetTick(chord) + earliest, 0);
}

const Bar* StaveSoundState::GetBarAt(int playedBar) const {
    return GetStave().GetBarAt(times_.GetOrder()[playedBar].bar);
}

const Bar* StaveSoundState::GetNotesAt(int playedBar) const {
    const Bar* const bar = GetBarAt(playedBar);
    const Bar* const repeated = bar ? FindRepeatedBar(*bar) : nullptr;
    return repeated ? repeated : bar;
}

const NoteRest* StaveSoundState::FindChordAt(int16_t position) const {
    for (const Item* const item : GetNotesAt(playedBar_)->Items())
        if (const NoteRest* const chord = AsChord(*item); chord && chord->Position() == position)
            return chord;
    return nullptr;
}

// The end of a chord is exclusive: one from 0 to 256 still sounds at 255, but not at 256. Where
// several sound, the last in the bar's order wins.
const NoteRest* StaveSoundState::FindSoundingChord(int16_t position) const {
    const Bar& bar = *GetNotesAt(playedBar_);
    const NoteRest* latest = nullptr;
    for (const Item* const item : bar.Items()) {
        const NoteRest* const chord = AsChord(*item);
        if (chord && chord->Position() <= position && bar.GetNoteRestEnd(*chord) > position)
            latest = chord;
    }
    return latest;
}

// Searches from the current bar to the end of the order, so the given chord has to be in the
// current bar. Sharing one voice is enough. The tick is written only when a chord is found.
const NoteRest* StaveSoundState::FindNextChord(const NoteRest& chord, int32_t& tick) const {
    const PerformanceOrder& order = times_.GetOrder();
    for (int playedBar = playedBar_; playedBar < order.GetCount(); ++playedBar) {
        const Bar* const bar = GetNotesAt(playedBar);
        if (!bar) continue;
        for (const Item* const item : bar->Items()) {
            const NoteRest* const next = AsChord(*item);
            const bool isBehind = playedBar > playedBar_ || item->Position() > chord.Position();
            // Parts of a bar that a repeat or jump leaves out aren't played, so their notes don't
            // count.
            if (!next || !isBehind || !order[playedBar].Covers(item->Position()) ||
                !(next->Voices() & chord.Voices()))
                continue;
            tick = times_.GetBarStart(playedBar) + next->Position();
            return next;
        }
    }
    return nullptr;
}

// Collects the voices of notes and rests that overlap the span. Voices are bits: 1 and 4 together
// make 5, which has two bits set and answers false. A span without any gives 0 bits and also
// answers false.
bool StaveSoundState::IsSingleVoice(int32_t start, int32_t end) const {
    int voices = 0;
    for (int playedBar = times_.Locate(start, Edge::Start).playedBar;
         playedBar < times_.GetOrder().GetCount() && times_.GetStart(playedBar) < end;
         ++playedBar) {
        const Bar* const bar = GetNotesAt(playedBar);
        if (!bar) continue;
        for (const Item* item : bar->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !times_.GetOrder()[playedBar].Covers(item->Position())) continue;
            const int32_t barStart = times_.GetBarStart(playedBar);
            // Relies on the items being in order of position.
            if (barStart + item->Position() >= end) break;
            const int length = chord->GetDuration();
            if (barStart + item->Position() + length > start) voices |= item->Voices();
        }
    }
    return std::popcount(static_cast<unsigned>(voices & kAllVoices)) == 1;
}

// --- Sounds -----------------------------------------------------------------------------------

void StaveSoundState::UpdateNamedPatch() {
    // Starts from the stave's own patch and puts the chosen program in its place. A patch that
    // wasn't defined gets no bank, so that its unset bank numbers aren't taken for real ones.
    const StaveChannel& channel = GetStave().GetChannel();
    MIDIPatch patch = channel.GetMIDIPatch();
    if (program_ >= 0) {
        patch.program = static_cast<uint8_t>(program_);
        if (!patch.defined) patch.bankHigh = patch.bankLow = MIDIPatch::kNoBank;
        patch.defined = true;
    }
    play_.SelectSound(patch);
    // The sound of a technique goes on with the key switches of the one that it is a part of.
    const MIDINamedPatch* const named = device_.FindNamedPatch(patch, channel.GetChannelNumber());
    if (!named) return;
    keySwitchType_ = named->keySwitchType;
    volumeType_ = named->volumeType;
}

const KeySwitchTable* StaveSoundState::GetKeySwitchTable() const {
    const auto table = tables_.find(keySwitchType_);
    return table == tables_.end() ? nullptr : &table->second;
}

// A program set this way is no longer a technique's choice, so there is nothing to return to. The
// pressed key is forgotten as well, which makes SelectKeySwitch send it again for the new sound.
void StaveSoundState::SetProgram(int program) {
    if (program == program_) return;
    program_ = program;
    programBefore_.reset();
    keySwitch_ = -1;
    UpdateNamedPatch();
}

// The play state maps a note by bar, position and stave type, so these are set first. Mapped
// pitches count two to a key: 72 is key 36.
int StaveSoundState::GetKey(const Note& note, int16_t position) {
    play_.SetBar(bar_);
    play_.SetPosition(position);
    play_.SetStaveType(GetStave().GetStaveTypeAt(bar_->GetIndex(), position, PartSelection()));
    return play_.MapNotePitch(note, outputs_) / 2;
}

// Tells whether the modulation controller sets the loudness now. As this can depend on techniques,
// methods that change them ask before and after.
bool StaveSoundState::IsSustained() const {
    const auto hasAny = [&](std::initializer_list<Technique> techniques) {
        return std::any_of(techniques.begin(), techniques.end(),
                           [&](Technique technique) { return HasTechnique(technique); });
    };
    switch (volumeType_) {
    case VolumeType::ModWheel:
        return true;
    case VolumeType::ModWheelExceptPizz:
        return !hasAny({Technique::Pizzicato, Technique::UpBow, Technique::DownBow});
    case VolumeType::VelocityExceptRolls:
        return hasAny({Technique::Roll, Technique::HalfStepTrill, Technique::WholeStepTrill});
    default:
        return false;
    }
}

// --- Techniques -------------------------------------------------------------------------------

bool StaveSoundState::HasTechnique(Technique technique) const {
    return std::find(techniques_.begin(), techniques_.end(), technique) != techniques_.end();
}

void StaveSoundState::SetTechnique(Technique technique, bool on) {
    // Removing it first keeps a technique from being listed twice and moves it to the end, where
    // the newest stands.
    std::erase(techniques_, technique);
    if (on) techniques_.push_back(technique);
}

void StaveSoundState::AddTechnique(Technique technique, int32_t start, int32_t end) {
    const bool wasSustained = IsSustained();
    SetTechnique(technique, true);
    // The controller wasn't kept up to date while velocity set the loudness, so the volume is sent
    // as soon as it counts.
    if (!wasSustained && IsSustained()) AddVolume(volume_, start);
    // Kept in order of time, because EndTechniques looks at the front alone.
    const auto place = std::upper_bound(ends_.begin(), ends_.end(), end,
                                        [](int32_t tick, const End& b) { return tick < b.tick; });
    ends_.insert(place, {end, technique});
}

// Ends what is due up to and including that tick. The sound itself isn't switched here; that takes
// a call of SelectKeySwitch.
void StaveSoundState::EndTechniques(int32_t until) {
    while (!ends_.empty() && ends_.front().tick <= until) {
        const End end = ends_.front();
        ends_.erase(ends_.begin());
        const bool wasSustained = IsSustained();
        SetTechnique(end.technique, false);
        // Ending can make the sound sustained too, as when a pizzicato ends for
        // ModWheelExceptPizz.
        if (!wasSustained && IsSustained()) AddVolume(volume_, end.tick);
    }
}

// --- Messages ---------------------------------------------------------------------------------

void StaveSoundState::AddMessage(LibraryMessage::Kind kind, int number, int value, int32_t tick,
                                 Edge edge) {
    if (!isActive_) return;
    const PlayedTimes::Place place = times_.Locate(tick, edge);
    changes_[place.playedBar].AddMessage({.position = place.position,
                                          .kind = kind,
                                          .number = static_cast<uint8_t>(number),
                                          .value = static_cast<uint8_t>(value)});
}

// A negative program stands for the stave's own sound, which has no number to send.
void StaveSoundState::AddProgram(int program, int32_t tick, Edge edge) {
    AddMessage(program < 0 ? LibraryMessage::Kind::OwnProgram : LibraryMessage::Kind::Program,
               std::max(program, 0), 0, tick, edge);
}

void StaveSoundState::AddAction(const KeySwitchAction& action, int32_t tick, Edge edge) {
    const bool isKey = action.kind == KeySwitchAction::Kind::Key;
    AddMessage(isKey ? LibraryMessage::Kind::KeySwitch : LibraryMessage::Kind::Program,
               action.value, 0, tick, edge);
}

void StaveSoundState::AddVolume(int value, int32_t tick, Edge edge) {
    AddMessage(LibraryMessage::Kind::Controller, kModulationController,
               std::clamp(value, 0, kHighestValue), tick, edge);
}

// Takes no more steps than there are values between, and about one in 8 ticks at most. From 40 to
// 80 in 100 ticks there are 12 steps: the first sends 43 after 8 ticks, the last 80 after 100.
// Equal volumes send a single message.
void StaveSoundState::AddVolumeRamp(int from, int to, int32_t start, int32_t length) {
    constexpr int shortestStep = 8; // ticks
    const int steps = std::min(std::abs(to - from), std::max(length / shortestStep, 1));
    AddVolume(from, start);
    for (int i = 1; i <= steps; ++i)
        AddVolume(from + (to - from) * i / steps, start + length * i / steps, Edge::End);
}

void StaveSoundState::AddPedal(int controller, int32_t start, int32_t end) {
    AddMessage(LibraryMessage::Kind::Controller, controller, kHighestValue, start);
    AddMessage(LibraryMessage::Kind::Controller, controller, 0, end, Edge::End);
}

void StaveSoundState::RemovePedalEnd(int controller, int32_t end) {
    // Has to use the same edge as AddPedal, or an end at a barline would be looked for in the bar
    // behind it.
    const PlayedTimes::Place place = times_.Locate(end, Edge::End);
    std::erase_if(changes_[place.playedBar].messages, [&](const LibraryMessage& message) {
        return message.position == place.position && message.value == 0 &&
               message.kind == LibraryMessage::Kind::Controller && message.number == controller;
    });
}

bool StaveSoundState::SelectKeySwitch(int32_t tick, Edge edge) {
    using Kind = KeySwitchAction::Kind;
    const KeySwitchTable* const table = GetKeySwitchTable();
    if (!table) return false;

    bool hasChanged = false;
    // The program goes first, since SetProgram forgets the pressed key, and the key below is then
    // sent after the new program.
    if (const KeySwitchAction* const program = table->Choose(techniques_, Kind::Program)) {
        if (program->value != program_) {
            // Keeps the program from before the first technique: if 48 gives way to 45 and then to
            // 44, it is still 48 that comes back. It is stored after SetProgram, which clears it.
            const int before = programBefore_.value_or(program_);
            AddAction(*program, tick, edge);
            SetProgram(program->value);
            programBefore_ = before;
            hasChanged = true;
        }
    } else if (programBefore_) {
        // No technique asks for a program any more. The copy is needed because SetProgram resets
        // the optional.
        const int before = *programBefore_;
        AddProgram(before, tick, edge);
        SetProgram(before);
        hasChanged = true;
    }
    const KeySwitchAction* const key = table->Choose(techniques_, Kind::Key);
    if (!key || key->value == keySwitch_) return hasChanged;
    AddAction(*key, tick, edge);
    keySwitch_ = key->value;
    return true;
}

// Sends what the state remembers, in the order program, key, volume. Negative numbers mean that
// none was chosen, so nothing is sent for them.
void StaveSoundState::ResendSound(int32_t tick) {
    if (program_ >= 0) AddMessage(LibraryMessage::Kind::Program, program_, 0, tick);
    if (keySwitch_ >= 0) AddMessage(LibraryMessage::Kind::KeySwitch, keySwitch_, 0, tick);
    if (IsSustained()) AddVolume(volume_, tick);
}

std::optional<StaveSoundState::Switch> StaveSoundState::FindSwitch(Technique technique) const {
    return MakeSwitch(technique, &KeySwitchTable::Find);
}

std::optional<StaveSoundState::Switch> StaveSoundState::ChooseSwitch(Technique technique) const {
    return MakeSwitch(technique, &KeySwitchTable::Choose);
}

// Compares the key for the techniques in force with the one that adds the new technique at the
// end, as the newest. Without a key to go back to, or when both are the same, there is no switch.
// The state isn't changed.
std::optional<StaveSoundState::Switch> StaveSoundState::MakeSwitch(Technique technique,
                                                                   Lookup lookup) const {
    constexpr auto key = KeySwitchAction::Kind::Key;
    const KeySwitchTable* const table = GetKeySwitchTable();
    if (!table || !table->Lists(technique)) return std::nullopt;
    Techniques wanted = techniques_;
    wanted.push_back(technique);
    const KeySwitchAction* const there = (table->*lookup)(wanted, key);
    const KeySwitchAction* const back = table->Choose(techniques_, key);
    if (!there || !back || *there == *back) return std::nullopt;
    return Switch{*there, *back};
}

bool StaveSoundState::PlayChordWith(Technique technique, const NoteRest& chord) {
    const auto sound = ChooseSwitch(technique);
    if (!sound) return false;
    AddAction(sound->there, GetKeySwitchStart(chord));
    // This returns to the key for the techniques in force, so keySwitch_ needs no update. False
    // tells the caller that nothing was sent.
    AddAction(sound->back, GetNoteEnd(chord), Edge::End);
    return true;
}

int32_t StaveSoundState::GetLineEnd(const Line& line, int32_t earlier, bool includesNote) const {
    // A short line keeps at least the length of the margin: with 8 units earlier, a duration of
    // 100 gives 92, and one of 10 gives 8 instead of 2.
    const int32_t end = GetTick(line) + std::max(earlier, line.GetDuration() - earlier);
    if (!includesNote) return end;
    // With Start, a line that ends on a barline finds the note that begins the next bar.
    const PlayedTimes::Place place = times_.Locate(end, Edge::Start);
    const Bar* const bar = GetNotesAt(place.playedBar);
    const Item* const chord =
        bar ? bar->FindItem(TypeCode::NoteRest, place.position, place.position) : nullptr;
    if (!chord) return end;
    return times_.GetBarStart(place.playedBar) +
           bar->GetNoteRestEnd(static_cast<const NoteRest&>(*chord));
}

void StaveSoundState::Silence(const Item& item) {
    if (isActive_) changes_[playedBar_].silentItems.push_back(&item);
}

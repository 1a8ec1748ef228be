#include "transcription/midi_notation_converter.h"

#include "score/music.h"
#include "score/options/renotation_options.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "transcription/drum_places.h"
#include "transcription/tuplet_finder.h"

#include <algorithm>

namespace {

// What its clef is for.
int GetMiddlePitch(const Stave& stave) {
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), 1, 0);
    const Note reference(kHighestStep / 2, 0);
    return NaturalPitch(reference.Diat() - state.GetNoteStavePosition(reference));
}

} // namespace

MIDINotationConverter::MIDINotationConverter(Music& music, std::vector<Stave*> staves,
                                             const EditContext& edit,
                                             const MIDIDeviceType* drumSounds)
    : music_(music), edit_(edit), timing_(music), writer_(music, edit) {
    if (staves.size() == 1) drums_ = DrumPlaces::OfStave(*staves[0], drumSounds);
    const bool splitsByPitch = !GetRenotationOptions().autoSplitPoint && staves.size() == 2;
    if (splitsByPitch)
        for (Stave* const stave : staves)
            hands_.push_back(MakeHand({stave}));
    else
        hands_.push_back(MakeHand(std::move(staves)));
    RememberOpenNotes();
}

MIDINotationConverter::~MIDINotationConverter() = default;

MIDINotationConverter::Hand MIDINotationConverter::MakeHand(std::vector<Stave*> staves) const {
    const RenotationOptions& options = GetRenotationOptions();
    std::vector<SeparatorStave> targets;
    for (const Stave* const stave : staves)
        targets.emplace_back(music_.GetStaveNumber(*stave), GetMiddlePitch(*stave));
    return {.staves = std::move(staves),
            .splitter = NoteSplitter::Create(drums_.get()),
            .separator = VoiceSeparator::Create(
                std::move(targets), {options.useMultipleVoices, options.voice}, drums_.get())};
}

void MIDINotationConverter::SetStart(int32_t position) {
    writer_.SetStart(position);
    bar_ = music_.PositionToBar(position).bar;
}

// --- Events -----------------------------------------------------------------------------------

void MIDINotationConverter::EndNote(int channel, int key, int32_t position) {
    int& open = openNotes_[channel][key];
    if (open == kNone) return;
    PlayedNote& note = pending_[open];
    open = kNone;
    note.length = note.playedLength = std::max(position - note.start - note.shift, 1);
    note.isEnded = true;
}

void MIDINotationConverter::ProcessEvent(const MIDIInEvent& event, int32_t position) {
    if (!event.IsNoteOn() && !event.IsNoteOff()) return;
    if (bar_ == kNone) bar_ = music_.PositionToBar(position).bar;
    const int channel = event.GetChannel();
    const int key = event.GetKey();
    EndNote(channel, key, position);
    if (!event.IsNoteOn()) return;

    constexpr int kQuarterTones = 2;
    PlayedNote played;
    played.note = Note::FromPitch(key * kQuarterTones);
    played.note.SetLiveVelocity(event.GetVelocity());
    played.note.SetLiveFlag(Note::UseLiveVelocity, true);
    played.channel = static_cast<uint8_t>(channel);
    played.start = position;
    openNotes_[channel][key] = static_cast<int>(pending_.size());
    pending_.push_back(std::move(played));
}

void MIDINotationConverter::RememberOpenNotes() {
    for (auto& keys : openNotes_)
        keys.fill(kNone);
    for (size_t i = 0; i < pending_.size(); ++i)
        if (!pending_[i].isEnded)
            openNotes_[pending_[i].channel][pending_[i].GetPitch() / 2] = static_cast<int>(i);
}

// --- Bars -------------------------------------------------------------------------------------

bool MIDINotationConverter::WriteBarsBefore(int32_t position) {
    if (bar_ == kNone) return false;
    const int end = music_.PositionToBar(position).bar;
    if (bar_ >= end) return false;
    while (bar_ < end)
        WriteBar(bar_++);
    return true;
}

void MIDINotationConverter::Finish(int32_t position) {
    for (int channel = 0; channel < kChannels; ++channel)
        for (int key = 0; key < kKeys; ++key)
            EndNote(channel, key, position);
    while (!pending_.empty()) {
        if (bar_ > music_.GetNumBars()) {
            // What was played just before the last barline can belong behind it, or end there.
            timing_.Quantise(pending_, {});
            RemoveTies();
            if (pending_.empty()) break;
            music_.AddBars(bar_, 1, music_.GetLengthOfNewBars(), edit_);
        }
        WriteBar(bar_++);
    }
    bar_ = kNone;
}

void MIDINotationConverter::WriteBar(int barIndex) {
    const int32_t end = music_.GetBarStartPosition(barIndex) + music_.GetBarLength(barIndex);
    const auto next =
        std::ranges::find_if(pending_, [&](const PlayedNote& note) { return note.start >= end; });
    PlayedNotes notes(std::make_move_iterator(pending_.begin()), std::make_move_iterator(next));
    pending_.erase(pending_.begin(), next);
    later_.clear();

    timing_.AlignOnsets(notes, end);
    if (hands_.size() == 2) {
        const auto low = std::ranges::stable_partition(notes, [](const PlayedNote& note) {
            return note.GetPitch() >= GetRenotationOptions().splitPitch;
        });
        PlayedNotes lower(std::make_move_iterator(low.begin()), std::make_move_iterator(low.end()));
        notes.erase(low.begin(), low.end());
        Convert(hands_[1], std::move(lower), barIndex);
    }
    Convert(hands_[0], std::move(notes), barIndex);

    pending_.insert(pending_.begin(), std::make_move_iterator(later_.begin()),
                    std::make_move_iterator(later_.end()));
    std::ranges::stable_sort(pending_, StartsEarlier);
    RememberOpenNotes();
}

// Those that were not played again.
void MIDINotationConverter::AddNotesOfScore(const Hand& hand, int barIndex,
                                            PlayedNotes& notes) const {
    const RenotationOptions& options = GetRenotationOptions();
    const auto voices =
        options.useMultipleVoices ? kAllVoices : static_cast<uint8_t>(1 << options.voice);
    for (const Stave* const stave : hand.staves)
        for (PlayedNote& old : writer_.ReadNotes(*stave, voices, barIndex, drums_.get())) {
            const bool isPlayed = std::ranges::any_of(notes, [&](const PlayedNote& played) {
                return played.start == old.start && played.GetPitch() == old.GetPitch();
            });
            if (!isPlayed) notes.push_back(std::move(old));
        }
    std::ranges::stable_sort(notes, StartsEarlier);
}

void MIDINotationConverter::Convert(Hand& hand, PlayedNotes notes, int barIndex) {
    const int32_t start = music_.GetBarStartPosition(barIndex);
    const int32_t end = start + music_.GetBarLength(barIndex);
    timing_.Quantise(notes, {});
    RemoveTies();
    const RenotationOptions& options = GetRenotationOptions();
    if (!options.replace) AddNotesOfScore(hand, barIndex, notes);
    NoteRefs inBar;
    for (const PlayedNote& note : notes)
        if (note.start < end)
            inBar.push_back(&note);
        else
            later_.push_back(note);

    const bool joins = drums_ && options.joinNotesOnDrumStaves;
    for (Stave* const stave : hand.staves)
        for (int voice = 0; voice < 4; ++voice)
            if (options.useMultipleVoices || voice == options.voice)
                writer_.ClearVoice(*stave, voice, barIndex);
    for (const VoiceSeparator::Result& result :
         hand.separator->Separate(hand.splitter->FormLines(inBar, start, end), start, end)) {
        PlayedNotes voice;
        for (const PlayedNote* const note : result.notes)
            voice.push_back(*note);
        TimingState::ResetToPerformance(voice);
        timing_.AlignOnsets(voice, end);
        timing_.AlignEnds(voice, end,
                          joins ? TimingState::Legato::Forced : TimingState::Legato::Heard);
        const HeardTuplets tuplets = TupletFinder(voice, timing_).FindIn(start, end);
        timing_.Quantise(voice, tuplets);
        const ScoreWriter::Voice target{music_.GetStaveAt(result.stave), result.voice,
                                        drums_.get()};
        PlayedNotes rest = writer_.WriteBar(target, barIndex, voice, tuplets);
        later_.insert(later_.end(), std::make_move_iterator(rest.begin()),
                      std::make_move_iterator(rest.end()));
    }
    RemoveTies();
    for (Stave* const stave : hand.staves)
        writer_.FillEmptyBar(*stave, barIndex);
}

void MIDINotationConverter::RemoveTies() {
    for (const TimingState::RemovedTail& tail : timing_.TakeRemovedTails())
        for (const Hand& hand : hands_)
            for (const Stave* const stave : hand.staves)
                writer_.RemoveTie(*stave, tail);
}

/*
 * Gathers note messages into a list of played notes and turns that list into notation one bar at a
 * time. Note-ons and note-offs open and close entries of pending_. Once a bar is over, WriteBar
 * takes out the notes that start before its end, deals them to staves and voices, and has them
 * timed and written. What turns out to belong further on collects in later_ and goes back to
 * pending_. openNotes_ holds indices into pending_, so it has to be rebuilt after entries are
 * erased or reordered.
 */
#include "transcription/midi_notation_converter.h"

#include "score/edits/append_bars.h"
#include "score/music.h"
#include "score/options/renotation_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "transcription/note_joiner.h"
#include "transcription/tuplet_finder.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace {

// What its clef is for.
int GetMiddlePitch(const Stave& stave) {
    // The step of the reference less its place on the stave is the step that lies at place 0. Only
    // the state at the start of bar 1 is asked, so a later change of clef has no effect here.
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), 1, 0);
    const Note reference(kHighestStep / 2, 0);
    return NaturalPitch(reference.Diat() - state.GetNoteStavePosition(reference));
}

// A note that is too short for a value of its own and leads to a longer one is written small before
// that; so are several of them. Those that fill a place between plain ones are a run.
void TakeGraceNotes(PlayedNotes& notes) {
    constexpr int kDemisemiquaver = 32;
    const auto isPlain = [](int32_t position) {
        return std::abs(position - SnapToGrid(position, kDemisemiquaver / 2)) <= kRounding;
    };
    const auto isShort = [](const PlayedNote& note) {
        return note.isEnded && !note.isContinuation && note.length < kDemisemiquaver - kRounding;
    };
    // The nearest note of those that begin where it ends; itself when there is none.
    const auto findNext = [&](const PlayedNote& note) {
        // Searching from note.start + 1 keeps out the note itself and the rest of its chord, so
        // whatever is found stands further back in the list. Both searches need the notes sorted
        // by start.
        const auto first = std::ranges::lower_bound(
            notes, std::max(note.start + 1, note.GetEnd() - kRounding), {}, &PlayedNote::start);
        const auto last = std::ranges::upper_bound(first, notes.end(), note.GetEnd() + kRounding,
                                                   {}, &PlayedNote::start);
        const auto nearest = std::ranges::min_element(first, last, {}, [&](const auto& other) {
            // false sorts before true, so a note of the same channel wins over a nearer one of
            // another channel.
            return std::pair(other.channel != note.channel,
                             std::abs(other.GetPitch() - note.GetPitch()));
        });
        return first == last ? &note - notes.data() : nearest - notes.begin();
    };
    std::vector<size_t> next(notes.size());
    std::vector<size_t> aims(notes.size()); // the first longer notes that they lead to
    // Backwards, because the next note has a higher index and its aim must be known first. With
    // three short notes 0, 1 and 2 leading to a long note 3, aims[2] is 3, and notes 1 and 0 take
    // that over from their successors.
    for (size_t i = notes.size(); i-- > 0;) {
        next[i] = isShort(notes[i]) ? static_cast<size_t>(findNext(notes[i])) : i;
        aims[i] = next[i] == i ? i : aims[next[i]];
    }
    std::vector<bool> areGrace(notes.size());
    for (size_t i = 0; i < notes.size(); ++i) {
        const int32_t start = notes[i].start;
        PlayedNote& aim = notes[aims[i]];
        // A note stays as it is when its chain ends in another short note, when it leads nowhere,
        // or when both it and its aim sit on the grid of 16, which makes it part of a run.
        if (areGrace[i] || isShort(aim) || aims[i] == i || (isPlain(start) && isPlain(aim.start)))
            continue;
        // Grace notes take no time of their own, so the gap is given back: a note from 0 to 116
        // before a grace note at 116 whose aim is at 128 becomes 128 long.
        for (PlayedNote& before : notes) // it was cut short for them
            if (before.isEnded && before.start < start &&
                std::abs(before.GetEnd() - start) <= kRounding)
                before.length = aim.start - before.start;
        // Two notes of a chord can lead into the same chain. The second walk stops where the first
        // has been, so that no note is added twice.
        for (size_t each = i; each != aims[i] && !areGrace[each]; each = next[each]) {
            PlayedNote& note = notes[each];
            areGrace[each] = true;
            aim.graceNotes.emplace_back(note.start, note.note);
            // Until its own end was known, it was taken for the longer one.
            std::ranges::move(note.graceNotes, std::back_inserter(aim.graceNotes));
        }
    }
    size_t index = 0;
    std::erase_if(notes, [&](const PlayedNote&) { return areGrace[index++]; });
}

// Where one note ends and another begins, times were rounded for both.
void FindFollowed(PlayedNotes& notes) {
    for (PlayedNote& note : notes) {
        const auto next =
            std::ranges::lower_bound(notes, note.GetEnd() - kRounding, {}, &PlayedNote::start);
        note.isFollowed = note.isEnded && next != notes.end() && next->start > note.start &&
                          next->start <= note.GetEnd() + kRounding;
        if (note.isFollowed) note.length = next->start - note.start;
    }
}

} // namespace

MIDINotationConverter::MIDINotationConverter(Music& music, std::vector<Stave*> staves,
                                             const RenotationOptions& options,
                                             const EditContext& edit,
                                             const MIDIDeviceType* drumSounds,
                                             DrumPlaces::Keys drumKeys)
    : music_(music), options_(options), edit_(edit), drumSounds_(drumSounds), drumKeys_(drumKeys),
      timing_(music, options), writer_(music, options, edit), staves_(std::move(staves)) {
    if (staves_.size() == 2 && options_.autoSplitPoint)
        hands_.emplace(GetMiddlePitch(*staves_[0]), GetMiddlePitch(*staves_[1]));
    // openNotes_ has no initial values of its own; with pending_ still empty, this sets every key
    // to kNone.
    RememberOpenNotes();
}

MIDINotationConverter::~MIDINotationConverter() = default;

void MIDINotationConverter::SetStart(int32_t position) {
    writer_.SetStart(position);
    bar_ = music_.PositionToBar(position).bar;
}

void MIDINotationConverter::SetExact(int touch) {
    // EndNote divides by this, so it must be above zero.
    touch_ = touch;
    timing_.SetExact(true);
    for (VoiceSeparator& voices : voices_)
        voices.KeepLines();
}

void MIDINotationConverter::SetLeftHand(int channel) {
    // From now on the channel settles the hand of each note as it begins, so the separator must
    // not decide again.
    leftChannel_ = channel;
    hands_.reset();
}

// --- Events -----------------------------------------------------------------------------------

void MIDINotationConverter::EndNote(int channel, int key, int32_t position) {
    int& open = openNotes_[channel][key];
    if (open == kNone) return;
    PlayedNote& note = pending_[open];
    open = kNone;
    constexpr int kPercent = 100;
    note.playedLength = std::max(position - note.start - note.shift, 1);
    // The held share applies to the whole note, so the part in before is added for the percentage
    // and then taken off. At a touch of 90, with 128 before and 102 played, 230 becomes (23000 +
    // 45) / 90 = 256, which leaves a length of 128. The 64 bits keep the product from overflowing.
    const int64_t whole = int64_t{note.before} + note.playedLength;
    const int64_t length = (whole * kPercent + touch_ / 2) / touch_ - note.before;
    note.length = static_cast<int32_t>(std::max<int64_t>(length, 1));
    note.isEnded = true;
}

// Two voices of a file that meet on a key: one note, as long as the longer one.
bool MIDINotationConverter::IsUnison(int channel, int key, int32_t position) const {
    constexpr int32_t kTogether = 16; // faster than fingers repeat a key
    const int open = openNotes_[channel][key];
    return open != kNone && position - pending_[open].start - pending_[open].shift < kTogether;
}

void MIDINotationConverter::ProcessEvent(const MIDIInEvent& event, int32_t position) {
    if (!event.IsNoteOn() && !event.IsNoteOff()) return;
    if (bar_ == kNone) bar_ = music_.PositionToBar(position).bar;
    const int channel = event.GetChannel();
    const int key = event.GetKey();
    int& presses = presses_[channel][key];
    if (!event.IsNoteOn()) {
        // Stray releases leave the count at zero. A note ends only when all presses of its key
        // have been released.
        presses = std::max(presses - 1, 0);
        if (presses == 0) EndNote(channel, key, position);
        return;
    }
    ++presses;
    if (IsUnison(channel, key, position)) return;
    // When the key is struck again while its note is open, the old note ends here. The count is
    // now 2, so the late release of the first stroke brings it to 1 and leaves the new note
    // sounding; the second release ends it.
    EndNote(channel, key, position);

    constexpr int kQuarterTones = 2;
    PlayedNote played;
    played.note = Note::FromPitch(key * kQuarterTones);
    played.note.SetStringNum(strings_.FindString(channel));
    played.note.SetLiveVelocity(event.GetVelocity());
    played.note.SetLiveFlag(Note::UseLiveVelocity, true);
    played.channel = static_cast<uint8_t>(channel);
    played.isLeftHand =
        leftChannel_ ? channel == *leftChannel_ : played.GetPitch() < options_.splitPitch;
    played.start = position;
    openNotes_[channel][key] = static_cast<int>(pending_.size());
    pending_.push_back(std::move(played));
}

void MIDINotationConverter::ForgetNote(const MIDIInEvent& noteOff) {
    int& presses = presses_[noteOff.GetChannel()][noteOff.GetKey()];
    presses = std::max(presses - 1, 0);
    if (presses > 0) return; // of the note before
    const int open = openNotes_[noteOff.GetChannel()][noteOff.GetKey()];
    if (open == kNone) return;
    pending_.erase(pending_.begin() + open);
    RememberOpenNotes();
}

void MIDINotationConverter::RememberOpenNotes() {
    for (auto& keys : openNotes_)
        keys.fill(kNone);
    // Pitches are in quarter tones, two to a key, so pitch 120 belongs to key 60.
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
    // Every note has to end before the loop below. When the score keeps its notes, WriteStave puts
    // held ones back, so pending_ would never become empty.
    for (int channel = 0; channel < kChannels; ++channel)
        for (int key = 0; key < kKeys; ++key)
            EndNote(channel, key, position);
    presses_ = {};
    if (!pending_.empty()) // one that was held over barlines
        bar_ = std::min(bar_, music_.PositionToBar(pending_[0].start).bar);
    while (!pending_.empty()) {
        // Quantising comes before adding a bar, because it can leave nothing to write; then no bar
        // is appended.
        if (bar_ > music_.GetNumBars()) {
            // What was played just before the last barline can belong behind it, or end there.
            timing_.Quantise(pending_, {});
            RemoveTies();
            if (pending_.empty()) break;
            AppendBars(music_, 1, music_.GetLengthOfNewBars(), edit_);
        }
        WriteBar(bar_++);
    }
    bar_ = kNone;
}

void MIDINotationConverter::WriteBar(int barIndex) {
    const int32_t end = music_.GetBarStartPosition(barIndex) + music_.GetBarLength(barIndex);
    // Grace notes go first: this erases them and changes the lengths of notes before them, and
    // FindFollowed needs the neighbours that remain. Both see all pending notes, so an aim behind
    // the barline can be found.
    if (timing_.IsExact()) {
        TakeGraceNotes(pending_);
        FindFollowed(pending_);
    }
    if (hands_)
        hands_->Separate(pending_, end,
                         timing_.IsExact() ? HandSeparator::Source::Written
                                           : HandSeparator::Source::Played);
    if (staves_.size() == 1) {
        const StaveType* const type = staves_[0]->GetStaveTypeAt(barIndex, 0, {});
        if (!drums_ || !drums_->AreOf(type))
            drums_ = DrumPlaces::Of(*staves_[0], type, drumSounds_, drumKeys_);
    }
    // pending_ is sorted by start, so everything before the first note at or after the end belongs
    // to this round, including notes left over from earlier bars.
    const auto next =
        std::ranges::find_if(pending_, [&](const PlayedNote& note) { return note.start >= end; });
    PlayedNotes notes(std::make_move_iterator(pending_.begin()), std::make_move_iterator(next));
    pending_.erase(pending_.begin(), next);
    later_.clear();
    // This bar's notes have left pending_ by now, so only later ones are asked. With a grid of 64,
    // a note up to 31 after the barline counts.
    const auto beginsNextBar = [&](bool isLeft) {
        return std::ranges::any_of(pending_, [&](const PlayedNote& note) {
            return note.start < end + timing_.GetGrid() / 2 &&
                   (staves_.size() < 2 || note.isLeftHand == isLeft);
        });
    };

    if (staves_.size() == 2) {
        const auto left = std::ranges::stable_partition(
            notes, [](const PlayedNote& note) { return !note.isLeftHand; });
        PlayedNotes lower(std::make_move_iterator(left.begin()),
                          std::make_move_iterator(left.end()));
        notes.erase(left.begin(), left.end());
        WriteStave(*staves_[1], std::move(lower), barIndex, beginsNextBar(true));
    }
    WriteStave(*staves_[0], std::move(notes), barIndex, beginsNextBar(false));

    pending_.insert(pending_.begin(), std::make_move_iterator(later_.begin()),
                    std::make_move_iterator(later_.end()));
    std::ranges::stable_sort(pending_, StartsEarlier);
    RememberOpenNotes();
}

void MIDINotationConverter::WriteStave(Stave& stave, PlayedNotes notes, int barIndex,
                                       bool isNextPlayed) {
    if (keepsNotes_) {
        // What the score has stays as it is: a note is added once it is known how long it is.
        const auto held = std::ranges::stable_partition(notes, &PlayedNote::isEnded);
        later_.insert(later_.end(), held.begin(), held.end());
        notes.erase(held.begin(), held.end());
        if (notes.empty()) return;
    }
    const int32_t end = music_.GetBarStartPosition(barIndex) + music_.GetBarLength(barIndex);
    // This first pass gives rough times, by which the voices are separated and notes behind the
    // barline are found. WriteVoice starts again from the performance for each voice.
    if (!timing_.IsExact()) {
        timing_.AlignOnsets(notes, end);
        timing_.CloseGaps(notes, {end, isNextPlayed});
        timing_.Quantise(notes, {});
        RemoveTies();
    }
    // Rounding can move a note onto the barline or past it; it then waits in later_ for the next
    // bar.
    const auto behind =
        std::ranges::find_if(notes, [&](const PlayedNote& note) { return note.start >= end; });
    later_.insert(later_.end(), behind, notes.end());
    notes.erase(behind, notes.end());

    constexpr int kVoices = 4;
    for (int voice = 0; voice < kVoices; ++voice)
        if (!keepsNotes_ && (options_.useMultipleVoices || voice == options_.voice))
            writer_.ClearVoice(stave, voice, barIndex);
    if (drums_)
        for (const PlayedNote& note : notes)
            drums_->Learn(note.GetPitch(), edit_);
    if (options_.useMultipleVoices && drums_)
        VoiceSeparator::SeparateDrums(notes, *drums_);
    else if (options_.useMultipleVoices)
        voices_[&stave == staves_[0] ? 0 : 1].Separate(notes, end);
    else
        for (PlayedNote& note : notes)
            note.voice = options_.voice;
    for (int voice = 0; voice < kVoices; ++voice) {
        PlayedNotes own;
        std::ranges::copy_if(notes, std::back_inserter(own),
                             [&](const PlayedNote& note) { return note.voice == voice; });
        if (!own.empty())
            WriteVoice({stave, voice, drums_.get()}, std::move(own), barIndex, isNextPlayed);
    }
    RemoveTies();
    // The first voice shows its silence also beside others.
    const bool isFirstSilent =
        notes.empty() && !keepsNotes_ && (options_.useMultipleVoices || options_.voice == 0);
    writer_.FillBar(stave, barIndex, isFirstSilent ? 1 : kAllVoices);
}

void MIDINotationConverter::WriteVoice(const ScoreWriter::Voice& voice, PlayedNotes notes,
                                       int barIndex, bool isNextPlayed) {
    const int32_t start = music_.GetBarStartPosition(barIndex);
    const int32_t end = start + music_.GetBarLength(barIndex);
    const bool joins = drums_ && options_.joinNotesOnDrumStaves;
    // The first pass is undone, so that onsets are aligned among the notes of this voice alone.
    if (!timing_.IsExact()) {
        TimingState::ResetToPerformance(notes);
        timing_.AlignOnsets(notes, end);
    }
    // Exact notes only have their gaps closed. On a drum stave that joins its notes, ends are
    // aligned with forced legato even when the notes are exact; played notes elsewhere get the
    // legato that was heard.
    if (timing_.IsExact() && !joins)
        timing_.CloseGaps(notes, {end, isNextPlayed});
    else
        timing_.AlignEnds(notes, {end, isNextPlayed},
                          joins ? TimingState::Legato::Forced : TimingState::Legato::Heard);
    // Tuplets are looked for in the aligned but not yet quantised times, and Quantise then takes
    // them as input.
    const HeardTuplets tuplets = TupletFinder(notes, timing_, options_).FindIn(start, end);
    timing_.Quantise(notes, tuplets);
    if (keepsNotes_)
        return NoteJoiner(music_, voice.stave, voice.drums, options_, edit_).Join(notes, tuplets);
    PlayedNotes rest = writer_.WriteBar(voice, barIndex, notes, tuplets);
    // What the writer hands back goes through later_ into pending_ and is taken up with the next
    // bar.
    later_.insert(later_.end(), std::make_move_iterator(rest.begin()),
                  std::make_move_iterator(rest.end()));
}

void MIDINotationConverter::RemoveTies() {
    for (const TimingState::RemovedTail& tail : timing_.TakeRemovedTails())
        for (const Stave* const stave : staves_)
            writer_.RemoveTie(*stave, tail);
}

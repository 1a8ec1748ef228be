#include "score/clipboard/paster.h"

#include "score/bar.h"
#include "score/bar_editor.h"
#include "score/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>

namespace {

// Entries of one bar of a stave stand together.
size_t FindEndOfBar(std::span<const PasteSelection> entries, size_t first) {
    size_t end = first + 1;
    while (end < entries.size() && entries[end].stave == entries[first].stave &&
           entries[end].bar == entries[first].bar)
        ++end;
    return end;
}

bool IsWholeBar(const CopiedMusic& copied, const PasteSelection& entry) {
    const SelectionRange& range = copied.range;
    return copied.isPassage && (entry.bar > range.GetStartBar() || range.GetStartSr() <= 0) &&
           (entry.bar < range.GetEndBar() || range.GetEndSr() >= entry.barLength);
}

} // namespace

// The staves of a passage that is selected there come first, then those below in the part. -1: the
// part ends before.
int Paster::MapStave(const CopiedMusic& copied, int stave, const Target& target) const {
    if (stave < 0) return stave;
    std::vector<int> staves;
    const MusicSelectionList& selection = music_.GetSelectionList();
    if (selection.IsRange())
        for (int number : selection.GetRange().FilteredStaves(music_, edit_))
            if (number >= target.stave) staves.push_back(number);
    const int last = staves.empty() ? target.stave - 1 : staves.back();
    for (int i = last + 1; i < music_.GetNumStaves(); ++i)
        if (music_.GetParts().IsStaveInPart(edit_.part, music_.GetStaveAt(i))) staves.push_back(i);

    int index = stave - copied.GetLowestStave();
    if (copied.isPassage) { // by its place among the copied staves
        index = 0;
        for (int each : copied.staves)
            index += each >= 0 && each < stave;
    }
    return index < static_cast<int>(staves.size()) ? staves[index] : -1;
}

// Music that is dropped on the middle of a note starts where the note does.
int32_t Paster::Snap(const CopiedMusic& copied, const Target& target, int32_t start) const {
    for (const PasteSelection& entry : copied.entries) {
        const bool isRhythm = entry.item->IsRhythmic() || entry.item->TypeId() == TypeCode::Tuplet;
        if (!isRhythm || entry.IsOfSystem()) continue;
        const int stave = MapStave(copied, entry.stave, target);
        if (stave < 0) return start;
        const int32_t landing = start + entry.GetStart() - copied.GetStart();
        const BarPlace place = music_.PositionToBar(landing);
        if (place.bar > music_.GetNumBars()) return start;
        const Item* const there =
            music_.GetStaveAt(stave).GetBarAt(place.bar)->FindNoteRestCovering(
                place.position, entry.item->Voices());
        return start + (there ? std::max<int>(there->Position(), 0) : 0) - place.position;
    }
    return start;
}

// A tuplet cannot reach into the next bar. Found out before anything is cleared.
bool Paster::HasRoomForTuplets(const CopiedMusic& copied, int32_t start) const {
    return std::all_of(
        copied.entries.begin(), copied.entries.end(), [&](const PasteSelection& entry) {
            if (entry.item->TypeId() != TypeCode::Tuplet) return true;
            const BarPlace place =
                music_.PositionToBar(start + entry.GetStart() - copied.GetStart());
            const int length = place.bar <= music_.GetNumBars() ? music_.GetBarLength(place.bar)
                                                                : music_.GetLengthOfNewBars();
            return place.position + entry.GetEnd() - entry.GetStart() <= length;
        });
}

void Paster::ClearTarget(const CopiedMusic& copied, const Target& target, int32_t start) {
    const int32_t end = start + copied.GetEnd() - copied.GetStart();
    if (end <= start) return;
    std::vector<int32_t> staves = copied.staves;
    if (!copied.isPassage)
        for (const PasteSelection& entry : copied.entries)
            if (std::find(staves.begin(), staves.end(), entry.stave) == staves.end())
                staves.push_back(entry.stave);
    for (int32_t source : staves) {
        const int number = MapStave(copied, source, target);
        if (number < 0) continue;
        Stave& stave = music_.GetStaveAt(number);
        for (int32_t from = start; from < end;) {
            const NoteEntry::Place place = NoteEntry(music_, stave, edit_).GetBarAtPosition(from);
            if (!place.bar) return;
            const int bar = place.bar->GetIndex();
            const int length = place.bar->GetLength();
            const int to = std::min<int32_t>(place.position + end - from, length);
            BarEditor(*place.bar, music_.GetMeter(bar), edit_)
                .DeleteRange({true, copied.isPassage}, place.position, to - 1);
            from += std::max(to - place.position, 1);
        }
    }
}

void Paster::InsertBars(const CopiedMusic& copied, int bar) {
    const int first = copied.range.GetStartBar();
    for (int i = first; i <= copied.range.GetEndBar(); ++i) {
        int length = music_.GetMeter(bar).BarLength();
        for (const PasteSelection& entry : copied.entries)
            if (entry.bar == i) length = entry.barLength;
        music_.AddBars(bar + i - first, 1, length, edit_);
    }
}

Paster::Result Paster::Paste(const CopiedMusic& copied, const Target& target) {
    Result result;
    if (copied.entries.empty()) return result;
    Target to = target;
    if (to.position == kBarEnd) {
        ++to.bar;
        to.position = 0;
    }
    int32_t start = music_.GetBarStartPosition(to.bar) + std::max<int>(to.position, 0);
    int32_t origin = copied.GetStart();
    if (copied.IsSystemPassage()) {
        InsertBars(copied, to.bar);
        start = music_.GetBarStartPosition(to.bar);
        for (const PasteSelection& entry : copied.entries)
            if (entry.bar == copied.range.GetStartBar()) origin = entry.barStart;
    } else {
        if (to.snapsToNotes) start = Snap(copied, to, start);
        if (!HasRoomForTuplets(copied, start)) return result;
        ClearTarget(copied, to, start);
    }
    result.isPasted = true;
    result.start = start;
    result.lastStave = to.stave;
    isPassage_ = copied.isPassage;
    const Entries all(copied.entries);
    for (size_t first = 0, end = 0; first < all.size(); first = end) {
        const PasteSelection& entry = all[first];
        end = FindEndOfBar(all, first);
        const int stave =
            copied.IsSystemPassage() ? entry.stave : MapStave(copied, entry.stave, to);
        if ((stave < 0 && !entry.IsOfSystem()) || stave >= music_.GetNumStaves()) continue;
        result.lastStave = std::max(result.lastStave, stave);
        const Entries bar = all.subspan(first, end - first);
        if (IsWholeBar(copied, entry) && PasteWholeBar(bar, stave, start + entry.barStart - origin))
            continue;
        for (const PasteSelection& one : bar)
            if (!PasteEntry(one, stave, start + one.GetStart() - origin, result))
                result.isPasted = false;
    }
    RestoreBeams();
    if (copied.entries.size() != 1) result.only = nullptr;
    return result;
}

// A bar that is copied whole onto one of the same time becomes the same in every detail.
bool Paster::PasteWholeBar(Entries entries, int staveNumber, int32_t start) {
    const PasteSelection& first = entries.front();
    const BarPlace place = music_.PositionToBar(start);
    if (place.position != 0 || place.bar > music_.GetNumBars() ||
        music_.GetBarLength(place.bar) != first.barLength)
        return false;
    if (staveNumber >= 0) {
        const StaveType* const type =
            music_.GetStaveAt(staveNumber).GetStaveTypeAt(place.bar, 0, PartSelection());
        const bool isSameKind = first.isOnTab == (type && type->IsTab()) &&
                                first.isOnPercussion == (type && type->GetPitchMap());
        if (!isSameKind || !(music_.GetMeter(place.bar) == first.meter)) return false;
    }
    Bar& bar = *music_.GetStave(staveNumber).GetBarAt(place.bar);
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet) bar.RemoveItem(*item, edit_);
    for (const PasteSelection& entry : entries)
        bar.AddItemUndoable(entry.item->Clone(), edit_);
    edit_.Changes().AddRespacedBar(place.bar);
    return true;
}

// Each note that was entered changed the beams around it.
void Paster::RestoreBeams() {
    for (const BeamOfUser& one : beams_)
        if (one.bar->Items().Contains(one.noteRest.get()))
            static_cast<NoteRest&>(*one.noteRest).SetBeam(one.beam, one.bar->Context(edit_));
    beams_.clear();
}

void Paster::PutBack(const CopiedMusic& copied) {
    Result result;
    for (const PasteSelection& entry : copied.entries)
        PasteEntry(entry, entry.stave, entry.GetStart(), result);
    RestoreBeams();
}

bool Paster::PasteEntry(const PasteSelection& entry, int staveNumber, int32_t start,
                        Result& result) {
    const int type = entry.item->TypeId();
    if (type == TypeCode::BarRest) return true; // what is there instead shows the same
    const int16_t edge = entry.item->Position();
    BarPlace place = music_.PositionToBar(start);
    const bool isStave = staveNumber >= 0;
    // Signs for the next bar go before its music, wherever that comes to stand.
    if (entry.IsForNextBar()) {
        if (place.position == 0) place = {place.bar - 1, kBarEnd};
    } else if (edge == kBarStart || edge == kBarEnd) {
        place.position = edge;
    }
    if (place.bar > music_.GetNumBars()) {
        const int last = music_.GetNumBars();
        if (!music_.AddBars(last + 1, place.bar - last, music_.GetLengthOfNewBars(), edit_))
            return true;
    }
    StaveBase& stave = music_.GetStave(staveNumber);
    Bar& bar = *stave.GetBarAt(place.bar);
    if (isStave && type == TypeCode::Tuplet) return PasteTuplet(entry, bar, place.position);
    if (isStave && type == TypeCode::NoteRest) {
        PasteNotes(entry, static_cast<Stave&>(stave), start, result);
        return true;
    }
    std::shared_ptr<Item> copy = entry.item->Clone();
    copy->StorePosition(place.position);
    // A passage brings the copies on all staves, and its bars; a single sign has to reach them.
    const bool reachesOthers = type == TypeCode::KeySignature || type == TypeCode::TimeSignature;
    result.only = reachesOthers && !isPassage_
                      ? ItemPlacer(music_, edit_).Add(stave, place.bar, std::move(copy))
                      : bar.AddItemUndoable(std::move(copy), edit_);
    return true;
}

bool Paster::PasteTuplet(const PasteSelection& entry, Bar& bar, int16_t position) {
    const Tuplet& source = static_cast<const Tuplet&>(*entry.item);
    auto copy = std::make_shared<Tuplet>(source);
    copy->StorePosition(position);
    BarEditor editor(bar, music_.GetMeter(bar.GetIndex()), edit_);
    return editor.PlaceTuplet(std::move(copy)) != nullptr;
}

void Paster::PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start, Result& result) {
    const NoteRest& source = static_cast<const NoteRest&>(*entry.item);
    // Played pitches find their places on tablature; elsewhere spelling is kept.
    const NoteEntry::Spelling spelling =
        entry.isOnTab ? NoteEntry::Spelling::ByKey : NoteEntry::Spelling::AsGiven;
    const NoteEntry::CreatedList created =
        NoteEntry(music_, stave, edit_, spelling).InsertNoteRest(source, start);
    if (created.empty()) return;
    result.only = created.back().noteRest;
    // The beams of the user, where the bar is the same.
    const NoteEntry::Created& made = created.front();
    const bool isSameBar = created.size() == 1 && made.bar->GetLength() == entry.barLength &&
                           made.noteRest->Position() == source.Position() &&
                           music_.GetMeter(made.bar->GetIndex()) == entry.meter;
    if (isSameBar)
        beams_.push_back({made.bar, made.bar->Items().Share(made.noteRest), source.Beam()});
}

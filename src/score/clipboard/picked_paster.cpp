/*
 * Writes picked items one after another, each as far from the start of the paste as it was from
 * the start of the copied music. PasteEntry sends bar rests, tuplets and notes down their own
 * ways; what is left is cloned, placed and added as a sign. The result collects shares of the new
 * items, and signs_ remembers the signs that this paste added, so that later ones do not push them
 * out. The finisher runs once, behind the last entry.
 */
#include "score/clipboard/picked_paster.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/songs.h"
#include "score/clipboard/cut_tremolos.h"
#include "score/clipboard/moved_words.h"
#include "score/clipboard/paste_room.h"
#include "score/clipboard/same_kind.h"
#include "score/edits/item_placer.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "texts/editing.h"

#include <algorithm>
#include <utility>

void PickedPaster::Paste(const CopiedMusic& copied, const PasteRoom& room,
                         ProgressCallback* progress) {
    // The shift that all entries get: when the copied music starts at 1024 and goes to 4096, it is
    // 3072, and an entry from 1280 lands at 4352.
    const int32_t way = result_.start - copied.GetStart();
    std::vector<PasteSelection> fitted = MoveWordsByNotes(music_, copied, to_.stave, result_.start);
    // Barlines are looked at just when the words gave no list of their own. If this list is empty
    // too, the copied entries are used as they are.
    if (fitted.empty()) fitted = CutTremolosAtBarlines(music_, copied.entries, way);
    const std::vector<PasteSelection>& all = fitted.empty() ? copied.entries : fitted;
    if (progress) {
        progress->SetRange(0, static_cast<int>(all.size()));
        progress->SetMessage(ResId(Texts::Pasting).GetString());
    }
    result_.isPasted = true;
    for (const PasteSelection& entry : all) {
        if (progress) progress->Advance(1);
        const int stave = room.GetStave(entry.stave);
        // An entry of the system goes on with a negative stave, which the checks in PasteEntry
        // allow for.
        if (stave < 0 && !entry.IsOfSystem()) continue;
        if (to_.isForFurtherStaves && entry.item->IsSystemObject()) continue;
        // One failure marks the whole paste as not done, but the loop goes on and what was written
        // stays.
        if (!PasteEntry(entry, stave, entry.GetStart() + way)) result_.isPasted = false;
    }
    // Counts what was copied, not the fitted list, which need not be of the same length. With
    // several entries, the last one written would otherwise pass for a single item.
    if (copied.entries.size() != 1) result_.only = nullptr;
    finisher_.Finish();
}

// A line ends with the song that it comes into.
static void EndWithSong(Item& copy, const Bar& bar) {
    auto* const line = As<Line>(copy);
    const Music& music = bar.GetStave().GetMusic();
    // Anything but a line gets 0 here and leaves below. A line in the last song leaves there too
    // if no bar begins behind that song, and keeps its length.
    const int next = line ? FindSong(music, bar.GetIndex()).end : 0;
    if (!line || next > music.GetNumBars()) return;
    const int32_t start =
        ResolveBarPosition(copy.Position(), bar.GetStartPosition(), bar.GetLength());
    // A line from 3000 that lasts 2000 becomes 1096 long if the next song starts at 4096; a
    // shorter one is not stretched.
    line->SetDurationRaw(std::min(line->GetDuration(), music.GetBarStartPosition(next) - start));
}

// False comes just from a tuplet that could not be added. An entry whose bar cannot be reached is
// passed over and counts as done.
bool PickedPaster::PasteEntry(const PasteSelection& entry, int stave, int32_t start) {
    const int type = entry.item->TypeId();
    if (type == TypeCode::BarRest) {
        const BarPlace there = music_.PositionToBar(start);
        KeepPause(entry, there);
        if (stave >= 0) PasteBarRest(music_.GetStaveAt(stave), there);
        return true;
    }
    const BarPlace place = FindPlace(entry, start);
    Bar* const bar = ReachBar(stave, place.bar);
    if (!bar) return true;
    if (stave >= 0 && type == TypeCode::Tuplet) {
        result_.only = AddTuplet(entry, *bar, place.position);
        return result_.only != nullptr;
    }
    if (stave >= 0 && type == TypeCode::NoteRest) {
        PasteNotes(entry, music_.GetStaveAt(stave), start);
        return true;
    }
    const std::shared_ptr<Item> copy = entry.item->Clone();
    // The place has to be set before EndWithSong, which reckons the length that is left from the
    // position of the copy.
    SetPlace(*copy, *bar, place.position);
    EndWithSong(*copy, *bar);
    result_.only = AddSign(entry, *bar, copy);
    if (result_.only && result_.only->GetBar())
        result_.picked.push_back(result_.only->GetBar()->Items().Share(result_.only));
    return true;
}

// It can be repeated again and again.
void PickedPaster::PasteBarRest(Stave& stave, const BarPlace& place) {
    result_.only = PutBarRest(stave, place);
    if (result_.only) result_.picked.push_back(result_.only->GetBar()->Items().Share(result_.only));
}

void PickedPaster::PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start) {
    // Fitting into a tuplet works on this copy, so the copied music stays as it was and can be
    // pasted again.
    NoteRest source(static_cast<const NoteRest&>(*entry.item));
    const BarPlace place = music_.PositionToBar(start);
    FitIntoTuplet(*stave.GetBarAt(place.bar), place.position, source);
    // One entry can become several notes: all of them are picked, and `only` ends up as the last.
    for (const NoteEntry::Created& each : AddNotes(entry, source, stave, start)) {
        result_.only = each.noteRest;
        result_.picked.push_back(each.bar->Items().Share(each.noteRest));
    }
}

Item* PickedPaster::AddSign(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy) {
    // A passage brings the copies on all staves, and its bars; a single sign has to reach them.
    const int type = copy->TypeId();
    // ItemPlacer takes these over completely: they skip the removal below and are not entered in
    // signs_.
    if (type == TypeCode::KeySignature || type == TypeCode::TimeSignature)
        return ItemPlacer(music_, edit_).Add(bar.GetStave(), bar.GetIndex(), std::move(copy));
    // Has to come before the copy is added, or the copy would be found in the bar as a sign like
    // itself.
    if (to_.replacesSigns) RemoveSignsLike(*copy, bar);
    Item* const added = AddCopy(entry, bar, std::move(copy), true);
    signs_.insert(added);
    return added;
}

// A second copy does not print the same words twice.
void PickedPaster::RemoveSignsLike(const Item& copy, Bar& bar) {
    // Goes through a copy of the list, because RemoveItem changes the bar's own while the loop
    // runs.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->Position() == copy.Position() && IsSameKindOfSign(*item, copy) &&
            !signs_.contains(item.get()))
            bar.RemoveItem(*item, edit_);
}

/*
 * Moves staves between two lists, those that a part has and those on offer, and keeps the result
 * for the caller to fetch. chosen_ is the state that counts; FillLists works out offered_ from it
 * as the staves of the score that it lacks. Adding and removing change chosen_ and then call
 * FillLists, so that row n of a list box is again element n of its vector.
 */
#include "dialogs/parts/virtual_part_edit_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "texts/parts.h"

#include <algorithm>

namespace {

enum Control { kOffered = 200, kChosen = 201, kAdd = 202, kRemove = 203 };

} // namespace

VirtualPartEditDialog::VirtualPartEditDialog(GuiWindow* parent, const Music& music, int32_t part)
    : GuiDialog(ResId(994_dialog), parent), music_(music), part_(part) {
    // For a new part chosen_ stays empty, which is why HasChanged asks only whether it has got a
    // stave by then.
    if (part != kFullScore) chosen_ = music.GetParts().GetPartStaves(part);
}

bool VirtualPartEditDialog::HasChanged() const {
    if (part_ == kFullScore) return !chosen_.empty();
    // Order counts in this comparison. A stave that is removed and added again goes back to its
    // place by stave number, so a list that was in score order compares equal again.
    return chosen_ != music_.GetParts().GetPartStaves(part_);
}

void VirtualPartEditDialog::BuildControls() {
    if (part_ != kFullScore)
        SetText(String(ResId(Texts::StavesOfPart), music_.GetParts().GetName(part_)));
    offeredList_ = std::make_unique<GuiListBox>(this, this, kOffered);
    chosenList_ = std::make_unique<GuiListBox>(this, this, kChosen);
    FillLists();
    CentreOnParent();
}

String VirtualPartEditDialog::GetRowText(const Stave& stave) const {
    const Instrument* const instrument = stave.GetInstrument();
    if (!instrument) return u"---";
    // An instrument with one stave needs nothing to tell its staves apart, and passes -1 for that.
    const int letter = instrument->GetStaveCount() > 1 ? instrument->IndexOfStave(stave) : -1;
    return InstrumentDisplayName(instrument, PartSelection(part_), letter, String(), -1, false);
}

void VirtualPartEditDialog::FillLists() {
    offered_.clear();
    for (const auto& stave : music_.Staves())
        if (std::ranges::find(chosen_, stave.get()) == chosen_.end())
            offered_.push_back(stave.get());
    const auto fill = [&](GuiListBox& list, const MusicParts::StaveList& staves) {
        list.SetRedraw(false);
        list.Clear();
        for (const Stave* const stave : staves)
            list.AddString(GetRowText(*stave));
        list.SetRedraw(true);
    };
    fill(*offeredList_, offered_);
    fill(*chosenList_, chosen_);
    // The refilled lists have lost their old selection, so the buttons must be brought in line
    // with them.
    UpdateButtons();
}

void VirtualPartEditDialog::UpdateButtons() {
    EnableControl(kAdd, offeredList_->GetSelectedCount() > 0);
    EnableControl(kRemove, chosenList_->GetSelectedCount() > 0);
}

// Whoever reads one stave of an instrument wants the others too.
void VirtualPartEditDialog::AddSelected() {
    const auto isAbove = [&](const Stave* a, const Stave* b) {
        return music_.GetStaveNumber(*a) < music_.GetStaveNumber(*b);
    };
    // The search keeps out duplicates: with both staves of a piano selected, each brings in the
    // whole instrument, and the second round finds them there. The insertion needs chosen_ sorted
    // by stave number and keeps it so.
    const auto add = [&](Stave* stave) {
        if (std::ranges::find(chosen_, stave) == chosen_.end())
            chosen_.insert(std::ranges::lower_bound(chosen_, stave, isAbove), stave);
    };
    for (const int row : offeredList_->GetSelectedItems()) {
        Stave* const selected = offered_[static_cast<size_t>(row)];
        if (const Instrument* const instrument = selected->GetInstrument())
            std::ranges::for_each(instrument->GetStaves(), add);
        else
            add(selected);
    }
    FillLists();
}

void VirtualPartEditDialog::RemoveSelected() {
    // Row numbers belong to the list as it is shown, so they are looked up in a copy. With rows 1
    // and 2 of A, B, C, D selected, erasing B moves D to index 2 of chosen_, while the copy still
    // has C there.
    const MusicParts::StaveList shown = chosen_;
    for (const int row : chosenList_->GetSelectedItems())
        std::erase(chosen_, shown[static_cast<size_t>(row)]);
    FillLists();
}

void VirtualPartEditDialog::OnListDoubleClicked(GuiListBox* list) {
    if (list == offeredList_.get())
        AddSelected();
    else
        RemoveSelected();
}

bool VirtualPartEditDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kAdd:
        AddSelected();
        break;
    case kRemove:
        RemoveSelected();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}

/*
 * Keeps an ordered list of staves for brackets and barlines, with undo and storage. Edits come
 * down to InsertStaveAtIndex and RemoveStave, which have the staves redrawn and add an action when
 * the context records. Undoing an action calls the opposite one of the two. What a kind of group
 * stores besides its staves goes through WriteSettings and ReadSettings.
 */
#include "score/instruments/stave_group.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_list_stream.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/action.h"

#include <algorithm>

namespace {

// Refers to the group and the stave without owning them, so both must live as long as the action.
class StaveGroupAction : public Action {
public:
    StaveGroupAction(Kind kind, StaveGroup& group, Stave& stave, int index)
        : Action(kind), group_(group), stave_(stave), index_(index) {}

    void Undo(const EditContext& context) override {
        if (GetKind() == Kind::Added) return group_.RemoveStave(stave_, context);
        group_.InsertStaveAtIndex(stave_, index_, context);
    }

private:
    StaveGroup& group_;
    Stave& stave_;
    int index_;
};

} // namespace

int StaveGroup::IndexOf(const Stave& stave) const {
    return static_cast<int>(std::find(staves_.begin(), staves_.end(), &stave) - staves_.begin());
}

void StaveGroup::InsertStaveAtIndex(Stave& stave, int index, const EditContext& edit) {
    // InsertBefore relies on this for a stave that isn't found, whose index is the number of
    // staves: the new one goes to the bottom.
    index = std::clamp(index, 0, GetNumStaves());
    edit.Changes().RedrawAllStaves();
    if (edit.IsRecording()) {
        edit.AddAction(
            std::make_unique<StaveGroupAction>(Action::Kind::Added, *this, stave, index));
    }
    staves_.insert(staves_.begin() + index, &stave);
}

void StaveGroup::InsertAfter(Stave& stave, const Stave& other, const EditContext& edit) {
    // Without the check, a missing stave would give an index past the end, and the clamp would put
    // the new one at the bottom.
    InsertStaveAtIndex(stave, Contains(other) ? IndexOf(other) + 1 : 0, edit);
}

void StaveGroup::InsertBefore(Stave& stave, const Stave& other, const EditContext& edit) {
    InsertStaveAtIndex(stave, IndexOf(other), edit);
}

void StaveGroup::AppendAll(const StaveGroup& other, const EditContext& edit) {
    // The copy lets a group be appended to itself without its list growing under the loop.
    const Staves appended = other.staves_;
    for (Stave* stave : appended)
        InsertStaveAtIndex(*stave, GetNumStaves(), edit);
}

void StaveGroup::RemoveStave(Stave& stave, const EditContext& edit) {
    if (!Contains(stave)) return;
    // Taken before the erase, so that Undo can put the stave back at the same place.
    const int index = IndexOf(stave);
    staves_.erase(staves_.begin() + index);
    edit.Changes().RedrawAllStaves();
    if (edit.IsRecording()) {
        edit.AddAction(
            std::make_unique<StaveGroupAction>(Action::Kind::Removed, *this, stave, index));
    }
}

void StaveGroup::Serialize(ScoreOutStream& stream) const {
    WriteStaveList(stream, u"Staves", staves_);
    WriteSettings(stream);
    stream.SizedSection([] {});
}

void StaveGroup::Read(ScoreInStream& stream) {
    staves_ = ReadStaveList(stream, u"Staves");
    ReadSettings(stream);
    stream.SizedSection([] {});
}

std::unique_ptr<Bracket> Bracket::SplitAt(Stave& stave, const EditContext& edit) {
    auto below = std::make_unique<Bracket>();
    below->type_ = type_;
    if (!Contains(stave)) return below;
    const Staves staves = GetStaves();
    // Goes from the bottom up, so that the indices still to come stay valid and InsertFirst keeps
    // the order. Splitting A B C D at B moves D, then C, then drops B: A stays here and C D are
    // returned.
    for (int i = GetNumStaves() - 1; i >= IndexOf(stave) && Contains(stave); --i) {
        if (staves[i] != &stave) below->InsertFirst(*staves[i], EditContext());
        RemoveStave(*staves[i], edit);
    }
    return below;
}

// A brace stays even at one stave, and a sub-bracket doesn't. Another bracket at one stave goes
// when its instrument has a bracket group of a kind other than OwnBracket; with no instrument or
// group it stays.
bool Bracket::IsRedundant() const {
    if (IsEmpty()) return true;
    if (type_ == BracketType::Brace || GetNumStaves() > 1) return false;
    if (type_ == BracketType::SubBracket) return true;
    // Timpani have a bracket even alone.
    const Instrument* const instrument = GetStaves().front()->GetInstrument();
    const BracketKind* const kind = instrument ? instrument->GetBracketGroup() : nullptr;
    return kind && kind->kind != BracketKind::OwnBracket;
}

void Bracket::WriteSettings(ScoreOutStream& stream) const {
    stream.UInt8(u"BracketType", static_cast<uint8_t>(type_));
}

void Bracket::ReadSettings(ScoreInStream& stream) {
    uint8_t type = 0;
    stream.UInt8(u"BracketType", type);
    // A larger number from a file becomes SubBracket, the last type.
    type_ = static_cast<BracketType>(std::min<uint8_t>(type, 2));
}

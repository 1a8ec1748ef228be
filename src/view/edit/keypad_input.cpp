/*
 * Takes one value from the keypad to the selection or to the current tool. Apply first chooses the
 * receiver; if the selected objects cannot take the value, it starts note input at the selection
 * and gives the value to the new tool. On either path a value that is already there is taken back,
 * if it has an off state. A rest needs a second step, in which the caret goes behind it and a new
 * tool is made.
 */
#include "view/edit/keypad_input.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/caret_mover.h"
#include "view/edit/selected_place.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/note_rest_tool.h"

namespace {

using namespace UserProperty;
constexpr int kRest = 1;
constexpr int kBarRest = 2;

// What a value becomes when it is chosen again.
ItemCreateSpec OffValue(const ItemCreateSpec& value) {
    switch (value.Id()) {
    case Accidental:
        return ItemCreateSpec::FromInteger(Accidental, NoteRestTool::kAccidentalOfKey);
    case Dots:
    case TremoloStrokes:
    case ZStem:
    case GraceSettings:
        return ItemCreateSpec::FromInteger(value.Id(), 0);
    default:
        // A value without an off state, such as a rest, comes back unchanged, so choosing it twice
        // leaves it set.
        return value;
    }
}

bool IsOnlyOfSelection(int id) {
    return id == Tied || id == Beam || id == Slide;
}

class KeypadInput {
public:
    explicit KeypadInput(ScoreView& view)
        : view_(view), owner_(view.GetOwner()), music_(view.GetMusic()),
          selection_(music_.GetSelectionList()) {}

    void Apply(const ItemCreateSpec& value) {
        const Tool* const tool = owner_.GetTool();
        const bool isSelected = selection_.GetFirst(view_.GetPart()) != nullptr;
        // Without a tool the input mode decides. With one, only the arrow tool leaves the value to
        // the selection, and only if something is selected.
        bool goesToSelection = owner_.GetInputMode() != Caret::NoteInput;
        if (tool) goesToSelection = tool->IsArrowTool() && isSelected;
        if (IsOnlyOfSelection(value.Id())) {
            if (!isSelected) return;
            goesToSelection = true;
        }
        // BeginNoteInput makes a tool but does not hand it the value, so ApplyToTool must still
        // run after it.
        if (goesToSelection && !DoesSelectionTake(value)) {
            BeginNoteInput(value);
            goesToSelection = false;
        }
        if (goesToSelection)
            ApplyToSelection(value);
        else
            ApplyToTool(value);
        // This comes after the value is applied, since it goes on from the rest that the selection
        // has turned into. The input mode is asked for again because BeginNoteInput may have
        // changed it.
        if (value.Id() == Rest && owner_.GetInputMode() == Caret::None) BeginAfterRest(value);
    }

private:
    bool DoesSelectionTake(const ItemCreateSpec& value) const {
        const int id = value.Id();
        if (id == GraceSettings) {
            const CommonProperties& common = selection_.GetCommonProperties(view_.GetPart());
            // Only bit 0 has to agree, and only if the selected objects share one value: 3 takes
            // 5, but 2 does not, and note input begins.
            return common.GetState(id) == CommonProperties::State::Common &&
                   (common.GetValue(id).AsInt() & 1) == (value.AsInt() & 1);
        }
        if (id != Accidental && id != Articulations) return true;
        MusicSelectionListIterator walk(view_.GetPart(), selection_);
        while (const Selection* entry = walk.Next())
            if (entry->GetObject()->GetUserPropertyIds().Contains(id)) return true;
        return false;
    }

    void ApplyToSelection(const ItemCreateSpec& value) {
        const CommonProperties& common = selection_.GetCommonProperties(view_.GetPart());
        // Copied before the edit begins, so that what was there before decides between setting and
        // taking back.
        const ItemCreateSpec current = common.GetValue(value.Id());
        const ScopedEdit edit = view_.BeginEdit(Texts::Change);
        // A fret that becomes a rest leaves its string to the next one.
        if (value.Id() == Rest) CaretMover(view_).PlaceAt(CaretMover::Where::AtSelection, edit);
        SelectionEditor editor(music_, edit);
        if (value.Id() == Voice) {
            // Keeps the lowest bit that is set, so one voice remains of several: 6 becomes 2.
            editor.ChangeVoice(static_cast<uint8_t>(value.AsInt() & -value.AsInt()));
        } else if (value.GetKind() == ItemCreateSpec::Kind::Switches) {
            // The switches count as on only if all chosen bits are: with 6 chosen, a current 2
            // turns both on and a current 7 turns both off.
            const bool areOn = (current.AsInt() & value.AsInt()) == value.AsInt();
            editor.SetSwitches(value, !areOn);
        } else {
            // An empty value does not count as equal, whatever number it would give.
            const bool isThere = !current.IsEmpty() && current.AsInt() == value.AsInt();
            editor.SetProperty(isThere ? OffValue(value) : value);
        }
    }

    void ApplyToTool(const ItemCreateSpec& value) {
        // Asked for anew, as BeginNoteInput may just have replaced the tool that Apply saw.
        const Tool* const tool = owner_.GetTool();
        if (!tool) return;
        const ItemCreateSpec current = tool->GetSpec(value.Id());
        ItemCreateSpec wanted = value;
        if (value.GetKind() == ItemCreateSpec::Kind::Switches) {
            const int bits = value.AsInt();
            const bool areOn = (current.AsInt() & bits) == bits;
            // The tool gets the whole set of bits, not just the changed ones: 5 with 1 chosen
            // becomes 4, and with 2 chosen 7.
            wanted = ItemCreateSpec::FromSwitches(value.Id(), areOn ? current.AsInt() & ~bits
                                                                    : current.AsInt() | bits);
        } else if (value.Id() != Voice && !current.IsEmpty() && current.AsInt() == value.AsInt()) {
            wanted = OffValue(value);
        }
        owner_.ForwardToolInput(wanted);
    }

    void MakeNoteTool(const Item* like, const EditContext& edit) {
        auto tool = std::make_unique<NoteRestTool>(view_.GetPart(), owner_, view_.GetScore());
        if (like) tool->StartFrom(*like);
        owner_.SetTool(std::move(tool), edit);
    }

    void BeginNoteInput(const ItemCreateSpec& value) {
        const ScopedEdit edit = view_.BeginEdit(Texts::EnterNotes);
        CaretMover(view_).PlaceAt(CaretMover::Where::AtSelection, edit);
        owner_.SetInputMode(Caret::NoteInput, edit);
        const Selection* const entry = selection_.GetFirst(edit);
        // For other values the new tool starts without a model.
        const bool takesSettings = value.Id() == Accidental || value.Id() == Articulations;
        MakeNoteTool(takesSettings && entry ? entry->GetItem() : nullptr, edit);
    }

    // Of a passage, the one on its last stave.
    StaveBar FindLastBar(const Selection& first) const {
        if (!selection_.IsRange()) return {first.GetStaveNumber(music_), first.GetBarNumber()};
        const SelectionRange& range = selection_.GetRange();
        return {range.FilteredStaves(music_, view_.GetPart()).Last(), range.GetEndBar()};
    }

    // A note that became a rest: the next one is entered behind it.
    void BeginAfterRest(const ItemCreateSpec& value) {
        const Selection* const entry = selection_.GetFirst(view_.GetPart());
        if (!entry || !entry->GetBar() || entry->GetStaveNumber(music_) < 0) return;
        const ScopedEdit edit = view_.BeginEdit(Texts::EnterNotes);
        if (value.AsInt() == kRest) {
            CaretMover(view_).PlaceAt(CaretMover::Where::PastSelection, edit);
            MakeNoteTool(entry->GetItem(), edit);
            owner_.SetInputMode(Caret::NoteInput, edit);
        } else if (value.AsInt() == kBarRest) {
            const auto [staveNumber, barNumber] = FindLastBar(*entry);
            Stave& stave = music_.GetStaveAt(staveNumber);
            Bar& bar = *stave.GetBarAt(barNumber);
            // The caret is placed by the selection, so the bar rest is looked up in the last bar
            // and selected first; otherwise PastSelection would go by the old selection.
            Item* const rest = bar.FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, kAllVoices);
            if (!rest) return;
            selection_.SelectItem(stave, bar, *rest, 0, edit);
            CaretMover(view_).PlaceAt(CaretMover::Where::PastSelection, edit);
            MakeNoteTool(nullptr, edit);
            owner_.SetInputMode(Caret::NoteInput, edit);
        }
        owner_.RefreshToolProperties();
    }

    ScoreView& view_;
    ScoreViewOwner& owner_;
    Music& music_;
    MusicSelectionList& selection_;
};

} // namespace

void ApplyItemCreateSpec(ScoreView& view, const ItemCreateSpec& value) {
    KeypadInput(view).Apply(value);
}

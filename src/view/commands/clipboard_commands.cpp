#include "view/commands/clipboard_commands.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/file_clipboard.h"
#include "gui/clipboard.h"
#include "gui/cursor.h"
#include "layout/place_finder.h"
#include "score/bar.h"
#include "score/changed_bars.h"
#include "score/clipboard/paster.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "view/commands/edit_commands.h"
#include "view/edit/caret_mover.h"
#include "view/focus/goto_policies.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <optional>

namespace {

ScopedEdit Begin(ScoreView& view, int nameText) {
    return ScopedEdit(view.GetMusic(), ResId(nameText).GetString(), view.GetPart().part);
}

bool IsAnythingSelected(ScoreView& view) {
    return view.GetMusic().GetSelectionList().GetFirst(view.GetPart()) != nullptr;
}

void FollowSelection(ScoreView& view) {
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

std::optional<CopiedMusic> CopyMusic(ScoreView& view) {
    CopiedMusic copied;
    if (!IsAnythingSelected(view))
        view.ShowNothingSelected();
    else if (!CopySelection(view.GetMusic(), view.GetPart(), copied))
        view.ShowTextMessage(1402_text);
    else if (!copied.entries.empty())
        return copied;
    return std::nullopt;
}

// Other programs get the words, when nothing else was copied.
void CopyWords(ScoreView& view, const CopiedMusic& copied) {
    String words;
    for (const PasteSelection& entry : copied.entries) {
        if (entry.item->TypeId() != TypeCode::Text) return;
        if (words.IsNotEmpty()) words += u" ";
        words +=
            static_cast<const Text&>(*entry.item).GetStyledString().GetPlainText(view.GetPart());
    }
    Clipboard(&view).CopyText(words);
}

bool CopyToClipboard(ScoreView& view) {
    const BusyCursor busy;
    const std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return false;
    FileClipboard::Get().Store(*copied, view.GetMusic());
    CopyWords(view, *copied);
    return true;
}

// Bars of another number of staves go into the score only when the user wants it.
bool MayPaste(ScoreView& view, const CopiedMusic& copied) {
    if (!copied.IsSystemPassage()) return true;
    const int staves = static_cast<int>(copied.staves.size()) - 1;
    if (staves == view.GetMusic().GetNumStaves()) return true;
    if (view.AskYesNo(ResId(4124_text).GetString())) return true;
    view.ShowTextMessage(4125_text);
    return false;
}

void SelectPasted(Music& music, const CopiedMusic& copied, const Paster::Result& pasted, int stave,
                  const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    const BarPlace place = music.PositionToBar(pasted.start);
    if (copied.isPassage) {
        const int16_t position = place.position == 0 ? kBarStart : place.position;
        selection.SelectRange(copied.range.MovedTo(music, stave, place.bar, position), edit);
    } else if (pasted.only && pasted.only->GetBar()) {
        Bar& bar = *pasted.only->GetBar();
        selection.SelectItem(bar.GetStave(), bar, *pasted.only, 0, edit);
    } else {
        selection.Clear(edit);
    }
}

void PasteCopied(ScoreView& view, const CopiedMusic& copied, const Paster::Target& target,
                 const EditContext& edit) {
    Music& music = view.GetMusic();
    const Paster::Result pasted = Paster(music, edit).Paste(copied, target);
    if (!pasted.isPasted) return view.ShowTextMessage(1400_text);
    SelectPasted(music, copied, pasted, target.stave, edit);
}

// Fills a selected passage with copies, side by side and on all its staves.
class PassageFiller {
public:
    PassageFiller(Music& music, const CopiedMusic& copied, const EditContext& edit)
        : music_(music), copied_(copied), edit_(edit), range_(music.GetSelectionList().GetRange()) {
    }

    bool Fill(const Paster::Target& first) {
        const int32_t length = copied_.GetEnd() - copied_.GetStart();
        const int32_t start = music_.GetBarStartPosition(first.bar) + first.position;
        const int32_t end = GetEnd();
        const StaveSet shown = range_.FilteredStaves(music_, edit_);
        const std::vector<int> staves(shown.begin(), shown.end());
        const size_t height = GetHeight();
        for (size_t top = 0; top == 0 || top + height <= staves.size(); top += height) {
            for (int32_t at = start; at == start || at + length <= end; at += std::max(length, 1)) {
                const BarPlace place = music_.PositionToBar(at);
                Paster::Target target{top == 0 ? first.stave : staves[top], place.bar,
                                      place.position, false};
                if (!Paster(music_, edit_).Paste(copied_, target).isPasted) return false;
                if (!copied_.isPassage || length <= 1) break;
            }
        }
        return true;
    }

private:
    int32_t GetEnd() const {
        const int bar = range_.GetEndBar();
        const int length = music_.GetBarLength(bar);
        return music_.GetBarStartPosition(bar) + std::min<int>(range_.GetEndSr() + 1, length);
    }
    size_t GetHeight() const {
        if (copied_.isPassage) return std::max<size_t>(copied_.staves.size(), 1);
        const int lowest = copied_.GetLowestStave();
        int highest = lowest;
        for (const PasteSelection& entry : copied_.entries)
            highest = std::max<int>(highest, entry.stave);
        return static_cast<size_t>(highest - lowest + 1);
    }

    Music& music_;
    const CopiedMusic& copied_;
    const EditContext& edit_;
    SelectionRange range_;
};

Paster::Target TargetOf(const FoundPlace& place) {
    return {place.stave, place.bar, std::max<int16_t>(place.position, 0), true};
}

} // namespace

void CopySelection(ScoreView& view) {
    CopyToClipboard(view);
}

void CutSelection(ScoreView& view) {
    if (!CopyToClipboard(view)) return;
    SelectionEditor::Deletion options;
    options.hidesPartNames = AskToHidePartName(view);
    {
        const ScopedEdit edit = Begin(view, 5026_text);
        SelectionEditor(view.GetMusic(), edit).Delete(options);
    }
    FollowSelection(view);
}

void PasteAtSelection(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!FileClipboard::Get().HasContents()) return view.ShowTextMessage(9801_text);
    const Selection* entry = selection.GetFirst(view.GetPart());
    const bool isEmptyScore = music.GetNumBars() == 0; // nothing can be selected in it
    if (!entry && !isEmptyScore) return view.ShowNothingSelected();
    {
        const BusyCursor busy;
        const ScopedEdit edit = Begin(view, 5005_text);
        const CopiedMusic copied = FileClipboard::Get().Load(music, edit);
        if (!MayPaste(view, copied)) return;
        Paster::Target target;
        target.snapsToNotes = false;
        if (isEmptyScore) return PasteCopied(view, copied, target, edit);
        target.stave = std::max(entry->GetStaveNumber(music), 0);
        target.bar = std::max(entry->GetBarNumber(), 1);
        if (selection.IsRange()) {
            const SelectionRange range = selection.GetRange();
            target.stave = std::max(range.FilteredStaves(music, edit).First(), 0);
            target.bar = range.GetStartBar();
            target.position = std::max<int16_t>(range.GetStartSr(), 0);
            if (!copied.IsSystemPassage() && !range.ContainsSystemStave()) {
                if (!PassageFiller(music, copied, edit).Fill(target))
                    return view.ShowTextMessage(1400_text);
                edit.Changes().SetEditedRange(std::make_shared<const SelectionRange>(range));
                if (copied.isPassage) FollowSelection(view);
                return;
            }
        } else if (entry->GetItem()) {
            target.position = entry->GetItem()->Position();
        }
        PasteCopied(view, copied, target, edit);
    }
    FollowSelection(view);
}

void PasteAt(ScoreView& view, const FoundPlace& place) {
    if (!FileClipboard::Get().HasContents()) return view.ShowTextMessage(9801_text);
    {
        const ScopedEdit edit = Begin(view, 5005_text);
        const CopiedMusic copied = FileClipboard::Get().Load(view.GetMusic(), edit);
        if (!MayPaste(view, copied)) return;
        view.GetMusic().GetSelectionList().Clear(edit); // its staves mean nothing here
        PasteCopied(view, copied, TargetOf(place), edit);
    }
    FollowSelection(view);
}

void CopySelectionTo(ScoreView& view, const FoundPlace& place) {
    const std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return;
    {
        const ScopedEdit edit = Begin(view, 5005_text);
        view.GetMusic().GetSelectionList().Clear(edit);
        PasteCopied(view, *copied, TargetOf(place), edit);
    }
    FollowSelection(view);
}

// A chord goes on as if it were typed once more; under the caret, with the length that is typed
// there.
static void RepeatChord(ScoreView& view, const Selection& entry) {
    const auto& source = static_cast<const NoteRest&>(*entry.GetObject());
    Stave& stave = static_cast<Stave&>(*entry.GetStave());
    const Bar& bar = *entry.GetBar();
    Music& music = view.GetMusic();
    ScoreViewOwner& owner = view.GetOwner();
    const bool hasCaret = owner.GetInputMode() == Caret::NoteInput;
    Tool* const tool = owner.GetTool();
    auto chord = std::make_shared<NoteRest>(source);
    if (hasCaret && tool && tool->IsNoteInputTool()) {
        chord = std::static_pointer_cast<NoteRest>(tool->CreateItem());
        chord->BuildNotes() = source.Notes();
    }
    chord->RemoveAllTies(BarEditContext(EditContext(), 0));

    const int end = source.Position() + bar.LengthAt(source.Position(), source);
    bool isRepeated = false;
    {
        const ScopedEdit edit = Begin(view, 5005_text);
        NoteEntry entry(music, stave, edit, NoteEntry::Spelling::AsGiven);
        const NoteEntry::Place place =
            entry.GetBarAtPosition(music.GetBarStartPosition(bar.GetIndex()) + end);
        if (place.bar) {
            FitIntoTuplet(*place.bar, place.position, *chord);
            const int index = place.bar->GetIndex();
            const NoteEntry::CreatedList created =
                entry.InsertNoteRest(*chord, music.GetBarStartPosition(index) + place.position);
            isRepeated = !created.empty();
            if (isRepeated)
                music.GetSelectionList().SelectItem(stave, *created.back().bar,
                                                    *created.back().noteRest, NoteRestPart::Notes,
                                                    edit);
            if (isRepeated && hasCaret)
                CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
        }
    }
    if (!isRepeated) return view.ShowTextMessage(12123_text);
    view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
}

void RepeatSelection(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const Selection* const first = selection.GetFirst(view.GetPart());
    if (first && selection.GetNumEntries() == 1 && first->GetBar() &&
        first->GetObject()->TypeId() == TypeCode::NoteRest)
        return RepeatChord(view, *first);

    const std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return;
    Music& music = view.GetMusic();
    const int32_t length = copied->GetEnd() - copied->GetStart();
    int32_t end = length > 0 ? copied->GetEnd() : copied->GetStart() + kQuarterNote;
    // Whole bars are followed by the next bar, whatever is in them.
    if (copied->isPassage && copied->range.GetEndSr() == kBarEnd) {
        const int last = copied->range.GetEndBar();
        end = music.GetBarStartPosition(last) + music.GetBarLength(last);
    }
    const BarPlace place = music.PositionToBar(end);
    const Paster::Target target{std::max(copied->GetLowestStave(), 0), place.bar, place.position,
                                false};
    {
        const ScopedEdit edit = Begin(view, 5005_text);
        music.GetSelectionList().Clear(edit);
        PasteCopied(view, *copied, target, edit);
        if (view.GetOwner().GetInputMode() == Caret::NoteInput)
            CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
    }
    if (view.GetOwner().GetInputMode() == Caret::NoteInput)
        view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    else
        FollowSelection(view);
}

/*
 * Changes what is selected in a score view: everything, nothing, or more than before. SelectMore
 * starts from the first selected entry in the view's part and decides by the kind of item whether
 * to take the whole chord, the bar or the texts of the same style. SelectSystemPassage spreads a
 * passage over the staves, and EnsureSelectionInPart offers the whole score when nothing is
 * selected. New selections are made inside an edit that the view begins.
 */
#include "view/commands/selection_commands.h"

#include "core/resources/res_id.h"
#include "gui/cursor.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave_base.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/edit/selected_place.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

// False only for a score without staves or bars, after the user has been told.
// EnsureSelectionInPart passes this result on.
bool SelectWholeScore(ScoreView& view) {
    Music& music = view.GetMusic();
    if (music.GetNumStaves() == 0 || music.GetNumBars() == 0) {
        view.ShowTextMessage(Texts::NothingToSelectThere);
        return false;
    }
    const BusyCursor busy;
    const ScopedEdit edit = view.BeginEdit(Texts::Select);
    SelectionRange range;
    range.SelectAll(music);
    music.GetSelectionList().SelectRange(range, edit);
    return true;
}

// Null tells SelectMore that the item has no text style, and it goes on to look for a note or
// rest.
const TextStyle* StyleOf(const Item& item) {
    if (const auto* const text = As<Text>(item)) return text->GetTextStyle();
    const auto* const lyric = As<LyricItem>(item);
    return lyric ? lyric->GetTextStyle() : nullptr;
}

// What is written in one style along the line of music that has the bar: a verse, the chord
// symbols.
void SelectStyleInSystem(ScoreView& view, const TextStyle& style, StaveBase& stave, int bar) {
    const Page* const page = view.GetPage(view.GetGeometry().GetPageIndexOfBar(bar));
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    // Checked before anything is cleared, so the old selection survives when the page or system
    // isn't found.
    if (!system) return;
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    // Copied before Clear empties the list, because the new entries get the same mask. SelectMore
    // has already found a first entry, so the pointer isn't checked again.
    const BitMask192 mask = selection.GetFirst(view.GetPart())->GetMask();
    const ScopedEdit edit = view.BeginEdit(Texts::Select);
    selection.Clear(edit);
    // The end bar of a system is exclusive, unlike that of a SelectionRange. Styles are compared
    // by address, so equal settings in another style don't count.
    for (int i = system->GetFirstBar(); i < system->GetEndBar(); ++i)
        for (Item* item : stave.GetBarAt(i)->Items())
            if (StyleOf(*item) == &style)
                selection.AddItemWithMask(stave, *stave.GetBarAt(i), *item, mask, edit);
}

} // namespace

void SelectAll(ScoreView& view) {
    // In other modes nothing happens, and no message is shown.
    if (view.GetMode() == ScoreView::Normal) SelectWholeScore(view);
}

void SelectNone(ScoreView& view) {
    // The edit is a temporary and ends with this statement, before the graphic rectangle is
    // cleared.
    view.GetMusic().GetSelectionList().Clear(view.BeginEdit(Texts::Deselect));
    view.GetMouseEditor().ClearGraphicRectangle();
}

void SelectMore(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    // A passage stays as it is; only single items grow.
    if (selection.IsRange()) return;
    const Selection* const entry = selection.GetFirst(view.GetPart());
    const Item* const item = entry ? entry->GetItem() : nullptr;
    if (!item || !entry->GetBar()) return view.ShowTextMessage(Texts::NothingToSelectThere);

    StaveBase& stave = *entry->GetStave();
    Bar& bar = *entry->GetBar();
    const int number = music.GetStaveNumber(stave);
    // Both ends lie in the same stave and bar, and TakeInMultirests may still widen the range.
    const auto selectBar = [&] {
        SelectionRange range(number, bar.GetIndex(), kBarStart, number, bar.GetIndex(), kBarEnd);
        TakeInMultirests(range, view);
        selection.SelectRange(range, view.BeginEdit(Texts::Select));
    };
    if (const TextStyle* const style = StyleOf(*item))
        return SelectStyleInSystem(view, *style, stave, bar.GetIndex());
    const auto* chord = As<NoteRest>(item);
    if (item->TypeId() == TypeCode::BarRest || (chord && chord->IsRest())) return selectBar();
    if (!chord) return view.ShowTextMessage(Texts::NothingToSelectThere);

    // Suppose the chord has bits 0, 1 and 2 and only bit 1 is selected: the loop finds 0 and 2
    // missing, so the whole chord is selected. The next call finds all three set and takes the
    // bar.
    const BitMask192 notes = GetWholeItem(*chord);
    bool areAllSelected = true;
    for (int i = notes.NextBit(0); i >= 0; i = notes.NextBit(i + 1))
        areAllSelected = areAllSelected && entry->GetMask().Test(i);
    if (areAllSelected) return selectBar();
    selection.SelectItemWithMask(stave, bar, *entry->GetItem(), notes,
                                 view.BeginEdit(Texts::Select));
}

void SelectSystemPassage(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    SelectionRange range = selection.GetRange();
    // Single items are turned into a range by GetBoundingRange; it isn't called when there is a
    // passage already.
    const bool isSelected =
        selection.IsRange() || selection.GetBoundingRange(view.GetPart(), range);
    if (!isSelected || music.GetNumStaves() == 0) return view.ShowNothingSelected();
    range.SetStaves(Music::kSystemStaveNumber, music.GetNumStaves() - 1);
    // Times and repeats stand before the first note of a bar, and behind its last one.
    if (range.GetStartSr() == 0) range.SetStart(range.GetStartBar(), kBarStart);
    // In a bar of length 1024 an end at 1023 or later becomes kBarEnd, while an end at 1022 stays.
    if (range.GetEndSr() >= music.GetBarLength(range.GetEndBar()) - 1)
        range.SetEnd(range.GetEndBar(), kBarEnd);
    TakeInMultirests(range, view);
    selection.SelectRange(range, view.BeginEdit(Texts::Select));
}

bool EnsureSelectionInPart(ScoreView& view) {
    if (view.GetFirstSelected()) return true;
    // Without a yes the selection stays empty and the result is false. SelectWholeScore is called
    // directly, as SelectAll gives no result.
    return view.AskYesNo(ResId(Texts::SelectWholeScore).GetString()) && SelectWholeScore(view);
}

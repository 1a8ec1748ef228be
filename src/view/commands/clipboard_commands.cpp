/*
 * Copies, cuts, pastes and repeats selected music, either through the clipboard or straight from
 * the selection to a new place. The pasting commands make or load a CopiedMusic, take a target
 * from the selection, from the clicked point or from the end of the copy, and hand both to the
 * paster within an edit. Repeating a single chord goes its own way, as if it were typed. Checks
 * that refuse a command show a message and leave before anything is pasted. Once the block of the
 * edit is closed, the view follows the new selection or the caret.
 */
#include "view/commands/clipboard_commands.h"

#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "document/file_clipboard.h"
#include "gui/clipboard.h"
#include "gui/cursor.h"
#include "layout/page.h"
#include "layout/place_finder.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/clipboard/copied_signs.h"
#include "score/clipboard/octave_lines.h"
#include "score/clipboard/paster.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/edits/song_edits.h"
#include "score/lines/system_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_at_height.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/edit_commands.h"
#include "view/commands/long_work.h"
#include "view/commands/pasting.h"
#include "view/commands/picture_commands.h"
#include "view/edit/caret_mover.h"
#include "view/edit/item_snap.h"
#include "view/focus/goto_policies.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>
#include <optional>

namespace {

void FollowSelection(ScoreView& view) {
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// False when CopySelection can't take the selection, which CopyMusic reports as a cut tuplet. The
// signs in force and the octave lines are added afterwards, so a failed copy doesn't get them.
bool Copy(ScoreView& view, CopiedMusic& copied) {
    LongWork work(view, ResId(Texts::Copying).GetString(), GetSizeOfSelection(view), kFewCopies);
    if (!CopySelection(view.GetMusic(), view.GetPart(), copied, work.GetProgress())) return false;
    AddSignsInForce(view.GetMusic(), copied);
    AddOctaveLinesInto(view.GetMusic(), copied);
    return true;
}

// Nothing comes back in three cases: without a selection and on a cut tuplet the user gets a
// message, while a copy that turns out empty ends silently. Callers can therefore rely on at least
// one entry.
std::optional<CopiedMusic> CopyMusic(ScoreView& view) {
    CopiedMusic copied;
    if (!view.GetFirstSelected())
        view.ShowNothingSelected();
    else if (!Copy(view, copied))
        view.ShowTextMessage(Texts::SelectionCutsTuplet);
    else if (!copied.entries.empty())
        return copied;
    return std::nullopt;
}

// Other programs get the words, when nothing else was copied: "Hel-lo ".
void CopyWords(ScoreView& view, const CopiedMusic& copied) {
    // The words are collected first and reach the clipboard only if each entry is a lyric or a
    // text; with one note among them the function leaves before that. Two texts "a" and "b" give
    // "a b", as the space is put in front of the entry that follows a text.
    String words;
    bool isAfterText = false;
    for (const PasteSelection& entry : copied.entries) {
        const auto* const lyric = As<LyricItem>(entry.item);
        const auto* const text = As<Text>(entry.item);
        if (!lyric && !text) return;
        if (isAfterText) words += u" ";
        const StyledString& string = lyric ? lyric->GetStyledString() : text->GetStyledString();
        words += string.GetPlainText(view.GetPart());
        if (lyric)
            words += lyric->GetSyllableType() == LyricItem::Syllable::WithinWord ? u"-" : u" ";
        isAfterText = text != nullptr;
    }
    Clipboard(&view).CopyText(words);
}

bool CopyToClipboard(ScoreView& view) {
    const BusyCursor busy;
    const std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return false;
    FileClipboard::Get().Store(*copied, view.GetScore());
    CopyWords(view, *copied);
    return true;
}

// Notes and whole passages go to the beat, single objects where their kind stands.
std::optional<FoundPlace> FindTarget(const Music& music, const CopiedMusic& copied,
                                     const Page& page, int x, int y) {
    // Only one object outside a passage counts as single. Whatever snaps to the nearest beat has
    // its position held below the length of the bar: in a bar of length 1000, a place at 1000
    // becomes 999.
    const bool isSingle = !copied.isPassage && copied.entries.size() == 1;
    const Snap snap = isSingle ? SnapOfDropped(*copied.entries[0].item) : Snap::Nearest;
    std::optional<FoundPlace> place = PlaceFinder(page).Find({.x = x, .y = y, .snap = snap});
    if (place && isSingle && copied.entries[0].item->TypeId() == TypeCode::SystemTextItem)
        CountFromFirstStave(page, *place);
    // Behind its last note, the bar is still the one that was clicked.
    if (place && snap == Snap::Nearest)
        place->position =
            std::min(place->position, static_cast<int16_t>(music.GetBarLength(place->bar) - 1));
    return place;
}

// Where a copy stands that is put there. Signs of the whole system keep their height.
std::optional<int> GetHeightAt(const Item& item, const Music& music, const FoundPlace& place,
                               const PartSelection& part) {
    // Without a height, TakeOffsets leaves the vertical place of the copy as it is.
    if (item.TypeId() == TypeCode::SystemSymbolItem) return std::nullopt;
    const auto* const text = As<SystemTextItem>(item);
    if (!text) return place.dy;
    if (!text->GetTextStyle()) return std::nullopt;
    return HeightOfSystemText(*text->GetTextStyle(), music, place, part);
}

// Objects of the whole system have a height at every stave that shows them.
void SetHeight(Item& item, int height, const BarEditContext& context) {
    SystemItemPositions* const places = item.GetYPositions();
    // The lift has to be measured before anything is moved, because other points of the object are
    // shifted by this difference.
    const int lift = height - (places ? places->GetDy(context, 0) : item.GetDy(context));
    auto* const line = As<Line>(item);
    if (auto* const system = dynamic_cast<SystemLine*>(&item)) {
        // Both ends move by the same lift, so the line keeps its slope.
        for (const bool atEnd : {false, true})
            system->NudgePositions(lift, BitMask192(SystemLine::GetHandle(0, atEnd)), context);
    } else if (places) {
        places->NudgePositions(item, lift, BitMask192(0), context);
    } else {
        // The start takes the height itself, the right end only the difference: with a start at
        // 10, an end at 30 and a height of 25, the lift is 15 and the end comes to 45.
        item.SetDy(static_cast<int16_t>(height), context);
        if (line) line->SetRhDy(static_cast<int16_t>(line->GetRhDy(context) + lift), context);
    }
}

// A single object stands where the user clicked. What has its place by rules keeps to them.
void TakeOffsets(CopiedMusic& copied, const Music& music, const FoundPlace& place,
                 const PartSelection& part) {
    // Passages and groups of objects keep the offsets they were copied with; one clicked point
    // can't serve them all.
    if (copied.isPassage || copied.entries.size() != 1) return;
    Item& item = *copied.entries[0].item;
    const Snap snap = SnapOfDropped(item);
    const bool isFree = snap == Snap::Symbol || snap == Snap::Slur || snap == Snap::ChordDiagram;
    if (!isFree) return;
    // An item with an offset of its own in this part is changed for the part, any other for the
    // full score. Written to the full score, the new offset would not show in a part that
    // overrides it.
    const bool isOfPart = item.Dx().HasOverride(part.part);
    const BarEditContext context(EditContext(isOfPart ? part.part : kFullScore), 0);
    // Taken before SetDx overwrites the old offset, as the right end of a line moves by the same
    // amount. From 5 to 20 it is 15, and an end at 40 goes to 55.
    const int dx = place.dx - item.GetDx(context);
    item.SetDx(static_cast<int16_t>(place.dx), context);
    if (auto* const line = As<Line>(item))
        line->SetRhDx(static_cast<int16_t>(line->GetRhDx(context) + dx), context);
    if (const std::optional<int> height = GetHeightAt(item, music, place, part))
        SetHeight(item, *height, context);
}

// A negative position, in front of the first beat, becomes 0.
Paster::Target TargetOf(const FoundPlace& place) {
    return {place.stave, place.bar, std::max<int16_t>(place.position, 0), true};
}

// Behind the first note of a tuplet, where notes can't begin.
bool IsWithinTuplet(const Selection& selected) {
    const auto* const chord = As<NoteRest>(selected.GetItem());
    if (!chord) return false;
    // The outermost tuplet decides: if it starts at 0, a chord at 0 is free and one at 200 is
    // within it, even if an inner tuplet begins at 200.
    const TupletList tuplets =
        selected.GetBar()->BuildTupletList(chord->Position(), chord->Voices());
    return !tuplets.IsEmpty() && tuplets.Outermost().position < chord->Position();
}

// Rests count as well, since they are NoteRest items too.
bool HasNotes(const CopiedMusic& copied) {
    return std::ranges::any_of(copied.entries, [](const PasteSelection& entry) {
        return entry.item->TypeId() == TypeCode::NoteRest;
    });
}

// Whether music of single staves would go to a sign of them all: it doesn't say which one is meant.
bool IsStaveUnknown(const ScoreView& view, const CopiedMusic& copied, const Selection& selected) {
    // One entry that belongs to a single stave is enough to make this true; objects of the whole
    // system don't need a stave to be chosen.
    const bool isForStaves =
        !copied.IsSystemPassage() && !std::ranges::all_of(copied.entries, [](const auto& entry) {
            return entry.IsOfSystem() || entry.item->IsSystemObject();
        });
    const bool isOfAll = !selected.GetStave() || selected.GetStave()->IsSystemStave();
    SelectionRange all;
    all.SelectAll(view.GetMusic());
    // The system stave is taken out so that it isn't counted. If just one stave is left, there is
    // no doubt which one is meant.
    all.RemoveStave(Music::kSystemStaveNumber);
    return isForStaves && isOfAll && all.CountStaves(view.GetMusic(), view.GetPart()) > 1;
}

} // namespace

void CopySelection(ScoreView& view) {
    if (HasGraphicSelection(view)) return CopyGraphicSelection(view);
    CopyToClipboard(view);
}

void CutSelection(ScoreView& view) {
    // Both questions come before the edit begins, and the copy before the deletion: if the first
    // question gets no answer or the copying fails, nothing is deleted.
    const std::optional<bool> losesBars = AskForBarsOfPart(view);
    if (!losesBars || !CopyToClipboard(view)) return;
    SelectionEditor::Deletion options;
    options.isCut = true;
    options.hidesPartNames = AskToHidePartName(view);
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Cut);
        // Has to come before Delete, whose options don't carry the answer about the bars.
        FitPassageToDeletion(view.GetMusic(), *losesBars, edit);
        SelectionEditor(view.GetMusic(), edit).Delete(options);
    }
    FollowSelection(view);
}

void PasteAtSelection(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!FileClipboard::Get().HasContents()) return view.ShowTextMessage(Texts::NothingToPaste);
    const Selection* entry = selection.GetFirst(view.GetPart());
    // A score without bars is pasted into at the default target, so no selection is asked for.
    const bool isEmptyScore = music.GetNumBars() == 0; // nothing can be selected in it
    if (!entry && !isEmptyScore) return view.ShowNothingSelected();
    {
        const BusyCursor busy;
        // Begun before the music is loaded, because Load works within the edit.
        const ScopedEdit edit = view.BeginEdit(Texts::Paste);
        const CopiedMusic copied = FileClipboard::Get().Load(view.GetScore(), edit);
        if (!MayPaste(view, copied)) return;
        Paster::Target target;
        target.snapsToNotes = false;
        if (isEmptyScore) {
            PasteCopied(view, copied, target, edit);
            return;
        }
        bool fills = false;
        // A range gives its first stave and its start, anything else the place of the first
        // selected entry. In a range, a negative stave or position is raised to 0.
        if (selection.IsRange()) {
            const SelectionRange range = selection.GetRange();
            // Only a passage or entries with notes or rests are checked for cutting a tuplet.
            // Words and signs alone go past the check, and so does a range that is just a place.
            const bool replacesNotes =
                !copied.IsSystemPassage() && (copied.isPassage || HasNotes(copied));
            if (replacesNotes && !range.IsPlace() && CutsTuplet(music, range, edit))
                return RefusePaste(view, Texts::SelectionCutsTuplet);
            target.stave = std::max(range.FilteredStaves(music, edit).First(), 0);
            target.bar = range.GetStartBar();
            target.position = std::max<int16_t>(range.GetStartSr(), 0);
            // The range is filled with copies only if the music has a stave to start from; a
            // system passage goes to PasteCopied instead.
            fills = !copied.IsSystemPassage() && copied.GetLowestStave() >= 0;
        } else {
            if (HasNotes(copied) && IsWithinTuplet(*entry))
                return RefusePaste(view, Texts::SelectionCutsTuplet);
            if (IsStaveUnknown(view, copied, *entry))
                return RefusePaste(view, Texts::PlaceIsOfAllStaves);
            // Staves count from 0 and bars from 1, so lower numbers are raised to these. An entry
            // without an item leaves the position of the target as it was.
            target.stave = std::max(entry->GetStaveNumber(music), 0);
            target.bar = std::max(entry->GetBarNumber(), 1);
            if (entry->GetItem()) target.position = entry->GetItem()->Position();
        }
        const auto paste = fills ? FillSelection : PasteCopied;
        // If nothing could be pasted, the view stays where it is.
        if (!paste(view, copied, target, edit)) return;
    }
    FollowSelection(view);
}

static void LogPlace(const WChar* what, const FoundPlace& place) {
    LogLine(u"command") << what << u" stave " << place.stave << u" bar " << place.bar << u" sr "
                        << place.position;
}

static bool PasteAtPlace(ScoreView& view, CopiedMusic& copied, const FoundPlace& place,
                         const EditContext& edit) {
    // The offsets are set on the copy, so this has to come before the paste that puts it into the
    // score.
    TakeOffsets(copied, view.GetMusic(), place, view.GetPart());
    view.GetMusic().GetSelectionList().Clear(edit); // its staves mean nothing here
    Paster::Target target = TargetOf(place);
    target.replacesSigns = copied.entries.size() > 1; // one alone stands beside others
    return PasteCopied(view, copied, target, edit);
}

void PasteAt(ScoreView& view, const Page& page, int x, int y) {
    if (!FileClipboard::Get().HasContents()) return view.ShowTextMessage(Texts::NothingToPaste);
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Paste);
        CopiedMusic copied = FileClipboard::Get().Load(view.GetScore(), edit);
        if (!MayPaste(view, copied)) return;
        // The place is looked for after loading, since the kind of the copied object decides how
        // the click snaps.
        const std::optional<FoundPlace> place = FindTarget(view.GetMusic(), copied, page, x, y);
        if (!place) return RefusePaste(view, Texts::NoMusicThere);
        LogPlace(u"pasting to:", *place);
        PasteAtPlace(view, copied, *place, edit);
    }
    FollowSelection(view);
}

// The copy of one chord gets the pitch that was clicked, and sounds.
static void TakeHeight(ScoreView& view, const FoundPlace& place, const EditContext& edit) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    // Only a chord that is selected alone takes the height. Rests, ranges and several objects
    // leave here without a sound.
    const bool isOne = entry && !selection.IsRange() && selection.GetNumEntries() == 1;
    const auto* const chord = isOne ? As<NoteRest>(entry->GetItem()) : nullptr;
    if (!chord || chord->IsRest()) return;
    const Stave& stave = static_cast<const Stave&>(*entry->GetStave());
    const int bar = entry->GetBarNumber();
    const StaveState state = stave.GetPartStateAtBar(view.GetPart(), bar, chord->Position());
    if (const std::optional<Note> there = NoteAtHeight(state, place.dy)) {
        // The whole chord moves by the distance from its first note: if that has Diat 35 and the
        // click 37, it goes up 2 steps. On a tablature stave the distance is counted in strings.
        const Note& lowest = chord->Notes()[0];
        const bool isOnTab = state.IsOnTablature();
        SelectionEditor(music, edit)
            .MoveNotesBySteps(isOnTab ? there->StringNum() - lowest.StringNum()
                                      : there->Diat() - lowest.Diat());
    }
    // The chord also sounds when no note was found at the height and its pitch stayed.
    view.GetOwner().PlayNotes(*chord, music, stave, bar, false);
}

// A note that is copied within its own chord: the chord gets another one, at the height of the
// click. False when it is something else.
static bool CopyNoteIntoChord(ScoreView& view, const FoundPlace& place) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    // The entry is read without a test for null, so something must be selected: CopySelectionTo
    // calls CopyMusic first, which returns nothing without a selection.
    const bool isOne = !selection.IsRange() && selection.GetNumEntries() == 1;
    auto* const chord = isOne ? As<NoteRest>(entry->GetItem()) : nullptr;
    if (!chord || chord->IsRest() || entry->GetStaveNumber(music) != place.stave ||
        entry->GetBarNumber() != place.bar || chord->Position() != place.position)
        return false;
    BitMask192 mask = entry->GetMask();
    // A second chord with only the masked notes. If it is a rest, no note of the chord is
    // selected, and the copying goes on the usual way.
    const NoteRest selected(*chord, mask);
    Stave& stave = music.GetStaveAt(place.stave);
    const StaveState state = stave.GetPartStateAtBar(view.GetPart(), place.bar, place.position);
    const std::optional<Note> there = NoteAtHeight(state, place.dy);
    if (selected.IsRest() || !there) return false;
    // The chord has this step already. True tells the caller that the click is dealt with, so no
    // second chord is pasted over this one.
    if (chord->Notes().FindStep(there->Diat()) != NoteList::kNotFound) return true;

    // The new note starts as a copy of the first selected one and differs in pitch and string.
    Note note = selected.Notes()[0];
    note.SetPitch(there->Diat(), there->Chrom2());
    note.SetStringNum(there->StringNum());
    Bar& bar = *entry->GetBar();
    const ScopedEdit edit = view.BeginEdit(Texts::Paste);
    const int index = chord->AddNote(note, BarEditContext(edit, place.bar, &stave));
    // AddNote returns the index of the new note in the chord; added to NoteRestPart::Notes, it
    // selects that note.
    selection.SelectItem(stave, bar, *chord, NoteRestPart::Notes + index, edit);
    return true;
}

void CopySelectionTo(ScoreView& view, const Page& page, int x, int y) {
    LogLine(u"command") << u"alt-click, page " << page.GetPageNumber() << u" x,y: (" << x << u","
                        << y << u") " << view.GetMusic().GetSelectionList().Describe();
    // The copy goes straight to the new place and isn't stored in the clipboard.
    std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return;
    const std::optional<FoundPlace> place = FindTarget(view.GetMusic(), *copied, page, x, y);
    if (!place) return view.ShowTextMessage(Texts::NoMusicThere);
    LogPlace(u"paste destination", *place);
    if (CopyNoteIntoChord(view, *place)) return;
    {
        const ScopedEdit edit =
            view.BeginEdit(GetOnlyTuplet(*copied) ? Texts::AddTuplet : Texts::Paste);
        // TakeHeight works on the selection that the paste leaves, and shares its edit, so that
        // the paste and the new pitch are undone together.
        if (PasteAtPlace(view, *copied, *place, edit)) TakeHeight(view, *place, edit);
    }
    FollowSelection(view);
}

// A chord goes on as if it were typed once more; under the caret, with the length that is typed
// there.
static void RepeatChord(ScoreView& view, const Selection& entry) {
    // The casts rely on RepeatSelection, which calls this only for an entry with a bar whose
    // object is a NoteRest.
    const auto& source = static_cast<const NoteRest&>(*entry.GetObject());
    Stave& stave = static_cast<Stave&>(*entry.GetStave());
    const Bar& bar = *entry.GetBar();
    Music& music = view.GetMusic();
    ScoreViewOwner& owner = view.GetOwner();
    const bool hasCaret = owner.GetInputMode() == Caret::NoteInput;
    // With a tool, the length comes from what is typed and the notes from the selected chord;
    // without one, the chord keeps its own length.
    NoteRestTool* const input = hasCaret ? NoteRestTool::GetChosen(owner) : nullptr;
    const BarEditContext unrecorded(EditContext(), 0);
    const NoteRest& first = *GetStartOfNote(entry);
    auto chord = std::make_shared<NoteRest>(first);
    if (input) {
        chord = std::static_pointer_cast<NoteRest>(input->CreateItem());
        chord->BuildNotes() = source.Notes();
    } else if (&first != &source) { // typed over a barline: the last piece has the fermata
        // The length runs from the start of the first piece to the end of the selected one: if
        // they start at 768 and 1024 and the latter lasts 512, it is 1024 - 768 + 512 = 768.
        chord->StoreDuration(source.GetStart() - first.GetStart() + source.GetDuration());
        chord->SetArtic(static_cast<uint16_t>(first.Artic() | source.Artic()), unrecorded);
    }
    // The copy stands on its own, so the ties of the original must not come along.
    chord->RemoveAllTies(unrecorded);

    const int end = source.Position() + bar.LengthAt(source.Position(), source);
    bool isRepeated = false;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Paste);
        NoteEntry entry(music, stave, edit, NoteEntry::Spelling::AsGiven);
        // Counted from the start of the music: a bar that starts at 4000 and a chord that ends at
        // 1000 within it give 5000.
        const int32_t start = music.GetBarStartPosition(bar.GetIndex()) + end;
        MakeRoomInSong(music, bar.GetIndex(), start + 1, edit); // behind its last note
        // Without a bar at that time nothing is inserted, isRepeated stays false and the user gets
        // the message below.
        const NoteEntry::Place place = entry.GetBarAtPosition(start);
        if (place.bar) {
            FitTypedNote(music, *place.bar, place.position, *chord, edit);
            const NoteEntry::CreatedList created = entry.InsertNoteRest(*chord, start);
            isRepeated = !created.empty();
            if (isRepeated) {
                // The chord may have been inserted in several pieces. The last one is selected,
                // and the number of pieces is kept with the selection and with the tool.
                const auto [lastBar, last] = created.back();
                const int pieces = static_cast<int>(created.size());
                Selection* const selected = music.GetSelectionList().SelectItem(
                    stave, *lastBar, *last, NoteRestPart::Notes, edit);
                if (selected) selected->SetTypedPieces(pieces);
                if (input) input->RememberTyped(*last, pieces);
                if (last->HasNotes() && owner.GetViewOptions().soundsDraggedNotes)
                    owner.PlayNotes(*last, music, stave, lastBar->GetIndex(), false);
            }
            // Has to come after SelectItem, as the caret is placed behind the selection.
            if (isRepeated && hasCaret)
                CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
        }
    }
    if (!isRepeated) return view.ShowTextMessage(Texts::NoRoomToRepeat);
    view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
}

static bool IsOnPage(const PasteSelection& entry) {
    const auto* const text = As<SystemTextItem>(entry.item);
    return text && text->IsOnPage();
}

void RepeatSelection(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    LogLine(u"command") << u"'r' key pressed, selection: " << selection.Describe();
    // A single chord or rest goes on as typed input, all else as a copy of the selection.
    const Selection* const first = selection.GetFirst(view.GetPart());
    if (first && selection.GetNumEntries() == 1 && first->GetBar() &&
        first->GetObject()->TypeId() == TypeCode::NoteRest)
        return RepeatChord(view, *first);

    std::optional<CopiedMusic> copied = CopyMusic(view);
    if (!copied) return;
    // A title has its place on the page, where a second one would cover it.
    if (!copied->isPassage) std::erase_if(copied->entries, IsOnPage);
    // CopyMusic doesn't return an empty copy, but leaving out the texts on the page can empty it.
    if (copied->entries.empty()) return view.ShowTextMessage(Texts::NoRoomToRepeat);
    Music& music = view.GetMusic();
    int32_t end = copied->GetEnd();
    // A last word or sign without a length counts as a crotchet.
    const bool isOpen = std::ranges::any_of(
        copied->entries, [&](const PasteSelection& entry) { return entry.GetStart() == end; });
    // If the last word starts at 3000 and nothing ends later, the end becomes 3000 plus a
    // crotchet. A passage keeps its end, unless it has no length at all.
    if (isOpen && (!copied->isPassage || end == copied->GetStart())) end += kQuarterNote;
    // Whole bars are followed by the next bar, whatever is in them.
    const bool isWhole = copied->isPassage && copied->range.GetEndSr() == kBarEnd;
    const BarPlace place =
        isWhole ? BarPlace{copied->range.GetEndBar(), kBarEnd} : music.PositionToBar(end);
    const Paster::Target target{std::max(copied->GetLowestStave(), 0), place.bar, place.position,
                                false};
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Paste);
        // Cleared before pasting, so that the target alone says where the copy goes.
        music.GetSelectionList().Clear(edit);
        if (!copied->IsSystemPassage()) {
            // Outside a passage, the entry that starts last decides which bar the new music
            // follows.
            const auto latest =
                std::ranges::max_element(copied->entries, {}, &PasteSelection::GetStart);
            const int last = copied->isPassage ? copied->range.GetEndBar()
                                               : music.PositionToBar(latest->GetStart()).bar;
            // Whole bars need room from the start of the bar behind them, other music from its own
            // end.
            const int32_t start = isWhole ? music.GetBarStartPosition(last + 1) : end;
            MakeRoomInSong(music, last, start + 1, edit); // it goes on behind its last note
        }
        PasteCopied(view, *copied, target, edit);
        // The caret is placed while the edit is open; the focus follows after its block is closed.
        if (view.GetOwner().GetInputMode() == Caret::NoteInput)
            CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
    }
    if (view.GetOwner().GetInputMode() == Caret::NoteInput)
        view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    else
        FollowSelection(view);
}

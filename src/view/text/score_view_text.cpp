/*
 * Edits a text or an instrument name in a field laid over the score. EditSelection, EditNew and
 * EditName find the area of the object on the page, attach the editor there and hide the object
 * itself. A new text is put into its bar without being recorded, so that it can be drawn and
 * measured; End takes it out again and Finish adds it in a recorded edit. Finish, FinishName and
 * Cancel all go through End, which shows the object again and clears the state of editing.
 * Interrupt and ShowTypedText let other work run in the middle of this.
 */
#include "view/text/score_view_text.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/respacer.h"
#include "score/edits/selection_editor.h"
#include "score/edits/song_edits.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument.h"
#include "score/lyrics/held_words.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_of_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/break_lines.h"
#include "score/text/metronome_mark.h"
#include "score/text/page_texts.h"
#include "score/text/styled_string_copier.h"
#include "score/text/system_text_item.h"
#include "score/text/tempo_text.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/score_view_commands.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/text_edit_focus_policy.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/scroll_behaviour.h"
#include "view/text/clipboard_text_action.h"
#include "view/text/string_editor.h"
#include "view/text/words_of_item.h"

#include <algorithm>
#include <utility>

namespace {

// A note has one syllable of a verse, and a place one chord symbol.
bool IsAloneAtItsPlace(Item* text) {
    const TextStyle* const style = StyleOf(text);
    return text->TypeId() == TypeCode::LyricItem ||
           (style && style->HasFlag(TextStyle::ChordSymbols));
}

// Two figures at a Roman numeral, as in V65, stand one above the other: the second one becomes a
// subscript digit, which their font draws there. What stands between backslashes says how the text
// looks.
String WithFiguresStacked(const String& typed) {
    constexpr WChar subscriptZero = 0x2080;
    const auto isDigit = [&](unsigned at) { return typed.At(at) >= u'0' && typed.At(at) <= u'9'; };
    String stacked;
    bool isCode = false;
    for (unsigned i = 0; const WChar character : typed) {
        if (character == u'\\') isCode = !isCode;
        // In "V65" the 5 has one digit before it and none after, so it becomes 0x2085, subscript
        // five. "V7" has no second digit, and in "V123" no digit has exactly one neighbour in the
        // right place, so both stay as they are.
        const bool isSecondOfTwo =
            !isCode && isDigit(i) && isDigit(i - 1) && !isDigit(i - 2) && !isDigit(i + 1);
        stacked += String(isSecondOfTwo ? static_cast<WChar>(character - u'0' + subscriptZero)
                                        : character);
        ++i;
    }
    return stacked;
}

// The fonts of chord symbols draw "b" and "#" as accidentals, and transposing writes them.
String AsStored(const String& typed, const TextStyle* style) {
    // Roman numerals return here, so accidental signs typed in them are kept.
    if (style && style->GetId() == StyleIds::TextStaffSpaceRomannumerals)
        return WithFiguresStacked(typed);
    constexpr WChar flatSign = 0x266D;
    constexpr WChar sharpSign = 0x266F;
    if (!style || !style->HasFlag(TextStyle::ChordSymbols)) return typed;
    return typed.Replace(flatSign, u'b').Replace(sharpSign, u'#');
}

// Dialogue and commentaries go on in another line where the page ends. Titles become smaller.
String WithLinesOnPage(const StyledString& words, const MusicOptions& rules,
                       const PartSelection& part) {
    const TextStyle* const style = words.GetTextStyle();
    if (!style || style->HasFlag(TextStyle::PageAligned) || style->GetAngle() != 0)
        return words.GetText();
    // The width of the paper between its margins. If the margins leave nothing, the text stays
    // unbroken.
    const int room = rules.GetPageW(part) - rules.GetPageLMargin(part) - rules.GetPageRMargin(part);
    return room > 0 ? BreakLines(words, room, part) : words.GetText();
}

// Texts of outer margins change sides from page to page.
RichEditControl::Alignment AlignmentOn(bool isLeftHandPage, const TextStyle& style) {
    using Alignment = RichEditControl::Alignment;
    const TextStyle::Align side = FindSide(style.GetAlignment(), isLeftHandPage);
    if (side == TextStyle::Align::Left) return Alignment::Left;
    return side == TextStyle::Align::Right ? Alignment::Right : Alignment::Centre;
}

// The area of an empty text has its width to the right of the point where it stands.
int AnchorX(const DrawnRegion& region, bool isEmpty, RichEditControl::Alignment alignment) {
    if (isEmpty) return region.left;
    switch (alignment) {
    case RichEditControl::Alignment::Left:
        return region.left;
    case RichEditControl::Alignment::Right:
        return region.right;
    default:
        return (region.left + region.right) / 2;
    }
}

} // namespace

ScoreViewText::ScoreViewText(ScoreView& view) : view_(view) {}
ScoreViewText::~ScoreViewText() = default;

StyleId ScoreViewText::GetStyleOfText() const {
    const TextStyle* const style = item_ ? StyleOf(item_) : nullptr;
    return style ? style->GetId() : StyleId();
}

// --- The start ---

bool ScoreViewText::EditSelection() {
    // Comes before the selection is read, because finishing a new text selects it.
    FinishIfEditing();
    const MusicSelectionList& selection = view_.GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(view_.GetPart());
    if (!entry || selection.GetNumEntries() != 1) return false;
    if (entry->GetObject()->TypeId() == TypeCode::Instrument) return EditSelectedName(*entry);
    const StyledString* const words = WordsOf(entry->GetItem());
    if (!words) return false;
    // True here means that the request was dealt with, though no field was opened: the user went
    // to the property instead, or declined to edit the untransposed text. False means that the
    // selection offers nothing to edit.
    if (EditsPropertyInstead(*words) || !MayEditTransposed(*entry)) return true;
    return Begin(*entry->GetItem(), *entry->GetStave(), *entry->GetBar());
}

// A title that the score knows is changed where all texts find it.
bool ScoreViewText::EditsPropertyInstead(const StyledString& words) {
    const PartSelection& part = view_.GetPart();
    const StringList names = CollectWildcards(words);
    String value;
    bool showsProperty = false;
    for (int i = 0; i < names.Count(); ++i)
        showsProperty |= view_.GetMusic().GetMusicSummary().GetFieldByName(names[i], part, value);
    // If the command is disabled or the answer is no, false lets EditSelection go on with the text
    // itself.
    if (!showsProperty || !view_.GetOwner().IsCommandEnabled(Command::ScoreInformation) ||
        !view_.AskYesNo(ResId(Texts::ChangePropertyInstead).GetString()))
        return false;
    DoViewCommand(view_, Command::ScoreInformation);
    return true;
}

// The field shows a chord symbol as the full score has it, not as the part does.
bool ScoreViewText::MayEditTransposed(const Selection& entry) {
    const auto* const text = As<Text>(entry.GetItem());
    if (!text || entry.GetStave()->IsSystemStave()) return true;
    const auto& stave = static_cast<const Stave&>(*entry.GetStave());
    const StaveState state = stave.GetPartStateBefore(view_.GetPart(), entry.GetBarNumber(), *text);
    // The question is put just when the part shows other words than those stored; otherwise the
    // field holds what the user sees.
    return text->GetTextForPart(state).GetText() == text->GetStyledString().GetText() ||
           view_.GetOwner().AskYesNoNotAgain(ResId(Texts::EditUntransposedText).GetString());
}

// Nothing is recorded until the text is finished.
bool ScoreViewText::EditNew(std::shared_ptr<Item> text, StaveBase& stave, int bar, Offsets offsets,
                            uint8_t voices) {
    FinishIfEditing();
    Music& music = view_.GetMusic();
    Bar* const target = stave.GetBarAt(bar);
    if (!target || !WordsOf(text.get())) return false;
    // Where another such text would share the place, the existing one is opened, and the text
    // passed in is let go.
    if (IsAloneAtItsPlace(text.get()) && EditExisting(*text, stave, bar, voices)) return true;
    // The context has no edit history behind it. Finish later adds the text once more, in an edit
    // that can be undone.
    const EditContext edit(view_.GetPart(), nullptr);
    Item* const added = target->AddItemUndoable(std::move(text), edit);
    if (!added) return false;
    music.GetSelectionList().SelectItem(stave, *target, *added, WordsPartOf(*added), edit);
    if (offsets == Offsets::OfStyle) // the score and its parts share them
        SelectionEditor(music, EditContext(PartSelection(), edit)).ResetPositions();
    // The notes make room for it when it is finished: undo would not take that back now.
    music.NotifyChanges(edit);
    // Set before Begin, which keeps item_ after a failure if the text is new. Cancel needs it to
    // take the text out of the bar again.
    isNew_ = true;
    voices_ = voices;
    if (Begin(*added, stave, *target)) return true;
    Cancel();
    return false;
}

bool ScoreViewText::Begin(Item& text, StaveBase& stave, Bar& bar) {
    const int staveNumber = stave.IsSystemStave() ? -1 : view_.GetMusic().GetStaveNumber(stave);
    view_.ApplyFocusPolicy(
        std::make_unique<TextEditFocusPolicy>(staveNumber, bar.GetIndex(), &text));
    view_.Repaint(true); // it has its area on the page now
    ShowWholeHeight(text, WordsPartOf(text));
    // Set after the view has come to its place, so that the moves above do not take the text for
    // one being edited. SetShown below relies on item_ and bar_.
    item_ = &text;
    stave_ = &stave;
    bar_ = &bar;
    if (AttachEditor(text, WordsPartOf(text), *WordsOf(&text))) {
        SetShown(false);
        return true;
    }
    if (!isNew_) item_ = nullptr;
    return false;
}

// Only the page knows how far a text stepped outwards from what is in its way.
void ScoreViewText::ShowWholeHeight(const Item& text, int part) {
    constexpr int32_t margin = 64;
    const DrawnRegion* const region = view_.FindRegionOf(text, part).region;
    if (!region || view_.GetScrollBehaviour().lockView) return;
    const ScoreRect& visible = view_.GetViewTransform().visible;
    // How far the text, with its margin, reaches beyond the view at either end. With the view top
    // at 2000 and the text top at 2100, above is 164 and the view goes up by that. A text too tall
    // for the view has its upper end shown, as above is preferred. With a locked view nothing
    // moves.
    const int32_t above = std::max(region->top + margin - visible.top, 0);
    const int32_t below = std::max(visible.bottom - region->bottom + margin, 0);
    if (above == below) return;
    view_.ApplyFocusPolicy(
        std::make_unique<ManualScoreFocusShifter>(0, above > 0 ? above : -below, false));
}

bool ScoreViewText::EditSelectedName(const Selection& entry) {
    auto& instrument = static_cast<Instrument&>(*entry.GetObject());
    const auto name =
        entry.GetMask().Test(Instrument::FullName) ? Instrument::FullName : Instrument::ShortName;
    return EditName(instrument, name, entry.GetBar());
}

bool ScoreViewText::EditName(Instrument& instrument, int name, Bar* bar) {
    const auto kind = static_cast<Instrument::NameKind>(name);
    view_.Repaint(true); // it has its area on the page now
    if (!AttachEditor(instrument, name, instrument.GetNameText(kind, view_.GetPart()), bar))
        return false;
    // Set when the field is attached, so a failure leaves no name being edited.
    instrument_ = &instrument;
    name_ = name;
    bar_ = bar;
    SetShown(false);
    return true;
}

bool ScoreViewText::AttachEditor(const Editable& object, int part, const StyledString& words,
                                 const Bar* bar) {
    const auto [page, region] = view_.FindRegionOf(object, part, bar);
    // Fails for an object that is not drawn on a page in view, or whose words have no style.
    // Nothing has been changed by then.
    if (!region || !words.GetTextStyle()) return false;

    const ViewTransform& transform = view_.GetViewTransform();
    StringEditor::Place place;
    place.alignment =
        AlignmentOn(view_.GetGeometry().IsLeftHandPage(page->index), *words.GetTextStyle());
    // Lyrics follow their own rule of alignment, whatever their style says.
    if (const LyricItem* const lyric = GetLyric())
        place.alignment = lyric->IsCentred(view_.GetPart(), view_.GetMusic().GetEngravingRules())
                              ? StringEditor::Alignment::Centre
                              : StringEditor::Alignment::Left;
    // Regions are placed within their page, so the page's place in the row is added.
    place.anchor = transform.ScoreToPixel(
        {page->x + AnchorX(*region, words.IsEmpty(), place.alignment), region->top});
    const int fullHeight = words.Measure(view_.GetPart()).FullHeight();
    // A text may be drawn smaller than its style asks, and the field must match it. An area 300
    // high for words that measure 400 gives 0.75, which then scales with the zoom. Words without
    // height count as unshrunk.
    const double shrinking =
        fullHeight > 0 ? (region->top - region->bottom) / double(fullHeight) : 1;
    place.pixelsPerUnit = shrinking * double(transform.zoom.factor) / ViewTransform::kUnitsPerPixel;

    // Made at the first use and kept; End just detaches it.
    if (!editor_) editor_ = std::make_unique<StringEditor>(view_, *this);
    editor_->SetBackgroundColour(view_.GetLook().paper);
    editor_->Attach(words, view_.GetPart(), place);
    view_.GetOwner().TextEditStarted(view_, *this);
    view_.GetOwner().TextFormatChanged(view_, *this);
    return true;
}

// The field stands in for the text. This is no edit of the score.
void ScoreViewText::SetShown(bool shown) {
    const EditContext edit(view_.GetPart(), nullptr);
    if (instrument_) {
        instrument_->SetNameShown(static_cast<Instrument::NameKind>(name_), shown, edit);
        // A name is not bound to the one bar, so all staves are redrawn; a text passes its change
        // on through its bar.
        edit.Changes().RedrawAllStaves();
    } else {
        WordsOf(item_)->SetShown(shown, bar_->Context(edit));
    }
    view_.GetMusic().NotifyChanges(edit);
}

// --- The end ---

bool ScoreViewText::FinishIfEditing() {
    if (!IsEditing()) return false;
    if (instrument_)
        FinishName();
    else
        Finish(nullptr);
    return true;
}

void ScoreViewText::FinishName() {
    // Read before End detaches the field. End clears instrument_ but leaves name_, which is still
    // needed below.
    const String styled = editor_->GetStyledText();
    Instrument& instrument = *instrument_;
    End();
    const ScopedEdit edit = view_.BeginEdit(Texts::EditText);
    instrument.SetName(static_cast<Instrument::NameKind>(name_), styled, edit);
}

StyledString ScoreViewText::GetTypedWords() {
    StyledString words(*WordsOf(item_));
    const String typed = editor_->GetStyledText();
    // Words that nobody changed skip the conversions below, so opening and closing a text does not
    // alter it.
    if (typed == words.GetText()) return words;
    words.SetText(AsStored(typed, StyleOf(item_)));
    if (SaysTempo(words.GetTextStyle())) words.SetText(WithNotesInMark(words));
    // Comes last, so that lines are broken by the words as they will be stored. Lyrics are left in
    // one piece.
    if (!GetLyric())
        words.SetText(
            WithLinesOnPage(words, view_.GetMusic().GetEngravingRules(), view_.GetPart()));
    return words;
}

void ScoreViewText::Finish(const Continuation* end) {
    const std::optional<TakenText> taken = std::exchange(taken_, std::nullopt);
    DropLastSpace();
    // The words and the lyric are fetched while item_ is set, since End clears it. The reference
    // to the text stays valid because a new text is held by removed and an old one by its bar. End
    // leaves bar_ and stave_ in place for the steps below.
    const StyledString words = GetTypedWords();
    const String& styled = words.GetText();
    Item& text = *item_;
    LyricItem* const lyric = GetLyric();
    const std::shared_ptr<Item> removed = End();
    Bar& bar = *bar_;
    const bool isEmpty = words.GetPlainText(view_.GetPart()).Trimmed().IsEmpty();
    // A new text without words leaves no trace in the history. An old one is left alone if its
    // words are the same, unless a continuation brings a syllable type and duration to set.
    if (removed ? isEmpty : !end && styled == WordsOf(&text)->GetText()) return;

    const int name = taken ? Texts::PasteLyrics : removed ? Texts::CreateText : Texts::EditText;
    const ScopedEdit edit = view_.BeginEdit(name);
    // Belongs to the same edit as the syllable, so one undo takes the syllable back and refills
    // the clipboard.
    if (taken) edit.AddAction(std::make_unique<ClipboardTextAction>(taken->before, taken->after));
    const BarEditContext context = bar.Context(edit);
    if (stave_->IsSystemStave()) edit.Changes().SetPlaybackChanged();
    const bool isSign = // a time signature
        text.IsEnabledInPart(edit, view_.GetMusic().GetEngravingRules(), bar.GetIndex());
    // Marked before the text may be removed below, so the bar is respaced then as well.
    if (lyric || text.NamesChord() || isSign) edit.Changes().AddRespacedBar(bar.GetIndex());
    if (isEmpty) return bar.RemoveItem(text, edit);
    // The old time signature is looked for while the new one is still outside the bar, so the
    // search cannot meet the new one.
    if (Text* const oldTime = removed && isSign ? FindTimeOfStave(bar) : nullptr)
        ItemPlacer(view_.GetMusic(), edit).Remove(*oldTime);
    if (removed) bar.AddItemUndoable(removed, edit);
    if (removed && lyric) EndWordsBefore(*lyric, edit);
    if (removed && stave_->IsSystemStave())
        EndSectionBeforeSong(view_.GetMusic(), bar.GetIndex(), edit);
    // Words typed for a new chord symbol are taken as the part reads them and are converted for
    // storing. An old one was shown in the field as stored, so its words go back unconverted.
    const Text* const chord = removed && !stave_->IsSystemStave() ? As<Text>(removed) : nullptr;
    WordsOf(&text)->SetTextUndoable(
        chord ? chord->GetTextFromPart(styled, GetStateAt(*chord, view_.GetPart())) : styled,
        context);
    if (removed && isSign) Respacer(view_.GetMusic(), edit).PlaceItem(text);
    // The typing goes on to another syllable: this one learns whether its word ended here and how
    // long it lasts.
    if (lyric && end) {
        lyric->SetSyllableType(end->isWordEnd ? LyricItem::Syllable::EndOfWord
                                              : LyricItem::Syllable::WithinWord,
                               context);
        lyric->SetDuration(end->duration, context);
    }
    // End cleared the selection when it took the new text out of the bar.
    if (removed)
        view_.GetMusic().GetSelectionList().SelectItem(*stave_, bar, text, WordsPartOf(text), edit);
}

void ScoreViewText::Cancel() {
    // Drops the typed words: an old text is shown again as it was, and a new one goes when the
    // pointer that End returns is let go.
    taken_.reset();
    if (IsEditing()) End();
}

void ScoreViewText::Interrupt(const std::function<void()>& work) {
    if (!IsEditing()) return work();
    // Ending the edit clears most of these members, so they are copied first and put back after
    // the field is open again.
    Instrument* const instrument = instrument_;
    Item* const text = item_;
    StaveBase* const stave = stave_;
    Bar* const bar = bar_;
    LyricItem* const previous = previous_;
    Bar* const previousBar = previousBar_;
    const uint8_t voices = voices_;
    const auto [start, end] = editor_->GetSelection();
    const TextLook look = editor_->GetTextLook();
    std::shared_ptr<Item> blank; // to go on with when nothing is typed yet
    if (text) {
        blank = text->Clone();
        WordsOf(blank.get())->SetText(String());
        // The original is hidden behind the field, and its copy would be hidden too.
        WordsOf(blank.get())->SetShown(true, bar->Context(EditContext()));
    }

    FinishIfEditing();
    work();
    if (instrument) {
        EditName(*instrument, name_, bar);
    } else {
        // If no words were typed, Finish has dropped or removed the text and the blank copy takes
        // its place. Otherwise the text is in the bar, and editing goes on as with any old one.
        // The work may also have changed the bar, so it is asked afterwards.
        if (bar->Items().Contains(text))
            Begin(*text, *stave, *bar);
        else
            EditNew(std::move(blank), *stave, bar->GetIndex(), Offsets::OfItem);
        // Follows Begin and EditNew, as the latter sets voices_ itself.
        previous_ = previous;
        previousBar_ = previousBar;
        voices_ = voices;
    }
    // The field may fail to open, for example when the work moved the text out of view. The typed
    // words are already in the score by then.
    if (!IsEditing()) return;
    editor_->Select(start, end);
    // Without a selected range, the look applies to what is typed next, and would be lost with the
    // old field.
    if (start == end) editor_->SetTextLook(look);
}

void ScoreViewText::ShowTypedText(const std::function<void()>& look) {
    // What is done inside of another edit could not be taken back alone.
    if (!IsEditing() || view_.GetMusic().GetHistory().IsEditing()) return look();
    if (isNew_ && GetTypedWords().GetPlainText(view_.GetPart()).Trimmed().IsEmpty()) {
        // The score is as it was before, and counts as unchanged.
        const EditContext edit(view_.GetPart(), nullptr);
        // The empty text is taken out while look runs and put back afterwards, both without
        // history.
        std::shared_ptr<Item> blank = bar_->DetachItem(*item_, edit);
        look();
        bar_->AddItemUndoable(std::move(blank), edit);
        return;
    }
    ScopedEdit edit(view_.GetMusic(), String(), view_.GetPart().part);
    if (instrument_) {
        instrument_->SetName(static_cast<Instrument::NameKind>(name_), editor_->GetStyledText(),
                             edit);
    } else {
        // The typed words stand in the score while look runs, as Finish would leave them, and
        // Abandon then takes them back. The field stays open throughout.
        const StyledString words = GetTypedWords();
        if (words.GetPlainText(view_.GetPart()).Trimmed().IsEmpty())
            bar_->RemoveItem(*item_, edit);
        else
            WordsOf(item_)->SetTextUndoable(words.GetText(), bar_->Context(edit));
    }
    look();
    edit.Abandon();
}

bool ScoreViewText::FollowView(const ViewTransform& before) {
    const ViewTransform& now = view_.GetViewTransform();
    // With the same zoom every point moves by the same number of pixels, so one point tells the
    // distance: if the origin was at 100 and is now at 60, the field moves by -40. With another
    // zoom the letters change size as well, and the caller has to open the field anew.
    if (!IsEditing() || before.zoom != now.zoom) return false;
    const POINT from = before.ScoreToPixel({0, 0});
    const POINT to = now.ScoreToPixel({0, 0});
    editor_->MoveBy(to.x - from.x, to.y - from.y);
    return true;
}

// Takes the field away. A new text leaves the score again, and is handed back.
std::shared_ptr<Item> ScoreViewText::End() {
    if (editor_ && editor_->IsAttached()) {
        // Asked before detaching, since the field cannot tell afterwards. The view takes the focus
        // just when the field had it, not from another window.
        const bool hadFocus = editor_->HasFocus();
        editor_->Detach();
        if (hadFocus) view_.SetFocus();
    }
    // Needs instrument_ or item_, which are cleared below.
    SetShown(true);
    if (std::exchange(instrument_, nullptr)) {
        bar_ = nullptr;
        view_.GetOwner().TextEditEnded(view_, *this);
        return nullptr;
    }
    Item* const text = std::exchange(item_, nullptr);
    std::shared_ptr<Item> removed;
    if (std::exchange(isNew_, false)) {
        const EditContext edit(view_.GetPart(), nullptr);
        // The selection is cleared first, so that it does not refer to a text outside its bar.
        view_.GetMusic().GetSelectionList().Clear(edit);
        removed = bar_->DetachItem(*text, edit);
        view_.GetMusic().NotifyChanges(edit);
    }
    previous_ = nullptr;
    voices_ = 0;
    view_.GetOwner().TextEditEnded(view_, *this);
    return removed;
}

#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/edits/selection_editor.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/key_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

static bool CanNameChord(const Item& item) {
    return item.IsText() || item.TypeId() == TypeCode::GuitarFrame;
}

SelectionEditor::ChordNames SelectionEditor::GetChordNames() const {
    ChordNames names;
    for (const Target& target : GetTargets())
        if (CanNameChord(*target.item))
            names[target.item.get()] = GetStateAt(*target.item, PartSelection()).GetDiatonicShift();
    return names;
}

// Those that nobody placed find their own way beside the notes.
static void MoveSymbol(Item& symbol, int steps, const BarEditContext& context) {
    const MusicOptions& rules = symbol.GetBar()->GetStave().GetMusic().GetEngravingRules();
    const int dy = symbol.GetDy(context);
    if (dy != symbol.DefaultPosition(rules).DefaultDy)
        symbol.SetDy(static_cast<int16_t>(dy + steps * kHalfSpace), context);
}

// The notes change in every part, and so do the chords over them. Where the new key is spelled as
// its neighbour, D flat for C sharp, the chords are, too.
void SelectionEditor::TransposeChordSymbols(const Interval& interval, const ChordNames& names) {
    const EditContext inScore(PartSelection(), edit_);
    const auto transpose = [&](auto& symbol, const BarEditContext& context) {
        if (interval.spelling == ChordEditor::Spelling::WithinKey)
            symbol.MoveWithinKey(interval.steps, GetStateAt(symbol, inScore).GetDisplaySharps(),
                                 context);
        else
            symbol.MoveVertically(
                static_cast<int16_t>(interval.steps + names.at(&symbol) -
                                     GetStateAt(symbol, inScore).GetDiatonicShift()),
                static_cast<int16_t>(interval.quarterTones), context);
    };
    for (const Target& target : GetTargets()) {
        const BarEditContext context = target.bar->Context(inScore);
        if (auto* text = As<Text>(target.item))
            transpose(*text, context);
        else if (auto* frame = As<GuitarFrame>(target.item))
            transpose(*frame, context);
        else if (target.item->TypeId() == TypeCode::SymbolItem)
            MoveSymbol(*target.item, interval.steps, context);
    }
}

// As the notes do, keys change in every part. The one of all staves stays where only some of them
// are shown.
void SelectionEditor::TransposeKey(KeySignature& key, const Interval& interval) {
    const Bar& bar = *key.GetBar();
    const auto shown = static_cast<int>(music_.GetParts().GetPartStaves(edit_.part).size());
    if (bar.GetStave().IsSystemStave() && shown < music_.GetNumStaves()) return;
    key.Transpose(interval.quarterTones, interval.steps,
                  bar.Context(EditContext(PartSelection(), edit_)));
}

// The music behind a passage keeps its keys.
void SelectionEditor::TransposeKeys(const Interval& interval) {
    const SelectionRange& range = selection_.GetRange();
    const BarPlace behind = selection_.IsRange() ? GetPlaceBehind(music_, range) : BarPlace{0, 0};
    const SignsInForce signs(music_, behind);
    TransposeKeysBefore(interval);
    for (const Target& target : GetTargets()) {
        auto* key = As<KeySignature>(target.item);
        if (!key) continue;
        // The key at the end of a passage is that of the music after it.
        const bool endsPassage = selection_.IsRange() && target.item->Position() == kBarEnd &&
                                 target.bar->GetIndex() == range.GetEndBar();
        if (!endsPassage) TransposeKey(*key, interval);
    }
    if (!selection_.IsRange()) return;
    signs.KeepAt(music_, behind, edit_);
    if (behind.position == 0 && behind.bar <= music_.GetNumBars())
        RemoveRepeatedSigns(music_, behind.bar - 1, edit_);
}

// A passage from the start of a bar takes the key with it, which stands at the end of the bar
// before.
void SelectionEditor::TransposeKeysBefore(const Interval& interval) {
    const SelectionRange& range = selection_.GetRange();
    const int before = range.GetStartBar() - 1;
    if (!selection_.IsRange() || range.GetStartSr() != kBarStart || before < 0) return;
    const auto transpose = [&](const StaveBase& stave) {
        const Bar& bar = *stave.GetBarAt(before);
        Item* key = bar.FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd);
        if (!key && before == 0) // what the stave begins with
            key = bar.FindItem(TypeCode::KeySignature, kBarStart, kBarEnd);
        if (key) TransposeKey(static_cast<KeySignature&>(*key), interval);
    };
    for (int number : range.FilteredStaves(music_, edit_))
        transpose(music_.GetStave(number));
    if (!range.ContainsSystemStave()) transpose(music_.GetSystemStave());
}

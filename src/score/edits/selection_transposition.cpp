#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/edits/respacer.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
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
        if (target.item->IsText())
            transpose(static_cast<Text&>(*target.item), context);
        else if (target.item->TypeId() == TypeCode::GuitarFrame)
            transpose(static_cast<GuitarFrame&>(*target.item), context);
    }
}

// Each stave says its key again at the end of a bar, unless keys stand there.
static void RepeatKeys(Music& music, int bar, const EditContext& edit) {
    const int16_t from = bar == 0 ? kBarStart : kBarEnd;
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i)
        if (music.GetStave(i).GetBarAt(bar)->FindItem(TypeCode::KeySignature, from, kBarEnd))
            return;
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        StaveBase& stave = music.GetStave(i);
        const Item* inForce = nullptr;
        for (int at = bar; at >= 0 && !inForce; --at)
            for (const Item* const item : stave.GetBarAt(at)->Items())
                if (item->TypeId() == TypeCode::KeySignature) inForce = item;
        const std::shared_ptr<Item> key =
            inForce ? inForce->Clone() : std::make_shared<KeySignature>();
        key->StorePosition(kBarEnd);
        Respacer(music, edit).PlaceItem(*stave.GetBarAt(bar)->AddItemUndoable(key, edit));
    }
    Bar& place = *music.GetSystemStave().GetBarAt(bar);
    const bool endsSection = music.GetScoreBar(bar).IsSectionEnd(kFullScore);
    if (bar > 0 && !endsSection && !place.FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd))
        Respacer(music, edit)
            .PlaceItem(*place.AddItemUndoable(std::make_shared<SpecialBarline>(BarlineType::Double),
                                              edit));
}

// Songs and sections may go on in the key of the music before them. One that is transposed gets a
// key of its own, and what follows it keeps the old one.
void SelectionEditor::SetOffKeys() {
    const SelectionRange& range = selection_.GetRange();
    if (!selection_.IsRange() || !range.ContainsSystemStave()) return;
    if (range.GetEndSr() == kBarEnd && range.GetEndBar() < music_.GetNumBars())
        RepeatKeys(music_, range.GetEndBar(), edit_);
    if (range.GetStartSr() == kBarStart && range.GetStartBar() > 0)
        RepeatKeys(music_, range.GetStartBar() - 1, edit_);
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

void SelectionEditor::TransposeKeys(const Interval& interval) {
    constexpr int octave = 24;
    if (interval.quarterTones % octave != 0) SetOffKeys();
    TransposeKeysBefore(interval);
    const SelectionRange& range = selection_.GetRange();
    for (const Target& target : GetTargets()) {
        if (target.item->TypeId() != TypeCode::KeySignature) continue;
        // The key at the end of a passage is that of the music after it.
        const bool endsPassage = selection_.IsRange() && target.item->Position() == kBarEnd &&
                                 target.bar->GetIndex() == range.GetEndBar();
        if (!endsPassage) TransposeKey(static_cast<KeySignature&>(*target.item), interval);
    }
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

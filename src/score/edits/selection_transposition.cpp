#include "core/maths.h"
#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/moved_signs.h"
#include "score/edits/selection_editor.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/whole_bars.h"
#include "score/engraving/sign_kind.h"
#include "score/lines/lines_in_progress.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <cstdlib>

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

// Symbols and lines that somebody placed move with the notes. The others find their own way beside
// them, and slurs and the like follow the heads. Pedals have nothing to do with heights.
static bool IsPlacedByHand(const Item& item) {
    return !item.IsSystemObject() && item.TypeId() != TypeCode::PedalLine &&
           StaysWhereMoved(item, PartSelection());
}

// What stands above or below the stave comes no nearer to it than usual.
static void MoveBesideNotes(Item& item, int steps, const BarEditContext& context) {
    constexpr int halfStave = 64;
    const MusicOptions& rules = item.GetBar()->GetStave().GetMusic().GetEngravingRules();
    const int usual = std::abs(item.DefaultDy(context, rules));
    auto* const line = As<Line>(item);
    const int dy = item.GetDy(context);
    const auto [lower, upper] = std::minmax({dy, line ? line->GetRhDy(context) : dy});
    int change = steps * kHalfSpace;
    if (lower > halfStave) change = std::max(change, std::min(usual - lower, 0));
    if (upper < -halfStave) change = std::min(change, std::max(-usual - upper, 0));
    item.SetDy(static_cast<int16_t>(dy + change), context);
    if (line) line->SetRhDy(static_cast<int16_t>(line->GetRhDy(context) + change), context);
}

// The notes change in every part, and so do the chords over them. Where the new key is spelled as
// its neighbour, D flat for C sharp, the chords are, too.
void SelectionEditor::TransposeChordSymbols(const Interval& interval, const ChordNames& names,
                                            const RespelledKeys& respelled) {
    const EditContext inScore(PartSelection(), edit_);
    const auto transpose = [&](auto& symbol, const BarEditContext& context) {
        const StaveState state = GetStateAt(symbol, inScore);
        if (interval.spelling == ChordEditor::Spelling::WithinKey)
            symbol.MoveWithinKey(interval.steps, state.GetDisplaySharps(), context);
        else
            symbol.MoveVertically(static_cast<int16_t>(GetSteps(interval, respelled, state) +
                                                       names.at(&symbol) -
                                                       state.GetDiatonicShift()),
                                  static_cast<int16_t>(interval.quarterTones), context);
    };
    for (const Target& target : GetTargets()) {
        const BarEditContext context = target.bar->Context(inScore);
        if (auto* text = As<Text>(target.item))
            transpose(*text, context);
        else if (auto* frame = As<GuitarFrame>(target.item))
            transpose(*frame, context);
        else if (IsPlacedByHand(*target.item))
            MoveBesideNotes(*target.item,
                            GetSteps(interval, respelled, GetStateAt(*target.item, inScore)),
                            context);
    }
}

// What stands under a key has the names of its notes.
int SelectionEditor::GetSteps(const Interval& interval, const RespelledKeys& respelled,
                              const StaveState& state) {
    const auto key = respelled.find(state.GetKeySignature());
    return interval.steps + (key == respelled.end() ? 0 : key->second);
}

// As the notes do, keys change in every part. The one of all staves stays where only some of them
// are shown.
void SelectionEditor::TransposeKey(KeySignature& key, const Interval& interval,
                                   RespelledKeys& respelled) {
    const Bar& bar = *key.GetBar();
    if (bar.GetStave().IsSystemStave() && key.Enabled().Default() && !ShowsAllStaves()) return;
    const int oldSharps = key.GetSharps(edit_);
    key.Transpose(interval.quarterTones, interval.steps,
                  bar.Context(EditContext(PartSelection(), edit_)));
    if (oldSharps == kOpenKey) return;
    const int steps = GetKeyTonic(key.GetSharps(edit_)).step - GetKeyTonic(oldSharps).step;
    constexpr int half = kStepsInOctave / 2;
    respelled[&key] = Modulo(steps - interval.steps + half, kStepsInOctave) - half;
}

bool SelectionEditor::ShowsAllStaves() const {
    const size_t shown = music_.GetParts().GetPartStaves(edit_.part).size();
    return static_cast<int>(shown) == music_.GetNumStaves();
}

// The music behind a passage keeps its keys.
SelectionEditor::RespelledKeys SelectionEditor::TransposeKeys(const Interval& interval) {
    RespelledKeys respelled;
    const SelectionRange& range = selection_.GetRange();
    const BarPlace behind = selection_.IsRange() ? GetPlaceBehind(music_, range) : BarPlace{0, 0};
    const SignsInForce signs(music_, behind, edit_);
    if (interval.quarterTones % kQuarterTonesInOctave != 0) GivePassageItsKeys();
    TransposeKeysBefore(interval, respelled);
    for (const Target& target : GetTargets()) {
        auto* key = As<KeySignature>(target.item);
        if (!key) continue;
        // The key at the end of a passage is that of the music after it.
        const bool endsPassage = selection_.IsRange() && target.item->Position() == kBarEnd &&
                                 target.bar->GetIndex() == range.GetEndBar();
        if (!endsPassage) TransposeKey(*key, interval, respelled);
    }
    if (!selection_.IsRange()) return respelled;
    signs.KeepAt(music_, behind, edit_);
    if (behind.position == 0 && behind.bar <= music_.GetNumBars())
        RemoveRepeatedSigns(music_, behind.bar - 1, edit_);
    return respelled;
}

// One that goes on in the key of the music before it, or begins in C major, has no signature of its
// own.
void SelectionEditor::GivePassageItsKeys() {
    const SelectionRange& range = selection_.GetRange();
    const int first = range.GetStartBar();
    if (!selection_.IsRange() || range.GetStartSr() != kBarStart || !range.ContainsSystemStave())
        return;
    std::shared_ptr<KeySignature> ofAll;
    std::vector<std::pair<Stave*, std::shared_ptr<KeySignature>>> ofStaves;
    for (Stave* const stave : music_.GetParts().GetPartStaves(edit_.part)) {
        const auto* const there =
            static_cast<const KeySignature*>(stave->GetBarAt(first - 1)->FindItem(
                TypeCode::KeySignature, first == 1 ? kBarStart : kBarEnd, kBarEnd));
        if (there && !there->IsOneStaffOnly()) return;
        const KeySignature* const inForce =
            stave->GetPartStateAtBar(PartSelection(), first, kBeforeBarStart).GetKeySignature();
        const KeySignature key = inForce ? *inForce : KeySignature();
        if (key.GetSharps(edit_) == kOpenKey) continue;
        const bool isOwn = key.IsOneStaffOnly() || !ShowsAllStaves();
        auto begun = std::make_shared<KeySignature>(key.GetSharps(edit_), key.IsMajor(edit_),
                                                    int16_t{0}, isOwn);
        if (isOwn)
            ofStaves.emplace_back(stave, std::move(begun));
        else
            ofAll = std::move(begun);
    }
    const EditContext inScore(PartSelection(), edit_);
    ItemPlacer placer(music_, inScore);
    if (ofAll) placer.Add(music_.GetStaveAt(0), first, std::move(ofAll));
    for (auto& [stave, key] : ofStaves)
        placer.Add(*stave, first, std::move(key));
}

// A passage from the start of a bar takes the key with it, which stands at the end of the bar
// before.
void SelectionEditor::TransposeKeysBefore(const Interval& interval, RespelledKeys& respelled) {
    const SelectionRange& range = selection_.GetRange();
    const int before = range.GetStartBar() - 1;
    if (!selection_.IsRange() || range.GetStartSr() != kBarStart || before < 0) return;
    const auto transpose = [&](const StaveBase& stave) {
        const Bar& bar = *stave.GetBarAt(before);
        Item* key = bar.FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd);
        if (!key && before == 0) // what the stave begins with
            key = bar.FindItem(TypeCode::KeySignature, kBarStart, kBarEnd);
        if (key) TransposeKey(static_cast<KeySignature&>(*key), interval, respelled);
    };
    for (int number : range.FilteredStaves(music_, edit_))
        transpose(music_.GetStave(number));
    if (!range.ContainsSystemStave()) transpose(music_.GetSystemStave());
}

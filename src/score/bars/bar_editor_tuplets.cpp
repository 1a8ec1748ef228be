// Making and removing tuplets.
#include "score/bars/bar_editor.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_base.h"

#include <climits>

// With unit 0 the tuplet takes its unit from the note or rest that starts at the position, and
// that item then becomes the first one inside it. With a given unit, first stays null and the
// whole tuplet is filled with rests.
Tuplet* BarEditor::CreateTuplet(int position, uint8_t voice, int left, int right, int unit) {
    position = FindWrittenPosition(position, voice);
    const auto start = static_cast<int16_t>(position);
    NoteRest* first = nullptr;
    if (unit == 0) {
        first = bar_.FindNoteRestItem(start, voice);
        // The duration may come only from an item that starts exactly here; without one there is
        // no unit, and no tuplet is made.
        if (!first || first->Position() != position) return nullptr;
        unit = first->GetDuration();
    }
    const HouseStyle& styles = bar_.GetStave().GetMusic().GetHouseStyle();
    return PlaceTuplet(
        std::make_shared<Tuplet>(start, voice, left, right, unit,
                                 styles.LineStyles().Find(StyleIds::LineStaffTuplet),
                                 styles.TextStyles().Find(StyleIds::TextStaffTuplets)),
        first);
}

// The start is corrected before the handover, because the other overload derives every offset from
// made->Position().
Tuplet* BarEditor::PlaceTuplet(std::shared_ptr<Tuplet> made) {
    made->StorePosition(
        static_cast<int16_t>(FindWrittenPosition(made->Position(), made->Voices())));
    return PlaceTuplet(std::move(made), nullptr);
}

Tuplet* BarEditor::PlaceTuplet(std::shared_ptr<Tuplet> made, NoteRest* first) {
    const int16_t start = made->Position();
    const int position = start;
    const uint8_t voice = made->Voices();
    const int left = made->GetLeft();
    const int right = made->GetRight();
    const int unit = made->GetUnit();
    const TupletList around = bar_.BuildTupletList(start, voice);
    const int notatedStart = around.ToNotatedOffset(position);
    // Outside, the tuplet takes the room of right units; inside, it counts left units. Three in
    // the space of two with unit 256 ends 512 after its start but holds 768.
    const int notatedEnd = notatedStart + unit * right;
    const int contextLength = bar_.GetContextNotatedLength(around);
    // It would only repeat the tuplet that it lies in.
    const bool fillsOuter = !around.IsEmpty() && notatedStart == 0 && notatedEnd == contextLength;
    // Tested before the first edit, so a refusal leaves the bar's items alone. With a context
    // length of 768, a start at 512 with unit 256 and right 2 would end at 1024 and is refused.
    if (notatedEnd > contextLength || fillsOuter) return nullptr;

    // Inside another tuplet the notated length is not the length in the bar, so the stored length
    // comes from the converted end and not from unit * right.
    const int end = around.ToBarPosition(notatedEnd);
    if (made->GetLength() != end - position) made->StoreLength(end - position);

    // The first note is taken out before the span is cleared and held by kept, so the reference in
    // first stays valid until it is back in the bar.
    std::shared_ptr<Item> kept;
    if (first)
        kept = bar_.DetachItem(*first, edit_);
    else
        SplitAt(position, voice);
    // Must be made while the old notes still stand; EndLoose comes last, when the new contents are
    // in place.
    const TiesInto ties(bar_, position, voice);
    ClearFromPosition(position, voice, end, notatedEnd, around, false);
    Tuplet* tuplet = static_cast<Tuplet*>(bar_.AddItemUndoable(std::move(made), edit_));
    if (kept) bar_.ReinsertItem(std::move(kept), edit_);
    // Built anew now that the tuplet is in the bar, so that rests are counted in its own notation.
    // With three units of 256, they run from 256 to 768 after a kept note, otherwise from 0.
    const TupletList inside = bar_.BuildTupletList(start, voice);
    FillRests(voice, inside, first ? unit : 0, left * unit);

    if (first) UpdateBeams(*first);
    NoteRest* after = bar_.FindNoteRestItem(static_cast<int16_t>(end), voice);
    if (after) UpdateBeams(*after);
    ties.EndLoose(edit_);
    return tuplet;
}

// Both ends are converted before anything is cleared, through the tuplets around this one without
// itself, since the rests that follow are written in that outer notation.
void BarEditor::RemoveTuplet(Tuplet& tuplet, bool fillWithRests) {
    const uint8_t voice = tuplet.Voices();
    const TupletList around = bar_.BuildTupletListBefore(tuplet, voice);
    const int start = around.ToNotatedOffset(tuplet.Position());
    const int end = around.ToNotatedOffset(tuplet.GetEndPosition());
    int index = bar_.Items().IndexOf(&tuplet);
    const int cleared =
        ClearVoiceSpan(index, voice, tuplet.Position(), tuplet.GetEndPosition(), INT_MAX);
    // Clearing can reach beyond the tuplet's end. That stretch gets rests in either case;
    // fillWithRests decides only about the tuplet's own span.
    FillRests(voice, around, end, cleared);
    if (fillWithRests) FillRests(voice, around, start, end);
}

bool BarEditor::MoveTupletToVoice(Tuplet& tuplet, uint8_t voice) {
    const uint8_t oldVoice = tuplet.Voices();
    const int16_t start = tuplet.Position();
    const int end = tuplet.GetEndPosition();
    TupletList there = bar_.BuildTupletList(start, voice);
    // Tuplets of the target voice that start at the same place do not hinder the move. One left
    // after this loop, or one around the tuplet in its old voice, refuses it before any edit.
    while (!there.IsEmpty() && there.Innermost().position == start)
        there.RemoveInnermost();
    if (!there.IsEmpty() || !bar_.BuildTupletListBefore(tuplet, oldVoice).IsEmpty()) return false;

    // Collected first and detached afterwards, because detaching changes the list that the loop
    // indexes. The loop stops at the first item at or past the end, so it relies on items being in
    // order of position.
    std::vector<std::shared_ptr<Item>> moved;
    const ItemList& items = bar_.Items();
    for (int i = items.IndexOf(&tuplet); i < items.Count() && items.At(i)->Position() < end; ++i) {
        Item* item = items.At(i);
        const bool isContent = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet;
        if (isContent && item->Voices() == oldVoice) moved.push_back(items.Share(item));
    }
    for (const std::shared_ptr<Item>& item : moved)
        bar_.DetachItem(*item, edit_);
    SplitAt(start, voice);
    const TiesInto ties(bar_, start, voice);
    // No tuplet is left in there, so bar positions serve as notated offsets too and end is passed
    // for both.
    ClearFromPosition(start, voice, end, end, there, true);
    for (std::shared_ptr<Item>& item : moved) {
        item->SetVoices(voice, Context());
        bar_.ReinsertItem(std::move(item), edit_);
    }
    // Only voice 1 gets rests where the tuplet was; another voice keeps a gap.
    if (oldVoice == 1) FillRests(oldVoice, there, start, end);
    ties.EndLoose(edit_);
    return true;
}

// Brackets only grow here: one at 256 with duration 128 gets 256 when the position is 512, but a
// longer one stays. Spans without a tuplet and tuplets with a fixed span are passed over.
void BarEditor::StretchBrackets(int position, const TupletList& tuplets) {
    for (const TupletSpan& span : tuplets) {
        Tuplet* tuplet = span.tuplet;
        if (tuplet && !tuplet->HasFixedSpan() &&
            tuplet->Position() + tuplet->GetDuration() < position)
            tuplet->SetDuration(position - tuplet->Position(), Context());
    }
}

// Back to the last unit, until a later note stretches them again.
void BarEditor::TrimBrackets(int position, const TupletList& tuplets) {
    // Gains one span each turn, so that a conversion goes through the outer tuplets and the
    // current one, but not those further in.
    TupletList around;
    for (const TupletSpan& span : tuplets) {
        around.Add(span);
        Tuplet* tuplet = span.tuplet;
        if (!tuplet || tuplet->HasFixedSpan() ||
            tuplet->Position() + tuplet->GetDuration() != position)
            continue;
        // Only a bracket that ends exactly at the position gets here. With three units of 256 the
        // last unit starts at the notated offset 512, which is then converted to a bar position.
        const int lastUnit = around.ToBarPosition((span.left - 1) * span.unit);
        tuplet->SetDuration(lastUnit - span.position, Context());
    }
}

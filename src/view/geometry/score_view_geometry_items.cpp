/*
 * Turns the selection, or one item, into the rectangle it takes up in the score, and tells where
 * the selection starts. A range goes to GetPassageRect, a single object to GetItemRect or, when it
 * is no item, to GetObjectRect. GetItemRect settles the stave for objects of the whole system and
 * then branches by type. The branches mostly share one scheme: x is the offset of the bar's page
 * plus GetXAt, and y comes from the centre or the edges of a stave.
 */
#include "view/geometry/score_view_geometry.h"

#include "document/score_context.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/system_item_positions.h"
#include "score/housestyle/symbol.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/page_texts.h"
#include "score/text/text_item.h"
#include "view/score_view_owner.h"

#include <cstdlib>

// --- The selection ---

ScoreRect ScoreViewGeometry::GetSelectionRect(SelectionPart part) const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    if (selection.IsEmpty()) return {};
    if (selection.IsRange()) return GetPassageRect(part);
    const Selection* const first = selection.GetFirst(part_);
    if (!first || !first->GetObject()) return {};
    // Objects of the whole system have no stave; -1 lets GetItemRect look for one.
    const int stave = first->GetStave() ? music_.GetStaveNumber(*first->GetStave()) : -1;
    const int bar = first->GetBarNumber();
    if (const Item* item = first->GetItem())
        return GetItemRect(stave, bar, *item, part == SelectionEnd, &first->GetMask());
    return GetObjectRect(stave, bar, *first->GetObject());
}

// Within one system the passage gives one rectangle. Over several, the start gives the piece up to
// the right end of the first system, the end gives the piece from the left end of the last, and
// any other part gives the union of both whole systems.
ScoreRect ScoreViewGeometry::GetPassageRect(SelectionPart part) const {
    const SelectionRange& range = music_.GetSelectionList().GetRange();
    const StaveSet staves = range.FilteredStaves(music_, part_);
    if (staves.IsEmpty()) return {};
    const int firstStave = staves.First();
    // A set that begins with a negative stave uses -1 for its lower edge too.
    const int lastStave = firstStave < 0 ? -1 : staves.Last();
    const BarPlace start = {range.GetStartBar(), range.GetStartSr()};
    const BarPlace end = {LimitBar(range.GetEndBar()), range.GetEndSr()};
    const Found first = FindBar(start.bar);
    if (!first) return {};
    int32_t x1 = GetXAt(start);
    // Pages up to the end of a long passage may not be laid out yet.
    if (part == SelectionStart && !first.system->Contains(end.bar))
        return {first.pageX + x1, GetStaveRect(firstStave, start.bar).top,
                first.pageX + first.system->GetRightX(), GetStaveRect(lastStave, start.bar).bottom};
    const Found last = FindBar(end.bar);
    if (!last) return {};

    const int32_t x2 = GetXAt(end);
    if (first.system == last.system) {
        // At the start of a line, the clef belongs to what is seen, unless the passage is short.
        const int32_t left = first.system->GetStaveLeftX();
        // With the staves' left at 100 and the start at 500, an end at 800 is short (300 against
        // 400) and keeps 500, while an end at 1000 (500 against 400) moves the left edge to 100.
        if (start.bar == first.system->GetFirstBar() && x2 - x1 > x1 - left) x1 = left;
        return {last.pageX + x1, GetStaveRect(firstStave, end.bar).top, last.pageX + x2,
                GetStaveRect(lastStave, end.bar).bottom};
    }
    if (part == SelectionEnd)
        return {last.pageX + last.system->GetStaveLeftX(), GetStaveRect(firstStave, end.bar).top,
                last.pageX + x2, GetStaveRect(lastStave, end.bar).bottom};
    return GetSystemRect(start.bar).UnitedWith(GetSystemRect(end.bar));
}

// In note input the caret comes before the selection, if the caller wants it. With nothing
// selected in this part the bar is 0, and an object that is no item counts from position 0.
BarPlace ScoreViewGeometry::GetSelectionStart(bool useCaret) const {
    const ScoreViewOwner* const owner = context_.GetViewOwner();
    if (useCaret && owner && owner->GetInputMode() == Caret::NoteInput)
        return {owner->GetCaret().bar, owner->GetCaret().position};
    const MusicSelectionList& selection = music_.GetSelectionList();
    if (selection.IsRange())
        return {selection.GetRange().GetStartBar(), selection.GetRange().GetStartSr()};
    const Selection* const first = selection.GetFirst(part_);
    const Item* const item = first ? first->GetItem() : nullptr;
    return {first ? first->GetBarNumber() : 0, item ? item->Position() : int16_t(0)};
}

// In note input the caret wins here without being asked for. A passage answers with its first
// stave, and nothing selected gives 0.
int ScoreViewGeometry::GetSelectionStave() const {
    const auto find = [this]() -> int {
        const ScoreViewOwner* const owner = context_.GetViewOwner();
        if (owner && owner->GetInputMode() == Caret::NoteInput) return owner->GetCaret().stave;
        const MusicSelectionList& selection = music_.GetSelectionList();
        if (selection.IsRange()) {
            const StaveSet staves = selection.GetRange().FilteredStaves(music_, part_);
            return staves.IsEmpty() ? 0 : staves.First();
        }
        const Selection* const first = selection.GetFirst(part_);
        return first ? first->GetStaveNumber(music_) : 0;
    };
    // The limit works from above only: with 4 staves, 6 becomes 3, but a negative stave passes
    // through.
    return std::min(find(), music_.GetNumStaves() - 1);
}

// --- Items ---

// Objects of the whole system are drawn at some of its staves.
int ScoreViewGeometry::FindStaveOfPlace(const System& system, const BitMask192& parts) const {
    const int place = parts.NextBit(0);
    for (const StaveLayout& layout : system.GetStaves())
        if (layout.systemPlace == place) return layout.index;
    // No stave has this place, so objects below the system go to the last stave and the rest to
    // the first. The system must have at least one stave.
    return place == SystemItemPositions::kBelowSystem ? system.GetStaves().back().index
                                                      : system.GetStaves().front().index;
}

// Type ids are tried first, then the As casts, and what is left gets a strip around its position,
// as high as the bar. The note and symbol branches cast without a check, so they must stay behind
// their type ids.
ScoreRect ScoreViewGeometry::GetItemRect(int stave, int bar, const Item& item, bool end,
                                         const BitMask192* parts) const {
    constexpr int32_t reach = 64; // to both sides of what is about that wide
    const Found found = FindBar(bar);
    if (!found) return {};
    const bool hangsOnStave = item.IsText() || item.IsLine() ||
                              item.TypeId() == TypeCode::SystemSymbolItem ||
                              item.TypeId() == TypeCode::RehearsalMark;
    if (stave < 0 && hangsOnStave)
        stave = FindStaveOfPlace(*found.system, parts ? *parts : BitMask192(0));
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
        return GetNoteRect(stave, bar, static_cast<const NoteRest&>(item));
    case TypeCode::BarRest:
        return GetBarRect(stave, bar);
    case TypeCode::SymbolItem:
    case TypeCode::SystemSymbolItem:
        return GetSymbolRect(stave, bar, item);
    default:
        break;
    }
    if (const auto* text = As<Text>(item)) return GetTextRect(stave, bar, *text);
    if (const auto* lyric = As<LyricItem>(item)) {
        const TextExtents size = lyric->GetStyledString().Measure(part_);
        const int32_t x = found.pageX + GetXAt({bar, item.Position()});
        const int32_t y = GetStaveCentreY(std::max(stave, 0), bar);
        return ScoreRect{x, y + size.height, x + size.width, y}.MovedBy(item.GetDx(part_),
                                                                        item.GetDy(part_));
    }
    if (const auto* line = As<Line>(item)) return GetLineRect(stave, bar, *line, end);
    if (const auto* time = As<TimeSignature>(item)) return GetTimeRect(bar, *time);
    if (const auto* mark = As<RehearsalMark>(item))
        return GetMarkRect(stave, bar, *mark, parts ? parts->NextBit(0) : 0);
    if (item.TypeId() == TypeCode::BarNumber) stave = 0;

    const ScoreRect area = GetBarRect(stave, bar);
    // An x of 1000 that includes the offset gives a strip from 936 to 1064.
    const int32_t x = found.pageX + GetXAt({bar, item.Position()}) + item.GetDx(part_);
    const int32_t dy = item.GetDy(part_);
    return {x - reach, area.top + dy, x + reach, area.bottom + dy};
}

// The box spans the chord from its top note to Notes()[0], taken as the lowest, with 16 units
// beyond each. Rests, and notes asked for without a stave, get a box 32 high around the centre.
ScoreRect ScoreViewGeometry::GetNoteRect(int stave, int bar, const NoteRest& noteRest) const {
    constexpr int32_t halfWidth = 32;
    constexpr int32_t halfNote = 16;
    const int32_t x = FindBar(bar).pageX + GetXAt({bar, noteRest.Position()});
    // A host replaces the stave passed in. The centre and the state that gives note heights must
    // come from the same stave, or the box would miss the notes.
    const Stave* const host = FindHost(noteRest, part_);
    const int32_t y = GetStaveCentreY(host ? music_.GetStaveNumber(*host) : stave, bar);
    int32_t top = 0;
    int32_t bottom = 0;
    if (noteRest.HasNotes() && stave >= 0) {
        const Stave& there = host ? *host : music_.GetStaveAt(stave);
        const StaveState& state = there.GetPartStateAtBar(part_, bar, noteRest.Position());
        top = state.GetNoteHeight(noteRest.GetTopNote());
        bottom = state.GetNoteHeight(noteRest.Notes()[0]);
    }
    // Heights of 64 and -32 around a centre of 1000 give a top of 1080 and a bottom of 952.
    return {x - halfWidth, y + top + halfNote, x + halfWidth, y + bottom - halfNote};
}

// Both symbol types come here and are read as SymbolItem. Position and stave centre give the lower
// left corner, which the offsets then move.
ScoreRect ScoreViewGeometry::GetSymbolRect(int stave, int bar, const Item& item) const {
    constexpr int32_t unknownSize = 128;
    const Symbol* const symbol = static_cast<const SymbolItem&>(item).GetSymbolDef();
    const int32_t width = symbol ? symbol->Width(part_) : unknownSize;
    const int32_t height = symbol ? symbol->Height(part_) : unknownSize;
    const int32_t x = FindBar(bar).pageX + GetXAt({bar, item.Position()}) + item.GetDx(part_);
    const int32_t y = GetStaveCentreY(std::max(stave, 0), bar) + item.GetDy(part_);
    return {x, y + height, x + width, y};
}

// The text starts from its position and its stave. The style may then replace x, y or both by
// places on the page. The text's own offsets come last, so they count from whichever place was
// chosen.
ScoreRect ScoreViewGeometry::GetTextRect(int stave, int bar, const Text& text) const {
    const Found found = FindBar(bar);
    const TextExtents size = text.GetStyledString().Measure(part_);
    int32_t left = found.pageX + GetXAt({bar, text.Position()});
    int32_t top = GetStaveCentreY(std::max(stave, 0), bar) + size.height;
    const TextStyle* const style = text.GetTextStyle();
    if (style && style->HasFlag(TextStyle::PageAligned)) {
        const ScoreRect inside = GetPageMarginRect(found.pageIndex);
        // The side can depend on the page being a left-hand one, so it is settled before it is
        // compared. What is neither right nor centred stays at the left margin.
        const TextStyle::Align side =
            FindSide(style->GetAlignment(), IsLeftHandPage(found.pageIndex));
        left = inside.left;
        if (side == TextStyle::Align::Right) left = inside.right - size.width;
        if (side == TextStyle::Align::Centre) left = inside.CentreX() - size.width / 2;
    }
    // Titles over this system set the height if there are any, else the margin does. Found is
    // tested first because its page may be null.
    if (style && style->GetSnapType() == TextStyle::Snap::PageTop)
        top = found && found.page->HasTitlesOver(*found.system)
                  ? found.page->GetTitleTop(*found.system)
                  : GetPageMarginRect(found.pageIndex).top;
    // The box has to end on the margin: with the margin at 200 and a height of 90, the top is 290
    // and the bottom 200.
    if (style && style->GetSnapType() == TextStyle::Snap::PageBottom)
        top = GetPageMarginRect(found.pageIndex).bottom + size.FullHeight();
    const ScoreRect area = {left, top, left + size.width, top - size.FullHeight()};
    return area.MovedBy(text.GetDx(part_), text.GetDy(part_));
}

// As high as the system, whose staves all show it.
ScoreRect ScoreViewGeometry::GetTimeRect(int bar, const TimeSignature& time) const {
    int16_t left = 0;
    int16_t right = 0;
    TimeSignature::FindExtent(time.MakeText(part_, music_), part_, music_.GetEngravingRules(), left,
                              right);
    const ScoreRect area = GetShownBarRect(bar);
    const int32_t x = FindBar(bar).pageX + GetXAt({bar, time.Position()});
    return {x + left, area.top, x + right, area.bottom};
}

ScoreRect ScoreViewGeometry::GetMarkRect(int stave, int bar, const RehearsalMark& mark,
                                         int place) const {
    constexpr int32_t size = 160;
    const bool isKnown = place >= 0 && place < SystemItemPositions::kPlaces;
    // An unknown place borrows the offset of place 0, which keeps the lookup in range.
    const int dy = mark.GetPlaces().GetDy(part_, isKnown ? place : 0);
    const int32_t x = FindBar(bar).pageX + GetXAt({bar, mark.Position()});
    // Below the system the offset counts downwards: 50 lowers the mark there and raises it
    // elsewhere.
    const int32_t y = GetStaveCentreY(std::max(stave, 0), bar) +
                      (place == SystemItemPositions::kBelowSystem ? -dy : dy);
    return {x, y + size, x + size, y};
}

// Over several systems only the piece in the first or the last one is measured, as end chooses;
// systems between them are not covered.
ScoreRect ScoreViewGeometry::GetLineRect(int stave, int bar, const Line& line, bool end) const {
    constexpr int32_t farFromStave = 320;
    constexpr int32_t margin = 128; // around a line that is
    const int anchor = std::max(stave, 0);
    const BarPlace endPlace = music_.PositionToBar(line.GetEnd());
    const Found first = FindBar(bar);
    const Found last = FindBar(LimitBar(endPlace.bar));
    if (!first || !last) return {};
    const int32_t x1 = first.pageX + GetXAt({bar, line.Position()}) + line.GetDx(part_);
    const int32_t x2 = last.pageX + GetXAt(endPlace) + line.GetRhDx(part_);
    if (first.system != last.system) {
        const ScoreRect area = GetStaveRect(anchor, end ? endPlace.bar : bar);
        return end ? ScoreRect{area.left, area.top, x2, area.bottom}
                   : ScoreRect{x1, area.top, area.right, area.bottom};
    }
    const int32_t dy = line.GetDy(part_);
    const int32_t y = GetStaveCentreY(anchor, bar) + dy;
    // From 320 units on, the line gets a band of its own: a centre of 1000 and an offset of 320
    // give 1448 down to 1192.
    if (std::abs(dy) >= farFromStave) return {x1, y + margin, x2, y - margin};
    // A nearer line takes the height of the stave, stretched to reach it: a stave from 1064 to 936
    // and a line at 1200 give 1200 to 936.
    const ScoreRect area = GetStaveRect(stave, bar);
    return {x1, std::max(y, area.top), x2, std::min(y, area.bottom)};
}

ScoreRect ScoreViewGeometry::GetObjectRect(int stave, int bar, const Editable& object) const {
    switch (object.TypeId()) {
    case TypeCode::Instrument: {
        // Its name, left of the system.
        const auto& staves = static_cast<const Instrument&>(object).GetStaves();
        if (staves.empty()) return {};
        // Only the first and the last stave are measured, so the list must run from top to bottom
        // for the box to cover those between.
        const ScoreRect first = GetStaveRect(music_.GetStaveNumber(*staves.front()), bar);
        const ScoreRect last = GetStaveRect(music_.GetStaveNumber(*staves.back()), bar);
        return {GetPageRect(GetPageIndexOfBar(bar)).left, first.top, first.left, last.bottom};
    }
    case TypeCode::Bar:
        // A bar names itself: its own index counts, not the bar passed in.
        return GetBarRect(stave, static_cast<const Bar&>(object).GetIndex());
    default:
        return GetBarRect(stave, bar);
    }
}

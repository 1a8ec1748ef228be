/*
 * Draws the bars of staves in passes, because notes, lines and signs of one stave can reach
 * another of the same player. DrawBars adds staves that are left out but have notes on a drawn
 * one, then forms groups. DrawTogether takes a group through collecting, placing, handing notes to
 * the lines, drawing, ending lines and finishing signs; each pass covers the whole group before
 * the next begins. The staves share one painter, so each is entered anew in a pass. Within a bar
 * the items go in order, because a running state carries changes to those behind them.
 */
#include "score/engraving/stave_drawer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/shown_rhythm.h"
#include "score/engraving/start_signs.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/stave_type.h"
#include "score/items/as.h"
#include "score/lines/lines_in_progress.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/painting/position_aids.h"
#include "score/signatures/clef.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <vector>

namespace {

// A silent movement shows what stands at its edges, nothing from within.
bool IsLeftOut(const Item& item, int bar, const BarRange& range) {
    // For a silent range of bars 5 to 8, what stands at position 0 or before in bar 5 stays, and
    // so does what stands at kBarEnd of bar 8. Rhythmic items go even there. In a range that isn't
    // tacet nothing is left out.
    const bool isAtEdge = (bar == range.first && item.Position() <= 0) ||
                          (bar == range.last && item.Position() == kBarEnd);
    return range.isTacet && (!isAtEdge || item.IsRhythmic());
}

// Adds only the count: DrawBar has already dealt with the rest itself, so this has to follow it.
void DrawSingleBarCount(const Bar& bar, MusicPainter& painter, const StaveState& state) {
    for (const Item* const item : bar.Items())
        if (const auto* rest = As<BarRest>(item)) rest->DrawCount(painter, state);
}

// What hangs on a place of the stave, and can be moved away from it.
bool HangsOnPlace(const Item& item) {
    // These two are named so that the default, which takes in lines, doesn't decide about them.
    switch (item.TypeId()) {
    case TypeCode::HighLight:
    case TypeCode::Tuplet:
        return false;
    case TypeCode::Text:
        return !As<Text>(item)->IsFootnote();
    case TypeCode::SymbolItem:
    case TypeCode::GuitarFrame:
    case TypeCode::Graphic:
        return true;
    default:
        return item.IsLine();
    }
}

// Fingerings and ornaments stand at their note, wherever that is shown.
StaveSigns::Host FindHostOfSign(const Item& item, const StaveDrawer::Stretch& stretch,
                                const PartSelection& part) {
    // An empty host means that the sign stays with its own stave. Otherwise it carries the other
    // stave's signs and the distance to it: from a stave at y 1000 to one at 1400 that is 400.
    const auto* const text = As<Text>(item);
    const bool isAtNote =
        item.TypeId() == TypeCode::SymbolItem ||
        (text && text->GetTextStyle() && GetSignKind(*text->GetTextStyle()) == SignKind::Fingering);
    if (!isAtNote || stretch.staves.empty()) return {};
    const NoteRest* const chord = item.GetBar()->FindNoteRestAt(item.Position(), item.Voices());
    const Stave* const host = chord ? FindHost(*chord, part) : nullptr;
    const DrawnStave* const there = FindDrawn(stretch.staves, host);
    return there ? StaveSigns::Host{there->signs, there->y - stretch.y} : StaveSigns::Host();
}

// Times stand below those of the whole system.
int GetXOfItem(const Item& item, const BarSpacing& spacing, const PartSelection& part,
               bool beginsSystem) {
    // Only the first bar of a system has the extra gap to take back: a stave's time at x 900 with
    // a gap of 150 moves to 750.
    const int x = spacing.GetXForPosition(part.part, item.Position(), true) + item.GetDx(part);
    const auto* const text = beginsSystem ? As<Text>(item) : nullptr;
    return text && text->IsTimeOfStave() ? x - spacing.GetExtraGapAtStartOfSystem(part.part) : x;
}

} // namespace

// A drawn stave shows its chords wherever they stand. An absent one shows just those that have a
// host on another stave.
bool StaveDrawer::Stretch::Shows(const NoteRest& chord, const PartSelection& part) const {
    return !isAbsent || FindHost(chord, part);
}

// The painter keeps one stave and one origin at a time. Call this before drawing on a stave
// whenever another may have been entered since, or the ink lands at the other's height.
void StaveDrawer::EnterStave(const Stretch& stretch, const StaveState& state) {
    painter_.SetStave(stretch.stave);
    painter_.ClearXOrigin();
    painter_.SetYOrigin(stretch.y, state.IsSmall() ? SmallStaveSize : 0);
}

// Notes and lines can go to the next staves of the same player.
static void MeetNeighbours(const StaveDrawer::Stretch& stretch, const PartSelection& part,
                           NoteEngraver& notes, LinesInProgress& lines) {
    // The notes get the staves even if this one is absent, since its chords have to find their
    // hosts. The lines then keep to the visitors and are given no neighbours.
    notes.SetStaves(*stretch.stave, stretch.staves);
    if (stretch.isAbsent) return lines.KeepToVisitors(part);
    const auto neighbour = [&](StaveSide side) {
        const Stave* const next =
            stretch.staves.empty() ? nullptr : FindNextStave(*stretch.stave, side, part);
        const DrawnStave* const drawn = FindDrawn(stretch.staves, next);
        // The distance is relative to this stave, as the lines are drawn from its own origin.
        return drawn ? LinesInProgress::Neighbour{next, drawn->y - stretch.y}
                     : LinesInProgress::Neighbour();
    };
    lines.SetNeighbours(neighbour(StaveSide::Above), neighbour(StaveSide::Below));
}

// A stave whose notes are there, but not drawn yet.
struct StaveDrawer::OpenStave {
    // The state starts before the first bar's own items, which DrawBar or DrawMultirest then go
    // through. It keeps the addresses of notes and lines, so an OpenStave must stay where it was
    // made.
    OpenStave(const Stretch& drawn, MusicPainter& painter, const EngravingStyles& styles)
        : stretch(drawn),
          state(drawn.stave->GetPartStateAtBar(styles.GetPart(), drawn.firstBar, kBeforeBarStart)),
          notes(painter, styles) {
        // Signs that the caller keeps for this stave are preferred, since other staves can place
        // theirs among them through the host. Without them the stave uses its own.
        for (const DrawnStave& each : stretch.staves)
            if (each.stave == stretch.stave && each.signs) signs = each.signs;
        notes.SetSigns(signs);
        state.SetNoteEngraver(&notes);
        state.SetLinesInProgress(&lines);
        state.SetSigns(signs);
    }

    // The height is kept with the item because the stave can change its type further on, while the
    // aids are drawn after the last bar.
    struct HangingItem {
        const Item* item;
        const Bar* bar;
        int x;
        int halfStave;
    };
    // They make way for the beams of the notes beside them.
    struct CueRest {
        NoteValue value;
        int x;
        int y;
    };

    // Only a reference: the stretches in DrawBars have to outlive the open staves.
    const Stretch& stretch;
    StaveSigns own;
    StaveSigns* signs = &own;
    DrawnStaveState state;
    LinesInProgress lines;
    NoteEngraver notes;
    std::vector<HangingItem> hanging;
    std::vector<CueRest> cueRests;
};

// Whether notes of the stave stand on the next one.
static bool HasNotesElsewhere(const StaveDrawer::Stretch& stretch, const PartSelection& part) {
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i) {
        for (const Item* const item : stretch.stave->GetBarAt(i)->Items()) {
            const auto* const noteRest = As<NoteRest>(item);
            if (noteRest && FindHost(*noteRest, part)) return true;
        }
    }
    return false;
}

// A part and the focus can leave out a stave whose notes are read on the next one. It comes along,
// at the height of that one. The staves are all that notes belong to.
static std::vector<StaveDrawer::Stretch>
AddAbsentStaves(std::span<const StaveDrawer::Stretch> drawn, const PartSelection& part,
                std::vector<DrawnStave>& staves) {
    // Without a list of staves nothing can be said about neighbours, so the stretches go on
    // unchanged. The list is taken from the first stretch and has to hold for the others, too.
    if (drawn.empty() || drawn.front().staves.empty()) return {drawn.begin(), drawn.end()};
    staves.assign(drawn.front().staves.begin(), drawn.front().staves.end());
    std::vector<StaveDrawer::Stretch> stretches;
    for (const StaveDrawer::Stretch& stretch : drawn) {
        stretches.push_back(stretch);
        for (const StaveSide side : {StaveSide::Above, StaveSide::Below}) {
            StaveDrawer::Stretch absent = stretch;
            absent.stave = FindNextStave(*stretch.stave, side, part);
            absent.isAbsent = true;
            // A stave that lies between two drawn ones is met from both sides. It is in the list
            // after the first time, so it isn't added twice.
            if (!absent.stave || FindDrawn(staves, absent.stave) ||
                !HasNotesElsewhere(absent, part))
                continue;
            staves.push_back({absent.stave, absent.y, 0});
            stretches.push_back(absent);
        }
    }
    // This waits until the list is complete: it can move in memory while it grows, and spans taken
    // earlier would point to its old place.
    for (StaveDrawer::Stretch& stretch : stretches)
        if (stretch.isAbsent) stretch.staves = staves;
    return stretches;
}

void StaveDrawer::DrawBars(std::span<const Stretch> drawn) {
    std::vector<DrawnStave> drawnAndAbsent;
    const std::vector<Stretch> stretches =
        AddAbsentStaves(drawn, styles_.GetPart(), drawnAndAbsent);
    const auto isOtherPlayer = [](const Stretch& one, const Stretch& next) {
        return one.stave->GetInstrument() != next.stave->GetInstrument();
    };
    for (auto first = stretches.begin(); first != stretches.end();) {
        // The search stops at the last stave of a player, and one step more gives the end of the
        // group. For players A, A, B it finds the second A, and the group is the first two staves.
        auto end = std::adjacent_find(first, stretches.end(), isOtherPlayer);
        if (end != stretches.end()) ++end;
        const bool areApart = std::none_of(first, end, [&](const Stretch& stretch) {
            return HasNotesElsewhere(stretch, styles_.GetPart());
        });
        // If no stave of the group has notes on another, they are drawn one by one. The next round
        // starts at the following stave and looks at what remains of the group.
        if (areApart) end = std::next(first);
        // Held by pointer, since the state inside points to its neighbours in the same object.
        std::vector<std::unique_ptr<OpenStave>> staves;
        for (; first != end; ++first)
            staves.push_back(std::make_unique<OpenStave>(*first, painter_, styles_));
        DrawTogether(staves);
    }
}

// What stands over the notes has to wait for all that visits the stave.
void StaveDrawer::DrawTogether(OpenStaves staves) {
    const auto forEach = [&](auto draw) {
        for (const std::unique_ptr<OpenStave>& stave : staves) {
            EnterStave(stave->stretch, stave->state);
            // The scope lasts for one stave in one pass, so ink goes to the outline of the stave
            // that is being drawn. An absent stave only draws.
            const InkScope ink(painter_, &stave->signs->Outline(),
                               stave->stretch.isAbsent ? InkScope::Use::OnlyDraw
                                                       : InkScope::Use::Draw);
            draw(*stave);
        }
    };
    // The outlines begin before anything is drawn, as the passes below add to them. Half the
    // height above and below the middle is the stave itself; without a type it is 0.
    for (const std::unique_ptr<OpenStave>& stave : staves) {
        EnterStave(stave->stretch, stave->state);
        const StaveType* const type = stave->state.GetStaveType();
        const int half = type ? type->Height() / 2 : 0;
        stave->signs->Outline().Begin(painter_.ConvertY(half), painter_.ConvertY(-half));
    }
    forEach([&](OpenStave& stave) { CollectBars(stave); });
    std::vector<NoteEngraver*> notes;
    for (const std::unique_ptr<OpenStave>& stave : staves)
        notes.push_back(&stave->notes);
    // Beams and stems can involve notes from several staves, so places are found for the whole
    // group at once, after the last of its bars has been collected.
    NoteEngraver::PlaceTogether(notes);
    forEach([&](OpenStave& stave) { FollowNotes(stave); });
    // The rests behind cues ask the placed notes for their beams, so they can't be drawn while
    // bars are still being collected.
    forEach([&](OpenStave& stave) {
        stave.notes.Draw();
        DrawRestsBehindCues(stave);
    });
    forEach([&](OpenStave& stave) { stave.lines.EndSystem(painter_, stave.state); });
    // Signs are finished when notes and lines of the whole group have left their ink. Only then
    // are the position aids drawn, and the bars recorded.
    forEach([&](OpenStave& stave) {
        stave.signs->Finish(painter_);
        for (const OpenStave::HangingItem& each : stave.hanging) {
            painter_.SetBar(each.bar);
            DrawPositionAids(*each.item, {each.x, each.item->GetDy(styles_.GetPart())},
                             each.halfStave, painter_);
        }
        RecordBars(stave.stretch, stave.state);
    });
    // What is painted next must not be taken for a part of the last bar.
    painter_.SetBar(nullptr);
}

void StaveDrawer::CollectBars(OpenStave& stave) {
    const Stretch& stretch = stave.stretch;
    const Bar& first = *stretch.stave->GetBarAt(stretch.firstBar);
    const Bar& last = *stretch.stave->GetBarAt(stretch.lastBar);
    const int left = first.GetSpacing().GetLayout(styles_.GetPart().part).x;
    // The lines have to know their system and neighbours before EnterStretch hands them what comes
    // from earlier bars.
    stave.lines.BeginSystem({first.GetStartPosition(), last.GetStartPosition() + last.GetLength(),
                             left, stretch.right,
                             GetStartOfKey(styles_.Rules(), stretch.left, left)});
    MeetNeighbours(stretch, styles_.GetPart(), stave.notes, stave.lines);
    EnterStretch(stretch, stave.lines);

    auto range = stretch.ranges.begin();
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i) {
        // The ranges have to be in ascending order, since this never goes back.
        while (range != stretch.ranges.end() && range->last < i)
            ++range;
        if (stretch.isAbsent) {
            DrawBar(*stretch.stave->GetBarAt(i), false, stave);
        } else if (range != stretch.ranges.end() && range->first == i && range->IsMultirest()) {
            DrawMultirest(stretch, *range, stave.state);
            // With a range of bars 5 to 8 the loop goes on at bar 9. An absent stave doesn't get
            // here: its bars are gone through one by one for the notes that stand elsewhere.
            i = range->last;
        } else {
            DrawBar(*stretch.stave->GetBarAt(i), i == stretch.firstBar, stave);
            if (range != stretch.ranges.end() && range->first == i && range->isCounted)
                DrawSingleBarCount(*stretch.stave->GetBarAt(i), painter_, stave.state);
        }
    }
}

// Needs placed notes. LookBeyond asks the lines how far their slurs run, so they get the notes of
// this system first, and the pauses are moved when the lines know the rest.
void StaveDrawer::FollowNotes(OpenStave& stave) {
    stave.notes.HandOverTo(stave.lines);
    TieIntoEndings(stave.stretch, stave.lines);
    LookBeyond(stave.stretch, stave.lines);
    stave.notes.KeepPausesOutside(stave.lines);
}

// Clicks that meet nothing else on a stave mean its bar. A single line is met as easily as five.
void StaveDrawer::RecordBars(const Stretch& stretch, const StaveState& state) {
    constexpr int leastHalfHeight = 64;
    const StaveType* const type = state.GetStaveType();
    // A stave with one line has a height of 0 and would leave nothing to click on.
    const int half = std::max(type ? type->Height() / 2 : 0, leastHalfHeight);
    const int32_t part = styles_.GetPart().part;
    int right = stretch.right;
    const auto isInMultirest = [&](int bar) {
        return std::ranges::any_of(stretch.ranges, [&](const BarRange& range) {
            return bar > range.first && bar <= range.last;
        });
    };
    // From right to left, each bar ends where the one after it begins. If bars 5 to 8 are one rest
    // and bar 9 begins at 900, bar 9 is recorded first, 8 to 6 are skipped, and bar 5 reaches to
    // 900.
    for (int i = stretch.lastBar; i >= stretch.firstBar; --i) {
        if (isInMultirest(i)) continue; // its place is that of its first bar
        const Bar& bar = *stretch.stave->GetBarAt(i);
        // The first bar takes in the clef and key before it, and never begins behind its own right
        // edge.
        const int left = i == stretch.firstBar ? std::min(stretch.left, right)
                                               : bar.GetSpacing().GetLayout(part).x;
        if (left >= right) continue;
        painter_.SetBar(&bar);
        painter_.AddRegion({.item = &bar}, {left, half, right, -half});
        right = left;
    }
}

// Chords are collected by the engraver and drawn in a later pass, while this one goes through the
// bar in order with the state.
void StaveDrawer::DrawBar(const Bar& bar, bool beginsSystem, OpenStave& stave) {
    const PartSelection& part = styles_.GetPart();
    const bool isAbsent = stave.stretch.isAbsent;
    DrawnStaveState& state = stave.state;
    if (state.GetBar() != &bar) state.SetBar(&bar);
    painter_.SetBar(&bar);
    const BarSpacing& spacing = bar.GetSpacing();
    stave.lines.AddColumns(spacing, spacing, part.part);
    for (const Item* item : bar.Items()) {
        const int x = GetXOfItem(*item, spacing, part, beginsSystem);
        const StaveSigns::Host host = FindHostOfSign(*item, stave.stretch, part);
        const auto* const chord = As<NoteRest>(item);
        // From an absent stave come chords with a host, signs that stand at such chords, and
        // lines.
        const bool isSeen =
            chord ? stave.stretch.Shows(*chord, part) : !isAbsent || host.signs || item->IsLine();
        if (!isSeen) {
            // The engraver is told of the voices that are missing here. The item still changes the
            // state, or a clef on an absent stave would not hold for the notes behind it.
            if (chord) stave.notes.LeaveOut(chord->Voices());
            item->ApplyToState(state, bar.GetIndex());
            continue;
        }
        stave.signs->SetHost(host);
        item->DrawOnStave(x, painter_, state);
        // The host holds for one item. What is added to the signs later belongs to this stave
        // again.
        stave.signs->SetHost({});
        if (isAbsent || !HangsOnPlace(*item)) continue;
        const StaveType* const type = state.GetStaveType();
        stave.hanging.push_back({item, &bar, x, type ? type->Height() / 2 : 0});
    }
    if (isAbsent) return;
    // It is static because the engraver draws it in a later pass, when this function has long
    // returned.
    static const BarRest silence;
    if (HasOnlyCues(bar, part)) stave.notes.Add(silence, {.flags = 0}, state);
    CollectRestsBehindCues(bar, stave);
}

void StaveDrawer::CollectRestsBehindCues(const Bar& bar, OpenStave& stave) {
    const StaveType* const type = stave.state.GetStaveType();
    if (type && !type->ShowRhythms) return;
    const PartSelection& part = styles_.GetPart();
    for (const auto& [position, end, value] : GetRestsBehindCues(bar, part))
        stave.cueRests.push_back(
            {value, bar.GetSpacing().GetXForPosition(part.part, position, true),
             type ? type->RestOffset(value.code, StaveType::RestPlace::Ordinary) : 0});
}

void StaveDrawer::DrawRestsBehindCues(const OpenStave& stave) {
    const Symbol& dot = styles_.GetSymbol(MusicSymbol::RhythmDot);
    for (const auto& [value, left, usualY] : stave.cueRests) {
        const Symbol& symbol = styles_.GetSymbol(MusicSymbol::Rests + value.code);
        const SymbolExtents& extents = styles_.Extents(symbol);
        const int width = styles_.Scale(extents.right, painter_.GetYSize());
        // The box of the rest at its usual height is tested against the beams, and the answer is
        // added to that height.
        const int y =
            usualY + stave.notes.ClearanceFromBeams(
                         {left, usualY + extents.top, left + width, usualY + extents.bottom});
        painter_.SetXOrigin(left, 0);
        painter_.DrawSymbol({.flags = 0}, symbol, {0, y});
        // The origin is at the rest, so x counts from its left edge. A rest 40 wide with gaps of
        // 10 and 12 has its dots at 50 and 62.
        int x = symbol.Width(styles_.GetPart()) + styles_.Rules().GetRestDotGap();
        for (int i = 0; i < value.dots; ++i, x += styles_.Rules().GetDotDotGap())
            painter_.DrawSymbol({.flags = 0}, dot, {x, y + kHalfSpace});
        painter_.ClearXOrigin();
    }
}

// All that stands in the bars, but for one rest in place of theirs.
void StaveDrawer::DrawMultirest(const Stretch& stretch, const BarRange& range,
                                DrawnStaveState& state) {
    const int32_t part = styles_.GetPart().part;
    // The first bar's spacing gives the x of all that is drawn here, even for items of the last
    // bar, because the range is shown in the room of one bar.
    const BarSpacing& first = stretch.stave->GetBarAt(range.first)->GetSpacing();
    const SystemStave& system = stretch.stave->GetMusic().GetSystemStave();
    const BarSpacing& last = stretch.stave->GetBarAt(range.last)->GetSpacing();
    const bool beginsSystem = range.first == stretch.firstBar;
    state.GetLinesInProgress()->AddColumns(first, last, part);
    const int left = first.GetXForPosition(part, kBarStart) +
                     GetRoomOfStartSigns(stretch.stave->GetMusic(), styles_.GetPart(), range.first);
    // The nearest of three limits counts: the end of the bar, a barline there and a shown clef
    // there. With 1000, 980 and 950 the rest ends at 950.
    int right = first.GetXForPosition(part, first.GetBarLength());
    // Repeats and double barlines stand before the end of their bar.
    const Item* const barline =
        system.GetBarAt(range.last)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd);
    if (barline)
        right = std::min(right,
                         first.GetXForPosition(part, kBarEnd) + barline->GetDx(styles_.GetPart()));
    const Item* const clef =
        stretch.stave->GetBarAt(range.last)->FindItem(TypeCode::Clef, kBarEnd, kBarEnd);
    if (clef && IsShownIn(*clef, styles_.GetPart()))
        right = std::min(right, first.GetXForPosition(part, kBarEnd, true) +
                                    clef->GetDx(styles_.GetPart()));
    const BarRest* rest = nullptr;
    const StaveType* typeAtRest = nullptr; // an ossia can begin behind it
    for (int i = range.first; i <= range.last; ++i) {
        const Bar& bar = *stretch.stave->GetBarAt(i);
        if (state.GetBar() != &bar) state.SetBar(&bar);
        painter_.SetBar(&bar);
        for (const Item* item : bar.Items()) {
            if (const auto* barRest = As<BarRest>(item)) {
                // The first rest stands for the whole range, and the others are passed over.
                if (rest) continue;
                rest = barRest;
                typeAtRest = state.GetStaveType();
                continue;
            }
            // Clefs and keys within a silent movement aren't drawn, but the music behind it has to
            // be read with them.
            if (IsLeftOut(*item, i, range)) {
                item->ApplyToState(state, i);
                continue;
            }
            item->DrawOnStave(GetXOfItem(*item, first, styles_.GetPart(), beginsSystem), painter_,
                              state);
        }
    }
    // The rest belongs to the first bar of the range, while the loop has left the painter at the
    // last one. If no bar has a rest, none is drawn.
    painter_.SetBar(stretch.stave->GetBarAt(range.first));
    if (rest)
        rest->DrawMultirest({left, right, range.Count(), range.isTacet}, painter_, typeAtRest);
}

/*
 * Puts one bar before the music and gives it a page of its own, on which the staves draw no lines,
 * clefs or rests. All steps after AddBars rely on the shift it causes: bar 1 is the new page, and
 * the former first bar is bar 2. Each stave changes to an empty type in bar 1 and back to its own
 * in bar 2.
 */
#include "document/title_page.h"

#include "core/text/text.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

constexpr int kTitleBar = 1;
constexpr int kFirstBar = 2; // of the music

StaveType* GetEmptyStaveType(Music& music, const EditContext& edit) {
    const String name = u"Title page";
    StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    // A type of this name is taken as it stands, so another title page adds no second one.
    if (StaveType* const type = types.FindByName(name)) return type;
    auto type = std::make_unique<StaveType>(StyleId(), name);
    type->SetStaveLines(0);
    type->KeySignatures = type->Barlines = type->InitialClef = type->Bracket = false;
    type->BarRests = type->LegerLines = false;
    return AddStyle(types, std::move(type), NewStyleId::Derive, edit);
}

bool HasNumber(const Bar& bar) {
    return std::ranges::any_of(
        bar.Items(), [](const Item* item) { return item->TypeId() == TypeCode::BarNumber; });
}

// Of parts: on the title page, and over those behind it.
void MoveNames(Bar& from, Bar& to, const EditContext& edit) {
    // Goes through a copy because the loop takes items out of the bar. The copy's pointers also
    // keep an item alive while it is in neither bar.
    for (const std::shared_ptr<Item>& item : from.Items().Copy()) {
        if (!MusicParts::IsNameText(*item)) continue;
        from.RemoveItem(*item, edit);
        to.AddItemUndoable(item, edit);
    }
}

} // namespace

bool AddTitlePage(Score& score, const EditContext& edit) {
    Music& music = score.GetMusic();
    if (music.GetNumStaves() == 0) return false;
    if (!music.AddBars(kTitleBar, 1, music.GetBarLength(kTitleBar), edit)) return false;
    BarSpacing& page = music.GetScoreBar(kTitleBar);
    page.SetBreakType(BarBreak::EndOfPage, edit);
    page.SetSectionEnd(true, edit);
    for (int sign = 0; sign < static_cast<int>(SystemStart::Count); ++sign)
        page.SetDrawsAtSystemStart(static_cast<SystemStart>(sign), false, edit);
    Bar& first = *music.GetSystemStave().GetBarAt(kFirstBar);
    MoveNames(first, *music.GetSystemStave().GetBarAt(kTitleBar), edit);
    // Otherwise the title bar would count too and the music would begin with 2. A number that the
    // bar already has goes first.
    if (!HasNumber(first)) AddHiddenNumber(first, 1, edit);
    StaveType* const empty = GetEmptyStaveType(music, edit);
    for (const auto& stave : music.Staves()) {
        StaveType* const own = stave->GetInitialStaveType();
        stave->GetBarAt(kTitleBar)->AddItemUndoable(
            std::make_shared<StaveTypeChange>(empty, kBarStart), edit);
        // A stave type holds until the next change, so without this one the music would stay
        // without lines.
        stave->GetBarAt(kFirstBar)->AddItemUndoable(
            std::make_shared<StaveTypeChange>(own, kBarStart), edit);
    }
    edit.Changes().RedrawAllStaves();
    return true;
}

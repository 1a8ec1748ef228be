#include "view/tools/transposition_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/signs_in_force.h"
#include "score/instruments/instrument.h"
#include "score/instruments/name_in_new_pitch.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::TranspositionTool,
                                           Texts::TranspositionChange,
                                           Texts::ClickToPlaceTransposition,
                                           Texts::AddTranspositionChange,
                                           Snap::Clef,
                                           false};

TranspositionTool::TranspositionTool(const PartSelection& part, ToolOwner& owner,
                                     TransposingInterval transposed, TransposingInterval concert)
    : PlacingTool(part, owner, nullptr, kTraits), transposed_(transposed), concert_(concert) {}

// How far the notes are written from where they sound, from the first bar on.
static TransposingInterval GetInterval(const Item* initial) {
    const auto* const first = static_cast<const Transposition*>(initial);
    const PartSelection score;
    if (!first) return {};
    return {static_cast<int16_t>(first->GetDiatonic(score, true)),
            static_cast<int16_t>(first->GetChromatic2(score, true))};
}

PlacingTool::Placed TranspositionTool::PlaceItem(const ToolTarget& target,
                                                 const EditContext& edit) {
    const BarPlace place = GetPlaceAfterNote(target, edit);
    StaveBase& stave = GetStave(target);
    const std::optional<BarPlace> end = GetPlaceBehindBars(target);
    std::optional<SignsInForce> signs;
    if (end) signs.emplace(target.score.GetMusic(), *end);
    const TransposingInterval before = GetInterval(FindInitial(stave, TypeCode::Transposition));
    Item* const added = Add(
        target, stave, place.bar,
        std::make_shared<Transposition>(transposed_, concert_, place.position, target.part), edit);
    if (end) signs->KeepAt(target.score.GetMusic(), *end, edit);
    // Later changes of the instrument are followed where the names are drawn.
    const TransposingInterval now = GetInterval(FindInitial(stave, TypeCode::Transposition));
    Instrument* const instrument =
        stave.IsSystemStave() ? nullptr : static_cast<Stave&>(stave).GetInstrument();
    if (!instrument || now == before) return {added};
    for (const Instrument::NameKind name : {Instrument::FullName, Instrument::ShortName})
        instrument->SetName(name,
                            NameInNewPitch(instrument->GetNameText(name, edit).GetText(),
                                           now.diat - before.diat, now.chrom2 - before.chrom2),
                            edit);
    return {added};
}

#include "view/tools/clef_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/signatures/clef.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None, Texts::Clef, Texts::ClickToPlaceClef,
                                           Texts::AddClef, Snap::Clef};

namespace {

// Steps from one clef to the other where they differ only by the figure 8 or 15, else 0.
int GetOctaves(const ClefStyle* from, const ClefStyle* to) {
    const int steps = from && to && from->CentrePos == to->CentrePos ? to->Diat - from->Diat : 0;
    return steps % kStepsInOctave == 0 ? steps : 0;
}

TransposingInterval Without(TransposingInterval interval, int steps) {
    interval.diat -= steps;
    interval.chrom2 -= steps / kStepsInOctave * kQuarterTonesInOctave;
    return interval;
}

// A guitar sounds an octave lower than a treble clef says, and has it with an 8 below or without.
// Where the clef tells the octave, the instrument no longer transposes, and the other way round:
// the notes stay where they stand, and sound as before. Null for instruments that sound as written.
std::shared_ptr<Transposition> MakeFittingTransposition(const Stave& stave,
                                                        const Transposition* now, int octaves) {
    if (octaves == 0 || !now) return nullptr;
    const PartSelection score;
    const auto get = [&](bool transposed) {
        return TransposingInterval{static_cast<int16_t>(now->GetDiatonic(score, transposed)),
                                   static_cast<int16_t>(now->GetChromatic2(score, transposed))};
    };
    const TransposingInterval fitting = Without(get(true), octaves);
    const Instrument* const player = stave.GetInstrument();
    const DefaultInstrument* const usual =
        player ? GetDefaultInstruments().FindByName(player->GetDefaultInstrumentName()) : nullptr;
    const bool isUsual =
        usual && fitting == TransposingInterval{usual->partDiat, usual->partChrom2};
    if (!(fitting == TransposingInterval{}) && !isUsual) return nullptr;
    const TransposingInterval concert = get(false);
    return std::make_shared<Transposition>(fitting, concert == get(true) ? Without(concert, octaves)
                                                                         : concert);
}

} // namespace

ClefTool::ClefTool(const PartSelection& part, ToolOwner& owner, const StyleId& style,
                   bool isRepeated)
    : PlacingTool(part, owner, nullptr, kTraits), style_(style), isRepeated_(isRepeated) {}

PlacingTool::Placed ClefTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    ClefStyle* const style = music.GetHouseStyle().ClefStyles().Find(style_);
    if (!style) return {};
    const BarPlace place = GetPlaceAfterNote(target, edit);
    StaveBase& stave = GetStave(target);
    const auto* const first = static_cast<const Clef*>(FindInitial(stave, TypeCode::Clef));
    const int octaves = GetOctaves(first ? first->GetClefStyle(PartSelection()) : nullptr, style);
    const auto clef = std::make_shared<Clef>(style, place.position, target.part);
    clef->SetNotRepeatedAtSystemStart(!isRepeated_);
    Item* const added = Add(target, stave, place.bar, clef, edit);
    if (!added) return {};
    if (added->GetBar()->GetIndex() == 0 && !stave.IsSystemStave()) {
        const auto* const now =
            static_cast<const Transposition*>(FindInitial(stave, TypeCode::Transposition));
        if (const auto fitting =
                MakeFittingTransposition(static_cast<const Stave&>(stave), now, octaves))
            ItemPlacer(target.score.GetMusic(), edit).Add(stave, 1, fitting);
    }
    const bool isShown =
        added->IsEnabledInPart(target.part, music.GetEngravingRules(), added->GetBar()->GetIndex());
    if (target.part.part != kFullScore && !isShown) return {nullptr, Texts::ClefNotShownInPart};
    return {added};
}

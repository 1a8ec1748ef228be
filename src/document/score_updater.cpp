/*
 * Runs the updates that the user chose and the score still needs, one after the other on the score
 * itself. Each step asks Wants, which joins the user's choice with the state of the file or music.
 * Rules come first, then slurs and spacings, then sounds and new parts. Steps that differ by part
 * go through all part ids with an edit context for each.
 */
#include "document/score_updater.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/edits/respacer.h"
#include "score/instruments/instrument_parts.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "texts/parts.h"

#include <algorithm>

namespace {

constexpr float kContracted = 0.95f; // of the widths that older versions gave

// Whether a slur goes over notes that stand on another stave.
bool IsOverCrossingNotes(const Stave& stave, int barIndex, const Slur& slur) {
    // Positions count from the start of the bar. A slur at 768 that lasts 512 in a bar of 1024 is
    // checked up to 1280 there; 256 are then left, and the next bar is checked from 0 to 256. Both
    // ends are included, so a slur that ends on the bar line still looks at position 0 of the next
    // bar.
    int32_t from = slur.Position();
    int32_t left = slur.GetDuration();
    for (; barIndex < static_cast<int>(stave.Bars().size()) && left >= 0; ++barIndex) {
        const Bar& bar = *stave.GetBarAt(barIndex);
        const int32_t until = from + left;
        const bool isCrossing = std::ranges::any_of(bar.Items(), [&](const auto& item) {
            const auto* chord = As<NoteRest>(item);
            return chord && item->Position() >= from && item->Position() <= until &&
                   chord->CrossStaveType() != 0;
        });
        if (isCrossing) return true;
        left -= bar.GetLength() - from;
        from = 0;
    }
    return false;
}

} // namespace

// For sounds and parts the answer comes from the music as it is now, so earlier steps can change
// it. Ask right before the step.
bool ScoreUpdater::Wants(ScoreUpdateOptions::Update update) const {
    return options_.Has(update) && !IsScoreUpToDate(update, fileVersion_, score_.GetMusic());
}

void ScoreUpdater::Update(ImportHost& host) {
    using Options = ScoreUpdateOptions;
    Music& music = score_.GetMusic();
    UpdateRules();
    // One pass serves both choices; ConvertSlurs sorts out which slurs each of them covers.
    if (Wants(Options::ConvertSlurs) || Wants(Options::ConvertSlursOnCross)) ConvertSlurs();
    if (Wants(Options::ContractSpacings)) ContractSpacings();
    if (Wants(Options::RespaceScore)) Respace();

    const EditContext edit;
    if (Wants(Options::ResetSounds)) {
        AddNewConnections(music);
        ReassignMIDIConnections(music, ChooseSounds::WhereNeeded, edit);
    } else {
        // Also reached when the user wants no reset: the device types are then accepted without
        // assigning sounds anew.
        AcceptDeviceTypes(music);
    }
    // A score that has any part besides the full score is left as it is. The progress object is a
    // temporary that lives until the call ends, so the raw pointer stays valid throughout.
    if (Wants(Options::CreateVirtualParts))
        CreatePartsForInstrumentsWithoutParts(music, {}, edit,
                                              host.ShowProgress(ResId(Texts::CreatingParts)).get());
    music.NotifyChanges(edit);
}

// Rules that older files keep as their versions drew.
void ScoreUpdater::UpdateRules() {
    using Options = ScoreUpdateOptions;
    MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    // Default options, from which the values of the newer rules are taken; rules whose update is
    // not wanted are not touched.
    const MusicOptions usual;
    const EditContext edit;
    if (Wants(Options::NewStemLengthRule)) rules.SetNewStemLengths(true, edit);
    if (Wants(Options::FixEnharmonics)) rules.SetAdjustTranspositionIfKeySigWraps(true, edit);
    if (Wants(Options::V4BeamAngleRule)) {
        rules.SetNewBeamPositionRule(true, edit);
        rules.SetMinStemLength(usual.GetMinStemLength(), edit);
        rules.SetAngledBeamThreshold(usual.GetAngledBeamThreshold(), edit);
    }
    if (Wants(Options::V4TieOptions)) {
        rules.SetTieShoulder(usual.GetTieShoulder(), edit);
        rules.SetScaleTieShoulderByLength(true, edit);
        rules.SetTieShoulderScaleFrom(usual.GetTieShoulderScaleFrom(), edit);
        rules.SetTieShoulderScaleTo(usual.GetTieShoulderScaleTo(), edit);
        rules.SetTieMaxShoulder(usual.GetTieMaxShoulder(), edit);
    }
    score_.GetMusic().NotifyChanges(edit);
}

// They find their places by the notes from now on.
void ScoreUpdater::ConvertSlurs() {
    const bool wantsOthers = Wants(ScoreUpdateOptions::ConvertSlurs);
    const bool wantsCrossing = Wants(ScoreUpdateOptions::ConvertSlursOnCross);
    const EditContext edit;
    for (const auto& stave : score_.GetMusic().Staves())
        for (int i = 0; i < static_cast<int>(stave->Bars().size()); ++i)
            for (const auto& item : stave->GetBarAt(i)->Items()) {
                auto* slur = As<Slur>(item);
                // Magnetic slurs are converted already, and bends and slides are kept as they are.
                if (!slur || slur->IsMagnetic() || slur->IsBend() || slur->IsSlide()) continue;
                // Each slur obeys just one choice: with only ConvertSlursOnCross, slurs that meet
                // no crossing notes keep their shape.
                if (IsOverCrossingNotes(*stave, i, *slur) ? wantsCrossing : wantsOthers)
                    slur->ResetShape(true, stave->GetBarAt(i)->Context(edit));
            }
    score_.GetMusic().NotifyChanges(edit);
}

void ScoreUpdater::ContractSpacings() {
    Music& music = score_.GetMusic();
    ScoreOptions& options = score_.GetScoreOptions();
    for (const int32_t part : music.GetParts().GetPartIds()) {
        const EditContext edit(part);
        // Only the full score is narrowed, to 95 percent; parts are explicitly set to 1.
        const float factor = part == kFullScore ? kContracted : 1;
        options.SetContractNoteSpacingsFactor(factor, edit);
        options.SetContractSystemSpacingsFactor(factor, edit);
        music.NotifyChanges(edit);
    }
}

void ScoreUpdater::Respace() {
    Music& music = score_.GetMusic();
    for (const int32_t part : music.GetParts().GetPartIds()) {
        const EditContext edit(part);
        // From the start of the first bar to the end of the last, once for each part, as spacing
        // belongs to the part of the edit.
        Respacer(music, edit).ResetRange({1, kBarStart}, {music.GetNumBars(), kBarEnd});
        music.NotifyChanges(edit);
    }
}

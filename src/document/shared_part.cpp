/*
 * Recognises parts whose staves belong to different instruments and gives them the name settings
 * of the full score. Larger ones also take over its page breaks and, where smaller, its stave
 * height.
 */
#include "document/shared_part.h"

#include "document/part_appearance.h"
#include "document/score.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"

#include <algorithm>

bool IsSharedPart(const Music& music, int32_t part) {
    const MusicParts::StaveList& staves = music.GetParts().GetPartStaves(part);
    // A part without staves is not shared: the test never runs then, so front() is not called on
    // an empty list.
    return std::ranges::any_of(staves, [&](const Stave* stave) {
        return stave->GetInstrument() != staves.front()->GetInstrument();
    });
}

void SetUpSharedPart(Score& score, const EditContext& edit) {
    constexpr size_t mostStavesOfPlayers = 4;
    if (!IsSharedPart(score.GetMusic(), edit.part)) return;

    ScoreOptions& options = score.GetScoreOptions();
    options.SetNameAtStart(options.GetNameAtStart(kFullScore), edit);
    options.SetNameSubsequently(options.GetNameSubsequently(kFullScore), edit);
    options.SetNameAtNewSection(options.GetNameAtNewSection(kFullScore), edit);

    const PartAppearance before = PartAppearance::ReadFromScore(score, edit.part);
    PartAppearance look = before;
    look.ShowPartNameOnFirstPage = false;
    // Four staves still count as a part for players, five do not. The smaller height wins: 7 mm in
    // the part and 5 in the score give 5, but 4 in the part stays 4.
    if (score.GetMusic().GetParts().GetPartStaves(edit.part).size() > mostStavesOfPlayers) {
        const MusicOptions& rules = score.GetMusic().GetEngravingRules();
        look.StaveHeightmm = std::min(look.StaveHeightmm, rules.GetStaveHeightmm(kFullScore));
        options.SetUseAutoPageBreaks(options.GetUseAutoPageBreaks(kFullScore), edit);
    }
    look.ApplyToScore(score, edit, &before);
}

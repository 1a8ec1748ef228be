#include "document/blank_score.h"

#include "document/paper_sizes.h"
#include "document/score.h"
#include "playback/words/default_words.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_position.h"
#include "score/bars/system_places.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/staves/system_stave.h"

#include <iterator>

namespace {

constexpr float kMarginMm = 15;

// By the number of the articulation. The last are fermatas; places without a sign change nothing.
const ArticulationMark kArticulations[] = {
    {},                 // none
    {50, 0, 0, 0},      // staccato
    {25, 0, 0, 0},      // staccatissimo
    {35, 10, 0, 0.2F},  // wedge
    {150, 10, 0, 0.4F}, // tenuto: lengthens a staccato; alone it is no longer than written
    {100, 10, 0, 0.7F}, // accent
    {100, 20, 0, 1},    // marcato
    {},
    {},
    {},
    {},
    {},                 // harmonic, plus, bowings
    {100, 0, 3, 0},     // square fermata: a long one
    {100, 0, 1.5F, 0},  // fermata
    {100, 0, 0.75F, 0}, // triangular fermata: a short one
    {},
};

void FillPlayback(PlaybackData& playback) {
    playback.options.Articulations().assign(std::begin(kArticulations), std::end(kArticulations));
    AddDefaultWords(playback);
}

} // namespace

std::unique_ptr<Score> MakeBlankScore() {
    const EditContext building;
    auto score = std::make_unique<Score>();
    Music& music = score->GetMusic();
    FillDefaultHouseStyle(music.GetHouseStyle());
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetPageLMarginmm(kMarginMm, building);
    rules.SetPageRMarginmm(kMarginMm, building);
    rules.SetRightPageLMarginmm(kMarginMm, building);
    rules.SetRightPageRMarginmm(kMarginMm, building);

    // About a space before the key and behind it; bar numbers stand over the clef.
    rules.SetPreInitKeyW(24, building);
    rules.SetPostInitsW(16, building);
    rules.SetAlignmentOfBarNumbersAtStartOfSystem(0, building);

    // The line of a held syllable keeps clear of it.
    rules.SetSpaceAfterLyric(8, building);

    // Rehearsal marks stand over the barline, tempo words behind them over the first note.
    constexpr int16_t beforeNote = -kFromBarlineToNote;
    rules.SetDefaultPosition(TypeCode::RehearsalMark, {beforeNote, 0, beforeNote, 0, 0}, building);

    // Transposing instruments read keys of up to seven accidentals.
    rules.SetAdjustTranspositionIfKeySigWraps(true, building);
    rules.SetRespellRemoteKeysInTransposingScore(true, building);

    FillPlayback(music.GetPlaybackData());
    music.GetExtras().musicTextFont.name = u"Orlan Text";
    music.GetExtras().baseTextFont.name = u"Times New Roman";

    music.AddBars(1, 1, kWholeNote, building);
    // Bars are counted from here.
    music.GetSystemStave().GetBarAt(0)->AddItem(std::make_shared<BarNumber>(0));

    PrintSettings portrait;
    portrait.Reset(PaperSizeTable::kA4Code, false);
    score->SetPrintSettings(kFullScore, portrait);
    score->GetBatchPrintSettings() = portrait;
    return score;
}

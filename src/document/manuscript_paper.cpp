#include "document/manuscript_paper.h"

#include "core/text/text.h"
#include "document/blank_score.h"
#include "document/layout_editor.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/instrument_parts.h"
#include "score/instruments/name_margins.h"
#include "score/instruments/singers.h"
#include "score/music.h"
#include "score/notes/chord_mark.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// More staves than this look better at a smaller size.
constexpr int kStavesAtFullSize = 5;
// Lines of a small band hold several bars.
constexpr int kStavesOfBand = 6;
constexpr float kBandStaveMm = 6;
// Two systems of them stand on a page. Bands with tablature and words need the smaller ones.
constexpr float kSmallStavesMm[] = {5, 4.5F, 4};
// Of a system that has the page to itself.
constexpr float kSingleSystemStavesMm[] = {6, 5.5F, 5, 4.5F, 4};
constexpr float kTinyStaveMm = 3.7F;
// Songs with an accompaniment: four systems fit on the page in spite of the words.
constexpr float kSongStaveMm = 6;
// Room for pedal marks below a system and for high notes above the next, in 1/32 spaces.
constexpr int16_t kSystemGap = 200;
// Dynamics between the stems of both hands.
constexpr int16_t kGapBetweenHands = 368;
// The lowest notes of a guitar, with the signs for the hands under them.
constexpr int16_t kGapAboveTablature = 424;
// Two verses below a stave, and chord symbols under an ending above it.
constexpr int16_t kGapBelowWords = 432;
constexpr int16_t kEndingOverChords = 284;
constexpr int16_t kTempoOverChords = 32; // higher than in other scores
// The same verses for four voices on two staves: between the stems of altos and tenors.
constexpr int16_t kGapAroundWords = 616;
constexpr int16_t kWordsBelowStems = 40; // further down than under a stave of one voice
// From the barline to a new time; other scores have less.
constexpr int16_t kGapBeforeTime = 20;
// Emptier pages keep their staves together instead of spreading them down to the foot.
constexpr float kFullEnoughToJustify = 0.65F;

constexpr int kUsualGap = 304;

int MeasureStaves(const Music& music) {
    int height = 0;
    for (const auto& stave : music.Staves())
        height += std::max<int>(kUsualGap, stave->GetBarAt(1)->GapBelowStave().Default().size);
    return height;
}

// What so many systems of that height take up, with the title.
float MeasureSystems(int systems, int system, float staveHeight) {
    constexpr float unitsOfStave = 128;
    return (systems * (system + kSystemGap) + Page::kRoomForTitle) * staveHeight / unitsOfStave;
}

float GetRoomOnPage(const MusicOptions& rules) {
    return rules.GetPageHmm(kFullScore) - rules.GetPageTMarginmm(kFullScore) -
           rules.GetPageBMarginmm(kFullScore);
}

// So that the first page, with its title, is well filled.
float FindStaveHeight(const Music& music, float fullHeight) {
    constexpr float room = 0.9F; // words and high notes take the rest
    const int staves = music.GetNumStaves();
    if (staves <= kStavesAtFullSize) return fullHeight;
    if (staves <= kStavesOfBand) return std::min(fullHeight, kBandStaveMm);
    const float page = GetRoomOnPage(music.GetEngravingRules());
    const int usual = staves * kUsualGap;
    if (MeasureSystems(2, usual, kSmallStavesMm[0]) <= page)
        for (const float height : kSmallStavesMm)
            if (MeasureSystems(2, MeasureStaves(music), height) <= page) return height;
    for (const float height : kSingleSystemStavesMm)
        if (MeasureSystems(1, usual, height) <= room * page) return height;
    return kTinyStaveMm;
}

bool IsOfFamily(const Stave& stave, const WChar* bracket) {
    const Instrument* const player = stave.GetInstrument();
    const DefaultInstrument* const entry =
        player ? GetDefaultInstruments().FindByName(player->GetDefaultInstrumentName()) : nullptr;
    return entry && entry->bracketGroup == FindBracketKind(bracket);
}

// As soprano and alto are over tenor and bass.
bool IsOverOwnStave(const Stave& stave) {
    const Music& music = stave.GetMusic();
    const int below = music.GetStaveNumber(stave) + 1;
    return below < music.GetNumStaves() &&
           music.GetStaveAt(below).GetInstrument() == stave.GetInstrument();
}

void SetGapBelow(const Stave& stave, int16_t gap, const EditContext& edit) {
    for (int bar = 1; bar <= stave.GetMusic().GetNumBars(); ++bar)
        stave.GetBarAt(bar)->SetGapBelowStave(StaveGap(gap, true), edit);
}

void MakeRoomWithinInstruments(const Music& music, const EditContext& edit) {
    const auto& staves = music.Staves();
    for (size_t i = 0; i + 1 < staves.size(); ++i) {
        if (staves[i]->GetInstrument() != staves[i + 1]->GetInstrument()) continue;
        if (staves[i + 1]->IsTablature())
            SetGapBelow(*staves[i], kGapAboveTablature, edit);
        else if (IsOfFamily(*staves[i], u"KeyboardBracket"))
            SetGapBelow(*staves[i], kGapBetweenHands, edit);
    }
}

void LowerWords(const HouseStyle& house) {
    for (const auto& style : house.TextStyles()) {
        if (!style->HasFlag(TextStyle::LyricVerse)) continue;
        EditableTypeOptions place = style->GetDefaultPosition();
        place.DefaultDy = place.DefaultDyInParts =
            static_cast<int16_t>(place.DefaultDy + kWordsBelowStems);
        style->SetDefaultPosition(place);
    }
}

// Tempo marks leave room for the chord symbols under them.
void RaiseTempo(const HouseStyle& house) {
    for (const StyleId& id : {StyleIds::TextSystemTempo, StyleIds::TextSystemMetronome}) {
        TextStyle* const style = house.TextStyles().Find(id);
        if (!style) continue;
        EditableTypeOptions place = style->GetDefaultPosition();
        place.DefaultDy = place.DefaultDyInParts =
            static_cast<int16_t>(place.DefaultDy + kTempoOverChords);
        style->SetDefaultPosition(place);
    }
}

// Singers have their words below the stave, and so their dynamics above it.
void RaiseDynamics(const HouseStyle& house) {
    if (TextStyle* const style = house.TextStyles().Find(StyleIds::TextStaffExpression)) {
        EditableTypeOptions place = style->GetDefaultPosition();
        place.DefaultDy = place.DefaultDyInParts = kDynamicsOverSinger;
        style->SetSnapType(TextStyle::Snap::AboveStave);
        style->SetDefaultPosition(place);
    }
    for (const auto& line : house.LineStyles())
        if (line->Category == LineCategory::Crescendo || line->Category == LineCategory::Diminuendo)
            line->TypeOptions.DefaultDy = line->TypeOptions.DefaultDyInParts = kHairpinsOverSinger;
}

// The staves that have words below them.
std::vector<const Stave*> FindStavesWithWords(const Music& music, bool isLeadSheet) {
    std::vector<const Stave*> found;
    const auto& staves = music.Staves();
    for (size_t i = 0; i < staves.size(); ++i) {
        if (!isLeadSheet && !IsOfFamily(*staves[i], u"SingerBracket")) continue;
        found.push_back(staves[i].get());
        if (IsOverOwnStave(*staves[i])) ++i; // its words stand above it
    }
    return found;
}

// Room for verses and chord symbols.
void MakeRoomForWords(Music& music, bool isLeadSheet, const EditContext& edit) {
    const std::vector<const Stave*> singers = FindStavesWithWords(music, isLeadSheet);
    for (const Stave* const singer : singers)
        SetGapBelow(*singer, IsOverOwnStave(*singer) ? kGapAroundWords : kGapBelowWords, edit);
    MusicOptions& rules = music.GetEngravingRules();
    if (!singers.empty() && music.GetNumStaves() > 2 &&
        rules.GetStaveHeightmm(kFullScore) > kSongStaveMm)
        rules.SetStaveHeightmm(kSongStaveMm, edit);
}

void SetStaveHeight(Music& music, float fullHeight) {
    MusicOptions& rules = music.GetEngravingRules();
    const float height = FindStaveHeight(music, fullHeight);
    if (height != rules.GetStaveHeightmm(kFullScore)) rules.SetStaveHeightmm(height, EditContext());
}

} // namespace

void FitStaves(Score& score) {
    Music& music = score.GetMusic();
    MakeRoomWithinInstruments(music, EditContext());
    KeepSystemOnPage(music, EditContext());
    FitNameMargins(music, EditContext());
}

void KeepSystemOnPage(Music& music, const EditContext& edit) {
    const MusicOptions& rules = music.GetEngravingRules();
    const float height = rules.GetStaveHeightmm(kFullScore);
    if (MeasureSystems(1, music.GetNumStaves() * kUsualGap, height) > GetRoomOnPage(rules))
        ShrinkStaves(music, edit);
}

void ShrinkStaves(Music& music, const EditContext& edit) {
    MusicOptions& rules = music.GetEngravingRules();
    const float height = rules.GetStaveHeightmm(kFullScore);
    const float fitting = FindStaveHeight(music, height);
    if (fitting >= height) return;
    rules.SetStaveHeightmm(fitting, edit);
    MoveNameMargins(music, edit); // the names of all instruments fit, too
}

void PlaceSignsAtWords(Music& music, bool isLeadSheet) {
    const std::vector<const Stave*> singers = FindStavesWithWords(music, isLeadSheet);
    if (singers.empty()) return;
    HouseStyle& house = music.GetHouseStyle();
    if (std::ranges::any_of(singers, [](const Stave* stave) { return IsOverOwnStave(*stave); }))
        LowerWords(house);
    const bool isChoir = std::ranges::all_of(
        music.Staves(), [](const auto& stave) { return IsOfFamily(*stave, u"SingerBracket"); });
    if (isChoir) RaiseDynamics(house);
    if (isLeadSheet) RaiseTempo(house);
    for (const auto& line : house.LineStyles())
        if (line->Category == LineCategory::RepeatTimeLine)
            line->TypeOptions = {0, kEndingOverChords, 0, kEndingOverChords, 0};
}

void ArrangeStaves(Score& score, bool isLeadSheet) {
    const EditContext building;
    Music& music = score.GetMusic();
    score.GetScoreOptions().SetDefaultSystemGap(kSystemGap, building);
    MakeRoomWithinInstruments(music, building);
    MakeRoomForWords(music, isLeadSheet, building);
    SetStaveHeight(music, music.GetEngravingRules().GetStaveHeightmm(kFullScore));
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(
        StaveGap(score.GetScoreOptions().GetDefaultSystemGap(kFullScore) + Page::kRoomForTitle,
                 true),
        building);
    score.GetScoreOptions().SetMinHeightToJustify(kFullEnoughToJustify, building);
    FitNameMargins(music, building);
}

void SetRulesOfNewScores(MusicOptions& rules) {
    const EditContext edit;
    rules.SetArticulationAbove(rules.GetArticulationAbove() | ChordMark::Marcato, edit);
    rules.SetArticulationInStave(rules.GetArticulationInStave() & ~ChordMark::Harmonic, edit);
    rules.SetGapBeforeTimeSig(kGapBeforeTime, edit);
}

std::unique_ptr<Score> MakeManuscriptPaper(const std::vector<String>& instruments, int bars,
                                           bool isLeadSheet) {
    const EditContext building;
    std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    SetRulesOfNewScores(music.GetEngravingRules());
    if (bars > music.GetNumBars())
        music.AddBars(music.GetNumBars() + 1, bars - music.GetNumBars(), kWholeNote, building);
    for (const String& name : instruments)
        if (const DefaultInstrument* const entry = GetDefaultInstruments().FindByName(name))
            music.GetInstruments().Create(*entry, music.GetNumStaves(), building);

    ItemPlacer(music, building)
        .Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
    if (music.GetInstruments().GetInstruments().Count() > 1)
        CreatePartsForInstrumentsWithoutParts(music, {}, building);
    PlaceSignsAtWords(music, isLeadSheet);
    ArrangeStaves(*score, isLeadSheet);
    Respacer(music, building).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd});
    return score;
}

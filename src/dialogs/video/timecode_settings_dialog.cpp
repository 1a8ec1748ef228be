/*
 * Loads the timecode options of one part and the video times of the score into controls, and
 * writes them back in one edit on OK. BuildControls sets all buttons before UpdateFields, which
 * derives from them what is enabled; later commands other than OK and Cancel run it again. Choices
 * become stored numbers by their place: the id less kFirstDisplay, the index in kFrameRates, or
 * the index in staves_.
 */
#include "dialogs/video/timecode_settings_dialog.h"

#include "core/resources/resource_number.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/commands.h"
#include "texts/video.h"

#include <algorithm>
#include <iterator>

namespace {

// The three display buttons have the ids 102 to 104 without a gap, because their stored value is
// the distance from kFirstDisplay.
enum Control {
    kDurationAtEnd = 101,
    kFirstDisplay, // timecode, seconds, tenths
    kLastDisplay = 104,
    kScoreStart = 107,
    kVideoStart,
    kVideoOffset,
    kNotOverFirstBar,
    kOverEveryBar = 123,
    kAtStartOfSystems,
    kNowhere,
    kStave = 1043,
    kStartsWithScore,
    kStartsLater,
};

// The buttons in the order of TimecodeFrameType.
constexpr int kFrameRates[] = {131, 132, 135, 136, 133, 134, 130};

// Staves that time can stand over, beside those of the score.
constexpr int32_t kTopStave = -1;
constexpr int32_t kBottomStave = 32767;

} // namespace

TimecodeSettingsDialog::TimecodeSettingsDialog(GuiWindow* parent, ScoreContext& score,
                                               const PartSelection& part)
    : GuiDialog(ResId(1910_dialog), parent), score_(score), part_(part),
      scoreStart_(*this, kScoreStart), videoStart_(*this, kVideoStart),
      videoOffset_(*this, kVideoOffset) {}

TimecodeSettingsDialog::~TimecodeSettingsDialog() = default;

void TimecodeSettingsDialog::BuildControls() {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    // Two flags make three choices. If both are set, the one for every bar wins; Store then writes
    // both anew from the buttons.
    const int place = rules.GetTimecodeAboveEveryBar(part_)     ? kOverEveryBar
                      : rules.GetTimecodeAtStartOfSystem(part_) ? kAtStartOfSystems
                                                                : kNowhere;
    CheckButton(place, true);
    CheckButton(kDurationAtEnd, rules.GetDurationAtEndOfScore(part_));
    CheckButton(kNotOverFirstBar, !rules.GetTimecodeAboveFirstBar(part_));
    // A stored value out of range shows as the nearest choice: 5 checks button 104, and OK then
    // stores 2.
    CheckButton(kFirstDisplay + std::clamp(rules.GetTimeCodeDisplay(), 0, 2), true);
    const int rate = rules.GetTimeCodeFrameRate();
    // A rate without a button leaves all of them unchecked. Store writes a rate only for a checked
    // button, so such a value survives OK.
    if (rate >= 0 && rate < static_cast<int>(std::size(kFrameRates)))
        CheckButton(kFrameRates[rate], true);
    FillStaves();
    ShowTimes();
    UpdateFields();
    CentreOnParent();
}

void TimecodeSettingsDialog::ShowTimes() {
    const VideoSettings& video = score_.GetMusic().GetPlaybackData().video;
    const ScoreDataCache& times = *score_.GetScoreDataCache();
    // The field shows the distance between the two starts. With the score at 10 seconds and the
    // video at 12 it shows 2, and StoreTimes adds it to the start again.
    const int64_t later = video.GetVideoStartTime() - video.GetScoreStartTime();
    CheckButton(later == 0 ? kStartsWithScore : kStartsLater, true);
    scoreStart_.Show(video.GetScoreStartTime(), times);
    videoStart_.Show(later, times);
    videoOffset_.Show(video.GetVideoStartOffset(), times);
}

void TimecodeSettingsDialog::FillStaves() {
    const Music& music = score_.GetMusic();
    const int32_t chosen = music.GetEngravingRules().GetTimecodeStave(part_);
    stave_ = std::make_unique<GuiComboBox>(this, nullptr, kStave);
    // Name and number are added together, so that a place in the list finds its stave. For a part
    // with staves 2 and 5, staves_ becomes -1, 2, 5, 32767.
    const auto add = [&](const String& name, int32_t stave) {
        stave_->AddString(name);
        staves_.push_back(stave);
    };
    add(ResId(Texts::TopStave), kTopStave);
    for (int i = 0; i < music.GetNumStaves(); ++i)
        if (music.GetParts().IsStaveInPart(part_.part, music.GetStaveAt(i)))
            add(StaveDisplayName(music, i, part_, false), i);
    add(ResId(Texts::BottomStave), kBottomStave);
    // The search leaves out the last entry, so a stave that isn't in the list ends there, at the
    // bottom stave, and the selection is always valid.
    const auto found = std::find(staves_.begin(), staves_.end() - 1, chosen);
    stave_->SetSelection(static_cast<int>(found - staves_.begin()));
}

void TimecodeSettingsDialog::UpdateFields() {
    // Only the first display counts frames, so the rates can be chosen only with it.
    const bool hasFrames = IsButtonChecked(kFirstDisplay);
    for (const int button : kFrameRates)
        EnableControl(button, hasFrames);
    EnableControl(kVideoStart, IsButtonChecked(kStartsLater));
}

void TimecodeSettingsDialog::Store() {
    Music& music = score_.GetMusic();
    const ScopedEdit edit(music, ResId(Texts::TimecodeAndDuration), part_.part);
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetTimecodeAboveEveryBar(IsButtonChecked(kOverEveryBar), edit);
    rules.SetTimecodeAtStartOfSystem(IsButtonChecked(kAtStartOfSystems), edit);
    rules.SetDurationAtEndOfScore(IsButtonChecked(kDurationAtEnd), edit);
    rules.SetTimecodeAboveFirstBar(!IsButtonChecked(kNotOverFirstBar), edit);
    for (int id = kFirstDisplay; id <= kLastDisplay; ++id)
        if (IsButtonChecked(id)) rules.SetTimeCodeDisplay(id - kFirstDisplay, edit);
    // StoreTimes parses with the rate that the music holds, so this has to come before it.
    for (size_t i = 0; i < std::size(kFrameRates); ++i)
        if (IsButtonChecked(kFrameRates[i]))
            rules.SetTimeCodeFrameRate(static_cast<int32_t>(i), edit);
    StoreTimes(edit); // typed in the frames that are chosen now
    if (stave_->GetSelection() >= 0) rules.SetTimecodeStave(staves_[stave_->GetSelection()], edit);
    edit.Changes().RedrawAllStaves(); // times need room over their stave
}

void TimecodeSettingsDialog::StoreTimes(const EditContext& edit) {
    const Music& music = score_.GetMusic();
    VideoSettings& video = score_.GetMusic().GetPlaybackData().video;
    const int64_t start = scoreStart_.Read(music);
    // When the video starts with the score, the text in the disabled field is ignored. Otherwise
    // the video moves along with the score: a start changed from 10 to 20 seconds with 2 in this
    // field puts the video at 22.
    const int64_t later = IsButtonChecked(kStartsLater) ? videoStart_.Read(music) : 0;
    video.SetScoreStartTime(start, edit);
    video.SetVideoStartTime(start + later, edit);
    video.SetVideoStartOffset(videoOffset_.Read(music), edit);
}

bool TimecodeSettingsDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) {
        Store();
        EndModal(true);
    } else if (id == IDCANCEL) {
        EndModal(false);
    } else {
        UpdateFields();
    }
    return false;
}

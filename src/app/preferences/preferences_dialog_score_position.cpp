#include "app/preferences/preferences_dialog_score_position.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/zoom_combo_box.h"
#include "texts/preferences.h"
#include "view/geometry/view_transform.h"

namespace {

enum Control {
    kFollow = 2171,
    kCentred = 2167,
    kAvoidTools = 2172,
    kFollowCaret = 2168,
    kWholeSystem = 2170,
    kWholePage = 2169,
    kFollowPlayback = 2090,
    kHideKeypad = 2096,
    kOwnZoom = 2106,
    kZoom = 2139,
    kLookAhead = 2151,
};

constexpr bool kReversed = true;

constexpr PreferenceBox kBoxes[] = {
    {kFollow, [](Preferences& it) -> bool& { return it.scrolling.lockView; }, kReversed},
    {kCentred, [](Preferences& it) -> bool& { return it.scrolling.keepCentred; }},
    {kAvoidTools, [](Preferences& it) -> bool& { return it.scrolling.avoidToolWindows; }},
    {kFollowCaret, [](Preferences& it) -> bool& { return it.scrolling.followCaret; }},
    {kWholeSystem, [](Preferences& it) -> bool& { return it.scrolling.snapToSystem; }},
    {kWholePage, [](Preferences& it) -> bool& { return it.scrolling.snapToPage; }},
    {kFollowPlayback, [](Preferences& it) -> bool& { return it.playback.followScore; }},
    {kHideKeypad, [](Preferences& it) -> bool& { return it.playback.showKeypad; }, kReversed},
    {kOwnZoom, [](Preferences& it) -> bool& { return it.playback.ownZoom; }},
};

} // namespace

PreferencesDialogScorePosition::PreferencesDialogScorePosition(GuiPropertySheet* sheet,
                                                               Preferences& preferences)
    : PreferencesPage(ResId(3903_dialog), sheet, Texts::ScorePositionPage, preferences, kBoxes) {}

PreferencesDialogScorePosition::~PreferencesDialogScorePosition() = default;

void PreferencesDialogScorePosition::BuildControls() {
    const PlaybackPreferences& playback = GetPreferences().playback;
    zoom_ = std::make_unique<ZoomComboBox>(this, nullptr, kZoom);
    ZoomSetting zoom;
    zoom.mode = static_cast<ZoomSetting::Mode>(playback.zoomType);
    zoom.factor = playback.zoomFactor;
    zoom_->SetZoom(zoom);
    RememberField(kZoom);
    ShowField(kLookAhead, String(playback.beatsLookAhead));
    EnableControls();
}

void PreferencesDialogScorePosition::EnableControls() {
    for (const int id : {kCentred, kFollowCaret, kAvoidTools})
        EnableControl(id, IsButtonChecked(kFollow));
    EnableControl(kZoom, IsButtonChecked(kOwnZoom));
}

bool PreferencesDialogScorePosition::OnCommand(int id, int, HWND) {
    if (id == kFollow || id == kOwnZoom) EnableControls();
    return false;
}

bool PreferencesDialogScorePosition::Apply() {
    StoreBoxes();
    PlaybackPreferences& playback = GetPreferences().playback;
    if (IsFieldChanged(kZoom)) {
        const ZoomSetting zoom = zoom_->GetZoom();
        playback.zoomType = zoom.mode;
        playback.zoomFactor = zoom.factor;
    }
    StoreNumber(kLookAhead, playback.beatsLookAhead, 0, PlaybackPreferences::kMostBeatsLookAhead);
    return true;
}

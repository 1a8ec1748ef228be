#include "app/preferences/preferences_dialog_mouse.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/sr_control.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "texts/preferences.h"
#include "view/score_view.h"

namespace {

enum Control {
    kMiddleButtonCopies = 2010, // else it does nothing
    kCreateWithKeys = 5132,
    kCreateWithMouse = 5133,
    kDragPaper = 5119,
    kDragSelects = 5112,
    kAutoVoices = 2155,
    kGhosts = 2138,
    kSnap = 2189,
    kSnapsMouse = 2142,
    kSnapsTab = 2145,
};

constexpr bool kReversed = true;

constexpr PreferenceBox kBoxes[] = {
    {kMiddleButtonCopies, [](Preferences& it) -> bool& { return it.view.ignoresMiddleButton; },
     kReversed},
    {kCreateWithMouse, [](Preferences& it) -> bool& { return it.view.createWithMouse; }, false,
     kCreateWithKeys},
    {kDragPaper, [](Preferences& it) -> bool& { return it.view.dragDragsPaper; }, false,
     kDragSelects},
    {kAutoVoices, [](Preferences& it) -> bool& { return it.view.autoVoicesInMouseInput; }},
    {kGhosts, [](Preferences& it) -> bool& { return it.view.ghostItems; }},
    {kSnapsMouse, [](Preferences& it) -> bool& { return it.view.snapsMouseInput; }},
    {kSnapsTab, [](Preferences& it) -> bool& { return it.view.snapsTabInput; }},
};

} // namespace

PreferencesDialogMouse::PreferencesDialogMouse(GuiPropertySheet* sheet, Preferences& preferences,
                                               const ScoreView* view)
    : PreferencesPage(ResId(3902_dialog), sheet, Texts::MousePage, preferences, kBoxes),
      view_(view) {}

PreferencesDialogMouse::~PreferencesDialogMouse() = default;

void PreferencesDialogMouse::BuildControls() {
    const Music usual;
    const Music& music = view_ ? view_->GetMusic() : usual;
    shownSnap_ = GetPreferences().view.snapValue;
    snap_ = std::make_unique<SrControl>(this, nullptr, kSnap, shownSnap_,
                                        music.GetTextSource().GetMusicTextFont().GetName(),
                                        RhythmTextForm::DottedNoteValue);
}

bool PreferencesDialogMouse::Apply() {
    StoreBoxes();
    const int snap = snap_->GetValue();
    if (snap > 0 && snap != shownSnap_) GetPreferences().view.snapValue = snap;
    return true;
}

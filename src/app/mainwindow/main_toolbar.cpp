#include "app/mainwindow/main_toolbar.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "view/score_view.h"

namespace {

enum class Needs { Nothing, Score, UndoStep, RedoStep, Parts };

constexpr int kControlId = 2; // in the main window
constexpr int kSeparator = -1;
constexpr int kTransposingScore = 184;
constexpr int kFocusOnStaves = 1757;

struct ToolbarButton {
    int command;
    Needs needs = Needs::Nothing;
    GuiToolbar::PictureIds pictures{};
    int tip = 0;
    BitmapButton::Kind kind = BitmapButton::kPush;
};

// From left to right. tools/draw_pictures.py draws the pictures.
constexpr ToolbarButton kButtons[] = {
    {9, Needs::Nothing, {1000_picture, 1001_picture, 1003_picture, 1002_picture}, 1607_text},
    {10, Needs::Nothing, {1028_picture, 1029_picture, 1031_picture, 1030_picture}, 1608_text},
    {11, Needs::Score, {1008_picture, 1009_picture, 1011_picture, 1010_picture}, 1610_text},
    {12, Needs::Score, {1036_picture, 1037_picture, 1039_picture, 1038_picture}, 1611_text},
    {105, Needs::UndoStep, {1020_picture, 1021_picture, 1023_picture, 1022_picture}, 1705_text},
    {106, Needs::RedoStep, {1056_picture, 1057_picture, 1059_picture, 1058_picture}, 1706_text},
    {kSeparator},
    {361, Needs::Score, {1024_picture, 1025_picture, 1027_picture, 1026_picture}, 2022_text},
    {kFocusOnStaves,
     Needs::Score,
     {1113_picture, 1114_picture, 1116_picture, 1115_picture},
     4148_text},
    {kTransposingScore,
     Needs::Score,
     {1016_picture, 1017_picture, 1019_picture, 1018_picture},
     2101_text,
     BitmapButton::kLatching},
    {2811, Needs::Parts, {3302_picture, 3303_picture, 3305_picture, 3304_picture}, 4313_text},
};

bool IsMet(Needs needs, const VellomarMainWindow& window) {
    if (needs == Needs::Nothing) return true;
    const ScoreView* const view = window.GetCurrentView();
    if (!view) return false;
    const EditHistory& history = view->GetMusic().GetHistory();
    switch (needs) {
    case Needs::UndoStep:
        return history.UndoSteps().Newest();
    case Needs::RedoStep:
        return history.RedoSteps().Newest();
    case Needs::Parts:
        return window.HasSeveralParts();
    default:
        return true;
    }
}

} // namespace

MainToolbar::MainToolbar(VellomarMainWindow& window)
    : GuiToolbar(&window, kControlId), window_(window) {
    SetOwner(&window);
    for (const ToolbarButton& button : kButtons) {
        if (button.command == kSeparator)
            AddSeparator();
        else
            AddBitmapButton(button.command, button.pictures, button.tip, true, button.kind);
    }
    Update();
}

MainToolbar::~MainToolbar() {
    ActiveViewChanged(nullptr);
}

void MainToolbar::ActiveViewChanged(ScoreView* view) {
    if (score_) score_->RemoveListener(*this);
    score_ = view ? &view->GetScore() : nullptr;
    if (score_) score_->AddListener(*this);
    SetKeyTarget(view ? static_cast<GuiWindow*>(view) : &window_);
    Update();
}

void MainToolbar::Update() {
    const ScoreView* const view = window_.GetCurrentView();
    for (const ToolbarButton& button : kButtons)
        if (button.command != kSeparator)
            EnableItem(button.command,
                       IsMet(button.needs, window_) && window_.IsCommandEnabled(button.command));
    const MusicOptions* const rules = view ? &view->GetMusic().GetEngravingRules() : nullptr;
    SetItemChecked(kTransposingScore, rules && rules->GetTransposingScore(view->GetPart()));
    SetItemChecked(kFocusOnStaves, rules && rules->GetFocusOnStaves(view->GetPart()));
}

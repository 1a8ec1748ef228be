/*
 * Keeps one pane of the status bar showing the prompt of the tool in use, refreshed when the tool,
 * the active view or its score changes.
 */
#include "app/mainwindow/status_help.h"

#include "document/score.h"
#include "gui/frame/status_bar.h"
#include "view/score_view.h"
#include "view/tools/tool.h"

StatusHelp::~StatusHelp() {
    if (score_) score_->RemoveListener(*this);
}

void StatusHelp::ActiveViewChanged(ScoreView* view) {
    // Leaving first avoids a double registration when the new view shows the same score.
    if (score_) score_->RemoveListener(*this);
    score_ = view ? &view->GetScore() : nullptr;
    if (score_) score_->AddListener(*this);
    Update();
}

void StatusHelp::ToolChanged(const Tool& tool) {
    tool_ = &tool;
    Update();
}

void StatusHelp::Update() {
    if (tool_) bar_.SetText(pane_, tool_->GetPrompt(score_));
}

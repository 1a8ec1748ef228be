#pragma once

#include "document/score_callback.h"
#include "gui/controls/owner_draw_control.h"
#include "score/parts/part_selection.h"

#include <memory>

class MusicPainter;
class Score;

// One page of a score, as large as the control allows. It follows every edit, so a dialog that
// builds or changes a score shows what comes of it.
class ScorePreview : public OwnerDrawControl, private ScoreCallback {
public:
    // The score may be null. It has to outlive the control, or be taken away by SetScore.
    ScorePreview(const PartSelection& part, EventWindow* dialog, int id, Score* score);
    ~ScorePreview() override;

    void SetScore(Score* score);
    // Pages count from 0. Without such a page nothing changes.
    void SetPage(const PartSelection& part, int page);
    int GetPage() const { return page_; }
    // After the score lost pages: shows the last that is left.
    void KeepPageInRange();

    void OnPaint(WindowPaintSurface& surface) override;

private:
    void PagesChanged(int32_t part, const PageChanges& changes) override;
    void MakePainter();

    Score* score_ = nullptr;
    PartSelection part_;
    int page_ = 0;
    std::unique_ptr<MusicPainter> painter_;
};

#pragma once

class EditContext;
class ScoreView;
class ScoreViewText;

// Hears what happens in the views.
class ScoreViewCallback {
public:
    // What the view shows changed: after an edit, which is given, or because the view moved.
    virtual void ViewChanged(ScoreView&, const EditContext* /*edit*/) {}
    virtual void TextEditStarted(ScoreView&, ScoreViewText&) {}
    virtual void TextEditEnded(ScoreView&, ScoreViewText&) {}
    virtual void TextFormatChanged(ScoreView&, ScoreViewText&) {}
    virtual void ViewModeChanged(ScoreView&, int /*mode: ScoreView::Mode*/) {}

protected:
    ~ScoreViewCallback() = default;
};

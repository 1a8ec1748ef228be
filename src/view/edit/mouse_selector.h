#pragma once

#include "gui/key_code.h"
#include "layout/place_finder.h"
#include "view/geometry/score_rect.h"

class EditContext;
class Music;
class MusicSelectionList;
class ScoreView;
struct HitObject;

// What clicks, double clicks and the rubber band select.
class MouseSelector {
public:
    explicit MouseSelector(ScoreView& view);

    // In the edit that is open, or, without one, in an edit of its own.
    void Click(const HitObject& hit, KeyCode keys, const EditContext* edit);
    // The passage between the two places, when the box reaches over whole staves; else the objects
    // that the box touches.
    void SelectBox(const FoundPlace& anchor, const FoundPlace& corner, const ScoreRect& box,
                   const EditContext& edit);
    // A passage in one bar grows to its system; a chord gets all its notes selected.
    void DoubleClick(const HitObject& hit, KeyCode keys);
    void ExtendToWholeScore(KeyCode keys);

private:
    void SelectAlone(const HitObject& hit, const EditContext& edit);
    void SelectBar(const HitObject& hit, const EditContext& edit);
    void ExtendTo(const HitObject& hit, const EditContext& edit);
    void TogglePart(const HitObject& hit, const EditContext& edit);
    void ToggleStave(const HitObject& hit, const EditContext& edit);
    bool IsInPassage(const HitObject& hit) const;
    int GetHeightOfStave(const FoundPlace& place) const;
    void SelectSystem(int bar, KeyCode keys);

    ScoreView& view_;
    Music& music_;
    MusicSelectionList& selection_;
};

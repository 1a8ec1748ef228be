#pragma once

#include "platform/types.h"
#include "view/edit/hit_object.h"
#include "view/geometry/score_rect.h"

#include <vector>

class EditContext;
class ScoreView;

// Draws how loud notes were played live, across the bars over a stave that show it.
class VelocityStroke {
public:
    explicit VelocityStroke(ScoreView& view) : view_(view) {}

    // False when there is no such bar at the point, which is one of the row of pages.
    bool Begin(POINT at);
    HitObject GetChord() const; // whose bar was pressed
    // The first bar can be one of several selected chords: they all get its velocity.
    void Press(const EditContext& edit);
    void MoveTo(POINT at, const EditContext& edit);
    // Moves all bars of the stave up or down.
    void MoveBarsTo(POINT at, const EditContext& edit);

private:
    struct Velocity {
        HitObject chord;
        ScoreRect area; // as high as the loudest
    };
    const Velocity& GetPressed() const;
    bool IsSelected(const Velocity& velocity) const;
    void Set(const HitObject& chord, int value, const EditContext& edit) const;

    ScoreView& view_;
    std::vector<Velocity> velocities_; // of the stave and system where the stroke began
    POINT last_{};
};

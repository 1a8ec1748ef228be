#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "score/playback/hit_point_list.h"

class ScoreContext;

// The hit points of a score as a grid, in the order of their times. It changes a copy of them.
class HitPointListControl : public VellomarListViewControl {
public:
    HitPointListControl(EventWindow* dialog, int id, const ScoreContext& score);

    const HitPointList& GetPoints() const { return points_; }
    void AddPoint(); // at the start, with a name of its own
    void DeleteSelected();
    void DeleteAll();
    void ShiftAll(int64_t time);

protected:
    void CellEdited(const String& text, int row, int column, intptr_t value) override;

private:
    String TimeText(int row) const;
    void ShowPoints();

    const ScoreContext& score_;
    HitPointList points_;
};

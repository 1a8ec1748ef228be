/*
 * Edits a copy of the score's hit points. What changes times or the number of points goes to
 * points_ first, and ShowPoints then builds all rows anew, so a row number is also an index into
 * points_. An open cell is committed or cancelled before the other methods change the list, as its
 * row could name another point afterwards.
 */
#include "dialogs/video/hit_point_list_control.h"

#include "dialogs/video/time_field.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "texts/tool_windows.h"
#include "texts/video.h"

namespace {

// The values are column numbers, so they follow the order of kColumns.
enum Column { Time, Location, Name };

const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::Time, 90, ListCellKind::Text},
    {Texts::PlaceColumn, 70, ListCellKind::Plain},
    {Texts::HitPointNameColumn, 300, ListCellKind::Text},
};

} // namespace

HitPointListControl::HitPointListControl(EventWindow* dialog, int id, const ScoreContext& score)
    : VellomarListViewControl(dialog, id, nullptr, kColumns, false), score_(score),
      points_(score.GetMusic().GetPlaybackData().video.GetHitPoints()) {
    ShowPoints();
}

String HitPointListControl::TimeText(int row) const {
    return score_.GetScoreDataCache()->FormatScoreTime(points_.At(row).Time, false);
}

void HitPointListControl::ShowPoints() {
    ScoreDataCache& times = *score_.GetScoreDataCache();
    ClearItems();
    for (int row = 0; row < points_.Count(); ++row) {
        const PlayPosition place = times.ScorePositionOfTime(points_.At(row).Time);
        InsertItem(row, row);
        SetItemText(row, Time, TimeText(row));
        SetItemText(row, Location, times.BarBeatText(place.bar, place.position));
        SetItemText(row, Name, points_.At(row).Name);
    }
}

void HitPointListControl::AddPoint() {
    CommitEdit();
    // The row comes from Insert, as the list decides where a point at time 0 stands among the
    // others.
    const int row = points_.Insert({0, points_.NextDefaultName()});
    ShowPoints();
    SelectCell(row, Time);
}

void HitPointListControl::DeleteSelected() {
    CancelEdit();
    const std::vector<int> rows = GetSelectedRows();
    if (rows.empty()) return;
    points_.Erase(rows.front());
    ShowPoints();
}

void HitPointListControl::DeleteAll() {
    CancelEdit();
    points_ = HitPointList();
    ShowPoints();
}

void HitPointListControl::ShiftAll(int64_t time) {
    CommitEdit();
    points_.ShiftAll(time);
    ShowPoints();
}

void HitPointListControl::CellEdited(const String& text, int row, int column, intptr_t) {
    if (column == Name) return points_.SetName(row, text);
    // A text can be shorter than its time: what was only looked at stays.
    if (text == TimeText(row)) return;
    // A new time can move the point to another row, and the selection follows it. With points at
    // 1, 2 and 3 seconds, setting the first to 2.5 makes it row 1.
    const int moved = points_.SetTime(row, ParseScoreTime(text, score_.GetMusic()));
    ShowPoints();
    SelectCell(moved, Time);
}

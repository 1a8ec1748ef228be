#pragma once

#include "dialogs/style_list_control.h"
#include "score/housestyle/style_id.h"

#include <vector>

class LineStyle;

// The line styles of a score, each drawn as a line: those of staves, or those of the whole system.
class LineStyleListControl : public StyleListControl {
public:
    LineStyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                         Music& music, bool isForStaves);

    void Fill(); // again, after the styles changed
    LineStyle* GetSelectedStyle() const;
    void SelectStyle(const StyleId& id); // nothing for another one

private:
    void AddRow(const StyleId& id);
    void DrawEntry(MusicPainter& painter, int row, int width, int height) override;

    const bool isForStaves_;
    std::vector<StyleId> ids_;
};

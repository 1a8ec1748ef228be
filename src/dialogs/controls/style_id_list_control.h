#pragma once

#include "dialogs/controls/style_list_control.h"
#include "score/housestyle/style_id.h"

#include <vector>

// A list of the entries of a house style, which their identifiers name.
class StyleIdListControl : public StyleListControl {
public:
    using StyleListControl::StyleListControl;

    void AddStyleId(int row, const StyleId& id);
    StyleId GetStyleId(int row) const; // not set: there is no such row
    void SelectStyleId(const StyleId& id); // one that is not there leaves the selection
    void ClearItems() override;

protected:
    virtual void DrawStyle(MusicPainter& painter, const StyleId& id, int width, int height) = 0;

private:
    void DrawEntry(MusicPainter& painter, int row, int width, int height) final;

    std::vector<StyleId> ids_; // of the rows
};

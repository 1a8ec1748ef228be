#pragma once

#include "gui/controls/owner_draw_control.h"

class StaveType;

class TabbedStaveControlCallback {
public:
    virtual void TabStringClicked(int string) = 0;

protected:
    ~TabbedStaveControlCallback() = default;
};

// The strings of a tablature stave, the lowest at the bottom, each with the note that it sounds
// when it is open.
class TabbedStaveControl : public OwnerDrawControl {
public:
    // The callback may be null.
    TabbedStaveControl(EventWindow* dialog, int id, const StaveType& type,
                       TabbedStaveControlCallback* callback);

    void SetStaveType(const StaveType& type); // after changes of its strings, too
    void SelectString(int string);

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;

private:
    int GetStringCount() const;
    int GetBottom() const; // of the lowest string's place, in pixels

    const StaveType* type_;
    TabbedStaveControlCallback* callback_;
    int selected_ = 0;
};

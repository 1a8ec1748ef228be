#pragma once

#include "layout/place_finder.h"

class MusicPainter;
class Tool;
struct PartSelection;
struct ToolClick;

// A shadow of the note or rest that a click would enter, under the pointer.
class GhostNote {
public:
    // True when it is to be drawn again.
    bool Update(const Tool& tool, const ToolClick& click);
    bool Clear();
    void Draw(MusicPainter& painter, int pageIndex) const;

private:
    enum : int { kRest = -1, kBarRest = -2 };
    struct Shadow {
        int page;
        int x;
        int y;
        int noteStyle; // of a notehead; kRest, kBarRest
        int durationCode;
        bool operator==(const Shadow&) const = default;
    };
    bool Set(std::optional<Shadow> shadow);

    std::optional<Shadow> shadow_;
};

#pragma once

#include "layout/place_finder.h"

#include <memory>

class Item;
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
    struct Place {
        int page;
        int stave;
        int bar;
        int16_t position;
        int steps; // above the middle of the stave
        int y;     // of that middle, on the page
        bool operator==(const Place&) const = default;
    };
    Place place_{};
    std::shared_ptr<Item> item_; // null: none is shown
};

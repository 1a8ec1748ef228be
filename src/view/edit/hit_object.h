#pragma once

class Bar;
class Editable;
class Item;
class StaveBase;
struct DrawnRegion;

// What the mouse is on: an object of the score, and which part of it (a bit of the masks by which
// parts are selected).
struct HitObject {
    Editable* object = nullptr; // null: nothing
    StaveBase* stave = nullptr;
    Bar* bar = nullptr;
    int part = 0;

    HitObject() = default;
    explicit HitObject(const DrawnRegion& region);
    HitObject(Editable& hit, StaveBase* ofStave, Bar* inBar, int hitPart)
        : object(&hit), stave(ofStave), bar(inBar), part(hitPart) {}

    explicit operator bool() const { return object != nullptr; }
    int TypeId() const;    // -1: nothing
    Item* GetItem() const; // null when it is no item of a bar
};

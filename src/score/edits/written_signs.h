#pragma once

#include <memory>
#include <vector>

class EditContext;
class Item;
class StaveBase;

// What is written for the players rather than for what sounds: chord symbols, and slashes, whose
// place on the stave means no pitch. Collected before an edit that gives a stave another clef or
// transposition, the chords are named anew after it, and the slashes stand where they stood.
class WrittenSigns {
public:
    void Collect(const StaveBase& stave, int firstBar, int lastBar);
    void Write(const EditContext& edit) const;

private:
    struct Sign {
        std::shared_ptr<Item> item;
        int steps; // sounding minus written
        int quarterTones;
        int middleStep;
    };
    static Sign Read(std::shared_ptr<Item> item);

    std::vector<Sign> signs_;
};

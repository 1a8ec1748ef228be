#pragma once

#include <memory>
#include <vector>

class GuitarFrame;

// Chord diagrams to choose from, each once. They are no users of their styles, which can be deleted
// meanwhile: whoever takes one takes a copy.
class GuitarFrameList {
public:
    using Entries = std::vector<std::shared_ptr<GuitarFrame>>;

    int Count() const { return static_cast<int>(frames_.size()); }
    bool IsEmpty() const { return frames_.empty(); }
    GuitarFrame& operator[](int index) const { return *frames_[index]; }
    Entries::const_iterator begin() const { return frames_.begin(); }
    Entries::const_iterator end() const { return frames_.end(); }

    int Find(const GuitarFrame& frame) const;     // the first that looks like it; -1 for none
    bool Add(std::shared_ptr<GuitarFrame> frame); // false when there is an equal one
    // Of shapes that differ only in strings that are left out, the fullest stays.
    void AddFullest(std::shared_ptr<GuitarFrame> frame);
    void Prepend(std::shared_ptr<GuitarFrame> frame);
    void Clear() { frames_.clear(); }

private:
    Entries frames_;
};

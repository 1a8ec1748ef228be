#pragma once

#include "score/clipboard/paster.h"
#include "score/selection/selection_range.h"

// Fills the selected passage with copies: side by side when a passage was copied, and on all its
// staves.
class PassageFiller {
public:
    PassageFiller(Music& music, const CopiedMusic& copied, const EditContext& edit);

    // From its start on. False when a copy was refused; others may have been made by then.
    bool Fill(const Paster::Target& first, ProgressCallback* progress = nullptr);
    int GetRefusal() const { return refusal_; } // the text that says why
    // What the copies of a passage cover: it can be more than was selected.
    const SelectionRange& GetFilled() const { return filled_; }
    // All copies of what was picked.
    const std::vector<std::shared_ptr<Item>>& GetPicked() const { return picked_; }

private:
    size_t GetHeight() const; // in staves
    void AddCopy(const Paster::Target& target, const std::vector<int>& staves);

    Music& music_;
    const CopiedMusic& copied_;
    const EditContext& edit_;
    const SelectionRange range_;
    SelectionRange filled_;
    int refusal_ = 0;
    std::vector<std::shared_ptr<Item>> picked_;
};

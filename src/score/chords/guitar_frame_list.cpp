/*
 * Keeps chord diagrams in order and takes them out of the users of their styles on entry; the ways
 * in differ in what they compare first.
 */
#include "score/chords/guitar_frame_list.h"

#include "score/chords/guitar_frame.h"

#include <algorithm>

int GuitarFrameList::Find(const GuitarFrame& frame) const {
    const auto found = std::find_if(frames_.begin(), frames_.end(),
                                    [&](const auto& each) { return each->LooksLike(frame); });
    return found == frames_.end() ? -1 : static_cast<int>(found - frames_.begin());
}

bool GuitarFrameList::Add(std::shared_ptr<GuitarFrame> frame) {
    if (Find(*frame) >= 0) return false;
    frame->SetUsesStyles(false);
    frames_.push_back(std::move(frame));
    return true;
}

void GuitarFrameList::AddFullest(std::shared_ptr<GuitarFrame> frame) {
    const bool isCovered = std::any_of(frames_.begin(), frames_.end(), [&](const auto& each) {
        return each->ContainsShape(*frame);
    });
    // Past this point no entry contains the new shape, so those that it contains can go without
    // losing the fullest.
    if (isCovered) return;
    std::erase_if(frames_, [&](const auto& each) { return frame->ContainsShape(*each); });
    frame->SetUsesStyles(false);
    frames_.push_back(std::move(frame));
}

// Unlike Add, compares nothing; the indexes of the entries already there go up by one.
void GuitarFrameList::Prepend(std::shared_ptr<GuitarFrame> frame) {
    frame->SetUsesStyles(false);
    frames_.insert(frames_.begin(), std::move(frame));
}

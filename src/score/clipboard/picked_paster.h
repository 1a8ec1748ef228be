/*
 * Pastes single picked items on top of what CopyWriter offers, and reports into a result that the
 * caller owns.
 */
#pragma once

#include "score/clipboard/copy_writer.h"
#include "score/clipboard/paster.h"

#include <unordered_set>

// Writes notes and signs that were picked one by one.
class PickedPaster : CopyWriter {
public:
    // Target and result are kept as references, so both have to outlive this object.
    PickedPaster(Music& music, const EditContext& edit, const Paster::Target& to,
                 Paster::Result& result)
        : CopyWriter(music, edit, to.keepsFingering), to_(to), result_(result) {}

    // The start in the result has to be set before the call, since all positions are reckoned from
    // it.
    void Paste(const CopiedMusic& copied, const PasteRoom& room, ProgressCallback* progress);

private:
    bool PasteEntry(const PasteSelection& entry, int stave, int32_t start);
    void PasteBarRest(Stave& stave, const BarPlace& place);
    void PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start);
    Item* AddSign(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy);
    void RemoveSignsLike(const Item& copy, Bar& bar);

    const Paster::Target& to_;
    Paster::Result& result_;
    // Compared by address alone, to spare them when a later entry removes signs of its kind.
    std::unordered_set<const Item*> signs_; // that were pasted
};

/*
 * Keeps a stack of the tuplets around the current item, so items must come in order of position.
 */
#include "transcription/open_tuplets.h"

#include "score/signatures/tuplet.h"
#include "transcription/pending_item.h"

void OpenTuplets::Enter(const PendingItem& item) {
    while (!open_.empty() && item.position >= open_.back().end)
        open_.pop_back();
    const auto* tuplet = As<Tuplet>(item.GetItem());
    if (!tuplet) return;
    open_.push_back({tuplet, item.position + tuplet->GetLength()});
}

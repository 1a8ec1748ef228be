#pragma once

#include "arranging/arrange_result.h"
#include "transcription/pending_item_list.h"

#include <cstdint>
#include <optional>
#include <vector>

class PasteSelection;
struct CopiedMusic;

// Takes copied music apart into streams: lines of single notes, each with all other signs of its
// voice. Of a chord the first one gets the highest note. What tells all players the tempo is kept
// apart.
class StreamSplitter {
public:
    // Fine, one of the questions, or NothingToArrange.
    ArrangeResult Run(const CopiedMusic& copied);

    std::vector<PendingItemList>& GetStreams() { return streams_; }
    const std::vector<PendingItemList>& GetStreams() const { return streams_; }
    const PendingItemList& GetTempo() const { return tempo_; }

private:
    struct Slot { // a voice of a stave
        int count = 0;
        int first = 0;
    };

    void CountStreams(const CopiedMusic& copied);
    void Fill(const CopiedMusic& copied);
    // Length: of a chord or rest in a tuplet.
    void Insert(const PasteSelection& entry, int stave, std::optional<int32_t> length = {});
    bool HasThinSecondVoice() const;

    std::vector<Slot> slots_;
    std::vector<PendingItemList> streams_;
    PendingItemList tempo_;
};

#pragma once

#include "score/clipboard/copy_writer.h"

#include <climits>
#include <span>

class Line;
class PasteRoom;
class StaveBase;

// Writes a copied passage to where there is room for it.
class PassagePaster : CopyWriter {
public:
    PassagePaster(Music& music, const CopiedMusic& passage, const EditContext& edit,
                  bool keepsFingering)
        : CopyWriter(music, edit, keepsFingering), passage_(passage) {}

    struct Target {
        int32_t start; // in the score
        // The same was pasted on staves above: what all staves share is there already.
        bool isForFurtherStaves = false;
        int headBar = 0;           // begins the piece, whose titles come once; 0: all come
        int songBar = 0;           // the same of the song there
        bool isWithinSong = false; // where no titles have room
    };
    // False when a tuplet found no room.
    bool Paste(const PasteRoom& room, const Target& to, ProgressCallback* progress);
    // A passage of the whole system, to where it was; the bars there are empty now, and may have
    // another length.
    void PutBack();

private:
    using Entries = std::span<const PasteSelection>;
    bool IsWholeBar(const PasteSelection& entry) const;
    bool PasteWholeBar(Entries entries, int stave, int32_t start);
    bool PasteEntry(const PasteSelection& entry, int stave, int32_t start);
    BarPlace FindPlace(const PasteSelection& entry, int32_t start) const;
    void PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start);
    void EndLooseTies(const PasteSelection& entry, const Stave& stave, int32_t start);
    std::shared_ptr<Item> CloneItem(const PasteSelection& entry) const;
    void Add(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy);
    void EndOctaveLinesOver(const StaveBase& stave, int source);
    void InterruptLinesOver(const StaveBase& stave, int source);
    bool JoinOctaveLine(const Line& copy, const Bar& bar);

    const CopiedMusic& passage_;
    Target to_{};
    // In its own score. Music that is put back goes on behind them.
    int32_t end_ = INT32_MAX; // of its last note
    int32_t selectedEnd_ = INT32_MAX;
};

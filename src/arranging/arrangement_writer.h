#pragma once

#include "arranging/stream_assignment.h"
#include "score/edit_context.h"
#include "score/music.h"

#include <cstdint>
#include <memory>
#include <span>

class Item;
class NoteRest;
class PendingItem;
class PendingItemList;
class ProgressCallback;
class Stave;
class Tuplet;

// Writes streams into the staves that play them: notes with their marks, tuplets, texts and lines.
class ArrangementWriter {
public:
    // The streams' music, from its first place to its last, comes to stand from the target on.
    ArrangementWriter(Music& music, const EditContext& edit, BarPlace target, int32_t earliest,
                      int32_t latest);

    // Bunched streams fill the gaps of theirs. False when the user stopped it: what was written
    // stays.
    bool Write(std::span<const StreamAssignment> assignments, ProgressCallback* progress);
    // For all staves, where the score doesn't say it yet.
    void WriteTempo(const PendingItemList& tempo);

private:
    void ClearVoice(Stave& stave, int voice);
    void ClearBar(Bar& bar, int voice, int from, int to);
    void WriteStream(const StreamAssignment& assignment);
    // Whether notes may be written there: bunched streams take only what is free.
    bool HasRoom(const StreamAssignment& assignment, int32_t start, int32_t end) const;
    bool HasRoom(const StreamAssignment& assignment, const PendingItem& chord) const;
    bool HasRoomForNext(const StreamAssignment& assignment, const PendingItem& chord) const;
    bool WriteTuplet(const StreamAssignment& assignment, const Tuplet& tuplet, int32_t start);
    void WriteChord(const StreamAssignment& assignment, const PendingItem& event);
    void EndTies(const StreamAssignment& assignment, int32_t end);
    bool HasRoomForSign(const Stave& stave, const Item& sign, int32_t start) const;
    void WriteSign(const StreamAssignment& assignment, int32_t start, std::shared_ptr<Item> sign);

    Music& music_;
    EditContext edit_;
    int32_t offset_; // from the streams' positions to those of the score
    int32_t start_;  // in the score
    int32_t end_;
};

#pragma once

#include "score/editable.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class Bar;
class BarSpacing;
class Item;
class Music;
class NoteRest;

// What a stave and the system stave have in common: one Bar for every entry of the score's bar
// list. Entry 0 is the zero-length place before the first real bar; it holds the initial clef and
// key.
class StaveBase : public Editable {
public:
    explicit StaveBase(Music& music);
    ~StaveBase() override;

    Music& GetMusic() const { return music_; }
    bool IsSystemStave() const { return TypeId() == TypeCode::SystemStave; }

    int GetNumBarEntries() const { return static_cast<int>(bars_.size()); }
    Bar* GetBarAt(int index) const { // null past the end
        return static_cast<unsigned>(index) < bars_.size() ? bars_[index].get() : nullptr;
    }
    const std::vector<std::shared_ptr<Bar>>& Bars() const { return bars_; }

    // Without undo, while a score is built or read.
    Bar* AppendBar(std::shared_ptr<Bar> bar);
    // The score's bar list changes first; bars find their BarSpacing by index.
    void InsertBars(int first, std::vector<std::shared_ptr<Bar>> bars, const EditContext& edit);
    void RemoveBars(int first, int count, const EditContext& edit);

    // Notes and rests across bars. The bar where the search ended is handed back.
    NoteRest* FindNextNoteRest(const Item* after, uint8_t voices, bool rhythmOnly,
                               int& barIndex) const;
    NoteRest* FindPrevNoteRest(const Item* before, uint8_t voices, bool rhythmOnly,
                               int& barIndex) const;
    NoteRest* FindNoteRestBefore(int16_t position, uint8_t voices, int& barIndex) const;
    NoteRest* FindNoteRestFrom(int16_t position, uint8_t voices, int& barIndex) const;

    // The bars from one to before another that hold something that counts beyond them: those whose
    // ChangesDrawState answers true. The answer holds until the next edit.
    std::span<const int> GetStateBars(int from, int to) const;
    // Those before a bar with lines that reach to its start, or further.
    std::vector<int> FindBarsReaching(int bar) const;
    // What was worked out from the bars, from this one on, no longer holds.
    void InvalidateStates(int fromBar);

protected:
    virtual void ForgetStates(int fromBar) = 0;
    // The list "Bars", one for every entry of the score's bar list.
    void WriteBars(ScoreOutStream& stream) const;
    void ReadBars(ScoreInStream& stream);

private:
    void NoteBarsChange(int first, int count, const EditContext& edit);

    Music& music_;
    std::vector<std::shared_ptr<Bar>> bars_;
    mutable std::vector<int> stateBars_;    // found so far
    mutable std::vector<int32_t> lineEnds_; // of each: how far its lines reach from its start
    mutable int stateBarsEnd_ = 0;          // where that search goes on
};

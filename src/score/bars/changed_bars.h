#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// What one edit changed. Setters write into it; when the edit ends, the score, its views, playback
// and the windows read it and decide how much to do again. Ranges are indices of bars (not staves)
// and only ever grow.
class ChangedBars {
public:
    static constexpr int16_t kLastBar = 32766;

    // Bars to draw again. What stands in them may need another room, and those behind may move.
    void RedrawAllStaves() { redraw_ = {0, kLastBar}; }
    void AddRedrawStave(int bar) { redraw_.Add(bar, bar); }
    void RedrawBars(int first, int last) { redraw_.Add(first, last); }
    void RedrawFrom(int bar) { redraw_.Add(bar, kLastBar); }
    int FirstChanged() const { return redraw_.first; }
    int LastChanged() const { return redraw_.last; }
    // The first one since the edit began: for those that hear of it at its end alone.
    int FirstChangedInEdit() const { return std::min<int>(firstBefore_, FirstChanged()); }
    // Bars that only look selected now, or no longer.
    void AddRecoloured(int bar) { recoloured_.Add(bar, bar); }
    int FirstRecoloured() const { return recoloured_.first; }
    int LastRecoloured() const { return recoloured_.last; }

    // Wider changes, one bit each.
    enum Change : uint16_t {
        TextStyles = 1 << 0,
        Instruments = 1 << 1,
        StaveTypes = 1 << 2,
        BarsRemovedChange = 1 << 3,
        HouseStyle = 1 << 4,
        Options = 1 << 5,
        StavePlayback = 1 << 6,
        StaveSize = 1 << 7,
        PartName = 1 << 8,
        StaveOrder = 1 << 9,
        SpacingChange = 1 << 10, // by which all notes are spaced: what they and their texts need
    };
    void SetTextStylesChanged(bool on) { Mark(TextStyles, on); }
    bool TextStylesChanged() const { return Has(TextStyles); }
    void SetInstrumentsChanged(bool on) { Mark(Instruments, on); }
    bool InstrumentsChanged() const { return Has(Instruments); }
    void SetStaveTypesChanged(bool on) { Mark(StaveTypes, on); }
    bool StaveTypesChanged() const { return Has(StaveTypes); }
    void SetBarsRemoved(bool on) { Mark(BarsRemovedChange, on); }
    bool BarsRemoved() const { return Has(BarsRemovedChange); }
    void SetHouseStyleChanged(bool on) { Mark(HouseStyle, on); }
    bool HouseStyleChanged() const { return Has(HouseStyle); }
    void SetOptionsChanged(bool on) { Mark(Options, on); }
    bool OptionsChanged() const { return Has(Options); }
    void SetStavePlaybackChanged(bool on) { Mark(StavePlayback, on); }
    bool StavePlaybackChanged() const { return Has(StavePlayback); }
    void SetStaveSizeChanged(bool on) { Mark(StaveSize, on); }
    bool StaveSizeChanged() const { return Has(StaveSize); }
    void SetPartNameChanged(bool on) { Mark(PartName, on); }
    bool PartNameChanged() const { return Has(PartName); }
    void SetStavesReordered(bool on) { Mark(StaveOrder, on); }
    bool StavesReordered() const { return Has(StaveOrder); }
    void SetSpacingChanged(bool on) { Mark(SpacingChange, on); }
    bool SpacingChanged() const { return Has(SpacingChange); }

    // Something that playback has interpreted: the order of the bars, words, signs at notes.
    void SetPlaybackChanged() { playbackChanged_ = true; }
    bool PlaybackChanged() const { return playbackChanged_; }

    void SetModifiesScore(bool on) { modifiesScore_ = on; }
    bool ModifiesScore() const { return modifiesScore_; }

    // Bars in which notes came or went: their spacing follows when the edit ends.
    void AddRespacedBar(int bar);
    const std::vector<int>& RespacedBars() const { return respaced_; }
    // The same, and signs at the end of the bar have another width: they go to their own places,
    // also where the user had moved them.
    void AddChangedSigns(int bar);
    bool HasChangedSigns(int bar) const {
        return std::binary_search(changedSigns_.begin(), changedSigns_.end(), bar);
    }

    // Undo, redo and imports restore parts as they were: nothing is brought up to date after them.
    void ClearRestoreSelection() { followUp_ = false; }

    // For edits that are shown while they go on. What playback has to know stays.
    void Reset();

private:
    struct Range {
        int16_t first = kLastBar;
        int16_t last = 0;

        void Add(int from, int to) {
            first = static_cast<int16_t>(std::min<int>(first, from));
            last = static_cast<int16_t>(std::max<int>(last, to));
        }
    };

    void Mark(Change change, bool on) { changes_ = on ? changes_ | change : changes_ & ~change; }
    bool Has(Change change) const { return changes_ & change; }

    Range redraw_;
    Range recoloured_;
    int16_t firstBefore_ = kLastBar; // the last reset
    uint16_t changes_ = 0;
    bool playbackChanged_ = false;
    bool followUp_ = true;
    bool modifiesScore_ = false;
    std::vector<int> respaced_;     // sorted, each once
    std::vector<int> changedSigns_; // so are these
};

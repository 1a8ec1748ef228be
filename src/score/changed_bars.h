#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

class NoteRest;
class SelectionRange;
class StaveBase;

// A chord or rest that an edit touched, so that the parts that show it are brought up to date when
// the edit ends. Stave number and position are as they were then: they give a fixed order, and the
// note-rest itself may have left its bar since.
struct TouchedNoteRest {
    int16_t staveNumber;
    uint16_t bar;
    int16_t position;
    StaveBase* stave;
    NoteRest* noteRest;
};

// What one edit changed. Setters write into it; when the edit ends, the score, its views, playback
// and the windows read it and decide how much to do again. Ranges are indices of bars (not staves)
// and only ever grow.
class ChangedBars {
public:
    static constexpr int16_t kLastBar = 32766;

    // Bars to draw again.
    void RedrawAllStaves() { redraw_ = {0, kLastBar}; }
    void AddRedrawStave(int bar) { redraw_.Add(bar, bar); }
    void RedrawFrom(int bar) { redraw_.Add(bar, kLastBar); }
    // Bars to lay out again.
    void RelayoutAllStaves() { relayout_ = {0, kLastBar}; }
    void AddRelayout(int bar) { relayout_.Add(bar, bar); }
    void RelayoutFrom(int bar) { relayout_.Add(bar, kLastBar); }

    int FirstChanged() const { return std::min(redraw_.first, relayout_.first); }
    int RedrawLast() const { return redraw_.last; }
    int RelayoutFirst() const { return relayout_.first; }

    // Wider changes, one bit each.
    enum Change : uint16_t {
        TextStyles = 1 << 0,
        Instruments = 1 << 1,
        Margins = 1 << 2,
        GraphicStyles = 1 << 3,
        StaveTypes = 1 << 4,
        BarsRemovedChange = 1 << 5,
        HouseStyle = 1 << 6,
        Options = 1 << 7,
        NoteInput = 1 << 8, // made by typing notes: step-time input keeps its state
        MIDIConnections = 1 << 9,
        StavePlayback = 1 << 10,
        StaveSize = 1 << 11,
        PartName = 1 << 12,
        StaveOrder = 1 << 13,
        SpacingChange = 1 << 14, // by which all notes are spaced: what they and their texts need
    };
    void SetTextStylesChanged(bool on) { Mark(TextStyles, on); }
    bool TextStylesChanged() const { return Has(TextStyles); }
    void SetInstrumentsChanged(bool on) { Mark(Instruments, on); }
    bool InstrumentsChanged() const { return Has(Instruments); }
    void SetMarginsChanged(bool on) { Mark(Margins, on); }
    bool MarginsChanged() const { return Has(Margins); }
    void SetGraphicStylesChanged(bool on) { Mark(GraphicStyles, on); }
    bool GraphicStylesChanged() const { return Has(GraphicStyles); }
    void SetStaveTypesChanged(bool on) { Mark(StaveTypes, on); }
    bool StaveTypesChanged() const { return Has(StaveTypes); }
    void SetBarsRemoved(bool on) { Mark(BarsRemovedChange, on); }
    bool BarsRemoved() const { return Has(BarsRemovedChange); }
    void SetHouseStyleChanged(bool on) { Mark(HouseStyle, on); }
    bool HouseStyleChanged() const { return Has(HouseStyle); }
    void SetOptionsChanged(bool on) { Mark(Options, on); }
    bool OptionsChanged() const { return Has(Options); }
    void SetNoteInputEdit() { Mark(NoteInput, true); }
    bool NoteInputEdit() const { return Has(NoteInput); }
    void SetMIDIConnectionsChanged(bool on) { Mark(MIDIConnections, on); }
    bool MIDIConnectionsChanged() const { return Has(MIDIConnections); }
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

    // Flag 1: something that playback has interpreted changed. Flag 2: the same, for items that say
    // so themselves. Both stay set.
    void SetChangeFlag1() { flag1_ = true; }
    bool ChangeFlag1() const { return flag1_; }
    void SetChangeFlag2() { flag2_ = true; }
    bool ChangeFlag2() const { return flag2_; }

    void SetModifiesScore(bool on) { modifiesScore_ = on; }
    bool ModifiesScore() const { return modifiesScore_; }

    void AddTouchedNoteRest(const TouchedNoteRest& touched);
    const std::vector<TouchedNoteRest>& TouchedNoteRests() const { return touched_; }
    // Bars in which notes came or went: their spacing follows when the edit ends.
    void AddRespacedBar(int bar);
    const std::vector<int>& RespacedBars() const { return respaced_; }
    // The same, and signs at the end of the bar have another width: they go to their own places,
    // also where the user had moved them.
    void AddChangedSigns(int bar);
    bool HasChangedSigns(int bar) const {
        return std::binary_search(changedSigns_.begin(), changedSigns_.end(), bar);
    }

    // Bars in which signs came that can need more room above or below their stave. Without any, the
    // first is after the last.
    void AddSign(const StaveBase& stave, int bar);
    const std::vector<const StaveBase*>& SignStaves() const { return signStaves_; }
    int FirstSignBar() const { return signs_.first; }
    int LastSignBar() const { return signs_.last; }

    // An edit of a whole passage names it instead of every note-rest in it.
    void SetEditedRange(std::shared_ptr<const SelectionRange> range) {
        editedRange_ = std::move(range);
    }
    const SelectionRange* EditedRange() const { return followUp_ ? editedRange_.get() : nullptr; }
    // Undo, redo and imports restore parts as they were: nothing is brought up to date after them.
    void ClearRestoreSelection() { followUp_ = false; }
    bool WantsFollowUp() const { return followUp_; }

    // For contexts that live through several edits. The change flags stay.
    void Reset(bool clearTouched);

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
    Range relayout_;
    Range signs_;
    uint16_t changes_ = 0;
    bool flag1_ = false;
    bool flag2_ = false;
    bool followUp_ = true;
    bool modifiesScore_ = false;
    std::shared_ptr<const SelectionRange> editedRange_;
    std::vector<const StaveBase*> signStaves_; // each once
    std::vector<int> respaced_;                // sorted, each once
    std::vector<int> changedSigns_;            // so are these
    std::vector<TouchedNoteRest> touched_;     // sorted, each entry once
};

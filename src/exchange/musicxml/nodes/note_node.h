#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/housestyle/default_noteheads.h"
#include "score/notes/tuplet_list.h"

#include <cstdint>
#include <optional>
#include <vector>

class NoteRest;
class StaveState;
enum class BeamSetting : uint8_t;

// So many notes in the time of so many others, each of the length of the unit.
struct TupletRatio {
    int actual = 3;
    int normal = 2;
    int unit = 0; // 0: that of the note

    int GetLength() const { return normal * unit; }
};

// A note or rest of a measure, with the notes that sound in one chord with it.
class NoteNode : public MeasureItemNode {
public:
    explicit NoteNode(const XMLNode& element);

    enum class BeamValue : int8_t { None, Begin, Continue, End, ForwardHook, BackwardHook };

    bool IsChordNote() const { return isChordNote_; }
    bool IsGrace() const { return isGrace_; }
    bool IsRest() const { return isRest_; }
    bool IsHidden() const { return isHidden_; }
    bool IsTied() const; // to the next one
    bool HasType() const { return valueCode_ > 0; }
    int GetHighestStep() const; // of a note
    bool NamesStaff() const { return namesStaff_; }
    int CountTupletEnds() const { return tupletEnds_; }
    BeamValue GetFirstBeam() const { return firstBeam_; }
    int GetDuration() const { return duration_; } // in divisions
    int GetDottedLength() const;                  // as written
    const std::optional<TupletRatio>& GetTimeModification() const { return timeModification_; }
    // When two begin with it.
    const std::optional<TupletRatio>& GetOuterTuplet() const { return outerTuplet_; }

    // What its measure finds out.
    // A whole rest stands for a bar of any length, too: then its value says nothing.
    void FindBarRestValue(int divisions);
    void HalveTremolo(int divisions);
    void AddChordNote(const NoteNode& note);
    // On another staff than the chord that it belongs to: it has its beams and its tuplet.
    void StandBeside(const NoteNode& chord);
    void SetDurationUnits(int units) { durationUnits_ = units; }
    void SetAloneInVoice(bool on) { isAloneInVoice_ = on; }
    void SetBeamSpansStaves(bool on) { beamSpansStaves_ = on; }
    void SetBeamedRest(bool on) { isBeamedRest_ = on; }
    // Inner ones first.
    struct TupletPlace {
        const NoteNode* first;
        TupletRatio ratio;
        int silence = 0; // before its first note

        int16_t GetPosition() const { return static_cast<int16_t>(first->position - silence); }
    };
    void JoinTuplet(const TupletPlace& tuplet) { tuplets_.insert(tuplets_.begin(), tuplet); }
    const std::vector<TupletPlace>& GetTuplets() const { return tuplets_; } // the outermost first
    // The time that one of them takes inside those around it.
    int GetTupletLength(size_t index) const;
    // The time that it takes, in tuplets too; 0 when its value isn't written.
    int GetSoundingLength() const;
    int GetLength() const { return HasType() ? GetSoundingLength() : GetDottedLength(); }

    // Voices stay on one stave: notes on the others are kept beside it, and drawn where they are.
    enum class StaffShift : uint8_t { None, ToStaffBelow, ToStaffAbove };
    void SetStaffShift(StaffShift shift) { shift_ = shift; }
    int GetStaff() const override;

    void Transpose(int steps, int semitones) override;
    void ShiftByOctaves(int octaves); // upwards
    void MoveOnStave(int steps);      // a drum, which has no pitch
    // Files count strings from the top.
    void CountStringsFromBelow(int lines);
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

    // The file says which accidentals are there to be seen. The state is that before the chord.
    void ShowAccidental(NoteRest& chord, const StaveState& state) const;
    // Whether the file has the stem up; none when it doesn't matter.
    std::optional<bool> GetWantedStem() const;

private:
    struct Head {
        int step;  // as written
        int pitch; // in quarter tones
        int string;
        bool isTied;
        Notehead notehead = Notehead::Ordinary;
    };
    enum class AccidentalSign : uint8_t { None, Plain, WithNatural, InBrackets };

    void ReadPitch(const XMLNode& element);
    void ReadBeams(const XMLNode& element);
    void ReadNotations(const XMLNode& element);
    void ReadOuterTuplet(const XMLNode& notations);
    void ReadTremolo(const XMLNode& tremolo);
    TupletList BuildTuplets(size_t count) const;
    BeamSetting GetBeamSetting() const;
    bool FillsBar(const ItemTarget& target) const;

    std::vector<Head> heads_; // its own first; none for a rest
    std::vector<TupletPlace> tuplets_;
    std::optional<TupletRatio> timeModification_;
    std::optional<TupletRatio> outerTuplet_;
    int duration_;
    int durationUnits_ = 0;
    uint16_t articulations_ = 0;
    int8_t valueCode_;
    int8_t dots_;
    int8_t steps_ = 0; // to the sounding pitch
    int8_t semitones_ = 0;
    bool isChordNote_;
    bool isGrace_;
    bool isSlashed_ = false;
    bool isCue_;
    bool isRest_;
    bool isHidden_;
    bool namesStaff_;
    int8_t tupletEnds_ = 0;
    int8_t strokes_ = 0;       // of a tremolo
    int8_t strokesToNext_ = 0; // of one with the next note
    bool isOfTremolo_ = false; // between two notes
    bool isAloneInVoice_ = false;
    bool isBeamedRest_ = false;
    bool innerBeamBegins_ = false;
    bool beamSpansStaves_ = false;
    StaffShift shift_ = StaffShift::None;
    AccidentalSign accidental_ = AccidentalSign::None;
    BeamValue firstBeam_ = BeamValue::None;
    std::optional<bool> stemUp_;
};

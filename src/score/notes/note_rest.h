#pragma once

#include "score/notes/chord_mark.h"
#include "score/notes/note_list.h"
#include "score/notes/rhythm_item.h"

#include <cstdint>

class Bar;
class MusicSelectionList;
class Stave;
class StaveContext;

// The selected parts of a chord or rest as bits of a BitMask192.
namespace NoteRestPart {
enum : int {
    Notes = 0, // + index of the note; 0 for a rest
    Accidentals = 32,
    TieLeftEnds = 64,
    TieMiddles = 96,
    TieRightEnds = 128,
    Stem = 160, // the chord as a whole: stem and beam
    Dots = 161,
    Articulations = 163, // + bit of the mark
    ArticulationsEnd = 179,
};
}

// How a note-rest joins the beam of its neighbours.
enum class BeamSetting : uint8_t { None, Start, Continue, Subgroup };

// A chord, or, without notes, a rest.
class NoteRest : public RhythmItem {
public:
    static constexpr int kMaxNotes = 32; // as many as a selection can tell apart
    static constexpr uint16_t kPlayedArticulations =
        ChordMark::SquareFermata | ChordMark::Fermata | ChordMark::TriangularFermata;

    explicit NoteRest(int16_t position = 0, uint8_t voices = 1, int duration = kQuarterNote);
    NoteRest(const NoteRest& other) = default;
    // A chord of one of its notes, at another place.
    NoteRest(const NoteRest& other, const Note& note, int16_t position);
    // The selected notes of a chord; the mask is changed to select the same parts of the copy.
    NoteRest(const NoteRest& other, BitMask192& selected);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<NoteRest>(*this); }
    int TypeId() const override { return TypeCode::NoteRest; }

    const NoteList& Notes() const { return notes_; }
    int NoteCount() const override { return notes_.Count(); }
    bool IsRest() const { return notes_.IsEmpty(); }
    bool HasNotes() const { return !notes_.IsEmpty(); }
    // Highest and lowest; by string: on a tablature stave. There has to be a note.
    const Note& GetTopNote(bool byString = false) const;
    const Note& GetBottomNote(bool byString = false) const;

    // The note value: 2^code units with up to 3 dots. Grace notes last 0.
    int DurationCode() const { return durn_ & 15; }
    int Dots() const { return durn_ >> 4 & 3; }
    int GetDuration() const override;
    bool IsGraceNote() const override { return durn_ & kGraceNoteFlag; }
    String DurationName() const;

    uint16_t Artic() const { return artic_; }
    BeamSetting Beam() const { return static_cast<BeamSetting>(trem_ & 3); }
    int SingleTremolos() const { return trem_ >> 2 & 7; }
    int DoubleTremolos() const { return trem_ >> 5; }
    uint32_t CrossStaveType() const { return crossStaveType_; } // 0 own stave, 3 above, else below
    bool PreBend() const { return preBend_; }
    bool ForcedStem() const { return forcedStem_; }
    bool SlashThroughStem() const { return slashThroughStem_; }
    bool GraceNoteSize() const { return graceNoteSize_; }
    bool HideBeam() const { return hideBeam_; }
    bool FlipFractionalBeam() const { return flipFractionalBeam_; }
    bool FlipSlides() const { return flipSlides_; }
    bool PlayTremolo() const { return playTremolo_; }
    bool ZStem() const { return zStem_; }
    const PartMap<int8_t>& ArticDy() const { return articDy_; }
    const PartMap<int8_t>& DotDx() const { return dotDx_; }
    const PartMap<bool>& FlipStem() const { return flipStem_; }
    const PartMap<bool>& CueNoteSize() const { return cueNoteSize_; }
    const PartMap<bool>& FlipArticulation() const { return flipArticulation_; }
    // An index of the score's size factors: bit 1 cue size, bit 2 grace size.
    int GetSizeFlags(const PartSelection& part) const;

    void SetDuration(int units, const BarEditContext& context);
    void SetDurationCode(int code, int dots, const BarEditContext& context);
    void SetGraceNote(bool on, const BarEditContext& context);
    void SetArtic(uint16_t marks, const BarEditContext& context);
    void SetBeam(BeamSetting beam, const BarEditContext& context);
    void SetSingleTremolos(int strokes, const BarEditContext& context);
    void SetDoubleTremolos(int strokes, const BarEditContext& context);
    void SetZStem(bool on, const BarEditContext& context);
    // Strokes and the z through the stem exclude each other.
    void SetSingleTremolosExclusive(int strokes, const BarEditContext& context);
    void SetDoubleTremolosExclusive(int strokes, const BarEditContext& context);
    void SetZStemExclusive(bool on, const BarEditContext& context);
    void SetCrossStaveType(uint32_t type, const BarEditContext& context);
    void SetPreBend(bool on, const BarEditContext& context);
    void SetForcedStem(bool on, const BarEditContext& context);
    void SetSlashThroughStem(bool on, const BarEditContext& context);
    void SetGraceNoteSize(bool on, const BarEditContext& context);
    void SetHideBeam(bool on, const BarEditContext& context);
    void SetFlipSlides(bool on, const BarEditContext& context);
    void SetFlipFractionalBeam(bool on, const BarEditContext& context);
    void SetPlayTremolo(bool on, const BarEditContext& context);
    void SetFlipStem(bool on, const BarEditContext& context);
    void SetArticDy(int dy, const BarEditContext& context);
    void SetDotDx(int dx, const BarEditContext& context);
    void SetCueNoteSize(bool on, const BarEditContext& context);
    void SetFlipArticulation(bool on, const BarEditContext& context);

    // Notes (note_rest_notes.cpp). Adding a 33rd note throws MusicException and changes nothing.
    // Answers the note's index.
    int AddNote(const Note& note, const BarEditContext& context);
    void RemoveNote(int index, const BarEditContext& context);
    int ReplaceNote(int index, const Note& note, const BarEditContext& context);
    void SetNoteList(const NoteList& notes, const BarEditContext& context);
    void MakeRest(const BarEditContext& context);
    void SetTie(int index, bool tied, bool slide, const BarEditContext& context);
    void RemoveAllTies(const BarEditContext& context);

    // While a note-rest is built, before it is in a bar: nothing is recorded.
    NoteList& BuildNotes() { return notes_; }
    void StoreDuration(int units);
    void StoreGraceNote(bool on) { durn_ = on ? durn_ | kGraceNoteFlag : durn_ & ~kGraceNoteFlag; }

    // Beams and accidentals are hidden alone.
    bool SetPartHidden(const BitMask192& selected, bool hidden,
                       const BarEditContext& context) override;
    bool IsPartHiddenIn(const BitMask192& selected, const PartSelection& part) const override;

    void RemapStyles(const StyleMapper& mapper) override;

    bool ChangesPlayback() const override { return artic_ & kPlayedArticulations; }
    bool UsesDxTieBreak() const override { return IsGraceNote(); }
    bool IsMainRhythm() const override { return !IsGraceNote(); }
    bool IsEnabledInPart(const PartSelection&, const MusicOptions&, int) const override {
        return true;
    }
    bool CanShareBarWith(const Item& other) const override;
    bool CanBeAligned() const override { return false; }
    bool CountsAsContent(const EditContext&) const override { return HasNotes(); }
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool, bool,
                            int) const override {
        return 0;
    }

    // Those of its lowest note; NoteProperties reaches the others.
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

    // Drawing (engraving/note_rest_drawing.cpp).
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;
    void ApplyToState(StaveState& state, int barIndex) const override;
    void EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const override;
    void Layout(StaveState& state) const override;
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    // The index is a NoteRestPart.
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;

private:
    static constexpr uint8_t kGraceNoteFlag = 0x40;

    void SetDurn(uint8_t durn, const BarEditContext& context);
    void SetTrem(uint8_t trem, int32_t undoId, const BarEditContext& context);
    void RecordNotes(const BarEditContext& context);
    void ReadOldFlags(ScoreInStream& stream);

    NoteList notes_;
    uint16_t artic_ = 0;
    uint8_t durn_ = 8; // code in bits 0 to 3, dots in 4 and 5, grace note in 6
    uint8_t trem_ = 0; // beam in bits 0 and 1, strokes of one note in 2 to 4, of two in 5 to 7
    uint32_t crossStaveType_ = 0;
    bool preBend_ = false;
    bool forcedStem_ = false;
    bool slashThroughStem_ = false;
    bool graceNoteSize_ = false;
    bool hideBeam_ = false;
    bool flipFractionalBeam_ = false;
    bool flipSlides_ = false;
    bool playTremolo_ = true;
    bool zStem_ = false;
    PartMap<int8_t> articDy_;
    PartMap<int8_t> dotDx_;
    PartMap<bool> flipStem_;
    PartMap<bool> cueNoteSize_;
    PartMap<bool> flipArticulation_;
};

// Slashes and the like: their place on the stave means no pitch.
bool HasNotesWithoutPitch(const NoteRest& chord, const Music& music);

inline bool IsGraceNote(const Item& item) {
    const auto* chord = As<NoteRest>(item);
    return chord && chord->IsGraceNote();
}

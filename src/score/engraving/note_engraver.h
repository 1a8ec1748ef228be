#pragma once

#include "score/bars/system_stave_state.h"
#include "score/engraving/beam_painter.h"
#include "score/engraving/chord_surroundings.h"
#include "score/engraving/engraved_chord.h"
#include "score/lines/lines_in_progress.h"
#include "score/painting/draw_request.h"

#include <optional>
#include <span>
#include <vector>

class Bar;
class BarRest;
class MusicPainter;
class Stave;
class StaveBase;
class StaveSigns;
class StaveState;
struct PlacedTie;

// Draws the chords and rests of one stave. They come in order while the bars of a system are
// walked; what stands together (a beam, two voices at one place, a tie) can only be placed when all
// is there, so the drawing is done at the end.
//
// Notes can visit the next stave. Each engraver takes the chords that live on its stave, and draws
// those that stand on it: columns, stems, signs and outline go by the stave that shows them, beams
// and ties by the voice.
//
// The painter's y origin has to be the middle of the stave.
class NoteEngraver {
public:
    NoteEngraver(MusicPainter& painter, const EngravingStyles& styles)
        : painter_(painter), styles_(styles), surroundings_(styles.GetPart()) {}

    // Those of the system, which outlive the engraver. Without them, all notes stand at home.
    void SetStaves(const Stave& own, std::span<const DrawnStave> staves) {
        stave_ = &own;
        staves_ = staves;
    }
    // They place the pauses over ornaments.
    void SetSigns(StaveSigns* signs) { signs_ = signs; }
    // Pauses stand outside the slurs that begin and end at their chords.
    void KeepPausesOutside(LinesInProgress& lines);
    // The state has to be at the note-rest, and not to have taken it in. x: of the page.
    void Add(const NoteRest& noteRest, int x, const StaveState& state);
    // In place of that, when no stave shows a note of these voices.
    void LeaveOut(uint8_t voices) { leftOut_ |= voices; }
    // It has to outlive the engraver.
    void Add(const BarRest& rest, const DrawRequest& request, const StaveState& state) {
        barRests_.push_back({&rest, request, state.GetBar(), state.GetStaveType()});
    }
    void Finish() {
        Place();
        Draw();
    }
    void Place() {
        NoteEngraver* const alone = this;
        PlaceTogether({&alone, 1});
    }
    // Of staves that show notes of each other.
    static void PlaceTogether(std::span<NoteEngraver* const> staves);
    void Draw();
    // Tells the lines of the stave what slurs, ties and tuplets have to know. Chords of the system
    // before hand over only the ties that run on, and those of later ones what slurs ask of them.
    enum class HandOver { All, TiesFromBefore, NotesBeyond };
    void HandOverTo(LinesInProgress& lines, HandOver what = HandOver::All) const;

    // The ties that go on into a later ending, whose bar that is, as into the first one.
    void HandOverTiesInto(const Bar& ending, LinesInProgress& lines) const;

    // How far a rest that stands for no chord makes way for a beam over its place, on the page.
    int ClearanceFromBeams(const PageRect& rest) const;
    // How far the rest of a bar moves out of the way of other voices' notes, in whole spaces.
    int ClearanceOfBarRest(const PageRect& rest, bool isUpper) const;

    std::span<const EngravedChord> Chords() const { return chords_; }

private:
    void FindBeams();
    void SendToHosts(std::span<NoteEngraver* const> staves);
    void JoinBeams();
    void PlaceStems();
    void ShareStems();
    void PlaceStem(EngravedChord& chord);
    void PlaceBetweenFrets(const EngravedChord& chord, int gap, PlacedTie& tie) const;
    void KeepDotsFromFlags(EngravedChord& chord) const;
    // At its place in the bar, of all voices, itself among them.
    std::span<EngravedChord* const> ChordsBeside(const EngravedChord& chord) const {
        return FindBeat(*chord.standing, chord);
    }
    const EngravedChord* FindSameRest(const EngravedChord& rest) const;
    int ClearanceOfRest(const EngravedChord& rest, int bottom, int top) const;
    std::optional<int> FindRestBetweenVoices(const EngravedChord& rest,
                                             const SymbolExtents& extents) const;
    int ClearanceFromBeam(const EngravedChord& rest, int bottom, int top) const;
    // Unless the user moved it.
    int FindHeightOfRest(const EngravedChord& rest, const SymbolExtents& extents) const;
    void KeepFromTies(const EngravedChord& chord, ArticulationAnchor& anchor) const;
    void PlaceSigns(EngravedChord& chord);

    void DrawBeams();
    void DrawChord(EngravedChord& chord);
    void DrawOnTablature(const EngravedChord& chord);
    void DrawVelocities();
    void DrawLegerLines(const EngravedChord& chord);
    void DrawStem(const EngravedChord& chord);
    void DrawSlashThroughBeams(const EngravedChord& chord, int stemX);
    void DrawStemHandle(const EngravedChord& chord, int x);
    void DrawTremolo(const EngravedChord& chord);
    void DrawHeads(const EngravedChord& chord);
    // 0 for the ordinary one.
    uint32_t GetNoteColour(const EngravedChord& chord, int note) const;
    // From the painter's x origin.
    struct Sides {
        int left = 0;
        int right = 0;
    };
    struct BracketedNote {
        const EngravedChord* chord;
        int index;
        const ChordHead* head;
    };
    bool MayShareBrackets(const EngravedChord& chord, const EngravedChord& other) const;
    Sides MeasureNotes(const EngravedChord& chord, int bottom, int top) const;
    std::vector<BracketedNote> FindBracketedNotes(const EngravedChord& chord) const;
    // Those of tablature go round its frets.
    void DrawNoteBrackets(const EngravedChord& chord, std::optional<Sides> frets = std::nullopt);
    void DrawChordDots(const EngravedChord& chord);
    void DrawRest(EngravedChord& chord);
    void DrawSigns(const EngravedChord& chord);

    MusicPainter& painter_;
    const EngravingStyles& styles_;
    std::vector<EngravedChord> chords_; // that live here
    StandingChords standing_;           // that are shown here
    std::vector<BeamGroup> beams_;
    struct WaitingBarRest {
        const BarRest* rest;
        DrawRequest request;
        const Bar* bar;
        const StaveType* type;
    };
    std::vector<WaitingBarRest> barRests_;
    SurroundingsFinder surroundings_;
    uint8_t leftOut_ = 0; // the voices whose last note nobody shows
    const Stave* stave_ = nullptr;
    std::span<const DrawnStave> staves_;
    StaveSigns* signs_ = nullptr;
};

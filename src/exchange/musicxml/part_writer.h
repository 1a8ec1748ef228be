#pragma once

#include "exchange/musicxml/slurs_between_staves.h"
#include "score/engraving/engraving_styles.h"

#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

class Bar;
class Item;
class Line;
class MeasureItemNode;
class MeasureNode;
class NoteNode;
class Stave;
struct ScorePart;

// Puts the items of a part into the bars of its staves, without undo. Accidentals and stems then
// look as they do in the file.
class PartWriter {
public:
    // The score shows accidentals by its own rule where the file has none at all.
    PartWriter(Music& music, const ScorePart& part, bool hasAccidentals);
    void WriteMeasure(int measure);
    // Once all measures are there.
    void Finish();
    std::vector<SlurBetweenStaves> FindSlursBetweenStaves() const;

private:
    using Chords = std::unordered_map<const Item*, const NoteNode*>;

    void Write(MeasureItemNode& node);
    void FindShownTuplets(const MeasureNode& measure);
    bool IsOfHiddenNotes(const MeasureItemNode& node) const;
    void Place(const MeasureItemNode& node, int stave);
    void PlaceNote(const NoteNode& note, std::shared_ptr<Item> item, int stave);
    void JoinBeam(NoteNode& note);
    void FinishNotes(int stave, const Chords& chords) const;
    void HideRestUnder(const NoteNode& note) const;
    void WriteRepeatSigns() const;
    void FinishArpeggios();

    Music& music_;
    const ScorePart& part_;
    const bool hasAccidentals_;
    EngravingStyles styles_;
    int bar_ = 0;
    std::map<int, Chords> written_; // in this measure, by stave
    struct Arpeggio {
        Line* line;
        int stave;
        int number;
    };
    std::vector<Arpeggio> arpeggios_;               // in this measure
    std::set<const NoteNode*> notesOfShownTuplets_; // the first ones, in this measure
    std::map<int, int> repeatedBars_; // by stave: how many a sign repeats, where there are signs
    std::vector<Item*> glissandi_;
    std::vector<std::pair<Slur*, const MeasureItemNode*>> slurs_; // with their last notes
    std::unordered_map<const MeasureItemNode*, const NoteRest*> placedChords_;
    std::vector<Item*> besideNotes_;
    std::vector<std::pair<Item*, uint8_t>> ornaments_; // with the voices of their notes
    std::map<std::pair<int, bool>, bool>
        beamed_; // whether a beam is open: by voice, and for grace notes
};

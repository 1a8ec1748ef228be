#pragma once

#include "score/instruments/part_groups.h"
#include "score/instruments/stave_group.h"
#include "score/undo/shared_list.h"

#include <optional>

class DefaultInstrument;
class Instrument;
class Music;
class StaveType;

// From the staves to the left end of the widest names, by how systems name their instruments.
struct NameReach {
    int full = 0;
    int brief = 0;
    int none = 0;
};

// The instruments of a score in the order of its staves, the brackets that hold them together, and
// the groups of staves whose barlines are joined.
class InstrumentList {
public:
    explicit InstrumentList(Music& music);
    ~InstrumentList();

    const SharedList<Instrument>& GetInstruments() const { return instruments_; }
    SharedList<Bracket>& GetBrackets(int32_t part = kFullScore) { return brackets_.Get(part); }
    const SharedList<Bracket>& GetBrackets(int32_t part = kFullScore) const {
        return brackets_.Get(part);
    }
    SharedList<Barline>& GetBarlines(int32_t part = kFullScore) { return barlines_.Get(part); }
    const SharedList<Barline>& GetBarlines(int32_t part = kFullScore) const {
        return barlines_.Get(part);
    }
    // For edits, which give a part groups of its own.
    PartGroups<Bracket>& Brackets() { return brackets_; }
    PartGroups<Barline>& Barlines() { return barlines_; }

    // Makes an instrument with its staves, each with its clef, key and transposition and full of
    // rests; the first stave gets that index. Neighbours of one family share a bracket and
    // barlines.
    Instrument& Create(const DefaultInstrument& entry, int staveIndex, const EditContext& edit);
    // With its staves.
    void Remove(Instrument& instrument, const EditContext& edit);
    // From the top; staves that are not named come behind. Players who leave a group join their new
    // neighbours.
    void Arrange(const StaveGroup::Staves& order, const EditContext& edit);
    // One more of the same kind, above or below a stave, in all parts that show that one. It begins
    // with the type, when there is one.
    Stave& AddStaveBeside(Stave& stave, bool isBelow, const EditContext& edit,
                          StaveType* type = nullptr);
    // From the score. An instrument without staves goes too.
    void RemoveStave(Stave& stave, const EditContext& edit);

    // Whether the barlines of a stave run on to the next one.
    bool AreBarlinesJoined(int stave, int32_t part = kFullScore) const;
    // Joins them, with those that either stave has joined already, or parts them. `kept` stays the
    // same object where it can. False when nothing changed.
    bool JoinBarlines(int stave, bool areJoined, const Barline& kept, const EditContext& edit);

    // Round these staves, from the top.
    void PlaceBracket(BracketType type, const std::vector<Stave*>& staves, const EditContext& edit);
    // Every relative of a family has a bracket. While it stands alone, that one waits for others
    // and isn't seen: one that a user places there is the second.
    bool IsSeen(const Bracket& bracket, int32_t part) const;

    // As they were measured last (name_margins.h); none: something else has changed them since.
    std::optional<NameReach>& KnownNames() const { return knownNames_; }

    // The sections "Instruments", "Brackets" and "Barlines" of the music.
    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

private:
    int PlaceOfStave(int staveIndex) const;
    void LeaveGroups(Stave& stave, const EditContext& edit);
    void MoveToEnd(const Instrument& instrument, const EditContext& edit);
    void JoinFamily(const Instrument& instrument, int staveIndex, const EditContext& edit);

    Music& music_;
    SharedList<Instrument> instruments_;
    PartGroups<Bracket> brackets_;
    PartGroups<Barline> barlines_;
    mutable std::optional<NameReach> knownNames_;
};

#pragma once

#include "core/text/text.h"

#include <vector>

class DefaultInstrument;
class EditContext;
class Instrument;
class Music;
class Stave;

// The instruments of a score, to be added to, thinned out and put in order. The score follows in
// one go when all is decided. Rows are staves, and every extra stave that was asked for has one
// too.
class StaveOrganiser {
public:
    using Rows = std::vector<int>; // in ascending order

    // Staves of instruments that the catalogue lacks have no rows, and stay as they are.
    explicit StaveOrganiser(const Music& music);

    struct Row {
        String name;
        bool isExtra = false; // an ossia, or a stave that is to be added beside another one
        bool isInScore = false;
    };
    std::vector<Row> GetRows() const;

    // Where the ensemble has it; at the end when it lacks the instrument. Connections are places in
    // the score's list of them; -1: none yet.
    void AddInstrument(const DefaultInstrument& instrument, const String& ensemble,
                       int connection = -1);
    int GetConnection(int row) const;
    void SetConnection(const Rows& rows, int connection);
    // Extra staves go before the stave that they were added to.
    void DeleteRows(const Rows& rows);
    // These answer where the rows are then.
    Rows AddExtraStaves(const Rows& rows, bool isBelow);
    Rows MoveRows(const Rows& rows, bool isDown); // whole instruments, past one other
    bool CanMove(const Rows& rows, bool isDown) const;
    // Whether the ensemble has all the instruments.
    bool AreAllIn(const String& ensemble) const;

    void Apply(Music& music, const EditContext& edit);
    // Those that got another connection, from the top: their sounds are to be chosen there.
    const std::vector<Stave*>& GetReconnectedStaves() const { return reconnected_; }
    // Gives another score the same instruments. The one that the organiser was made of may be gone.
    void ApplyToScore(Music& other, const EditContext& edit);

private:
    struct Entry {
        Stave* stave = nullptr; // null: still to be made
        const DefaultInstrument* instrument = nullptr;
        int group = 0; // one number for the staves of an instrument
        int index = 0; // among those
        int extraAbove = 0;
        int extraBelow = 0;
        int connection = -1;       // -1: the stave's own
        String connectionName{};   // of the stave's own: other scores have it elsewhere
        bool hasFirstClef = false; // that of its instrument's highest stave
        bool isLeftOut = false;    // a stave of a new instrument that is not wanted

        int RowCount() const { return instrument && !isLeftOut ? extraAbove + 1 + extraBelow : 0; }
    };
    struct Place {
        int entry;
        int part; // below 0: an extra stave above; above 0: one below
    };

    Place Find(int row) const;
    int RowOf(const Place& place) const;
    void DeleteRow(int row);
    int GroupStart(int entry) const;
    int GroupEnd(int entry) const;
    int GroupRowCount(int start) const;
    int FindNeighbour(int entry, bool isDown) const; // a group with rows; -1: none
    void MoveGroup(int entry, bool isDown);

    void PairGroup(int start, const Instrument* instrument, std::vector<Entry>& paired);
    void PlaceStaves(Music& music, const EditContext& edit);
    int CreateGroup(int start, int staveIndex, Music& music, const EditContext& edit);

    std::vector<Entry> entries_;
    std::vector<Stave*> deleted_;
    std::vector<Stave*> reconnected_;
    int groupCount_ = 0;
};

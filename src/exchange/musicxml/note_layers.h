#pragma once

#include <algorithm>
#include <map>
#include <vector>

class NoteNode;

// Files can give both hands of a piano, or two voices of a choir, the same voice number or none.
// What sounds at once under one number in a measure is told apart in layers here. Lengths are in
// crotchets.
class NoteLayers {
public:
    void Add(NoteNode& note, double length);
    void GoOn(double length) {
        time_ += length;
        end_ = std::max(end_, time_);
    }
    void GoBack(double length);
    double GetTime() const { return time_; }
    double GetEnd() const { return end_; } // of the measure, as far as it is read

private:
    using Layer = std::map<double, double>; // ends of its notes, by their starts
    struct Voice {
        std::vector<Layer> layers{1};
        int last = 0;
    };

    void FindLayer(Voice& voice, double end) const;

    std::map<int, Voice> voices_;
    double time_ = 0;
    double end_ = 0;
    int chordLayer_ = 0;
    std::vector<NoteNode*> graceNotes_; // that wait for their main note
};

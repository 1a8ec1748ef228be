#pragma once

#include "exchange/musicxml/nodes/note_node.h"

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

class XMLNode;

// Of a crotchet, from these attributes on.
int ReadDivisions(const XMLNode& attributes, int former);

// The notes of a measure, in the order of the file, and what they are to each other.
class MeasureNotes {
public:
    MeasureNotes(const XMLNode& measure, int divisions);

    std::unique_ptr<NoteNode> TakeNext() { return std::move(notes_[next_++]); }
    bool HaveAccidentals() const { return haveAccidentals_; }
    // Nothing but one rest without a value in every voice.
    bool AreAllBarRests() const { return areAllBarRests_; }
    bool IsOnlyRestOfStaff(const NoteNode& note) const;
    // 1 for the last one before its main note; 0 for ordinary notes.
    int GetGraceNumber(const NoteNode& note) const;

private:
    void FindBarRests();
    void NumberGraceNotes();
    void FindBeamsOverStaves();

    std::vector<std::unique_ptr<NoteNode>> notes_;
    size_t next_ = 0;
    bool areAllBarRests_ = true;
    bool haveAccidentals_ = false;
    std::map<int, int> restsOfStaves_; // of those that notes name
    std::unordered_map<const NoteNode*, int> graceNumbers_;
};

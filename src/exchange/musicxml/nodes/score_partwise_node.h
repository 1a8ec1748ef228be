#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/measure_timeline.h"
#include "exchange/musicxml/nodes/measure_node.h"
#include "exchange/musicxml/written_values.h"

#include <memory>
#include <set>
#include <vector>

class XMLNode;

// A part of the file: one or more staves that one player reads.
struct ScorePart {
    String id;
    String name;
    String abbreviation;
    bool isNamePrinted = true;
    int divisions = 1; // of a crotchet, at the end of the measures
    WrittenValues values;
    int staveCount = 1;
    int firstStave = 0; // of the score
    int staveLines = 5; // of its first stave
    int pitchedNotes = 0;
    int drumNotes = 0;
    std::set<int> drumPlaces; // steps
    bool beginsWithDrumClef = false;
    bool isOnDrumChannel = false;
    bool hasLyrics = false;
    int program = -1; // of General MIDI, 0 to 127; -1: not said
    std::vector<MeasureNode> measures;
};

// All that a file says, part by part. Measures come while it is read; Prepare then works out what
// needs the whole of it.
class ScorePartwiseNode {
public:
    ScorePartwiseNode();
    ~ScorePartwiseNode();

    void AddMeasure(const String& partId, const XMLNode& measure);
    // Everything but the measures.
    void SetHeader(std::unique_ptr<XMLNode> header);
    const XMLNode& GetHeader() const { return *header_; }
    bool IsComplete() const { return header_ != nullptr; }

    void Prepare();
    std::vector<ScorePart>& GetParts() { return parts_; }
    const std::vector<ScorePart>& GetParts() const { return parts_; }
    // Some programs never write which accidentals are to be seen.
    bool HasAccidentals() const { return hasAccidentals_; }
    // That which shows most of them as the file has them.
    int32_t FindRehearsalMarksStyle(int32_t usual) const;
    const MeasureTimeline& GetTimeline() const { return timeline_; }
    // What belongs to all parts.
    const MeasureItems& GetSystemItems(int measure) const { return systemItems_[measure]; }

private:
    void PairParts();
    void FindLengths();
    void TakeSystemItems();
    void TakeSystemItems(ScorePart& part, int measure);
    void TakeBarlines(MeasureNode& measure, int index);
    void JoinCodas();
    static void ResolveVoices(ScorePart& part);
    static void CentreLoneRests(MeasureNode& measure);
    static void ChooseSides(MeasureNode& measure);
    static void CentreDrums(ScorePart& part);
    static void DropRepeatedTexts(ScorePart& part);
    static void SpreadOverStaves(ScorePart& part);
    static void KeepWrittenPitches(ScorePart& part);
    static void KeepWrittenKeys(ScorePart& part);
    static void Transpose(ScorePart& part);
    static void TuneTablature(ScorePart& part);
    static void CountStrings(ScorePart& part);
    void ShareKeySignatures();
    void MatchLines();
    static void DropOctaveLinesOfTablature(ScorePart& part);
    void ShiftNotesUnderOctaveLines(ScorePart& part) const;
    void MeasureLyricLines(ScorePart& part) const;

    std::unique_ptr<XMLNode> header_;
    std::vector<ScorePart> parts_; // in the order of their measures, then in that of the part list
    bool hasAccidentals_ = false;
    MeasureTimeline timeline_;
    std::vector<MeasureItems> systemItems_;
};

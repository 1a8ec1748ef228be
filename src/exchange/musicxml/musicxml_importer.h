#pragma once

#include "core/files/disk_file.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "exchange/musicxml/slurs_between_staves.h"

#include <memory>

class ImportHost;
class ProgressCallback;
class Score;
struct PageSetup;

// Reads one MusicXML file, and makes a score of it.
class MusicXMLImporter {
public:
    // Reads the file whole. The user hears of what is wrong with it, and the page becomes that of
    // the file. `documentTypes` is the folder with what files are checked against.
    MusicXMLImporter(const DiskFile& file, const DiskFolder& documentTypes, ImportHost& host,
                     PageSetup& page);
    ~MusicXMLImporter();

    bool LooksLikeXML() const { return looksLikeXML_; }
    bool IsRead() const { return isRead_; }
    bool IsCancelled() const { return isCancelled_; }

    // Into a new score, which is ready then. False when the user gives it up.
    bool BuildScore(Score& score);

private:
    void Read(const DiskFile& file, const DiskFolder& documentTypes, ImportHost& host);
    void TellOfLongMeasures() const;
    void AddSystemItems(Music& music) const;
    void AddBarNumbers(Music& music);
    bool AddParts(Music& music, std::vector<SlurBetweenStaves>& slurs);

    ImportHost& host_;
    std::unique_ptr<ProgressCallback> progress_;
    ScorePartwiseNode partwise_;
    bool looksLikeXML_ = false;
    bool isRead_ = false;
    bool isCancelled_ = false;
};

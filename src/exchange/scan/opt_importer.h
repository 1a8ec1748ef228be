#pragma once

#include "document/import/scan_options.h"
#include "exchange/scan/scan_file.h"
#include "exchange/scan/scan_structure.h"

class ImportHost;
class Music;
class Score;

// Builds a new score from a scan.
class OPTImporter {
public:
    // Throws an OPTImporterException for a file that cannot be read.
    explicit OPTImporter(const DiskFile& file) : file_(file), structure_(file_) {}
    const ScanFile& GetFile() const { return file_; }

    // False when the user gives it up.
    bool Import(Score& score, const ScanOptions& options, ImportHost& host);

private:
    void CreateInstruments(Music& music, const ScanOptions& options, ImportHost& host) const;
    void AddTimeSignatures(Music& music) const;
    void AddKeySignatures(Music& music) const;
    void ShowRhythms(Music& music, int stave) const;

    ScanFile file_;
    ScanStructure structure_;
};

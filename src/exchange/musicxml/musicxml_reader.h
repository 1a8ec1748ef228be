#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "exchange/musicxml/musicxml_handler.h"

class ImportHost;
class ProgressCallback;
class ScorePartwiseNode;

// Lets the XML parser read a MusicXML file, and tells the user what is wrong with it. Nothing but
// the file itself and the document types of the program is ever opened, whatever the file names.
class MusicXMLReader {
public:
    MusicXMLReader(const DiskFile& file, const DiskFolder& documentTypes, ImportHost& host,
                   ProgressCallback& progress)
        : file_(file), documentTypes_(documentTypes), host_(host), progress_(progress) {}

    enum class Result { Read, ReadUnchecked, Failed, Cancelled };
    // ReadUnchecked: the version is unknown, and the user wants the file all the same.
    Result Read(ScorePartwiseNode& partwise, bool isChecked);

private:
    Result Fail(const String& message) const;
    // What the handler's stop means, after asking the user.
    Result Judge(MusicXMLHandler::Stop stop) const;

    DiskFile file_;
    DiskFolder documentTypes_;
    ImportHost& host_;
    ProgressCallback& progress_;
    bool asksOnFaults_ = true;
    size_t longestEntity_ = 100; // characters
};

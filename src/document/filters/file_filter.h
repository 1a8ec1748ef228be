#pragma once

#include "core/files/disk_file.h"
#include "core/files/file_dialog_type.h"
#include "core/text/string_list.h"
#include "core/text/text.h"
#include "document/import/import_host.h"
#include "score/notes/fret_preferences.h"

#include <memory>
#include <vector>

class OpenScore;
class ProgressCallback;
class Score;

// A file to be opened, and what became of it.
struct ImportRequest {
    DiskFile file;
    ImportHost* host = &ImportHost::GetQuiet(); // hears of problems, and is asked what is open
    ProgressCallback* progress = nullptr;       // for scores, which open too fast for a window
    FretPreferences frets; // for notes on tablature that the file gives no strings

    // Null while no filter has read the file. A filter for another format clears the file, so that
    // the score is untitled.
    std::unique_ptr<Score> result;
    bool isConverted = false; // it was brought up to date
    bool isDeclined = false;  // by all filters
};

// Reads one kind of files. Filters hold nothing between requests.
class ImportFilter {
public:
    virtual ~ImportFilter() = default;
    virtual String GetExtension() const = 0;
    virtual String GetFileType() const = 0;
    // True lets the next filter try, if there is no result: the file is of another kind, or the
    // user was told what is wrong with it. False ends the opening.
    virtual bool Import(ImportRequest& request) = 0;
    virtual void GetFileTypes(FileDialogTypeList&) const {}
};

struct ExportRequest {
    DiskFile file;
    int32_t part = -1; // the part that is shown; -1: the full score
    int version = 4;
};

// Writes one kind of files.
class ExportFilter {
public:
    virtual ~ExportFilter() = default;
    virtual String GetExtension() const = 0;
    virtual String GetFileType() const = 0;
    // False when the user gave it up before anything was written. Throws when writing fails.
    virtual bool Export(const OpenScore& score, const ExportRequest& request) = 0;
    virtual void GetFileTypes(FileDialogTypeList&) const {}
};

using ImportFilterList = std::vector<std::unique_ptr<ImportFilter>>;

// Offers a file to every filter in turn, whatever it is called, until one has read it.
std::unique_ptr<Score> ImportScore(const ImportFilterList& filters, ImportRequest& request);

#pragma once

#include "core/files/disk_folder.h"
#include "document/background_writer.h"

#include <cstdint>
#include <vector>

class DiskFile;
class GuiWindow;
class NotAgainMessages;
class OpenScore;
class PartsHost;
class ProgressDialog;

// Writes parts of a score as scores of their own. The score itself does not change.
class PartExtractor {
public:
    PartExtractor(OpenScore& score, PartsHost& host, GuiWindow& frame)
        : score_(score), host_(host), frame_(frame) {}

    // Asks the user what, where and how. Without questions it goes by what was chosen last, and
    // leaves files alone that are already there. True when it has opened a part.
    bool Run(bool asks, const DiskFolder& folder);
    // Every part that was wanted has a new file.
    bool HasWrittenAll() const { return wanted_ > 0 && written_.size() == wanted_; }

private:
    DiskFolder GetFirstFolder(const DiskFolder& wanted) const;
    bool MakeFolder(const DiskFolder& folder) const;
    void WriteParts(const std::vector<int32_t>& parts, const String& pattern,
                    const DiskFolder& folder);
    bool MayWrite(const DiskFile& file);
    void FinishFile();

    OpenScore& score_;
    PartsHost& host_;
    GuiWindow& frame_;
    bool asks_ = true;
    bool isStopped_ = false;
    bool replacesAll_ = false;
    BackgroundWriter writer_;
    bool isWriting_ = false;
    size_t wanted_ = 0;             // parts
    std::vector<DiskFile> written_; // the last one may still be on its way
};

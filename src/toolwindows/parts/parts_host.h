#pragma once

#include <cstdint>
#include <vector>

class DiskFile;
class DiskFolder;
class OpenScore;

// What the parts window wants of the main window, for the score in front.
class PartsHost {
public:
    virtual OpenScore* GetCurrentScore() const = 0; // null: none is open
    // Each in a window; several never share one.
    virtual void ShowParts(const std::vector<int32_t>& parts) = 0;
    virtual void ShowFullScore() = 0;                               // in the window that shows it
    virtual void PrintParts(const std::vector<int32_t>& parts) = 0; // asks how

    virtual DiskFolder GetScoresFolder() const = 0; // the user's
    virtual bool IsFileOpen(const DiskFile& file) const = 0;
    virtual bool OpenFile(const DiskFile& file) = 0;

protected:
    ~PartsHost() = default;
};

#pragma once

#include "document/open_score.h"
#include "toolwindows/parts/parts_host.h"

class VellomarMainWindow;

// Goes from the full score in front to its parts and back, and serves the parts window.
class MainWindowParts : public PartsHost {
public:
    explicit MainWindowParts(VellomarMainWindow& window) : window_(window) {}

    bool HasParts() const; // beside the full score
    void ShowPart(int32_t part);
    void SwitchScoreAndPart();
    void ShowNextPart() { StepPart(&OpenScore::NextPart); }
    void ShowPreviousPart() { StepPart(&OpenScore::PreviousPart); }

    OpenScore* GetCurrentScore() const override;
    void ShowParts(const std::vector<int32_t>& parts) override;
    void ShowFullScore() override;
    void PrintParts(const std::vector<int32_t>& parts) override;
    DiskFolder GetScoresFolder() const override;
    bool IsFileOpen(const DiskFile& file) const override;
    bool OpenFile(const DiskFile& file) override;

private:
    void ShowPart(int32_t part, bool inNewWindow);
    void StepPart(int32_t (OpenScore::*step)(int32_t) const);

    VellomarMainWindow& window_;
};

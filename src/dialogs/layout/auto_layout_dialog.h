#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

class MaskedEditControl;
class Music;
class ScoreOptions;

// How pages and systems break by themselves, and how multirests are shown and split, in one or
// several parts. Where the parts differ, a control shows nothing and writes nothing until the user
// sets it.
class AutoLayoutDialog : public GuiDialog {
public:
    AutoLayoutDialog(GuiWindow* parent, ScoreOptions& options, Music& music,
                     std::vector<int32_t> parts);
    ~AutoLayoutDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    bool IsOn(int id) const; // or undecided
    void UpdateEnabling();
    bool NeedsValue(int field) const;
    bool Validate();
    void Apply();

    ScoreOptions& options_;
    Music& music_;
    const std::vector<int32_t> parts_; // the full score is one of them
    std::map<int, bool> isOn_;         // what the boxes showed before the last click
    std::map<int, String> shown_;      // the texts that the fields began with
    std::vector<std::unique_ptr<MaskedEditControl>> fields_;
};

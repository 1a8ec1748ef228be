#pragma once

#include "core/files/disk_file.h"
#include "core/text/text.h"

class TreeNode;

// Where the sample player's library is looked for: where the settings say, where its installer
// says, and beside the program. Never in whatever folder the program was started from.
class SamplerLocation {
public:
    void Read(const TreeNode* node);
    void Write(TreeNode& node) const; // what was read

    DiskFile Find() const; // may not exist

private:
    String file_;
    String folder_;
};

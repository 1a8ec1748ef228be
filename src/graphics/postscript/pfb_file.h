#pragma once

#include "core/files/disk_file.h"

class PostScriptText;

// A Type 1 font as systems install it: parts of text and parts of bytes. Each part says how long it
// is, or the file has them as they are.
class PFBFile {
public:
    explicit PFBFile(const DiskFile& file) : file_(file) {}

    // As text throughout, which PostScript files need. Throws a FontException for a damaged file.
    void WritePFA(PostScriptText& out) const;

private:
    DiskFile file_;
};

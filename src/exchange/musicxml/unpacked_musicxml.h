#pragma once

#include "core/files/disk_file.h"

// Other programs save MusicXML in two forms: as it is, or packed in an archive that names the file
// with the score. Unpacks the second one, for as long as the object lives.
class UnpackedMusicXML {
public:
    explicit UnpackedMusicXML(const DiskFile& file);
    ~UnpackedMusicXML();
    UnpackedMusicXML(const UnpackedMusicXML&) = delete;
    UnpackedMusicXML& operator=(const UnpackedMusicXML&) = delete;

    const DiskFile& Get() const { return file_; } // the file itself, when it is not packed

private:
    DiskFile file_;
    bool isTemporary_ = false;
};

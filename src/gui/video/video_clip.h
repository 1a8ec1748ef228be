#pragma once

#include "core/files/disk_file.h"
#include "gui/video/movie_player.h"

// The film of a score, with its player.
class VideoClip : public DiskFile {
public:
    enum Zoom { kHalf, kFull, kDouble };

    explicit VideoClip(const DiskFile& file) : DiskFile(file) {}

    bool Open() { return player_.Open(*this); }
    MoviePlayer& GetPlayer() { return player_; }
    SIZE GetDisplaySize(Zoom zoom) const; // pixels

private:
    MoviePlayer player_;
};

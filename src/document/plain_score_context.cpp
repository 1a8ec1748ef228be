#include "document/plain_score_context.h"

#include "core/disk_file.h"
#include "document/score.h"

PlainScoreContext::~PlainScoreContext() = default;

void PlainScoreContext::SetFile(const DiskFile& file) {
    file_ = std::make_unique<DiskFile>(file);
}

Music& PlainScoreContext::GetMusic() const {
    return score_.GetMusic();
}

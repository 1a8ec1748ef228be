/*
 * Listens to the score from construction to destruction and hands its edits to the data cache,
 * which thus follows the music. The score must outlive this object, as the destructor still uses
 * it.
 */
#include "document/plain_score_context.h"

#include "core/files/disk_file.h"
#include "document/score.h"
#include "document/score_data_cache.h"

PlainScoreContext::PlainScoreContext(Score& score)
    : score_(score), dataCache_(std::make_unique<ScoreDataCache>(score)) {
    score_.AddListener(*this);
}

PlainScoreContext::~PlainScoreContext() {
    score_.RemoveListener(*this);
}

void PlainScoreContext::ScoreChanged(const EditContext& edit) {
    dataCache_->OnEdit(edit);
}

void PlainScoreContext::SetFile(const DiskFile& file) {
    file_ = std::make_unique<DiskFile>(file);
}

Music& PlainScoreContext::GetMusic() const {
    return score_.GetMusic();
}

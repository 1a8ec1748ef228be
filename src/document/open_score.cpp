/*
 * Joins a score to its file, its views and the caches that playback reads. The score reports edits
 * here, and ScoreChanged passes them on to both caches before it shifts the playback time. Changes
 * of the file, the views or the parts end in UpdateTitles, which numbers the views and hands them
 * their captions. Views are held as plain pointers, so each has to be removed before it is
 * destroyed.
 */
#include "document/open_score.h"

#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_layout_view.h"
#include "playback/player/equipment_outputs.h"
#include "playback/states/play_state_cache.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/text/score_text_source.h"
#include "score/undo/edit_history.h"
#include "texts/document.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

std::unique_ptr<ScorePlayStateCache> MakePlayStates(const Score& score) {
    const Music& music = score.GetMusic();
    return std::make_unique<ScorePlayStateCache>(music, std::make_unique<EquipmentOutputs>(music));
}

} // namespace

// score_ has to be set first, as the other initializers dereference it. It is declared before the
// caches, so these are also destroyed before the score that they were made from.
OpenScore::OpenScore(const DiskFile& file, std::unique_ptr<Score> score, ScoreViewOwner* owner)
    : score_(std::move(score)), dataCache_(std::make_unique<ScoreDataCache>(*score_)),
      playStates_(MakePlayStates(*score_)), owner_(owner), isUntitled_(false) {
    score_->AddListener(*this);
    SetFile(file);
    RestorePlace();
}

OpenScore::OpenScore(std::unique_ptr<Score> score, ScoreViewOwner* owner, const String& name)
    : score_(std::move(score)), dataCache_(std::make_unique<ScoreDataCache>(*score_)),
      playStates_(MakePlayStates(*score_)), owner_(owner), title_(name),
      extension_(ResId(Texts::ScoreExtension)), isUntitled_(true) {
    static int untitledCount = 0;
    score_->AddListener(*this);
    RestorePlace();
    // Named scores count as well: after a single named one, the first without a name becomes
    // "Untitled 2".
    const int number = ++untitledCount;
    if (name.IsNotEmpty()) return;
    title_ = String(ResId(Texts::Untitled));
    if (number > 1) title_ += u" " + String(number);
}

// Most stand at the start. Finding another place takes all times of the score.
void OpenScore::RestorePlace() {
    const VideoSettings& video = GetMusic().GetPlaybackData().video;
    startTime_ = video.GetScoreStartTime();
    // A stored time before the start is raised to it: start 5000 and time 3000 give 5000, and the
    // position keeps its default.
    currentPosition_.time = std::max(video.GetCurrentTime(), startTime_);
    if (currentPosition_.time > startTime_)
        currentPosition_.position = dataCache_->ScorePositionOfTime(currentPosition_.time);
}

// The place in the music stays where it is.
void OpenScore::FollowStartTime() {
    const int64_t start = GetMusic().GetPlaybackData().video.GetScoreStartTime();
    // exchange stores the new start and returns the old one. When the start moves from 0 to 1000,
    // a time of 2500 becomes 3500; when it stays, nothing is added.
    currentPosition_.time += start - std::exchange(startTime_, start);
}

OpenScore::~OpenScore() {
    score_->RemoveListener(*this);
}

void OpenScore::ScoreChanged(const EditContext& edit) {
    dataCache_->OnEdit(edit);
    playStates_->OnScoreChanged(edit);
    FollowStartTime();
}

Music& OpenScore::GetMusic() const {
    return score_->GetMusic();
}

void OpenScore::SetMaxUndoActions(uint32_t count) {
    GetMusic().GetHistory().SetMaxActions(count);
}

ScoreLayoutView* OpenScore::GetView(int index) const {
    return static_cast<size_t>(index) < views_.size() ? views_[index] : nullptr;
}

void OpenScore::AddView(ScoreLayoutView& view) {
    views_.push_back(&view);
    UpdateTitles();
}

void OpenScore::RemoveView(ScoreLayoutView& view) {
    std::erase(views_, &view);
    // lastPart_ is kept. The views that remain are numbered anew: the second one of a part loses
    // its " - 2" when the first goes.
    if (lastScoreView_ == &view) lastScoreView_ = nullptr;
    if (lastPartView_ == &view) lastPartView_ = nullptr;
    UpdateTitles();
}

ScoreLayoutView* OpenScore::FindViewOfPart(int32_t part) const {
    const auto found = std::find_if(views_.begin(), views_.end(),
                                    [&](const auto* view) { return view->GetPart().part == part; });
    return found == views_.end() ? nullptr : *found;
}

int OpenScore::CountViewsOfPart(int32_t part) const {
    return static_cast<int>(std::count_if(views_.begin(), views_.end(), [&](const auto* view) {
        return view->GetPart().part == part;
    }));
}

void OpenScore::NoteViewActivated(ScoreLayoutView& view) {
    if (std::find(views_.begin(), views_.end(), &view) == views_.end()) return;
    if (view.GetPart().part == kFullScore) {
        lastScoreView_ = &view;
        return;
    }
    lastPartView_ = &view;
    lastPart_ = view.GetPart().part;
}

ScoreLayoutView* OpenScore::GetLastScoreView() const {
    // The view may show a part by now. Then the first one with the full score stands in;
    // GetLastPartView has no such substitute.
    const bool showsScore = lastScoreView_ && lastScoreView_->GetPart().part == kFullScore;
    return showsScore ? lastScoreView_ : FindViewOfPart(kFullScore);
}

ScoreLayoutView* OpenScore::GetLastPartView() const {
    return lastPartView_ && lastPartView_->GetPart().part != kFullScore ? lastPartView_ : nullptr;
}

DiskFile OpenScore::GetFile() const {
    return folder_.Exists() ? DiskFile(folder_, title_, extension_) : DiskFile();
}

void OpenScore::SetFile(const DiskFile& file) {
    folder_ = file.GetParent();
    title_ = file.GetNameWithoutExtension();
    extension_ = file.GetExtension();
    savedFile_ = std::make_unique<DiskFile>(file);
    // IsFileChanged compares with this stamp, so it must be taken while file and score agree.
    fileStamp_ = FileStamp::Of(file.GetPathString());
    GetMusic().GetTextSource().SetFile(file.GetPath());
    UpdateTitles();
}

bool OpenScore::IsFileChanged() const {
    const FileStamp now = FileStamp::Of(GetFile().GetPathString());
    // A missing file counts as unchanged.
    return now.Exists() && !now.IsUnchangedSince(fileStamp_);
}

String OpenScore::GetDisplayTitle(int32_t part) const {
    String title = title_;
    if (!extension_.EqualsNoCase(String(ResId(Texts::ScoreExtension)))) title += u"." + extension_;
    if (part == kFullScore) return title;
    const String name = GetMusic().GetParts().GetName(part);
    return name.IsEmpty() ? title : title + u" - " + name;
}

void OpenScore::UpdateTitles() {
    std::map<int32_t, int> counts;
    for (ScoreLayoutView* view : views_) {
        const int32_t part = view->GetPart().part;
        const int number = ++counts[part];
        String caption = GetDisplayTitle(part);
        if (number > 1) caption += u" - " + String(number);
        view->SetCaption(caption, score_->IsModified());
    }
}

// The flag is stored after its listeners were told.
void OpenScore::ModifiedChanged(bool) {
    UpdateTitles();
}

int32_t OpenScore::PartBeside(int32_t current, int step) const {
    const Music& music = GetMusic();
    const MusicParts& parts = music.GetParts();
    // Sorts by the first stave, then larger parts first: of two parts that begin at stave 3, the
    // one with two staves has (3, -2) and precedes (3, -1). The full score gets -1, and a part
    // without staves comes after those that have some.
    const auto order = [&](int32_t part) {
        const MusicParts::StaveList& staves = parts.GetPartStaves(part);
        const int first = staves.empty() ? music.GetNumStaves() : music.GetStaveNumber(*staves[0]);
        return std::pair(part == kFullScore ? -1 : first, -static_cast<int>(staves.size()));
    };
    std::vector<int32_t> ids(parts.GetPartIds().begin(), parts.GetPartIds().end());
    std::stable_sort(ids.begin(), ids.end(),
                     [&](int32_t a, int32_t b) { return order(a) < order(b); });
    const auto place = std::find(ids.begin(), ids.end(), current);
    // A part that is not in the list leads to the first one going forward, to the last one going
    // back.
    if (place == ids.end()) return step > 0 ? ids.front() : ids.back();
    const int count = static_cast<int>(ids.size());
    // Adding count keeps the remainder from being negative: with three parts, one step back from
    // place 0 is (0 - 1 + 3) % 3 = 2.
    return ids[(place - ids.begin() + step + count) % count];
}

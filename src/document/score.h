#pragma once

#include "core/containers/listener_list.h"
#include "core/files/disk_file.h"
#include "document/page_layouts.h"
#include "document/part_appearance.h"
#include "document/pellux_options.h"
#include "document/print_settings.h"
#include "document/save_graphics_options.h"
#include "document/score_callback.h"
#include "score/music_callback.h"
#include "score/options/score_options.h"
#include "score/parts/part_map.h"

#include <array>
#include <memory>
#include <vector>

class Music;

// A score as a document: its music, and the settings that belong to the file. It tells those who
// show it what every edit changed, and keeps the pages of the full score and its parts.
class Score : public MusicCallback {
public:
    static constexpr int kTypeId = TypeCode::Score;

    Score(); // empty, to be filled
    // Throws a ScoreInException when the stream holds no sound score. A template is stripped of
    // what only its maker needs.
    explicit Score(ScoreInStream& stream, bool isTemplate = false);
    ~Score() override;
    Score(const Score&) = delete;
    Score& operator=(const Score&) = delete;

    void WriteDocument(ScoreOutStream& stream) const;

    Music& GetMusic() const { return *music_; }
    const ScoreOptions& GetScoreOptions() const { return options_; }
    ScoreOptions& GetScoreOptions() { return options_; }
    void SetScoreOptions(const ScoreOptions& options, const EditContext& edit);
    PelluxOptions& GetPelluxOptions() { return pelluxOptions_; }
    SaveGraphicsOptions& GetSaveGraphicsOptions() { return graphicsOptions_; }

    const PrintSettings& GetPrintSettings(int32_t part) const { return printSettings_.Get(part); }
    void SetPrintSettings(int32_t part, const PrintSettings& settings);
    PrintSettings& GetBatchPrintSettings() { return batchPrintSettings_; }
    const PartAppearance& GetDefaultPartAppearance() const { return partAppearance_; }
    void SetDefaultPartAppearance(const PartAppearance& appearance, const EditContext& edit);

    // The last export of sound.
    struct AudioExport {
        int32_t format = 0;
        DiskFile file;
        int32_t quality = 0;
    };
    AudioExport audioExport;

    PageLayouts& GetPages() { return pages_; }

    // Whether there is something to save.
    bool IsModified() const { return isModified_; }
    void SetModified(bool on);
    // A view that finds the score being painted leaves it alone.
    bool IsPainting() const { return isPainting_; }
    void SetPainting(bool on) { isPainting_ = on; }
    void ConvertToTemplate();
    // Notes or signs came from an older version's file, and were brought into today's form.
    bool HasRepairedStaves() const { return hasRepairedStaves_; }

    // Tells this very score from its copies, when music comes back from the clipboard.
    using Identity = std::array<int32_t, 4>;
    const Identity& GetIdentity() const { return identity_; }

    void AddListener(ScoreCallback& listener) { listeners_.Add(listener); }
    void RemoveListener(ScoreCallback& listener) { listeners_.Remove(listener); }
    // While a listener holds the score, the others are not told of edits. When it lets go, they
    // learn which pages changed.
    void TakeHold(ScoreCallback& holder);
    void ReleaseHold(ScoreCallback& holder);
    // Holds for a script that switches redrawing off.
    ScoreCallback& GetNullListener() { return nullListener_; }

private:
    static Identity DrawIdentity();
    void ReadDocument(ScoreInStream& stream);
    void Changed(const EditContext& edit) override;
    void SelectionChanged() override;
    void PartCreated(const EditContext& edit) override;
    void PartsChanged() override;
    template <typename Tell>
    void TellListeners(Tell tell, const ScoreCallback* except = nullptr) const;

    std::unique_ptr<Music> music_;
    ScoreOptions options_;
    PelluxOptions pelluxOptions_;
    SaveGraphicsOptions graphicsOptions_;
    PartMap<PrintSettings> printSettings_;
    PrintSettings batchPrintSettings_;
    PartAppearance partAppearance_;
    mutable PageLayouts pages_{*this}; // go before the music they show

    ListenerList<ScoreCallback> listeners_;
    ScoreCallback nullListener_;
    ScoreCallback* holder_ = nullptr;
    PageLayouts::PartChanges pendingChanges_; // since the hold began

    bool isModified_ = false;
    bool isPainting_ = false;
    bool hasRepairedStaves_ = false;
    Identity identity_ = DrawIdentity();
};

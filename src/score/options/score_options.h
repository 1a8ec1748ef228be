#pragma once

#include "core/system/program_version.h"
#include "core/text/text.h"
#include "score/editable.h"
#include "score/options/part_number.h"
#include "score/parts/part_map.h"

class EditContext;

// The layout and document options of a score that are not engraving rules: distances of staves and
// systems, names of instruments, page numbers, automatic breaks, multirests, and the view that the
// score was saved with. score_options.inc lists them with their defaults; there are GetKey and
// SetKey for them as in MusicOptions.
class ScoreOptions : public Editable {
public:
    enum NameFormat : int32_t { FullNames, ShortNames, NoNames };
    enum SplittingRule : int32_t { SplitInGroups, SplitAtBarNumbers };
    enum SystemBreakRule : int32_t { BreakEveryNBars, BreakAtEvents };

    int TypeId() const override { return TypeCode::ScoreOptions; }

#define FIELD(key, type, initial, ...)                                                             \
    const type& Get##key() const {                                                                 \
        return key##_;                                                                             \
    }
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    const type& Get##key(PartNumber part) const {                                                  \
        return key##_.Get(part.number);                                                            \
    }
#include "score/options/score_options.inc"

#define PART_OPTION(key, type, initial, id, notices, store, ...)                                   \
    void Set##key(const type& value, const EditContext& edit);
#include "score/options/score_options.inc"

    // As major * 1000 + minor * 100 + third part * 10.
    void SetOriginalProgramVersion(uint32_t version) {
        OriginalProgramVersion_ = version;
    }
    void SetGlobalSnap(bool on) {
        GlobalSnap_ = on;
    }

    // The view that is saved with the score, for each part.
    void ResetViewState(const PartSelection& part);
    void SetSavedZoom(const PartSelection& part, int32_t kind, float factor);
    void SetSavedPagePosition(const PartSelection& part, int32_t x, int32_t y);
    // What scores open with unless they saved a zoom: the user's preference.
    static float GetDefaultZoom() {
        return defaultZoom_;
    }
    static void SetDefaultZoom(float factor) {
        defaultZoom_ = factor;
    }

    // A script has switched redrawing off.
    void SuspendLayout(bool on) {
        layoutSuspended_ = on;
    }
    bool IsLayoutSuspended() const {
        return layoutSuspended_;
    }

    void SimplifyLayoutOptions();
    // Gives a part a value of its own for every option that parts hold for themselves.
    void MakeOverridesForPart(int32_t part);
    // Page breaks, system breaks and multirests.
    void CopyBreakSettingsFromPart(int32_t source, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) {
        Read(stream, {});
    }
    void Read(ScoreInStream& stream, const ImportTarget<ScoreOptions>& target);

    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    static float defaultZoom_;

#define FIELD(key, type, initial, ...) type key##_ = initial;
#define PART_FIELD(key, type, initial, store, ...) PartMap<type> key##_{initial};
#include "score/options/score_options.inc"

    bool layoutSuspended_ = false;
};

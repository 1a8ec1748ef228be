/*
 * Writes the house style of a score or part as a small document of its own, and merges such a
 * document into another score. Both sides go through the values in the same order: version,
 * origin, music, score options, part appearance. What the import's choices leave out is still
 * read, but not applied. Name margins are adjusted at the very end.
 */
#include "document/score_house_style.h"

#include "document/layout_editor.h"
#include "document/score.h"
#include "score/edit_context.h"
#include "score/instruments/name_margins.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/option_streams.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

// Versions of the form that brought a value.
constexpr int32_t kWithPartAppearance = 4;
// A text of version 4 has a part appearance but no FromDynamicPart; one of version 5 has both.
constexpr int32_t kWithOrigin = 5;

} // namespace

void WriteHouseStyle(ScoreOutStream& stream, const Score& score, int32_t part) {
    stream.SetCurrentPartId(part);
    if (part == kFullScore) stream.SetPartIds(score.GetMusic().GetParts().GetPartIds());
    stream.BeginObject(Score::kTypeId);
    stream.Int32(u"StylesVersion", kHouseStyleVersion);
    stream.Bool(u"FromDynamicPart", part != kFullScore);
    stream.WriteKeyName(u"Music");
    WriteHouseStyle(stream, score.GetMusic());
    stream.Record(u"ScoreOptions", score.GetScoreOptions());
    stream.Record(u"DefaultPartAppearance", score.GetDefaultPartAppearance());
    stream.EndObject();
}

void ImportHouseStyle(ScoreInStream& stream, Score& score, const HouseStyleImport& import,
                      const EditContext& edit) {
    // AddCompulsory leaves the score options, the part appearance and the name margins alone,
    // whatever else the import asks for.
    const bool takesOptions = import.mode != MergeMode::AddCompulsory;
    stream.BeginObject(Score::kTypeId);
    int32_t version = 0; // of texts that are older than it
    stream.Int32(u"StylesVersion", version);
    bool isFromPart = false;
    if (version >= kWithOrigin) stream.Bool(u"FromDynamicPart", isFromPart);
    stream.SetFromDynamicPart(isFromPart);

    stream.BeginKey(u"Music");
    ImportHouseStyle(stream, version, score.GetMusic(), import, edit);
    stream.EndKey();

    // Read into a copy, so that the score's options stay as they are when engraving rules are not
    // wanted.
    ScoreOptions options = score.GetScoreOptions();
    ImportOptions(stream, u"ScoreOptions", options, edit);
    if (import.engravingRules && takesOptions)
        LayoutEditor(score, edit).KeepRoomForTitle([&] { score.SetScoreOptions(options, edit); });
    if (version >= kWithPartAppearance) {
        PartAppearance appearance;
        stream.Record(u"DefaultPartAppearance", appearance);
        if (import.partAppearance && takesOptions) score.SetDefaultPartAppearance(appearance, edit);
    }
    stream.EndObject();
    // The rules that were read leave room for the names of other instruments.
    if (!takesOptions || !import.engravingRules) return;
    // The margins depend on the rules just set, so this has to follow them.
    if (edit.part == kFullScore)
        FitNameMargins(score.GetMusic(), edit);
    else
        FollowNameMargins(score.GetMusic(), edit);
}

HouseStyleImport GetStyleOfNewScore() {
    HouseStyleImport style = HouseStyleImport::Everything();
    style.partAppearance = false;
    return style;
}

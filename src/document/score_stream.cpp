// How a score is stored as a document.
#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "document/line_gaps.h"
#include "document/old_music_repairs.h"
#include "document/older_score.h"
#include "document/score.h"
#include "document/unplaced_values.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/stream/part_map_stream.h"
#include "score/stream/score_stream_errors.h"

namespace {

constexpr int kTextMajorVersion = 1; // of the text form itself

// The version of the file as the text form has it: 10270027 is 27.27.
int GetTextFileVersion() {
    // The upper 16 bits hold the major version and the lower ones the minor: 27 gives 270000, and
    // 27 more is added to it.
    const uint32_t version = SaveFormatVersion(kCurrentSaveKind);
    return static_cast<int>(10000000 + (version >> 16) * 10000 + (version & 0xFFFF));
}

} // namespace

// Found by part_map_stream.h.
static void WriteValue(ScoreOutStream& stream, const PrintSettings& settings) {
    stream.WriteRecord(settings);
}
static void ReadValue(ScoreInStream& stream, PrintSettings& settings) {
    stream.BeginObject(settings.TypeId());
    settings.Read(stream);
    stream.EndObject();
}

// ReadDocument takes the values in the order they are written here, so a change to one needs the
// same change in the other.
void Score::WriteDocument(ScoreOutStream& stream) const {
    if (stream.IsTextForm()) {
        stream.WriteKeyName(u"VmfFileVersion");
        stream.WriteInt32(GetTextFileVersion());
    }
    stream.BeginObject(kTypeId);
    if (stream.IsTextForm()) stream.Int32(u"MajorVersion", kTextMajorVersion);
    stream.Record(u"ScoreOptions", options_);
    stream.PerPart(u"PrintSettings", printSettings_);
    // A copy, because this method is const and the gaps and unplaced values below are added only
    // to what is stored.
    PelluxOptions data = pelluxOptions_;
    {
        // The gaps are made for the current part and live only as long as this block: they are
        // there while the music is written and gone before the next section.
        const LineGaps gaps(pages_, *music_, options_, stream.GetCurrentPartId());
        stream.Record(u"Music", *music_);
        std::unique_ptr<TreeNode> own = gaps.DescribeOwnGaps();
        if (own->ChildCount() > 0) data.Set(std::move(own));
    }
    stream.SizedSection([&] {
        stream.Record(u"DefaultPartAppearance", partAppearance_);
        stream.Record(u"PartBatchPrintSettings", batchPrintSettings_);
    });
    stream.EndObject();
    StoreUnplacedValues(*music_, stream.GetCurrentPartId(), data);
    stream.Record(u"PelluxOptions", data);
}

// The music has to exist before ReadDocument fills it. The callback is added last, so that the
// score is not called for changes made while reading or converting. A summary gets none.
Score::Score(ScoreInStream& stream, bool isTemplate) : music_(std::make_unique<Music>()) {
    ReadDocument(stream);
    if (isTemplate) ConvertToTemplate();
    if (!stream.IsSummaryOnly()) music_->AddCallback(*this);
}

void Score::ReadDocument(ScoreInStream& stream) {
    stream.BeginObject(kTypeId);
    if (stream.IsTreeNodeMode()) {
        int32_t version = 0;
        stream.Int32(u"MajorVersion", version);
        if (version != kTextMajorVersion)
            throw ScoreInException(u"You need a newer version of Vellomar to load this VMF file.");
    }
    stream.Record(u"ScoreOptions", options_);
    stream.PerPart(u"PrintSettings", printSettings_);
    stream.Record(u"Music", *music_);
    // A score that is read for its information, or was given up, ends here.
    if (stream.IsSummaryOnly() || stream.IsReadingStopped()) return;
    // What follows needs the complete music, so it comes after the early return.
    hasRepairedStaves_ = UpdateOlderMusic(*music_, stream);
    // Called on its own and not joined with || to the line before, which would skip it whenever
    // that one had already repaired something.
    if (RepairOldMusic(*music_, stream.GetFileVersion())) hasRepairedStaves_ = true;
    stream.SizedSection([&] {
        if (stream.IsFrom(17, 4)) stream.Record(u"DefaultPartAppearance", partAppearance_);
        // Files before 26.11 have no batch settings and get the default print settings instead.
        // Those must have been read by now.
        batchPrintSettings_ = printSettings_.Default();
        if (stream.IsFrom(26, 11)) stream.Record(u"PartBatchPrintSettings", batchPrintSettings_);
    });
    stream.EndObject();
    if (stream.HasExtraData()) stream.Record(u"PelluxOptions", pelluxOptions_);
    RestoreUnplacedValues(pelluxOptions_, *music_);
    stream.Finish();
    // Each part gets overrides of its own once all options are read; the full score is left out,
    // as it holds no part's values.
    for (int32_t part : music_->GetParts().GetPartIds())
        if (part != kFullScore) options_.MakeOverridesForPart(part);
    RepairOldScore(*this, stream.GetFileVersion());
}

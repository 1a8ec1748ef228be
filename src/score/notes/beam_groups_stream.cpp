// How beam groups are stored.
#include "score/notes/beam_groups.h"

#include "core/text/text.h"
#include "score/notes/note_rest.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

// Indexed by BeamGroups::Level, so the order must be that of the enum.
constexpr const WChar* kEventLists[] = {u"QuaverBeamEventList", u"SemiQuaverBeamEventList",
                                        u"DemiSemiQuaverBeamEventList"};

// The text starts out empty, which FromText turns into no groups.
BeamGroups::Groups ReadGroups(ScoreInStream& stream, const WChar* key) {
    String text;
    stream.Text(key, text);
    return BeamGroups::FromText(text);
}

} // namespace

// Read takes the same keys in the same order, so a change here needs its match there. Each level
// is stored in full, since SetLevel can give it groups that do not follow from the level above.
void BeamGroups::Write(ScoreOutStream& stream) const {
    stream.Text(u"QuaverGroups", ToText(groups_[Quavers]));
    stream.Text(u"SemiQuaverGroups", ToText(groups_[SemiQuavers]));
    stream.Text(u"SemiQuaverSubGroups", ToText(subGroups_[SemiQuavers]));
    stream.Text(u"DemiSemiQuaverGroups", ToText(groups_[DemiSemiQuavers]));
    stream.Text(u"DemiSemiQuaverSubGroups", ToText(subGroups_[DemiSemiQuavers]));
    stream.Bool(u"UseSingleGroupWithinTuplets", useSingleGroupWithinTuplets_);
    stream.Bool(u"SeparateTupletsFromAdjacentNotes", separateTuplets_);
    stream.Int32(u"TimeSigTop", top_);
    stream.Int32(u"TimeSigBottom", bottom_);
    for (int level = 0; level < kLevels; ++level) {
        stream.List(kEventLists[level], events_[level], [&](const Event& event) {
            // Only the text form wraps an event in an object; the two values and the section are
            // written in both forms.
            if (stream.IsTextForm()) stream.BeginObject(TypeCode::BeamEvent);
            stream.Int32(u"BeamType", static_cast<int32_t>(event.setting));
            stream.Int16(u"Sr", event.position);
            stream.SizedSection([] {});
            if (stream.IsTextForm()) stream.EndObject();
        });
    }
    stream.Int16(u"SrAfterEndOfBar", BarLength());
    stream.SizedSection([&] {
        stream.Bool(u"AllowRestBeamAtGroupStartEnd", allowRestBeamAtGroupStartEnd_);
        stream.Bool(u"AllowRestBeamOverGroupMiddle", allowRestBeamOverGroupMiddle_);
    });
}

void BeamGroups::Read(ScoreInStream& stream) {
    // Without groups in the tree, the object keeps all that it had.
    if (stream.IsTreeNodeMode() && !stream.HasKey(u"QuaverGroups")) return;
    // The lists go straight into the levels. SetGroups would derive the finer ones again and lose
    // those that were set on their own.
    groups_[Quavers] = ReadGroups(stream, u"QuaverGroups");
    groups_[SemiQuavers] = ReadGroups(stream, u"SemiQuaverGroups");
    subGroups_[SemiQuavers] = ReadGroups(stream, u"SemiQuaverSubGroups");
    groups_[DemiSemiQuavers] = ReadGroups(stream, u"DemiSemiQuaverGroups");
    subGroups_[DemiSemiQuavers] = ReadGroups(stream, u"DemiSemiQuaverSubGroups");
    // A rest option that only files after 8.30 and before 9.1 hold. Later versions, which also
    // write 8.34, leave it out.
    const bool isWrittenLater = stream.GetFileVersion() == SaveFormatVersion(2);
    if (stream.IsFrom(8, 31) && !stream.IsFrom(9, 1) && !isWrittenLater) {
        bool ignored = false;
        // Read to get past it; the value is dropped.
        stream.Bool(u"AllowBeamsOverRests", ignored);
    }
    stream.Bool(u"UseSingleGroupWithinTuplets", useSingleGroupWithinTuplets_);
    stream.Bool(u"SeparateTupletsFromAdjacentNotes", separateTuplets_);
    constexpr int highestNumber = 128;
    stream.Int32(u"TimeSigTop", top_);
    stream.Int32(u"TimeSigBottom", bottom_);
    // Brings stored numbers into range: 0 or less becomes 1, so that a bar has at least one beat,
    // and 300 becomes 128.
    top_ = std::clamp(top_, 1, highestNumber);
    bottom_ = std::clamp(bottom_, 1, highestNumber);
    for (int level = 0; level < kLevels; ++level) {
        // The list below only adds, so the events of the constructor have to go first. They are
        // taken as stored and not rebuilt from the groups.
        events_[level].clear();
        stream.List(kEventLists[level], [&](int32_t) {
            int32_t type = 0;
            int position = 0;
            stream.Int32(u"BeamType", type);
            stream.Int16(u"Sr", position);
            stream.SizedSection([] {});
            // Two bits are kept of the type: a stored 5 becomes 1.
            events_[level].push_back({static_cast<BeamSetting>(type & 3), position});
        });
    }
    int16_t ignored = 0; // follows from the numbers
    stream.Int16(u"SrAfterEndOfBar", ignored);
    stream.SizedSection([&] {
        // Before 9.1 neither option is read, and both keep the values they had.
        if (!stream.IsFrom(9, 1)) return;
        stream.Bool(u"AllowRestBeamAtGroupStartEnd", allowRestBeamAtGroupStartEnd_);
        stream.Bool(u"AllowRestBeamOverGroupMiddle", allowRestBeamOverGroupMiddle_);
    });
}

// How a bar is stored.
#include "score/bars/bar.h"

#include "score/bars/bar_spacing.h"
#include "score/lines/system_line.h"
#include "score/staves/stave_base.h"
#include "score/stream/part_map_stream.h"

static void WriteValue(ScoreOutStream& stream, const StaveGap& gap) {
    stream.WriteInt16(gap.size);
}

// Old files tell nothing but the size. Those that the editor chose were whole half spaces.
static void ReadValue(ScoreInStream& stream, StaveGap& gap) {
    constexpr int halfSpace = 16;
    const int size = stream.ReadInt16(gap.size);
    gap = StaveGap(size < 0 ? 1 : size, size > 0 && size % halfSpace == 0);
}

static PartMap<bool> WhichAreForSigns(const PartMap<StaveGap>& gaps) {
    PartMap<bool> which(gaps.Default().isForSigns);
    for (const auto& [part, gap] : gaps.Overrides())
        which.Set(PartSelection(part), gap.isForSigns);
    return which;
}

void Bar::WriteLaterValues(ScoreOutStream& stream) const {
    if (gapBelowStave_ == PartMap<StaveGap>()) return; // as nearly all bars have it
    stream.PerPart(u"GapIsForSigns", WhichAreForSigns(gapBelowStave_));
}

void Bar::ReadLaterValues(ScoreInStream& stream) {
    PartMap<bool> areForSigns = WhichAreForSigns(gapBelowStave_);
    stream.PerPart(u"GapIsForSigns", areForSigns);
    PartMap<StaveGap> gaps(StaveGap(gapBelowStave_.Default().size, areForSigns.Default()));
    for (const auto& [part, gap] : gapBelowStave_.Overrides())
        gaps.Set(PartSelection(part), StaveGap(gap.size, areForSigns.Get(part)));
    gapBelowStave_ = std::move(gaps);
}

void Bar::Serialize(ScoreOutStream& stream) const {
    stream.SetCurrentBar(GetIndex());
    stream.PerPart(u"GapBelowStave", gapBelowStave_);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    stream.UInt8(u"HasStaveTypeChanges", hasStaveTypeChanges_);
    // Counted now, so that equal scores give equal files.
    stream.UInt8(u"NumDrawStateChanges", CountDrawStateChanges());
    stream.Records(u"Items", items_);
    stream.SizedSection([&] { WriteLaterValues(stream); });
}

// Files hold items until a byte follows that is no item's type; trees hold a list.
void Bar::ReadItems(ScoreInStream& stream) {
    const auto readItem = [&](int type) {
        std::shared_ptr<Item> item = CreateStoredItem(type, stave_->IsSystemStave());
        if (!item) return stream.SizedSection([] {}); // of a kind that is not known here
        item->Read(stream);
        PutIn(std::move(item), items_.Count());
    };
    stream.List(u"Items", [&](int32_t) {
        readItem(stream.ReadObjectType());
        stream.EndObject();
    });
}

void Bar::Read(ScoreInStream& stream) {
    stream.SetCurrentBar(GetIndex());
    stream.PerPart(u"GapBelowStave", gapBelowStave_);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    uint8_t ignored = 0; // both are worked out from the items
    stream.UInt8(u"HasStaveTypeChanges", ignored);
    stream.UInt8(u"NumDrawStateChanges", ignored);
    ReadItems(stream);
    stream.LaterSection([&] { ReadLaterValues(stream); });
    // The order is what every search relies on.
    Resort();
}

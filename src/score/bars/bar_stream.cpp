// How a bar is stored.
#include "score/bars/bar.h"

#include "score/bars/bar_spacing.h"
#include "score/lines/system_line.h"
#include "score/staves/stave_base.h"
#include "score/stream/part_map_stream.h"

static void WriteValue(ScoreOutStream& stream, const StaveGap& gap) {
    stream.WriteInt16(gap.size);
}

// Files tell nothing but the size: Score knows which gaps are for signs.
static void ReadValue(ScoreInStream& stream, StaveGap& gap) {
    const int size = stream.ReadInt16(gap.size);
    gap = StaveGap(size < 0 ? 1 : size);
}

void Bar::Serialize(ScoreOutStream& stream) const {
    stream.SetCurrentBar(GetIndex());
    stream.PerPart(u"GapBelowStave", gapBelowStave_);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    stream.UInt8(u"HasStaveTypeChanges", hasStaveTypeChanges_);
    // Counted now, so that equal scores give equal files.
    stream.UInt8(u"NumDrawStateChanges", CountDrawStateChanges());
    stream.Records(u"Items", items_);
    // Readers know the end of the items by its byte: nothing can go into it.
    stream.SizedSection([] {});
}

void Bar::ReadItems(ScoreInStream& stream) {
    const auto readItem = [&] {
        const int type = stream.ReadObjectType();
        if (std::shared_ptr<Item> item = CreateStoredItem(type, stave_->IsSystemStave())) {
            item->Read(stream);
            // Only the system stave can draw lines of the system.
            const bool isMisplaced =
                !stave_->IsSystemStave() && item->IsLine() && item->IsSystemObject();
            if (!isMisplaced) PutIn(std::move(item), items_.Count());
        } else {
            stream.SizedSection([] {}); // of a kind that is not known here
        }
        stream.EndObject();
    };
    if (stream.IsTreeNodeMode()) return stream.List(u"Items", [&](int32_t) { readItem(); });
    // Whatever their count says, the items of a file go on until a byte is no item's type.
    stream.BeginList(u"Items");
    while (IsItemType(stream.PeekByte()))
        readItem();
    stream.EndList();
}

void Bar::Read(ScoreInStream& stream) {
    stream.SetCurrentBar(GetIndex());
    stream.PerPart(u"GapBelowStave", gapBelowStave_);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    uint8_t ignored = 0; // both are worked out from the items
    stream.UInt8(u"HasStaveTypeChanges", ignored);
    stream.UInt8(u"NumDrawStateChanges", ignored);
    ReadItems(stream);
    stream.SizedSection([] {});
    // The order is what every search relies on.
    Resort();
}

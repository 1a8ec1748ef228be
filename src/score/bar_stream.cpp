// How a bar is stored.
#include "score/bar.h"

#include "score/bars/bar_spacing.h"
#include "score/lines/system_line.h"
#include "score/stave_base.h"
#include "score/stream/part_map_stream.h"

void Bar::Serialize(ScoreOutStream& stream) const {
    stream.SetCurrentBar(GetIndex());
    stream.PerPart(u"GapBelowStave", gapBelowStave_);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    stream.UInt8(u"HasStaveTypeChanges", hasStaveTypeChanges_);
    // Counted now, so that equal scores give equal files.
    stream.UInt8(u"NumDrawStateChanges", CountDrawStateChanges());
    stream.Records(u"Items", items_);
    stream.SizedSection([] {});
}

// Files hold items until a byte follows that is no item's type; trees hold a list.
void Bar::ReadItems(ScoreInStream& stream) {
    const auto readItem = [&](int type) {
        std::shared_ptr<Item> item = CreateStoredItem(type, stave_->IsSystemStave());
        if (!item) stream.ThrowCorrupted();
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
    if (gapBelowStave_.Default() < 0) gapBelowStave_.Set(PartSelection(), 1);
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    uint8_t ignored = 0; // both are worked out from the items
    stream.UInt8(u"HasStaveTypeChanges", ignored);
    stream.UInt8(u"NumDrawStateChanges", ignored);
    ReadItems(stream);
    stream.SizedSection([] {});
    // The order is what every search relies on.
    Resort();
}

// The stored form of lines.
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>

// Damaged files must not make positions overflow.
constexpr int32_t kLongest = 1 << 30;

// The text form is a single string such as "12,-5"; the binary form is two 16-bit numbers, x
// first. ReadValue has to follow any change.
static void WriteValue(ScoreOutStream& stream, LineOffset offset) {
    if (stream.IsTextForm())
        return stream.WriteString(String::FromInt(offset.x) + u"," + String::FromInt(offset.y));
    stream.WriteInt16(offset.x);
    stream.WriteInt16(offset.y);
}

static void ReadValue(ScoreInStream& stream, LineOffset& offset) {
    if (!stream.IsTreeNodeMode()) {
        offset.x = stream.ReadInt16();
        offset.y = stream.ReadInt16();
        return;
    }
    const String text = stream.ReadString();
    const int comma = text.FindFirst(u',');
    // Text without a comma leaves the offset as it was.
    if (comma < 0) return;
    offset.x = static_cast<int16_t>(text.First(comma).ToInt());
    offset.y = static_cast<int16_t>(text.Mid(comma + 1).ToInt());
}

// Read takes the values in this same order, as the binary form depends on it.
void Line::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.Int32(u"Duration", duration_);
    stream.PerPart(u"RhDx", rhDx_);
    stream.PerPart(u"RhDy", rhDy_);
    stream.WriteStyleRef(u"LineStyle", style_);
    stream.SizedSection([&] {
        stream.PerPart(u"1stSegmentOffset", breakEnd_);
        stream.PerPart(u"2ndSegmentOffset", breakStart_);
    });
}

void Line::Read(ScoreInStream& stream) {
    Item::Read(stream);
    stream.Int32(u"Duration", duration_);
    // A negative duration becomes 0, and the upper limit leaves room to add the duration to a
    // start position.
    duration_ = std::clamp(duration_, 0, kLongest);
    stream.PerPart(u"RhDx", rhDx_);
    stream.PerPart(u"RhDy", rhDy_);
    style_ = stream.ReadLineStyleReference(u"LineStyle");
    stream.SizedSection([&] {
        // Older files have no offsets in this section, so both keep the values they had.
        if (!stream.IsFrom(6, 0)) return;
        // The names count the pieces: the first segment is the one that is cut at its end, the
        // second the one that is cut at its start.
        stream.PerPart(u"1stSegmentOffset", breakEnd_);
        stream.PerPart(u"2ndSegmentOffset", breakStart_);
    });
}

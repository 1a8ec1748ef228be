#include "graphics/postscript/cff_index.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/cff_standard_strings.h"
#include "graphics/postscript/font_exception.h"
#include "texts/pictures.h"

void CheckCffOffsetSize(int size) {
    if (size < 1 || size > 4) throw FontException("OffSize in CFF file wrong");
}

CffHeader CffHeader::Read(FontBytes table) {
    ByteReader reader(table);
    CffHeader header;
    header.major = reader.ReadByte();
    header.minor = reader.ReadByte();
    header.size = reader.ReadByte();
    header.offsetSize = reader.ReadByte();
    CheckCffOffsetSize(header.offsetSize);
    if (header.major >= 2) throw FontException("CFF format version too high");
    return header;
}

CffIndex::CffIndex(FontBytes table, size_t position) {
    ByteReader reader(table, position);
    const int count = reader.ReadWord();
    end_ = reader.GetPosition();
    if (count == 0) return;
    const int offsetSize = reader.ReadByte();
    CheckCffOffsetSize(offsetSize);
    // Offsets count from the byte before the first object.
    const size_t base = reader.GetPosition() + (static_cast<size_t>(count) + 1) * offsetSize - 1;
    objects_.reserve(count);
    size_t start = reader.ReadNumber(offsetSize);
    for (int i = 0; i < count; ++i) {
        const size_t end = reader.ReadNumber(offsetSize);
        if (end < start) throw FontException(ResId(Texts::FontDataOutOfBounds), i);
        objects_.push_back(reader.Slice(base + start, end - start));
        start = end;
    }
    end_ = base + start;
}

FontBytes CffIndex::GetObject(int index) const {
    if (index < 0 || index >= Count())
        throw FontException(ResId(Texts::FontDataOutOfBounds), index);
    return objects_[index];
}

std::string CffStringIndex::GetString(int number) const {
    if (number == kNone) return {};
    if (number >= 0 && number < kCffStandardStrings) return GetCffStandardString(number);
    const FontBytes text = GetObject(number - kCffStandardStrings);
    return {reinterpret_cast<const char*>(text.data()), text.size()};
}

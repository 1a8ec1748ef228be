/*
 * Checks each read and slice against the end of the bytes and throws with the offending offset.
 */
#include "graphics/postscript/byte_reader.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/font_exception.h"
#include "texts/pictures.h"

namespace {

[[noreturn]] void ThrowDamaged(size_t offset) {
    throw FontException(ResId(Texts::FontDataOutOfBounds), static_cast<int>(offset));
}

} // namespace

uint32_t ByteReader::ReadNumber(int size) {
    // The first test keeps the unsigned subtraction from wrapping, and subtracting avoids a sum
    // that could overflow.
    if (position_ > bytes_.size() || bytes_.size() - position_ < static_cast<size_t>(size))
        ThrowDamaged(position_);
    uint32_t value = 0;
    // Bytes 01 02 give 1 * 256 + 2 = 258.
    for (int i = 0; i < size; ++i)
        value = value << 8 | bytes_[position_++];
    return value;
}

FontBytes ByteReader::Slice(size_t offset, size_t length) const {
    if (offset > bytes_.size() || bytes_.size() - offset < length) ThrowDamaged(offset);
    return bytes_.subspan(offset, length);
}

FontBytes ByteReader::SliceFrom(size_t offset) const {
    if (offset > bytes_.size()) ThrowDamaged(offset);
    return bytes_.subspan(offset);
}

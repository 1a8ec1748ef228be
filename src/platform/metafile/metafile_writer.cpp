/*
 * Builds records in memory one after another, behind 108 bytes kept free for the header. Begin,
 * the Put calls and End make one record; Write does all three for plain numbers. Finish comes
 * last, since the header holds totals of size, records, objects and bounds, and it moves the bytes
 * out of the writer.
 */
#include "platform/metafile/metafile_writer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace platform {
namespace {

constexpr size_t kHeaderSize = 108;
constexpr uint32_t kSignature = 0x464D4520; // " EMF"
constexpr uint32_t kVersion = 0x10000;

} // namespace

MetafileWriter::MetafileWriter() : bytes_(kHeaderSize) {}

void MetafileWriter::Begin(MetafileRecord kind) {
    start_ = bytes_.size();
    Put(static_cast<uint32_t>(kind));
    Put(0u); // the size
}

void MetafileWriter::Put(uint32_t value) {
    for (int shift = 0; shift < 32; shift += 8)
        bytes_.push_back(static_cast<uint8_t>(value >> shift));
}

void MetafileWriter::Put(float value) {
    uint32_t bits = 0;
    std::memcpy(&bits, &value, sizeof bits);
    Put(bits);
}

void MetafileWriter::PutBytes(const void* bytes, size_t count) {
    const auto* const first = static_cast<const uint8_t*>(bytes);
    bytes_.insert(bytes_.end(), first, first + count);
    // Zeros fill up the last number: 113 bytes become 116.
    bytes_.resize((bytes_.size() + 3) / 4 * 4);
}

void MetafileWriter::PutBox(const RECT& box) {
    for (const LONG value : {box.left, box.top, box.right - 1, box.bottom - 1})
        Put(value);
}

void MetafileWriter::End() {
    const auto size = static_cast<uint32_t>(RecordSize());
    // Goes where Begin left room, behind the kind. The size covers the whole record, those first 8
    // bytes included.
    std::memcpy(&bytes_[start_ + 4], &size, sizeof size);
    ++recordCount_;
}

void MetafileWriter::Write(MetafileRecord kind, std::initializer_list<int> values) {
    Begin(kind);
    for (const int value : values)
        Put(value);
    End();
}

void MetafileWriter::Include(const RECT& drawn) {
    // The first box replaces the empty bounds, which would otherwise pull the origin in.
    if (!hasBounds_) bounds_ = drawn;
    hasBounds_ = true;
    bounds_ = {std::min(bounds_.left, drawn.left), std::min(bounds_.top, drawn.top),
               std::max(bounds_.right, drawn.right), std::max(bounds_.bottom, drawn.bottom)};
}

std::vector<uint8_t> MetafileWriter::Finish(const RECT* frame, double pixelsPerMm) {
    constexpr int deviceMm = 320; // any size will do: readers take the density from it
    // Must come before the swap, to be among the drawing's bytes and count. 20 is this record's
    // size: 8 bytes and three numbers.
    Write(MetafileRecord::EndOfFile, {0, 16, 20});
    const auto toFrame = [&](LONG pixels) {
        return static_cast<LONG>(std::lround(pixels / pixelsPerMm * 100));
    };
    const RECT shown = frame ? *frame
                             : RECT{toFrame(bounds_.left), toFrame(bounds_.top),
                                    toFrame(bounds_.right), toFrame(bounds_.bottom)};
    const int devicePixels = static_cast<int>(std::lround(deviceMm * pixelsPerMm));
    const uint32_t objects = objectCount_ + 1; // with number 0, which stands for none

    std::vector<uint8_t> drawing;
    // `bytes_` is empty now, so the header starts at 0 in it. The 108 free bytes stay in `drawing`
    // and count in its size.
    drawing.swap(bytes_);
    Begin(MetafileRecord::Header);
    PutBox(bounds_);
    for (const LONG value : {shown.left, shown.top, shown.right, shown.bottom})
        Put(value);
    Put(kSignature);
    Put(kVersion);
    Put(static_cast<uint32_t>(drawing.size()));
    // The header is counted here by hand, as its own End comes later.
    Put(recordCount_ + 1);
    Put(objects); // 16 bits, and 16 that are 0
    for (int i = 0; i < 3; ++i)
        Put(0u); // no description and no palette
    for (const int value : {devicePixels, devicePixels, deviceMm, deviceMm, 0, 0, 0,
                            deviceMm * 1000, deviceMm * 1000})
        Put(value);
    End();
    // 8 bytes of kind and size and 25 numbers fill the 108 bytes exactly; more would run over the
    // first record.
    std::ranges::copy(bytes_, drawing.begin());
    return drawing;
}

} // namespace platform

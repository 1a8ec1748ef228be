#pragma once

#include "graphics/postscript/byte_reader.h"

#include <string>
#include <vector>

struct CffHeader {
    uint8_t major = 0;
    uint8_t minor = 0;
    uint8_t size = 0; // the first index begins here
    uint8_t offsetSize = 0;

    static CffHeader Read(FontBytes table);
};

// A list of objects of any length, as CFF tables store them.
class CffIndex {
public:
    CffIndex() = default;
    CffIndex(FontBytes table, size_t position);

    int Count() const { return static_cast<int>(objects_.size()); }
    FontBytes GetObject(int index) const;
    size_t End() const { return end_; } // in the table

private:
    std::vector<FontBytes> objects_;
    size_t end_ = 0;
};

// The texts of a font. Numbers below those of the index itself are standard texts.
class CffStringIndex : public CffIndex {
public:
    static constexpr int kNone = 0xFFFF;

    using CffIndex::CffIndex;
    std::string GetString(int number) const; // empty for kNone
};

// Offsets that are read on their own have one of these sizes.
void CheckCffOffsetSize(int size);

#pragma once

#include "graphics/gui_font.h"
#include "graphics/postscript/byte_reader.h"

#include <map>
#include <memory>
#include <vector>

// Four characters as a number: "head" is 0x68656164.
using TableTag = uint32_t;
constexpr TableTag MakeTableTag(const char (&name)[5]) {
    const auto byte = [&](int i) { return static_cast<uint32_t>(static_cast<uint8_t>(name[i])); };
    return byte(0) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3);
}

// The tables of an installed font, each read once when it is first asked for. Everybody who reads a
// font at the same time shares them.
class FontTables {
public:
    static std::shared_ptr<FontTables> Get(const GuiFont& font);
    explicit FontTables(const GuiFont& font) : font_(font) {}

    FontBytes GetTable(TableTag tag); // throws when the font has none; valid as long as this

private:
    GuiFont font_;
    std::map<TableTag, std::vector<uint8_t>> tables_;
};

#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <span>

inline constexpr String kNoStyleIdText;

// The name by which scores, files and code refer to an entry of the house style: a dotted text such
// as "line.staff.slur.up", whose first component is the kind of entry. Entries that users make have
// "user." and a number. The empty identifier names nothing.
//
// Every text exists once for the whole run, so an identifier is one pointer: copies and comparisons
// cost nothing. Making one from a text looks it up, on the user-interface thread only.
class StyleId {
public:
    constexpr StyleId() : text_(&kNoStyleIdText) {}
    explicit StyleId(const String& text);
    // For the predefined identifiers alone.
    explicit constexpr StyleId(const String* constant) : text_(constant) {}

    const String& Text() const { return *text_; }
    bool IsSet() const { return text_ != &kNoStyleIdText; }
    void Clear() { text_ = &kNoStyleIdText; }

    // The components before "user": what an identifier derived from this one starts with.
    String GetCategory() const;
    // Users' entries are numbered within their score, some of them from 0.
    bool IsOfUser() const;
    // The number after "user."; 0 when there is none.
    int32_t GetUserNumber() const;
    // The first component that is a number; 0 when none is.
    int32_t GetFirstNumber() const;

    friend bool operator==(const StyleId& a, const StyleId& b) { return a.text_ == b.text_; }
    friend bool operator<(const StyleId& a, const StyleId& b) { return *a.text_ < *b.text_; }

private:
    const String* text_;
};

// The identifiers that code names: StyleIds::PenStem, StyleIds::ClefTreble ...
namespace StyleIds {
#define STYLE_ID(name, text) extern const StyleId name;
#include "score/housestyle/predefined_style_ids.inc"

std::span<const StyleId> Pens();
std::span<const StyleId> Clefs();
std::span<const StyleId> SystemLines();
std::span<const StyleId> StaveLines();
std::span<const StyleId> TextStyles();
std::span<const StyleId> SwingPatterns();
std::span<const StyleId> StaveTypes();
} // namespace StyleIds

// "user.0000012": the last components of the identifiers that users' entries get.
String UserIdSuffix(int32_t number);

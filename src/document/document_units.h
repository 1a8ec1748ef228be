#pragma once

#include <cstdint>

// What sizes of pages and staves are shown in: the user's choice for all scores, as settings store
// it.
enum class DocumentUnits : int32_t { Millimetres, Inches, Points, Spaces };

inline DocumentUnits& GetDocumentUnits() {
    static DocumentUnits units = DocumentUnits::Millimetres;
    return units;
}

inline constexpr float kMmPerInch = 25.4F;

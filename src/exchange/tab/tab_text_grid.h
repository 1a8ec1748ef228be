#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <map>
#include <string>

// Rows of characters that a tab is put together in. Rows and columns count from an origin, which
// whoever writes moves to his own place. What falls before the first column is cut off.
class TabTextGrid {
public:
    struct Place {
        int row = 0;
        int column = 0;
    };

    void SetOrigin(const Place& origin) { origin_ = origin; }
    // Over what stands there.
    void Put(int row, int column, TextRef text);
    void Fill(int row, int from, int to, WChar character); // both included

    // How far the text reaches, from the first column to behind the last one; and which rows have a
    // digit there, one bit each.
    struct Extent {
        int start = 0;
        int end = 0;
        uint32_t startDigits = 0;
        uint32_t endDigits = 0;
    };
    Extent Measure() const;

    // Every row from the first on, without blanks at its end.
    String GetText() const;

private:
    std::map<int, std::u16string> rows_;
    Place origin_;
};

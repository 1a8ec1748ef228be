#pragma once

#include "graphics/gui_color.h"
#include "platform/types.h"

#include <memory>

// A brush for fills, or none. Copies share one record, which frees the platform's brush at the end.
class GuiBrush {
public:
    GuiBrush() = default; // none
    explicit GuiBrush(GuiColor colour);
    explicit GuiBrush(HBRUSH brush); // stays the caller's

    HBRUSH GetHandle() const;
    GuiColor GetColour() const; // GuiColors::None for none
    bool IsNone() const { return GetColour() == GuiColors::None; }
    bool operator==(const GuiBrush&) const = default; // the same record

    static int LiveCount(); // brushes made and not yet freed

private:
    struct Record;
    std::shared_ptr<const Record> record_;
};

#pragma once

#include "platform/types.h"

#include <memory>

class Surface;
struct BITMAPINFO;

// A picture's palette, or none. Copies share one record.
class GuiPalette {
public:
    GuiPalette() = default;                      // none
    explicit GuiPalette(const Surface& surface); // the system palette; none where colours are true
    explicit GuiPalette(HPALETTE palette);       // stays the caller's
    static GuiPalette Owning(HPALETTE palette);

    HPALETTE GetHandle() const;
    bool operator==(const GuiPalette&) const = default; // the same record

    static int LiveCount();

private:
    struct Record;
    std::shared_ptr<const Record> record_;
};

// Makes a palette of a picture's colour table; for pictures with more than 8 bits a pixel one of
// the application's own colours, when it has any. `count` is how many colours the table names.
HPALETTE CreateDIBPalette(const BITMAPINFO& picture, int& count);
// The colours of the application's main window.
void SetApplicationPalette(HPALETTE palette);

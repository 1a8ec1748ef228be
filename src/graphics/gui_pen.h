#pragma once

#include "graphics/gui_color.h"
#include "platform/types.h"

#include <memory>

// A pen, or none. Copies share one record; the platform's pen is made when it is first used.
class GuiPen {
public:
    GuiPen(); // none

    HPEN GetHandle() const;
    GuiColor GetColour() const;
    int GetWidth() const;       // in drawing units
    int GetStyle() const;       // the width in device units; 1 is the plain pen
    int GetDeviceWidth() const; // of the drawn line, in pixels
    bool IsNone() const { return GetColour() == GuiColors::None; }
    bool operator==(const GuiPen&) const = default; // the same record

    static int LiveCount(); // platform pens made and not yet freed

private:
    struct Record;
    explicit GuiPen(std::shared_ptr<Record> record);
    std::shared_ptr<Record> record_;

    friend GuiPen MakePen(GuiColor, int, int, float, bool);
    friend GuiPen MakePenLike(const GuiPen&, GuiColor);
};

// `scale` is drawing units per device unit. `atLeastOne`: never thinner than a pixel, and with the
// flat ends of wide lines.
GuiPen MakePen(GuiColor colour, int width = 1, int style = 1, float scale = 1,
               bool atLeastOne = false);
GuiPen MakePenLike(const GuiPen& pen, GuiColor colour);
const GuiPen& DefaultPen(); // of no colour

inline bool IsNone(const GuiPen& pen) {
    return pen.IsNone();
}
inline bool SameRecord(const GuiPen& a, const GuiPen& b) {
    return a == b;
}
inline HPEN GetHandle(const GuiPen& pen) {
    return pen.GetHandle();
}
inline GuiColor GetPenColour(const GuiPen& pen) {
    return pen.GetColour();
}
inline int GetPenWidth(const GuiPen& pen) {
    return pen.GetWidth();
}
inline int GetPenStyle(const GuiPen& pen) {
    return pen.GetStyle();
}

#pragma once

#include "score/painting/draw_request.h"
#include "score/painting/drawing_context.h"
#include "score/painting/ink.h"
#include "score/painting/page_geometry.h"

#include <memory>
#include <vector>

class DrawnRegionList;
class GuiBitmap;
class GuiFont;
class GuiPen;
class PenStyle;
class ScoreTimes;
class StaveBase;
class String;
class StyleId;
class Surface;
class Symbol;
class TextStyle;
struct DrawnRegion;
struct FontSpec;
struct ViewOptions;

// 0x00RRGGBB. Drawing in NoColour draws nothing.
using Colour = uint32_t;
constexpr Colour kNoColour = 0xFF000000;

// What a painter is for, chosen once when it is made. Painters pass these in groups: Screen, Print.
enum PainterFlags : uint32_t {
    PaintsSelection = 0x00002,
    PaintsBarInformation = 0x00020,
    PaintsPageEdges = 0x00080,
    PaintsThinLinesGrey = 0x00100,
    PaintsHiddenObjects = 0x00200, // grey, while the view option is on
    PaintsSystemMarks = 0x00400,   // names, brackets and separators
    PaintsRulers = 0x00800,
    PaintsAttachments = 0x01000,
    PaintsOwnColours = 0x04000, // without it, objects are black
    PaintsNoteColours = 0x10000,
    PaintsPartPositions = 0x20000,

    ScreenPainting = 0x3FFF6,
    PrintPainting = 0x00409,
    PrintPaintingWithViewOptions = 0x32E79,
};

// Draws music on a surface. All score drawing goes through it: it converts an item's coordinates to
// the page, leaves out what lies outside the view, chooses colours, and records what can be
// clicked. Without a surface nothing is drawn.
class MusicPainter : public DrawingContext {
public:
    // The options outlive the painter. Without any, they are the usual ones.
    MusicPainter(const PartSelection& part, uint32_t flags);
    MusicPainter(const PartSelection& part, uint32_t flags, const ViewOptions& options);
    ~MusicPainter() override;

    // Set up in this order.
    void SetSurface(Surface* surface);
    void AttachMusic(Music* music) override;
    // Shows logicalWidth x logicalHeight page units on deviceWidth x deviceHeight device units.
    void SetViewport(int deviceWidth, int deviceHeight, int logicalWidth, int logicalHeight);
    // The same at a scale other than that of the two extents: scaleWidth device units for all of
    // logicalWidth.
    void SetViewport(int deviceWidth, int deviceHeight, int logicalWidth, int logicalHeight,
                     float scaleWidth, float scaleHeight);
    // Is added to all coordinates.
    void SetOrigin(int x, int y);
    // Drawn areas are added to the list, which the caller keeps; null records none.
    void SetRegionList(DrawnRegionList* regions) { regions_ = regions; }
    void SetTextQuality(uint32_t quality);
    // Null, as at first: times are not drawn.
    ScoreTimes* GetTimes() const { return times_; }
    void SetTimes(ScoreTimes* times) { times_ = times; }

    Surface* GetSurface() const { return surface_; }
    Music* GetMusic() const { return music_; }
    bool HasFlag(PainterFlags flag) const { return flags_ & flag; }
    const ViewOptions& GetViewOptions() const { return options_; }
    float GetScaleX() const { return scaleX_; } // page units per device unit
    float GetScaleY() const { return scaleY_; }
    Colour GetBackground() const { return background_; }
    void SetBackground(Colour colour) { background_ = colour; }
    // The stave that is drawn: goes into the recorded areas, and decides what a passage selects.
    const StaveBase* GetStave() const { return stave_; }
    void SetStave(const StaveBase* stave) { stave_ = stave; }

    // How far what comes is drawn above its own place. It goes into the recorded areas.
    int GetLift() const { return lift_; }
    void SetLift(int lift) { lift_ = lift; }
    bool OnlyMeasures() const { return onlyMeasures_; } // see InkScope

    // Coordinates are the item's own, and lengths at the size in force.
    void FillRect(const PageRect& box, Colour colour);
    void FrameRect(const PageRect& box, const GuiPen& pen);
    void FrameItemRect(const DrawRequest& request, const PageRect& box);
    // A small square by which the mouse takes a part of an object; seen while the part is selected,
    // or while anything of the object is.
    enum class HandleSeen { WithPart, WithItem };
    void DrawHandle(const Editable& item, int subPart, uint8_t priority, PagePoint point,
                    HandleSeen seen = HandleSeen::WithPart);
    enum class BoxKind { Closed, LeftBracket, RightBracket };
    void DrawBox(const DrawRequest& request, const PenStyle* pen, const PageRect& box,
                 BoxKind kind);

    void DrawStyledLine(const DrawRequest& request, const PenStyle* pen, PagePoint from,
                        PagePoint to, const LinePattern& pattern = {});
    void DrawBeamLine(const DrawRequest& request, PagePoint from, PagePoint to);
    // A start point, then three points for every curve.
    void DrawBezier(const DrawRequest& request, const PenStyle* pen, const PointList& points);
    void FillBezier(const DrawRequest& request, const PointList& points);
    void FillCircle(const DrawRequest& request, PagePoint centre, int radius);
    void DrawCircle(const DrawRequest& request, const PenStyle* pen, PagePoint centre, int radius);
    enum class ArrowHead : uint8_t { None, FilledNotched, OpenNotched, Filled, Open, Lines };
    // The head stands at tip and points away from start. A notched open head moves the tip to its
    // notch, where the line then ends.
    void DrawArrowHead(const DrawRequest& request, const PenStyle* pen, ArrowHead kind,
                       PagePoint& tip, PagePoint start);
    void DrawBitmap(const DrawRequest& request, const GuiBitmap& bitmap, const PageRect& box);
    void DrawCurvedBracket(const DrawRequest& request, PagePoint centre, int width, int height,
                           bool mirrored = false);

    void DrawSymbol(const DrawRequest& request, const Symbol& symbol, PagePoint point);
    void DrawSymbolByIndex(const DrawRequest& request, int symbol, PagePoint point); // 0: nothing
    void DrawSymbolStretched(const DrawRequest& request, const Symbol& symbol, const PageRect& box);
    void DrawSymbolAlongLine(const DrawRequest& request, int symbol, PagePoint from, PagePoint to,
                             int count);
    void DrawString(PagePoint point, const String& text, const GuiFont& font, Colour colour);

    // The first area of something that was drawn before; null without any.
    const DrawnRegion* FindRegionOf(const Editable& item) const;
    // Records an area for clicks without drawing.
    void AddRegion(const DrawRequest& request, const PageRect& box);
    // From the start of a curve to its end. Its handles are drawn after it.
    void AddBaseline(const Editable& item, PagePoint from, PagePoint to);
    // As high as the loudest velocity.
    void AddVelocity(const Editable& chord, const PageRect& box);

    // Tells of ink that the painter cannot see itself: what is inside a text's box, a curve's
    // course.
    void AddInk(const DrawRequest& request, const PageRect& box) { TellInk(request, Convert(box)); }

    // The rule that all drawing follows. regionFlag: whether the area is to be recorded.
    Colour ItemColour(const DrawRequest& request, bool* regionFlag = nullptr) const;
    Colour ItemPlainColour(const DrawRequest& request) const;
    Colour DrawColour(const DrawRequest& request, bool* regionFlag = nullptr) const;
    Colour DrawPlainColour(const DrawRequest& request) const;
    // Draws everything in one colour until it is cleared.
    void ForceColour(Colour colour) {
        forcedColour_ = colour;
        hasForcedColour_ = true;
    }
    void ClearForcedColour() { hasForcedColour_ = false; }
    bool HasForcedColour() const { return hasForcedColour_; }
    bool IsSelected(const Editable* item) const;
    bool IsSubItemSelected(const Editable* item, int subPart) const;

    // Fonts at the size in force. The answers stay valid until the next edit of a text style.
    const GuiFont& GetStyleFont(const TextStyle& style);
    GuiFont GetScaledFont(const FontSpec& spec) const;

    void Changed(const EditContext& context) override;

private:
    friend class InkScope;
    struct FontCache;
    struct PenCache;

    PagePoint Convert(PagePoint point) const { return {ConvertX(point.x), ConvertY(point.y)}; }
    // With its corners in order.
    PageRect Convert(const PageRect& box) const;
    bool IsVisible(const PageRect& pageBox) const;
    bool IsLineVisible(PagePoint from, PagePoint to, int thickness) const;
    bool IsVisible(const PointList& pagePoints) const;

    const GuiPen& MakeStylePen(const PenStyle* pen, Colour colour);
    const PenStyle* FindPen(const StyleId& id) const;
    GuiFont MakeStyleFont(const TextStyle& style) const;

    void TellInk(const DrawRequest& request, const PageRect& pageBox);
    void TellLineInk(const DrawRequest& request, PagePoint from, PagePoint to, int thickness);
    void RecordRect(const DrawRequest& request, const PageRect& pageBox, bool regionFlag);
    void RecordLine(const DrawRequest& request, PagePoint from, PagePoint to, int thickness,
                    bool regionFlag);
    DrawnRegion MakeRegion(const DrawRequest& request) const;
    void DrawSymbolParts(const Symbol& symbol, PagePoint page, Colour colour, int depth);

    uint32_t flags_;
    const ViewOptions& options_;
    Surface* surface_ = nullptr;
    Music* music_ = nullptr;
    const StaveBase* stave_ = nullptr;
    ScoreTimes* times_ = nullptr;
    DrawnRegionList* regions_ = nullptr;
    int lift_ = 0;
    InkListener* ink_ = nullptr;
    bool onlyMeasures_ = false; // for an InkScope: nothing is seen
    int32_t logicalWidth_ = 0;
    int32_t logicalHeight_ = 0;
    int32_t originX_ = 0;
    int32_t originY_ = 0;
    float scaleX_ = 0;
    float scaleY_ = 0;
    uint32_t textQuality_ = 0;
    Colour background_ = 0xFFFFFF;
    Colour forcedColour_ = 0;
    bool hasForcedColour_ = false;
    std::unique_ptr<FontCache> fonts_;
    std::unique_ptr<PenCache> pens_;
};

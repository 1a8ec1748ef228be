/*
 * Keeps the painter's state and the steps that drawing relies on: surface and viewport, visibility
 * tests, pens and fonts, ink reports and recorded areas. The surface and the music come before
 * SetViewport, which does nothing without both; SetOrigin comes after it, because SetViewport
 * resets the origin. Pens are dropped when the music or the scale changes, while fonts are checked
 * against version counters. Ink goes to the listener whether or not it is in view, and areas go to
 * the region list with the bar, stave and lift of that moment.
 */
#include "score/painting/music_painter.h"

#include "core/text/text.h"
#include "graphics/font_spec.h"
#include "graphics/font_table.h"
#include "graphics/gui_font.h"
#include "graphics/gui_pen.h"
#include "graphics/smoothing.h"
#include "graphics/surface.h"
#include "score/bars/bar.h"
#include "score/editable.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/view_options.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

// One font for each text style and size, made when first asked for.
struct MusicPainter::FontCache {
    // Indexed by the three size bits, hence eight combinations.
    std::unordered_map<const TextStyle*, std::array<GuiFont, 8>> fonts;
    std::unordered_map<const TextStyle*, uint8_t> made; // a bit for each size
    uint32_t stylesVersion = 0;
    uint32_t scaleVersion = 0;
};

// The pens of the last lines: most neighbours are drawn with one of a few.
struct MusicPainter::PenCache {
    struct Entry {
        const PenStyle* style;
        // The colour asked for or forced, not the grey that a thin line may get, so that lookups
        // match.
        Colour colour;
        uint8_t size;
        GuiPen pen;
    };
    static constexpr size_t kMost = 32;
    std::vector<Entry> entries;
};

MusicPainter::MusicPainter(const PartSelection& part, uint32_t flags)
    : MusicPainter(part, flags, kUsualViewOptions) {}

MusicPainter::MusicPainter(const PartSelection& part, uint32_t flags, const ViewOptions& options)
    : DrawingContext(part), flags_(flags), options_(options), fonts_(std::make_unique<FontCache>()),
      pens_(std::make_unique<PenCache>()) {}

MusicPainter::~MusicPainter() {
    // The music must not call back into a painter that is gone.
    if (music_) music_->RemoveCallback(*this);
}

void MusicPainter::SetSurface(Surface* surface) {
    stave_ = nullptr;
    SetBar(nullptr);
    if (surface_) surface_->DetachDC();
    surface_ = surface;
    // The quality belongs to the painter, so a new surface has to be told of it again.
    if (surface_) surface_->Control(Surface::SetSmoothing, &textQuality_);
}

// Null detaches the painter and leaves it without rules. The pens go because they are keyed by
// style pointers and sized by the rules of the music before.
void MusicPainter::AttachMusic(Music* music) {
    DrawingContext::AttachMusic(music);
    if (music_) music_->RemoveCallback(*this);
    music_ = music;
    if (music_) music_->AddCallback(*this);
    fonts_->fonts.clear();
    pens_->entries.clear();
}

// An edit may change the width of a pen. Fonts need nothing here, as GetStyleFont compares version
// counters.
void MusicPainter::Changed(const EditContext&) {
    pens_->entries.clear();
}

void MusicPainter::SetViewport(int deviceWidth, int deviceHeight, int logicalWidth,
                               int logicalHeight) {
    SetViewport(deviceWidth, deviceHeight, logicalWidth, logicalHeight,
                static_cast<float>(deviceWidth), static_cast<float>(deviceHeight));
}

void MusicPainter::SetViewport(int deviceWidth, int deviceHeight, int logicalWidth,
                               int logicalHeight, float scaleWidth, float scaleHeight) {
    if (!music_ || !surface_) return;
    originX_ = originY_ = 0;
    logicalWidth_ = logicalWidth;
    logicalHeight_ = logicalHeight;
    // Page units per device unit: 8000 units across 1000 pixels give 8.
    scaleX_ = static_cast<float>(logicalWidth) / scaleWidth;
    scaleY_ = static_cast<float>(logicalHeight) / scaleHeight;
    // Their pixel widths were worked out with the old scale.
    pens_->entries.clear();
    surface_->BeginMapping(deviceWidth, deviceHeight, logicalWidth, logicalHeight, scaleWidth,
                           scaleHeight);
}

void MusicPainter::SetOrigin(int x, int y) {
    originX_ = x;
    originY_ = y;
    if (surface_) surface_->SetOrigin(-x, -y);
}

void MusicPainter::SetTextQuality(uint32_t quality) {
    textQuality_ = quality;
    if (surface_) surface_->Control(Surface::SetSmoothing, &textQuality_);
}

PageRect MusicPainter::Convert(const PageRect& box) const {
    PageRect page = box;
    // ConvertRect puts the lower value first, so passing bottom before top leaves top the greater.
    ConvertRect(page.left, page.bottom, page.right, page.top);
    return page;
}

// While the painter only measures, nothing counts as visible, so drawing that asks here is
// skipped. The box is shifted by the origin first: with an x origin of -200, a box from 100 to 150
// ends at -50 and is out of view.
bool MusicPainter::IsVisible(const PageRect& box) const {
    return !onlyMeasures_ && box.left + originX_ < logicalWidth_ && box.right + originX_ >= 0 &&
           box.bottom + originY_ < logicalHeight_ && box.top + originY_ >= 0;
}

bool MusicPainter::IsLineVisible(PagePoint from, PagePoint to, int thickness) const {
    const int reach = (thickness + 1) / 2;
    return IsVisible(PageRect{std::min(from.x, to.x) - reach, std::max(from.y, to.y) + reach,
                              std::max(from.x, to.x) + reach, std::min(from.y, to.y) - reach});
}

// A Bezier curve stays within the box of its points, so none that shows is left out, though one
// that only comes near may pass.
bool MusicPainter::IsVisible(const PointList& points) const {
    if (points.empty()) return false;
    PageRect box{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const PagePoint& point : points) {
        box.left = std::min(box.left, point.x);
        box.right = std::max(box.right, point.x);
        box.bottom = std::min(box.bottom, point.y);
        box.top = std::max(box.top, point.y);
    }
    return IsVisible(box);
}

// --- Pens ---

namespace {

// Lines thinner than a pixel are drawn one pixel wide, the thinner the lighter.
Colour ThinLineColour(float deviceWidth) {
    // A width of 0.5 gives weight 4, and 4 * 0x202020 is 0x808080. The clamp stops the thinnest
    // lines at 0xE0E0E0, so that they don't vanish into white.
    constexpr int steps = 8;
    const int weight = std::clamp(static_cast<int>(std::lround(deviceWidth * steps)), 1, steps);
    return static_cast<Colour>(steps - weight) * 0x202020;
}

} // namespace

const PenStyle* MusicPainter::FindPen(const StyleId& id) const {
    return music_ ? music_->GetHouseStyle().PenStyles().Find(id) : nullptr;
}

// The reference points into the cache's vector and holds only until the next call, which may drop
// or move entries.
const GuiPen& MusicPainter::MakeStylePen(const PenStyle* style, Colour colour) {
    if (hasForcedColour_) colour = forcedColour_;
    const uint8_t size = GetSizeIndex();
    for (const PenCache::Entry& entry : pens_->entries)
        if (entry.style == style && entry.colour == colour && entry.size == size) return entry.pen;

    const bool hasWidth = style && GetEngravingRules();
    const int width = hasWidth ? style->DrawnWidth(GetPart(), size, *GetEngravingRules()) : 1;
    const float deviceWidth =
        hasWidth ? style->DrawnWidthExact(GetPart(), size, *GetEngravingRules()) / scaleY_ : 0;
    // Only a width taken from a style can be above 0, so style isn't null where isThin holds.
    const bool isThin = deviceWidth > 0 && deviceWidth < 1;
    const bool isGrey = isThin && style->Alias && HasFlag(PaintsThinLinesGrey) &&
                        !(surface_->GetOptions() & Surface::HasNoThinGreyLines);
    // Only black turns grey; other colours stay as asked. A width of 6 units at a scale of 8 is
    // 0.75 pixels, which gives weight 6 and so 0x404040.
    const Colour drawn = isGrey && colour == 0 ? ThinLineColour(deviceWidth) : colour;
    const int pixels = std::max(1, static_cast<int>(std::lround(deviceWidth)));

    // The oldest entry goes, however recently it was used.
    if (pens_->entries.size() == PenCache::kMost) pens_->entries.erase(pens_->entries.begin());
    pens_->entries.push_back({style, colour, size, MakePen(drawn, width, pixels, scaleY_)});
    return pens_->entries.back().pen;
}

// --- Fonts ---

const GuiFont& MusicPainter::GetStyleFont(const TextStyle& style) {
    const uint32_t stylesVersion = TextStyle::GetStylesVersion();
    const uint32_t scaleVersion = MusicOptions::GetScaleVersion();
    // A change of either counter drops the fonts of all styles, not just of one.
    if (fonts_->stylesVersion != stylesVersion || fonts_->scaleVersion != scaleVersion) {
        fonts_->fonts.clear();
        fonts_->made.clear();
        fonts_->stylesVersion = stylesVersion;
        fonts_->scaleVersion = scaleVersion;
    }
    const uint8_t size = GetSizeIndex() & 7;
    // References into an unordered_map survive the adding of other styles, so the font handed out
    // holds until the map is cleared.
    GuiFont& font = fonts_->fonts[&style][size];
    uint8_t& made = fonts_->made[&style];
    if (!(made >> size & 1)) {
        font = MakeStyleFont(style);
        made |= static_cast<uint8_t>(1 << size);
    }
    return font;
}

GuiFont MusicPainter::MakeStyleFont(const TextStyle& style) const {
    const uint8_t index = GetSizeIndex();
    // A fixed size resists the small stave alone; with a cue or grace bit besides, the whole index
    // scales the font again.
    const bool keepsSize = index == SmallStaveSize && style.HasFixedSize(GetPart());
    FontSpec spec;
    spec.faceName = style.GetFontName();
    spec.size = Scale(style.GetScaledSize(GetPart()), keepsSize ? 0 : index);
    // On a flipped axis angles turn the other way, so the sign is changed to keep the text's
    // slant.
    const bool isFlipped = surface_ && surface_->GetOptions() & Surface::HasFlippedAxis;
    spec.angle = isFlipped ? -style.GetAngle() : style.GetAngle();
    spec.bold = style.HasFlag(TextStyle::Bold);
    spec.italic = style.HasFlag(TextStyle::Italic);
    spec.underline = style.HasFlag(TextStyle::Underline);
    return GuiFont(spec);
}

GuiFont MusicPainter::GetScaledFont(const FontSpec& spec) const {
    FontSpec scaled = spec;
    scaled.size = ScaleLength(spec.size);
    if (surface_ && surface_->GetOptions() & Surface::HasFlippedAxis) scaled.angle = -spec.angle;
    return FontTable::Get().GetShared(scaled);
}

// --- Ink ---

// Of what readers see, wherever the view stands and whatever it shows besides.
void MusicPainter::TellInk(const DrawRequest& request, const PageRect& box) {
    // Without MayBeHidden, or without an item, nobody is asked about hiding and the ink is told.
    if (!ink_ || request.flags & (DrawRequest::Hidden | DrawRequest::Handle)) return;
    const bool isHidden = request.flags & DrawRequest::MayBeHidden && request.item &&
                          request.item->IsHiddenIn(GetPart());
    if (!isHidden) ink_->AddInk(box);
}

// Slanted lines leave room above and below them.
void MusicPainter::TellLineInk(const DrawRequest& request, PagePoint from, PagePoint to,
                               int thickness) {
    if (!ink_) return;
    constexpr int step = 32;
    const int half = (thickness + 1) / 2;
    const int width = std::abs(to.x - from.x);
    // One box around a long slant would claim its empty corners too, so it is cut into pieces:
    // from (0, 0) to (100, 50) there are 1 + 100 / 32 = 4, the first ending at (25, 12). Level
    // lines, and slanted ones less than 32 wide, take a single box.
    const int pieces = from.y == to.y ? 1 : 1 + width / step;
    for (int i = 0; i < pieces; ++i) {
        // The 64-bit n keeps the products from overflowing. Each piece starts exactly where the
        // one before ended, as both points come from the same sum.
        const auto at = [&](int64_t n) {
            return PagePoint{from.x + static_cast<int>((to.x - from.x) * n / pieces),
                             from.y + static_cast<int>((to.y - from.y) * n / pieces)};
        };
        const PagePoint a = at(i);
        const PagePoint b = at(i + 1);
        TellInk(request, {std::min(a.x, b.x), std::max(a.y, b.y) + half, std::max(a.x, b.x),
                          std::min(a.y, b.y) - half});
    }
}

// --- Regions ---

DrawnRegion MusicPainter::MakeRegion(const DrawRequest& request) const {
    // Bar, stave and lift are the painter's at this moment, so they have to be set before the item
    // is drawn.
    DrawnRegion region;
    region.item = request.item;
    region.bar = GetBar();
    region.stave = stave_;
    region.kind = request.subPart;
    region.priority = request.priority;
    region.lift = static_cast<int16_t>(lift_);
    return region;
}

void MusicPainter::RecordRect(const DrawRequest& request, const PageRect& box, bool regionFlag) {
    if (!regions_ || !request.item || !regionFlag) return;
    DrawnRegion region = MakeRegion(request);
    region.left = static_cast<int16_t>(std::min(box.left, box.right));
    region.right = static_cast<int16_t>(std::max(box.left, box.right));
    region.bottom = static_cast<int16_t>(std::min(box.top, box.bottom));
    region.top = static_cast<int16_t>(std::max(box.top, box.bottom));
    regions_->Add(region);
}

void MusicPainter::RecordLine(const DrawRequest& request, PagePoint from, PagePoint to,
                              int thickness, bool regionFlag) {
    if (!regions_ || !request.item || !regionFlag) return;
    DrawnRegion region = MakeRegion(request);
    region.shape = DrawnRegion::Shape::Line;
    // The ends aren't sorted as in RecordRect, since that would turn a falling line into a rising
    // one. Top may thus lie below bottom, and readers have to take the lesser and the greater
    // themselves.
    region.left = static_cast<int16_t>(from.x);
    region.top = static_cast<int16_t>(from.y);
    region.right = static_cast<int16_t>(to.x);
    region.bottom = static_cast<int16_t>(to.y);
    region.thickness = static_cast<int16_t>(thickness);
    regions_->Add(region);
}

const DrawnRegion* MusicPainter::FindRegionOf(const Editable& item) const {
    return regions_ ? regions_->FindRegionOf(&item) : nullptr;
}

void MusicPainter::AddRegion(const DrawRequest& request, const PageRect& box) {
    if (!regions_) return;
    bool regionFlag = false;
    // Called only for the flag; the colour is dropped.
    ItemColour(request, &regionFlag);
    RecordRect(request, Convert(box), regionFlag);
}

void MusicPainter::AddBaseline(const Editable& item, PagePoint from, PagePoint to) {
    if (!regions_) return;
    constexpr uint8_t noPart = 255;
    // With a list, an item and a true flag the area is certain to be added, so the last one in the
    // list is this one. It is taken out and added again because the list gives only const access
    // to its areas.
    RecordLine({.item = &item, .subPart = noPart}, Convert(from), Convert(to), 0, true);
    DrawnRegion region = *(regions_->end() - 1);
    regions_->DropLast();
    region.shape = DrawnRegion::Shape::Baseline;
    regions_->Add(region);
}

void MusicPainter::AddVelocity(const Editable& chord, const PageRect& box) {
    if (!regions_) return;
    constexpr uint8_t noPart = 255;
    // Recorded as a rectangle first, which sorts the corners, then put back under the shape that
    // clicks pass over.
    RecordRect({.item = &chord, .subPart = noPart}, Convert(box), true);
    DrawnRegion region = *(regions_->end() - 1);
    regions_->DropLast();
    region.shape = DrawnRegion::Shape::Velocity;
    regions_->Add(region);
}

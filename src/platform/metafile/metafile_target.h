#pragma once

#include "platform/gdi/drawing_target.h"
#include "platform/metafile/metafile_writer.h"

#include <map>
#include <string>
#include <tuple>

namespace platform {

// What is drawn becomes the records of a metafile. Text stays text, but for the program's own
// fonts: others don't have them, so their characters become shapes.
class MetafileTarget : public DrawingTarget {
public:
    static constexpr int kDpi = 1200;

    MetafileTarget(const WCHAR* path, const RECT* frame);

    bool Save(); // false, and the file that was there stays, when it can't be written

    void SetClip(const Region* clip) override;
    RECT ClipBounds() const override;
    // What is already there can't be read: drawing by exclusive or, which is meant to vanish again,
    // draws nothing.
    void FillRect(const RECT& rectangle, uint32_t colour, int mode) override;
    void FillPath(const Path& path, uint32_t colour, int mode) override;
    void StrokePath(const Path& path, const PenObject& pen, int mode) override;
    void DrawGlyphs(const GlyphRun& run, uint32_t colour) override;
    void DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                     DWORD operation, uint32_t brushColour) override;
    // Smoothed drawing is for pixels: it goes nowhere here.
    _cairo* CreateCairo() override;
    void Finished(const RECT&) override {}

private:
    enum class FillMode { Alternate = 1, Winding = 2 };

    void Fill(const Path& path, uint32_t colour, FillMode mode);
    void WritePath(const Path& path);
    void WriteText(const GlyphRun& run, uint32_t colour);
    void Select(uint32_t object);
    void SelectBrush(uint32_t colour);
    void SelectPen(const PenObject& pen);
    void SelectFont(const ScaledFont& font);

    std::u16string path_;
    RECT frame_{};
    bool hasFrame_;
    MetafileWriter writer_;
    RECT clip_;
    bool hasClip_ = false;
    std::map<uint32_t, uint32_t> brushes_; // objects, by colour
    std::map<std::tuple<DWORD, int, COLORREF>, uint32_t> pens_;
    std::map<const ScaledFont*, uint32_t> fonts_;
    uint32_t brush_ = 0; // what is selected
    uint32_t pen_ = 0;
    uint32_t font_ = 0;
    uint32_t textColour_ = 0;
    FillMode fillMode_ = FillMode::Alternate;
};

} // namespace platform

#pragma once

#include "core/containers/value_array.h"
#include "graphics/gui_color.h"
#include "score/editable.h"

#include <array>
#include <memory>
#include <vector>

class GuiBitmap;

// The pixels of a picture. Pictures that show the same share them.
class GraphicData : public Editable {
public:
    static constexpr float kNoDensity = -1;

    GraphicData();
    // Rows from the top down. Densities are in pixels per millimetre.
    GraphicData(const TVArray<GuiColor>& pixels, uint32_t width, float xDensity, float yDensity);
    ~GraphicData() override;
    int TypeId() const override { return TypeCode::GraphicData; }

    const TVArray<GuiColor>& GetBits() const { return bits_; }
    uint32_t GetWidth() const { return width_; }
    uint32_t GetHeight() const;
    float GetXDensity() const { return xPixelsPerMM_; }
    float GetYDensity() const { return yPixelsPerMM_; }
    const GuiBitmap& GetBitmap() const;
    bool SameAs(const GraphicData& other) const;
    // The scales at which the picture has its own size; 1 when it has none.
    void GetNaturalScale(float& x, float& y) const;

    void AddUse() { ++uses_; }
    void DropUse() { --uses_; }
    bool IsInUse() const { return uses_ > 0; }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    std::vector<int32_t> GetStoredPixels() const;
    void ComputeChecksum();

    TVArray<GuiColor> bits_;
    uint32_t width_ = 0;
    std::array<uint32_t, 4> checksum_{};
    float xPixelsPerMM_ = kNoDensity;
    float yPixelsPerMM_ = kNoDensity;
    int32_t uses_ = 0;
    mutable std::unique_ptr<GuiBitmap> bitmap_; // made when first drawn
};

// The pictures of a score. They stay until it is closed: what was deleted can be undone.
using GraphicDataList = std::vector<std::unique_ptr<GraphicData>>;
// The list's own copy. Pictures that show the same share one.
GraphicData& KeepGraphic(GraphicDataList& graphics, const GraphicData& picture);
// Those that bars show: they go into files.
std::vector<const GraphicData*> GetUsedGraphics(const GraphicDataList& graphics);

#pragma once

#include "graphics/font_spec.h"
#include "platform/fonts.h"

#include <vector>

// What all copies of a GuiFont share.
class FontData {
public:
    explicit FontData(const FontSpec& spec); // finds the installed face at once
    explicit FontData(HFONT font);           // around a font of the caller's, or none
    ~FontData();
    FontData(const FontData&) = delete;
    FontData& operator=(const FontData&) = delete;

    HFONT GetHandle(float scale);
    LOGFONT GetLogFont(float scale) const;
    bool IsWrapping() const { return isWrapping_; }

    struct Metrics {
        int ascent = 0;
        int descent = 0;
        int lineGap = 0;
        int externalLeading = 0;
        int averageCharWidth = 0;
    };
    const Metrics& GetMetrics();

    static int LiveCount();

    FontSpec spec;
    String resolvedFaceName;
    bool isSymbol = false;
    bool isRenderedByAtm = false;
    int digitHeight = 0; // 0: not measured yet

private:
    struct ScaledHandle {
        HFONT font;
        float scale;
        bool isOwned;
    };

    void ReadMetrics();

    std::vector<ScaledHandle> handles_;
    bool isWrapping_ = false;
    bool hasMetrics_ = false;
    Metrics metrics_;
};

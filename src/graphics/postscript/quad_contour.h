#pragma once

#include <cstdint>
#include <span>
#include <vector>

class PostScriptText;

// A point of a TrueType outline.
struct OutlinePoint {
    int x = 0;
    int y = 0;
    bool isOnCurve = false;
};

// Writes a closed figure as a path, each line after the prefix. Between points that are on the
// curve run lines, others pull it to them: quadratic curves, which PostScript has as cubic ones.
void WriteQuadContour(PostScriptText& out, std::span<const OutlinePoint> points,
                      const char* prefix);

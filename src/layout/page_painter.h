#pragma once

#include "score/engraving/system_drawer.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class InkListener;
class MusicPainter;
class Page;
class StaveOutline;
class StaveSigns;
class System;
struct LayoutSource;
struct LineRoom;
struct SongTitles;
struct TextPage;

// Draws a page that is laid out. What is drawn besides the music itself follows from the painter's
// flags and the view options.
class PagePainter {
public:
    PagePainter(const Page& page, MusicPainter& painter);
    ~PagePainter();
    PagePainter(const PagePainter&) = delete;
    PagePainter& operator=(const PagePainter&) = delete;

    void Draw();
    // Some systems alone, without what belongs to the page.
    void DrawSystems(std::span<const int> indices);

    // Nothing is drawn here. What the staves of a line need:
    std::shared_ptr<const LineRoom> MeasureRoom(const System& system);
    // What its first stave covers with the titles over it, of a song that begins with the line.
    StaveOutline MeasureTitlesOver(const System& system);
    // What titles and headers cover, as if they hung on a stave at the upper edge. Those that the
    // user moved can stand where they like.
    StaveOutline MeasureTitles();
    // The same of footers and all else at the lower edge.
    StaveOutline MeasureFoot();

private:
    void DrawPageEdges();
    void DrawMargins();
    void DrawHandles();
    void DrawSystem(const System& system);
    SystemDrawer::System Describe(const System& system, std::vector<StaveSigns>& signs) const;
    void DrawBars(const System& system, const SystemDrawer::System& drawn);
    void DrawSeparators(std::span<const int> indices);
    void DrawSeparator(int y);
    TextPage MakeTextPage() const;
    void MeasureTexts(TextPage page, InkListener& ink);
    SongTitles PlaceTitlesOver(const System& system);
    void DrawTexts();
    void DrawPageNumber();
    void DrawBarInformation();
    void DrawPageTurnWarning();
    void DrawGuide(int x, int inset, uint32_t colour);
    int LeftMargin() const;
    int RightMargin() const;

    const Page& page_;
    const LayoutSource& source_;
    MusicPainter& painter_;
    const int formerPage_; // whose number texts knew before
};

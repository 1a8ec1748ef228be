#pragma once

#include <cstdint>
#include <span>
#include <vector>

class MusicPainter;
class Page;
class StaveOutline;
class StaveSigns;
class System;
struct LayoutSource;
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
    // What its staves and their signs cover, from the top, with titles over it. Nothing is drawn.
    std::vector<StaveOutline> MeasureSystem(const System& system);
    // What the titles over a height cover, as if they hung on a stave at the upper edge.
    StaveOutline MeasureTitles(int height);

private:
    void DrawPageEdges();
    void DrawMargins();
    void DrawHandles();
    void DrawSystem(const System& system);
    void DrawSystem(const System& system, std::vector<StaveSigns>& signs);
    void DrawSeparators(std::span<const int> indices);
    void DrawSeparator(int y);
    TextPage MakeTextPage() const;
    std::vector<StaveOutline> MeasureStaves(const System& system);
    SongTitles PlaceTitlesOver(const System& system, const StaveOutline& stave);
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

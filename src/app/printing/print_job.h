#pragma once

#include "app/printing/sheet_plan.h"
#include "core/text/text.h"
#include "document/printed_sheet.h"
#include "document/score_data_cache.h"
#include "platform/gdi.h"
#include "score/painting/view_options.h"

#include <cstdint>

class MusicPainter;
class Page;
class PrintSettings;
class PrintSurface;
class Score;

// Prints the pages of a score, or of one of its parts. Notes and texts stay notes and texts in a
// PDF.
class PrintJob {
public:
    PrintJob(Score& score, int32_t part, const ViewOptions& options = kUsualViewOptions)
        : score_(score), part_(part), options_(options), times_(score) {}

    // Whether the settings choose any page.
    bool HasPages(const PrintSettings& settings);
    // Without an output, a printer that writes files asks for one. False when something was not
    // printed.
    bool Run(const PrintSettings& settings, const String& documentName,
             const String& output = String());

private:
    struct Extent {
        int width;
        int height;
    };
    struct Sheet { // in page units
        int width;
        int height;
        int left; // margins that the printer doesn't reach
        int top;
        int right;
        int bottom;
        SIZE pixels;
    };

    std::vector<PrintedSheet> Plan(const PrintSettings& settings);
    bool PrintSheet(const PrintedSheet& sheet, const PrintSettings& settings,
                    PrintSurface& surface);
    void PrintPage(const Page& page, SheetSide side, const PrintSettings& settings,
                   const Sheet& paper, MusicPainter& painter);
    void DrawCropMarks(MusicPainter& painter) const;
    void DrawBorder(MusicPainter& painter) const;
    Extent GetPageExtent() const; // in page units
    float GetUnitsPerMm() const;
    Sheet MeasureSheet(PrintSurface& surface, float scale) const;
    float GetScale(const PrintSettings& settings, const Sheet& paper) const;
    float GetScaleOfMusic(int pagesAcross, const Sheet& paper) const;
    SheetContent GetContent(const PrintSettings& settings) const;

    Score& score_;
    int32_t part_;
    const ViewOptions& options_;
    ScoreDataCache times_;
    int firstPage_ = 1;
};

#pragma once

#include "core/files/disk_file.h"
#include "graphics/postscript/font_embedding.h"
#include "score/painting/view_options.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class MusicPainter;
class SaveGraphicsOptions;
class Score;
class Surface;

// A page that is exported, or some of its systems.
struct PageSysInfo {
    static constexpr int kAllSystems = -1;

    int page = 0; // from 0
    std::vector<int> systems{kAllSystems};
};

struct PictureRequest {
    Score& score;
    PartSelection part;
    const SaveGraphicsOptions& options;
    PageSysInfo page;
    DiskFile file;
    FontEmbeddingErrors& errors; // fonts that had to be left out
    const ViewOptions& view = kUsualViewOptions;
};

// Writes a page as a picture of one kind. Throws a GraphicsExportException when it can't, and a
// FontException when a font keeps this page from it; then the file that was there stays.
class GraphicsExportFilter {
public:
    virtual ~GraphicsExportFilter() = default;
    virtual String GetExtension() const = 0;
    virtual String GetFileType() const = 0;
    virtual void Export(const PictureRequest& request) const = 0;
};

using GraphicsExportFilterList = std::vector<std::unique_ptr<GraphicsExportFilter>>;
// In the order of the formats in SaveGraphicsOptions: EPS, BMP, PICT, EMF, TIFF.
GraphicsExportFilterList MakeGraphicsExportFilters();
constexpr int kNoGraphicsFormat = 5;
// By the code of its files or by their extension.
int FindGraphicsFormat(const String& type);

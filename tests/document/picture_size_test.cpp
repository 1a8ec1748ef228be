#include "document/blank_score.h"
#include "document/pictures/eps_graphics_export_filter.h"
#include "document/pictures/graphics_export_filter.h"
#include "document/save_graphics_options.h"
#include "document/score.h"
#include "graphics/graphics_export_exception.h"

#include <gtest/gtest.h>

// A resolution with a digit too many is no reason to end.
TEST(PictureSize, PagesCanBeTooLarge) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    SaveGraphicsOptions options;
    FontEmbeddingErrors errors;
    const DiskFile file = DiskFile::CreateTemporary(u"tif");
    for (const float scale : {8'612'204.0F, 1e30F}) {
        options.scale = scale;
        for (const auto& filter : MakeGraphicsExportFilters()) {
            // Only the preview of these has dots, and as few as it needs.
            if (dynamic_cast<const EPSGraphicsExportFilter*>(filter.get())) continue;
            EXPECT_THROW(filter->Export({*score, PartSelection(), options, {}, file, errors}),
                         GraphicsExportException);
        }
    }
    file.Delete();
}

#pragma once

#include "document/pictures/graphics_export_filter.h"

// The pages that the options name, each once. Empty when there are none.
std::vector<PageSysInfo> FindExportedPages(Score& score, const PartSelection& part,
                                           const SaveGraphicsOptions& options);

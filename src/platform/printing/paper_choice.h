#pragma once

#include "platform/printing/system_printers.h"

namespace platform {

// What pages of that size (0.1 mm, upright) are printed on: paper that is just as large, else the
// printer's usual one when it is large enough, else the smallest that is. Where none is, that on
// which they come out largest. There is at least one paper.
const SystemPaper& ChoosePaper(const std::vector<SystemPaper>& papers, int width, int length);

} // namespace platform

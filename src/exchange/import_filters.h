#pragma once

#include "document/filters/file_filter.h"
#include "sounds/string_channels.h"

struct MIDIImportOptions;

// One for each kind of file that can be opened, in the order in which they are asked. The user may
// change the options.
ImportFilterList MakeImportFilters(MIDIImportOptions& midi, const StringChannels& strings = {});

#pragma once

// The program's settings: those of the user and the machine, and the diagnostics options.
#include "core/logging/diagnostics_options.h"
#include "core/settings/registry.h"
#include "core/settings/settings_store_pair.h"
#include "core/tree/tree_node_file.h"

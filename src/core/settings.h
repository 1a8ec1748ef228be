#pragma once

// The program's settings: those of the user and the machine, and the diagnostics options.
#include "core/diagnostics_options.h"
#include "core/registry.h"
#include "core/settings_store_pair.h"
#include "core/tree_node_file.h"

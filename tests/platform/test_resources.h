#pragma once

#include "platform/base.h"

// The archive packed from tests/platform/data/resources; the gallery's dialog 1 has one of each
// control.
HMODULE TestResources();

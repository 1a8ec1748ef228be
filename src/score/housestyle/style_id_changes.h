#pragma once

#include "score/housestyle/style_id.h"

#include <utility>
#include <vector>

// Entries that go by other identifiers than in the house style that they come from: the old one
// first.
using StyleIdChanges = std::vector<std::pair<StyleId, StyleId>>;

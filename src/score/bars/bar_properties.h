#pragma once

#include "score/items/item_create_spec.h"

class BarSpacing;
class MusicOptions;
struct PartSelection;

// A property of the bar as it holds for the part, which can have its break and indent from the
// score.
ItemCreateSpec GetPropertyInForce(const BarSpacing& bar, int id, const PartSelection& part,
                                  const MusicOptions& rules);

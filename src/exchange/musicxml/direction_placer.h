#pragma once

#include "exchange/musicxml/nodes/measure_node.h"
#include "exchange/musicxml/text_placement.h"

// What a direction is made of, in its staff and voice: words, hairpins, dynamics, marks. A tempo
// takes the words beside it.
MeasureItems ReadDirection(const XMLNode& direction);
MeasureItems ReadDynamics(const XMLNode& dynamics, TextSide side);

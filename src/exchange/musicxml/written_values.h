#pragma once

#include "score/notes/beam_groups.h"

#include <memory>

class XMLNode;

// Files can leave out how notes are written, and tell their durations alone. Most are note values;
// others become several notes that are tied, and equal ones that fill a beat can be a tuplet.
class WrittenValues {
public:
    // The next measure of a part with such notes written out; null when it has none. The divisions
    // are those of a crotchet at its start.
    std::unique_ptr<XMLNode> WriteOut(const XMLNode& measure, int divisions);

private:
    BeamGroups meter_;
};

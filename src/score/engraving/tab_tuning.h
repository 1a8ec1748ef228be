#pragma once

class EngravingStyles;
class MusicPainter;
class StaveState;

// The names of the open strings, which tablature shows at its start in place of a key. The width is
// 0 on other staves.
int GetTabTuningWidth(const StaveState& state, const EngravingStyles& styles);
// Answers the width.
int DrawTabTuning(int x, const StaveState& state, const EngravingStyles& styles,
                  MusicPainter& painter);

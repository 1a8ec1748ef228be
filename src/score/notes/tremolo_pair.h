#pragma once

class Bar;
class NoteRest;
struct PartSelection;

// A tremolo between two notes leads from a chord to the next one of its voice in the bar. Without a
// second one that is shown with it, the first is a chord as any other, whatever strokes it has.
enum class TremoloEnd { None, First, Second };
TremoloEnd FindTremoloEnd(const NoteRest& noteRest, const Bar& bar, const PartSelection& part);

#pragma once

class NoteRest;

// Notes can be shown on the stave above or below their own, where they are guests.
enum class ShownOn { OwnStave, StaveAbove, StaveBelow };
ShownOn WhereShown(const NoteRest& noteRest);

#pragma once

class ClefStyle;
class HouseStyle;
class LineStyle;
class StaveType;
class Symbol;
class TextStyle;

// Finds the counterparts of one score's styles in another, for items that are copied between them.
// Null for a style that the other score has nothing like.
class StyleMapper {
public:
    StyleMapper(const HouseStyle& from, const HouseStyle& to) : from_(from), to_(to) {}

    StaveType* MapStaveType(const StaveType* type) const;
    ClefStyle* MapClefStyle(const ClefStyle* style) const;
    // Another style of the same kind stands in for a missing one.
    TextStyle* MapTextStyle(const TextStyle* style) const;
    LineStyle* MapLineStyle(const LineStyle* style) const;
    Symbol* MapSymbol(const Symbol* symbol) const;
    int MapNoteStyleIndex(int index) const; // -1 when there is none

private:
    const HouseStyle& from_;
    const HouseStyle& to_;
};

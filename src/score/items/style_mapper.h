#pragma once

class ClefStyle;
class GraphicData;
class HouseStyle;
class LineStyle;
class Music;
class MusicFontSource;
class StaveType;
class Symbol;
class TextStyle;

// Finds the counterparts of one score's styles in another, for items that are copied between them.
// Null for a style that the other score has nothing like.
//
// Whatever an item refers to in its score has to be mapped: the first score may go at any time.
class StyleMapper {
public:
    // Between two house styles of one score.
    StyleMapper(const HouseStyle& from, const HouseStyle& to) : from_(from), to_(to) {}
    StyleMapper(const Music& from, Music& to);

    // The same definition: by its identifier or number, and else by its name. Null when there is
    // none. Entries of users are numbered in each score, so that two of one number are the same
    // only when they are called the same. Symbols of users have to look the same, too: many keep
    // the name that new ones get.
    StaveType* FindSame(const StaveType& type) const;
    ClefStyle* FindSame(const ClefStyle& style) const;
    TextStyle* FindSame(const TextStyle& style) const;
    LineStyle* FindSame(const LineStyle& style) const;
    Symbol* FindSame(const Symbol& symbol) const;

    StaveType* MapStaveType(const StaveType* type) const;
    ClefStyle* MapClefStyle(const ClefStyle* style) const;
    // Another style of the same kind stands in for a missing one.
    TextStyle* MapTextStyle(const TextStyle* style) const;
    LineStyle* MapLineStyle(const LineStyle* style) const;
    Symbol* MapSymbol(const Symbol* symbol) const;
    int MapNoteStyleIndex(int index) const; // -1 when there is none
    int MapNotehead(int index) const;       // the ordinary one when there is none
    // The other score is given pictures that it lacks.
    GraphicData* MapGraphicData(const GraphicData* picture) const;
    // What texts belong to from now on; null: to the same score as before.
    const MusicFontSource* GetTextSource() const { return textSource_; }

private:
    bool HasSameContent(const Symbol& symbol, const Symbol& other) const;

    const HouseStyle& from_;
    const HouseStyle& to_;
    Music* toMusic_ = nullptr;
    const MusicFontSource* textSource_ = nullptr;
};

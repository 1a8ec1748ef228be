#pragma once

#include "score/housestyle/spacing_table.h"
#include "score/housestyle/style_table.h"
#include "score/housestyle/symbol_list.h"

#include <memory>
#include <vector>

class ClefStyle;
class LineStyle;
class NoteStyle;
class PenStyle;
class StaveType;
class SwingPattern;
class SymbolCategory;
class TextStyle;

// Everything that decides how a score's signs look: the definitions that its objects point at. The
// numbers of symbols and note styles are a part of the score.
//
// Pointers to entries stay valid until the entry is deleted. DefaultHouseStyle.h fills a new one.
class HouseStyle {
public:
    using NoteStyleList = std::vector<std::unique_ptr<NoteStyle>>;
    using SymbolCategoryList = std::vector<std::unique_ptr<SymbolCategory>>;

    HouseStyle();
    ~HouseStyle();
    HouseStyle(const HouseStyle&) = delete;
    HouseStyle& operator=(const HouseStyle&) = delete;

    StyleTable<TextStyle>& TextStyles() { return textStyles_; }
    const StyleTable<TextStyle>& TextStyles() const { return textStyles_; }
    StyleTable<PenStyle>& PenStyles() { return penStyles_; }
    const StyleTable<PenStyle>& PenStyles() const { return penStyles_; }
    StyleTable<LineStyle>& LineStyles() { return lineStyles_; }
    const StyleTable<LineStyle>& LineStyles() const { return lineStyles_; }
    StyleTable<ClefStyle>& ClefStyles() { return clefStyles_; }
    const StyleTable<ClefStyle>& ClefStyles() const { return clefStyles_; }
    StyleTable<StaveType>& StaveTypes() { return staveTypes_; }
    const StyleTable<StaveType>& StaveTypes() const { return staveTypes_; }
    StyleTable<SwingPattern>& SwingPatterns() { return swingPatterns_; }
    const StyleTable<SwingPattern>& SwingPatterns() const { return swingPatterns_; }

    SymbolList& Symbols() { return symbols_; }
    const SymbolList& Symbols() const { return symbols_; }
    SymbolCategoryList& SymbolCategories() { return symbolCategories_; }
    const SymbolCategoryList& SymbolCategories() const { return symbolCategories_; }
    NoteStyleList& NoteStyles() { return noteStyles_; }
    const NoteStyleList& NoteStyles() const { return noteStyles_; }
    // The first style for a number that no style has.
    NoteStyle& GetNoteStyle(int number) const;
    SpacingTable& Spacing() { return spacing_; }
    const SpacingTable& Spacing() const { return spacing_; }

    // The stave type with the "Default" flag; the first one when none has it.
    StaveType* GetDefaultStaveType() const;

    // The sections "SpacingTable" to "SwingStyles" of the music, in their order in the file.
    void Serialize(ScoreOutStream& stream) const;
    // Completes it too: objects of the score can rely on the program's own entries.
    void Read(ScoreInStream& stream);

private:
    SpacingTable spacing_;
    // Later members point at earlier ones.
    StyleTable<TextStyle> textStyles_;
    SymbolCategoryList symbolCategories_;
    SymbolList symbols_;
    StyleTable<PenStyle> penStyles_;
    StyleTable<LineStyle> lineStyles_;
    StyleTable<ClefStyle> clefStyles_;
    NoteStyleList noteStyles_;
    StyleTable<StaveType> staveTypes_;
    StyleTable<SwingPattern> swingPatterns_;
};

#pragma once

#include <map>
#include <set>
#include <string>
#include <tuple>

namespace platform {

class FontFace;

// Finds who shows the characters that a font lacks, and remembers it.
class FontSubstitutes {
public:
    static FontSubstitutes& Get();

    // A face that resembles the wanted one, or null when no installed font has the character.
    FontFace* Find(char32_t character, const FontFace& wanted, bool isBold);
    // For characters that no font has: a face whose sign for them can be seen, the own one if it
    // is.
    FontFace& FindBoxes(FontFace& own);
    // Has a shape, and a meaning that all fonts agree on.
    static bool IsReadable(char32_t character);
    // What no font had since the last call, each character once in a run of the program.
    std::u32string TakeMissing();

private:
    FontSubstitutes() = default;
    FontFace* Search(char32_t character, bool isBookFace, bool isBold) const;

    // The last two: for a book face, bold.
    std::map<std::tuple<char32_t, bool, bool>, FontFace*> byCharacter_;
    // The letters of one script come from one face.
    std::map<std::tuple<unsigned, bool, bool>, FontFace*> byScript_;
    FontFace* boxes_ = nullptr;
    std::u32string missing_;
    std::set<char32_t> told_;
};

} // namespace platform

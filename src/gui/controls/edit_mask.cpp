/*
 * Decides while a number or text is being typed whether the next character may enter. The
 * character has to be in the mask, and with a range the number so far must still be able to grow
 * into it.
 */
#include "gui/controls/edit_mask.h"

#include "platform/keys.h"

#include <algorithm>

bool EditMask::IsControlCharacter(int character) {
    return character < u' ' || (character >= 0x7F && character < 0xA0);
}

bool EditMask::Lists(int character) const {
    return characters_.FindFirst(static_cast<WChar>(character)) >= 0;
}

bool EditMask::AllowsChar(int character) const {
    return characters_.IsEmpty() || character == u'%' || character == u'\'' ||
           IsControlCharacter(character) || Lists(character) ||
           (character == u',' && Lists(u'.') && Lists(u'0')); // 0,9 is 0.9
}

bool EditMask::AllowsCharInRange(int character, int value) const {
    if (IsControlCharacter(character)) return true;
    if (character == u'-' && value == 0) value = minimum_; // only the sign is there yet
    return AllowsChar(character) && (!hasRange_ || CanLeadIntoRange(value));
}

// With further digits 1 becomes 10 to 19, then 100 to 199.
bool EditMask::CanLeadIntoRange(int value) const {
    // Zero times ten stays zero, so it passes only if it lies within the limits itself.
    if (value == 0) return minimum_ <= 0 && 0 <= maximum_;
    const int64_t sign = value < 0 ? -1 : 1;
    // Negative numbers are compared without their sign, so the limits swap: -50 to -10 becomes 10
    // to 50. In 64 bits the lowest int can be negated too.
    const int64_t least = sign < 0 ? -int64_t{maximum_} : minimum_;
    const int64_t most = sign < 0 ? -int64_t{minimum_} : maximum_;
    int64_t from = sign * value;
    // Each round adds a digit and tests the numbers from `from` to `from + count - 1`. For 150 to
    // 300, 2 passes through 200 to 299, while 4 fails, as 400 is already too large.
    for (int64_t count = 1; from <= most; from *= 10, count *= 10)
        if (from + count > least) return true;
    return false;
}

bool EditMask::AllowsKey(int key) const {
    constexpr int kEditingKeys[] = {VK_END, VK_HOME, VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN, VK_DELETE};
    // Key codes of digits and letters equal the characters 0 to 9 and A to Z, so the mask can
    // judge them.
    return std::ranges::find(kEditingKeys, key) != std::end(kEditingKeys) || AllowsChar(key);
}

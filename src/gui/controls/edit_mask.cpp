#include "gui/controls/edit_mask.h"

namespace {

bool IsControlCharacter(int character) {
    return character < u' ' || (character >= 0x7F && character < 0xA0);
}

} // namespace

bool EditMask::AllowsChar(int character) const {
    return characters_.IsEmpty() || character == u'%' || character == u'\'' ||
           IsControlCharacter(character) ||
           characters_.FindFirst(static_cast<WChar>(character)) >= 0;
}

bool EditMask::AllowsCharInRange(int character, int value) const {
    return AllowsChar(character) && (!hasRange_ || (minimum_ <= value && value <= maximum_));
}

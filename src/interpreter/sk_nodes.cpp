/*
 * Sorts names by their spelling and ties them to a method's numbered slots.
 */
#include "interpreter/sk_nodes.h"

skName::Word skName::WordOf(const String& text) {
    if (text.At(0) == u'@') return kExpanded;
    if (text == u"true") return kTrue;
    if (text == u"false") return kFalse;
    if (text == u"null") return kNull;
    return text == u"self" ? kSelf : kPlain;
}

// Names without a slot get -1, which sends them to the locals kept by name.
skName skMethodNode::NameOf(const String& text) const {
    const auto slot = slots.find(text);
    return {text, slot == slots.end() ? -1 : slot->second, skName::WordOf(text)};
}

/*
 * Converts registry values to the one text that a tree node can hold, and back, with a prefix that
 * tells the type.
 */
#include "core/settings/registry_value.h"

#include <iterator>

#include "core/tree/tree_node.h"

namespace {

// In the order of Type, whose values serve as indexes here.
constexpr String kPrefixes[] = {u"text:"_s, u"number:"_s, u"bytes:"_s}; // by type

} // namespace

String RegistryValue::Encode() const {
    const String& prefix = kPrefixes[static_cast<int>(type)];
    if (type == Type::Number) return prefix + String(number);
    if (type == Type::Bytes) {
        TreeNode node;
        node.SetBytes(bytes.data(), bytes.size());
        return prefix + node.Value();
    }
    // An empty text would not count as a value in the tree. One that looks encoded gets a prefix
    // as well: "number:12" becomes "text:number:12", and Decode takes off only the first.
    bool needsPrefix = text.IsEmpty();
    for (const String& each : kPrefixes)
        needsPrefix |= text.StartsWith(each);
    return needsPrefix ? prefix + text : text;
}

RegistryValue RegistryValue::Decode(const String& encoded) {
    int type = 0;
    while (type < 3 && !encoded.StartsWith(kPrefixes[type]))
        ++type;
    if (type == 3) return OfText(encoded);
    const String rest = encoded.Mid(kPrefixes[type].Length());
    // Read as 64 bits, since 4294967295 does not fit a signed 32-bit number.
    if (type == static_cast<int>(Type::Number))
        return OfNumber(static_cast<uint32_t>(rest.ToInt64()));
    if (type == static_cast<int>(Type::Bytes))
        return OfBytes(TreeNode(String(), rest).ValueAsBytes());
    return OfText(rest);
}

bool RegistryValue::IsTrue() const {
    return type == Type::Number ? number != 0 : TreeNode(String(), text).ValueAsBool();
}

int RegistryValue::AsInt() const {
    return type == Type::Number ? static_cast<int>(number) : text.ToInt();
}

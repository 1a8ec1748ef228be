// The calls on resources; the modules they lie in are ModuleTable's.

#include "platform/base.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "platform/base/module_table.h"
#include "platform/base/native_text.h"

namespace {

// Negative, so it cannot be mistaken for a number that NumberOf has read.
constexpr int kNoNumber = -1;

struct NamedType {
    std::u16string_view name;
    int number;
};

constexpr NamedType kNamedTypes[] = {{u"TREENODE", RT_TREENODE}, {u"WAVE", RT_WAVE}};

// Accepts only text that is wholly a number from 0 up to the int limit: "12" gives 12, while
// "12a", "-3", an empty text or an overflow give kNoNumber.
int NumberOf(std::u16string_view text) {
    std::string digits;
    for (const WCHAR unit : text)
        digits += unit < 0x80 ? static_cast<char>(unit) : '?';
    int number;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    const bool whole = error == std::errc() && end == digits.data() + digits.size();
    return whole && number >= 0 ? number : kNoNumber;
}

} // namespace

// Turns a textual name into a number, so lookups compare numbers only. Known type names match in
// any ASCII case, so "wave" gives RT_WAVE; other text must be digits, and null leaves kNoNumber.
ResourceName::ResourceName(const WCHAR* text) : number_(kNoNumber) {
    if (!text) return;
    std::u16string capitals(text);
    for (WCHAR& unit : capitals)
        if (unit >= u'a' && unit <= u'z') unit -= u'a' - u'A';
    const auto* type = std::ranges::find(kNamedTypes, capitals, &NamedType::name);
    number_ = type != std::end(kNamedTypes) ? type->number : NumberOf(capitals);
}

HRSRC FindResource(HMODULE module, ResourceName name, ResourceName type) {
    const ResourceEntry* entry =
        ModuleTable::Get().FindResource(module, type.Number(), name.Number());
    if (!entry) SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
    // The handle is the address of the directory entry itself, which is why SizeofResource can
    // read the size from it directly.
    return const_cast<HRSRC>(entry);
}

// The handle of a loaded resource is the address of its bytes.
HGLOBAL LoadResource(HMODULE, HRSRC resource) {
    // The module argument is not needed, as the table finds the owning archive from the entry.
    const std::byte* data = resource ? ModuleTable::Get().ResourceData(resource) : nullptr;
    if (!data) SetLastError(ERROR_RESOURCE_DATA_NOT_FOUND);
    return reinterpret_cast<HGLOBAL>(const_cast<std::byte*>(data));
}

void* LockResource(HGLOBAL resource) {
    return resource;
}

DWORD SizeofResource(HMODULE, HRSRC resource) {
    return resource ? resource->size : 0;
}

int LoadString(HINSTANCE module, UINT number, WCHAR* text, int capacity) {
    const ResourceEntry* entry = FindResource(module, static_cast<int>(number), RT_STRING);
    if (!entry || capacity <= 0) return 0;
    const auto* units = reinterpret_cast<const WCHAR*>(ModuleTable::Get().ResourceData(entry));
    // The stored size includes the closing zero. An entry of 12 bytes holds 5 characters; with
    // capacity 4, only 3 are copied and 3 is returned.
    const int length = std::min(static_cast<int>(entry->size / sizeof(WCHAR)) - 1, capacity - 1);
    std::copy_n(units, length, text);
    text[length] = 0;
    return length;
}

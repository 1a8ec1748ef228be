// Gives the core library, which knows no modules, the resources that a ResId names.

#include "platform/base.h"

#include "core/resources/resource.h"
#include "platform/base/module_table.h"

namespace {

// Used for a ResId that names no module; while it is null, the search covers the loaded modules.
HMODULE g_library = nullptr;

ResourceData FindData(const ResId& id, TextRef type) {
    const HMODULE module = id.Module() ? static_cast<HMODULE>(id.Module()) : g_library;
    const ResourceName name =
        id.Name().IsNotEmpty() ? ResourceName(id.Name().Chars()) : ResourceName(id.Number());
    const HRSRC found = FindResource(module, name, String(type).Chars());
    // A missing resource needs no test: a null handle passes through these calls and gives null
    // bytes and size 0.
    return {LockResource(LoadResource(module, found)), SizeofResource(module, found)};
}

String FindText(const ResId& id) {
    // The type travels as text, and ResourceName reads the digits back as a number.
    const ResourceData text = FindData(id, u"6");                       // RT_STRING
    // 12 bytes are 6 units, so 5 characters. For a missing text this is -1, which the null test
    // below keeps from being used.
    const int length = static_cast<int>(text.size / sizeof(WCHAR)) - 1; // without the zero
    return text.bytes ? String(static_cast<const WCHAR*>(text.bytes), length) : String();
}

} // namespace

// Both finders read g_library at each call, so a later call with another library takes effect at
// once.
void UseResourceLibrary(HMODULE library) {
    g_library = library;
    SetResourceTextFinder(FindText);
    SetResourceDataFinder(FindData);
}

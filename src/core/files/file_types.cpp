/*
 * Keeps the registered pairs in one list, made at its first use, so that registering works even
 * during static initialization.
 */
#include "core/files/file_types.h"

#include "core/text/text_tables.h"

namespace {

NamePairList& Types() {
    static NamePairList types; // extension, type
    return types;
}

} // namespace

void RegisterFileType(const String& extension, const String& type) {
    Types().Append(extension, type);
}

String FileTypeExtension(const String& type) {
    const NamePair* entry = Types().FindBySecond(type);
    return entry ? entry->first : String();
}

/*
 * Turns a dialog's filter string into types with patterns, matches file names against them and
 * completes a name with an extension. ParseFileTypes builds the list, and FileType::Matches tries
 * its patterns through MatchesPattern. WithExtension uses the same matcher to see whether a name
 * already fits a type before it adds anything.
 */
#include "platform/dialogs/file_types.h"

#include <algorithm>

#include "core/text/chars.h"

namespace platform {

namespace {

std::vector<std::u16string> Split(std::u16string_view text, WCHAR separator) {
    std::vector<std::u16string> parts;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (end > 0) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

} // namespace

bool MatchesPattern(std::u16string_view name, std::u16string_view pattern) {
    // Without this a name that has no dot, such as "README", would not match.
    if (pattern == u"*.*") return true;
    size_t at = 0;
    size_t in = 0;
    size_t star = std::u16string_view::npos; // the last one, and where its text started
    size_t starAt = 0;
    // A mismatch goes back to the last star and lets it take one unit more. "a.b.vlm" against
    // "*.vlm" first tries the dot after "a", fails at "b", and then matches from the second dot.
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == u'*') {
            star = in++;
            starAt = at;
        } else if (in < pattern.size() &&
                   (pattern[in] == u'?' || ToLowerChar(pattern[in]) == ToLowerChar(name[at]))) {
            ++in;
            ++at;
        } else if (star != std::u16string_view::npos) {
            in = star + 1;
            at = ++starAt;
        } else {
            return false;
        }
    }
    // The name is used up, so what is left of the pattern may only be stars.
    return pattern.find_first_not_of(u'*', in) == std::u16string_view::npos;
}

bool FileType::Matches(std::u16string_view fileName) const {
    return std::ranges::any_of(
        patterns, [&](const std::u16string& pattern) { return MatchesPattern(fileName, pattern); });
}

std::u16string FileType::Extension() const {
    if (patterns.empty() || !patterns[0].starts_with(u"*.")) return {};
    const std::u16string extension = patterns[0].substr(2);
    return extension.find_first_of(u"*?") == std::u16string::npos ? extension : std::u16string();
}

std::vector<FileType> ParseFileTypes(const WCHAR* filter) {
    std::vector<FileType> types;
    while (filter && *filter) {
        const std::u16string_view name(filter);
        filter += name.size() + 1;
        const std::u16string_view patterns(filter);
        // A name without patterns ends the list, since a step further would leave the string.
        if (patterns.empty()) break;
        filter += patterns.size() + 1;
        types.push_back({std::u16string(name), Split(patterns, u';')});
    }
    return types;
}

std::u16string WithExtension(const std::u16string& name, const std::vector<FileType>& types,
                             size_t chosen, std::u16string_view defaultExtension) {
    const auto isTypes = [&](const FileType& type) {
        return std::ranges::any_of(type.patterns, [&](const std::u16string& pattern) {
            // A pattern for all files says nothing about the extension; counting it would leave
            // "Song" without one.
            const bool isForAll = pattern == u"*" || pattern == u"*.*";
            return !isForAll && MatchesPattern(name, pattern);
        });
    };
    const std::u16string ownDefault = u"*." + std::u16string(defaultExtension);
    if (std::ranges::any_of(types, isTypes)) return name;
    if (!defaultExtension.empty() && MatchesPattern(name, ownDefault)) return name;
    std::u16string extension = chosen < types.size() ? types[chosen].Extension() : u"";
    if (extension.empty()) extension = defaultExtension;
    return extension.empty() ? name : name + u"." + extension;
}

} // namespace platform

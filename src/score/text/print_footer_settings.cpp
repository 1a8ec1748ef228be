/*
 * Turns the choices for the printed footer into one line of wildcard codes, and moves these
 * choices to and from the preferences. Storing and loading go through the same list of keys, so
 * the two agree on names and fields. The choices live in one shared object, whose date format also
 * decides how the date of a file is written when that wildcard is resolved.
 */
#include "score/text/print_footer_settings.h"

#include "core/settings/tree_settings.h"

#include <algorithm>

namespace {

constexpr const WChar* kNode = u"PrintFooterSettings";

// Self is const when storing and mutable when loading. The keys are the stored names: with one
// renamed, values stored earlier are no longer found.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"DateSetting", self.dateSetting);
    each(u"DatePrintFormat", self.dateFormat);
    each(u"FileNameSetting", self.fileNameSetting);
    each(u"Username", self.hasUserName);
}

} // namespace

String PrintFooterSettings::GetText() const {
    enum { NoDate, DateOfPrinting, DateOfFile };
    enum { NoFile, FileName, FilePath };
    static constexpr const WChar* kDates[] = {u"\\$DateShort\\ ", u"\\$DateLong\\ ",
                                              u"\\$DateShort\\ \\$Time\\ ",
                                              u"\\$DateLong\\ \\$Time\\ "};
    String text;
    // The stored format may be any number, so it is clamped before it indexes the four entries.
    if (dateSetting == DateOfPrinting) text += kDates[std::clamp(dateFormat, 0, 3)];
    if (dateSetting == DateOfFile) text += u"\\$FileDate\\ ";
    if (fileNameSetting == FileName) text += u"\\$FileName\\ ";
    if (fileNameSetting == FilePath) text += u"\\$FilePath\\ ";
    if (hasUserName) text += u"\\$User\\";
    return text;
}

PrintFooterSettings& GetPrintFooterSettings() {
    static PrintFooterSettings settings;
    return settings;
}

void PrintFooterSettings::Store(TreeNode& preferences) const {
    WriteSettings(preferences, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

void PrintFooterSettings::Load(const TreeNode& preferences) {
    if (!preferences.FindChild(kNode)) return;
    *this = {};
    // Reads over the defaults just set, so no value from before the load remains.
    ReadSettings(preferences, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

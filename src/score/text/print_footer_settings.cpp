#include "score/text/print_footer_settings.h"

#include "core/tree/tree_node.h"

#include <algorithm>

static constexpr const WChar* kNode = u"PrintFooterSettings";

String PrintFooterSettings::GetText() const {
    enum { NoDate, DateOfPrinting, DateOfFile };
    enum { NoFile, FileName, FilePath };
    static constexpr const WChar* kDates[] = {u"\\$DateShort\\ ", u"\\$DateLong\\ ",
                                              u"\\$DateShort\\ \\$Time\\ ",
                                              u"\\$DateLong\\ \\$Time\\ "};
    String text;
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
    auto node = std::make_unique<TreeNode>(kNode);
    node->AddChild(u"DateSetting", dateSetting);
    node->AddChild(u"DatePrintFormat", dateFormat);
    node->AddChild(u"FileNameSetting", fileNameSetting);
    node->AddChild(u"Username", hasUserName);
    preferences.SetChild(std::move(node));
}

void PrintFooterSettings::Load(const TreeNode& preferences) {
    const TreeNode* const node = preferences.FindChild(kNode);
    if (!node) return;
    const PrintFooterSettings defaults;
    dateSetting = node->GetInt(u"DateSetting", defaults.dateSetting);
    dateFormat = node->GetInt(u"DatePrintFormat", defaults.dateFormat);
    fileNameSetting = node->GetInt(u"FileNameSetting", defaults.fileNameSetting);
    hasUserName = node->GetBool(u"Username", defaults.hasUserName);
}

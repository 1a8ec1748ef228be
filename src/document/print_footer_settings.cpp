/*
 * Writes the settings of the footer as children of a tree node and reads them by the same names.
 * What the node lacks gets the default of a new object, not the current value.
 */
#include "document/print_footer_settings.h"

#include "core/tree_node.h"

void PrintFooterSettings::Write(TreeNode& node) const {
    node.AddChild(u"DateSetting", dateSetting);
    node.AddChild(u"DatePrintFormat", dateFormat);
    node.AddChild(u"FileNameSetting", fileNameSetting);
    node.AddChild(u"Username", hasUserName);
}

void PrintFooterSettings::Read(const TreeNode& node) {
    const PrintFooterSettings defaults;
    dateSetting = node.GetInt(u"DateSetting", defaults.dateSetting);
    dateFormat = node.GetInt(u"DatePrintFormat", defaults.dateFormat);
    fileNameSetting = node.GetInt(u"FileNameSetting", defaults.fileNameSetting);
    hasUserName = node.GetBool(u"Username", defaults.hasUserName);
}

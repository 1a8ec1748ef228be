/*
 * Looks up, by a kind's number, the constant row that tells its folder, its file extension, how
 * its files are read and which tree, if any, is built in.
 */
#include "components/component_kind.h"

#include "core/resources/resource_number.h"
#include "texts/commands.h"

namespace {

constexpr bool kTree = true;
constexpr bool kOther = false;
constexpr bool kSubFolders = true;

// In the order of ComponentKind.
constexpr ComponentKindInfo kKinds[] = {
    {u"Arrange Styles", u"vqr", kTree},
    {u"House Styles", u"lib", kOther},
    {u"Sounds", u"set", kTree},
    {u"Manuscript paper", u"vlm", kOther},
    {u"Chord Shapes", u"vcl", kTree},
    {u"Word Menus", u"vwm", kTree},
    {u"Menus and Shortcuts", u"vfs", kTree, false, Texts::StandardShortcuts, 132_tree},
    {u"Plugins", u"plg", kTree, kSubFolders},
    {u"Pellux Templates", u"htm", kOther},
    {u"Manuscript paper", u"vmf", kOther},
    {u"Font Equivalents", u"vfe", kTree, false, 0, 301_tree},
    {u"Worksheet Creator", u"vlm", kOther, kSubFolders},
    {u"Worksheet Creator", u"vww", kTree, kSubFolders},
    {u"Textures", u"bmp", kOther},
    {u"MusicXML", u"dtd", kOther},
};

} // namespace

const ComponentKindInfo& GetInfo(ComponentKind kind) {
    // The enum value is the row number, with no range check: Shortcuts is 6 and gets the seventh
    // row, so a kind inserted in the enum needs its row at the same position.
    return kKinds[static_cast<int>(kind)];
}

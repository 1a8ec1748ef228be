/*
 * Joins the tree-node reader and writer to the disk through a buffer in memory.
 */
#include "core/configuration_file.h"

#include "core/errors.h"
#include "core/file_operations.h"
#include "core/text_buffer.h"
#include "core/text_files.h"
#include "core/tree_node.h"
#include "core/tree_node_reader.h"
#include "core/tree_node_writer.h"

std::unique_ptr<TreeNode> ReadConfigurationFile(const String& path, TreeNodeForm* form) {
    TextBuffer bytes;
    std::unique_ptr<TreeNode> tree;
    if (ReadFileBytes(path, bytes))
        tree = ReadTreeNodeFromBytes(bytes.Chars(), bytes.Length(), form);
    // A file that cannot be read and bytes that give no tree both end here with null.
    if (!tree) LogError(u"Could not open configuration file " + path);
    return tree;
}

bool WriteConfigurationFile(const TreeNode& tree, const String& path, TreeNodeForm form) {
    TextBuffer bytes;
    // The tree is written out in memory first, so the disk is touched only once all bytes are
    // there.
    WriteTreeNode(tree, form, bytes);
    const bool written = ReplaceFileContents(path, bytes.Chars(), bytes.Length());
    if (!written) LogErrorf(u"Could not write configuration file %s\n", path);
    return written;
}

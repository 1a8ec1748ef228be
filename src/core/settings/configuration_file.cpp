/*
 * Moves tree-node files between disk and memory as a whole. Both readers go through ReadWith,
 * which loads the bytes and hands them to the parser it is given as a lambda.
 */
#include "core/settings/configuration_file.h"

#include "core/files/file_operations.h"
#include "core/files/text_files.h"
#include "core/logging/errors.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "core/tree/tree_node_writer.h"

namespace {

template <class Read>
std::unique_ptr<TreeNode> ReadWith(const String& path, Read read) {
    TextBuffer bytes;
    std::unique_ptr<TreeNode> tree;
    // The tree stays null when the bytes cannot be read and when the parser yields nothing, so one
    // message serves both cases.
    if (ReadFileBytes(path, bytes)) tree = read(bytes.Chars(), bytes.Length());
    if (!tree) LogError(u"Could not open configuration file " + path);
    return tree;
}

} // namespace

std::unique_ptr<TreeNode> ReadConfigurationFile(const String& path, TreeNodeForm* form) {
    return ReadWith(path, [form](const char* bytes, size_t count) {
        return ReadTreeNodeFromBytes(bytes, count, form);
    });
}

std::unique_ptr<TreeNode> ReadConfigurationHeader(const String& path,
                                                  const std::vector<String>& labels) {
    return ReadWith(path, [&labels](const char* bytes, size_t count) {
        return ReadTreeNodeHeader(bytes, count, labels);
    });
}

bool WriteConfigurationFile(const TreeNode& tree, const String& path, TreeNodeForm form) {
    TextBuffer bytes;
    // The whole content is made in memory first, so the file is not touched before it is complete.
    WriteTreeNode(tree, form, bytes);
    const bool written = ReplaceFileContents(path, bytes.Chars(), bytes.Length());
    if (!written) LogErrorf(u"Could not write configuration file %s\n", path);
    return written;
}

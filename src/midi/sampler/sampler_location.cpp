/*
 * Keeps the configured file and folder of the sample player's library and finds the file to load.
 * Find tries the settings, then the installer's registry entry, then the program's own folder.
 */
#include "midi/sampler/sampler_location.h"

#include "core/files/disk_folder.h"
#include "core/settings/registry.h"
#include "core/tree/tree_node.h"

namespace {

constexpr const WChar* kFile = u"VlmLib.dll";
constexpr const WChar* kInstallerKey = u"Software\\Vellomar Software\\VlmLib";

} // namespace

void SamplerLocation::Read(const TreeNode* node) {
    file_ = TreeNode::GetString(node, u"SamplerLib", String());
    folder_ = TreeNode::GetString(node, u"SamplerLibPath", String());
}

void SamplerLocation::Write(TreeNode& node) const {
    // An empty value is left out, and Read gives an empty string for what is absent.
    if (file_.IsNotEmpty()) node.AddChild(u"SamplerLib", file_);
    if (folder_.IsNotEmpty()) node.AddChild(u"SamplerLibPath", folder_);
}

DiskFile SamplerLocation::Find() const {
    // Both parts are needed; a file name alone would not say in which folder to look.
    if (file_.IsNotEmpty() && folder_.IsNotEmpty()) {
        const DiskFile stored(DiskFolder(folder_), file_);
        if (stored.Exists()) return stored;
    }
    // The current user's entry is tried first and so wins over the machine's.
    for (const RegistryRoot root : {RegistryRoot::CurrentUser, RegistryRoot::LocalMachine}) {
        String folder;
        if (!ReadRegistryString(root, kInstallerKey, u"InstallDir", folder) || folder.IsEmpty())
            continue;
        const DiskFile installed(DiskFolder(folder), kFile);
        if (installed.Exists()) return installed;
    }
    // Returned unchecked, so the caller has to test whether it exists.
    return {DiskFolder::GetProgramFolder(), kFile};
}

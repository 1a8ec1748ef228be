/*
 * Keeps each registry root as a tree in memory, backed by one file. Lookups go through Key, which
 * loads the file when no tree is held. Changes go through Apply, which locks, reads the file again
 * if its stamp differs, runs the change on the tree and writes it back. Nodes found in the tree
 * belong to it and may be gone after the next Apply.
 */
#include "core/settings/registry.h"

#include <cerrno>
#include <chrono>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/standard_folders.h"
#include "core/logging/errors.h"
#include "core/settings/configuration_file.h"
#include "core/text/os_text.h"
#include "core/text/string_list.h"
#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"

namespace {

// Keeps other programs from changing a file between our reading and our writing it. Without a lock,
// in a folder that cannot be written to, the write will fail by itself. A program that hangs with
// the lock in its hands is waited for once, and then done without.
class FileLock {
public:
    explicit FileLock(const String& path)
        : file_(open(OsText(path).Chars(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) {
        // Shared by all locks of the process. After one vain wait of five seconds the next lock
        // makes a single attempt without waiting; once an attempt succeeds, later ones wait again.
        static bool hasGivenUp = false;
        if (file_ >= 0) hasGivenUp = !Take(hasGivenUp ? Clock::duration() : kPatience);
    }
    ~FileLock() {
        // Closing the descriptor also gives up the lock.
        if (file_ >= 0) close(file_);
    }
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds kPatience{5};

    bool Take(Clock::duration patience) const {
        constexpr std::chrono::milliseconds pause(10);
        const Clock::time_point end = Clock::now() + patience;
        while (flock(file_, LOCK_EX | LOCK_NB) != 0) {
            // Only a lock held elsewhere or an interrupting signal is worth another try. With a
            // patience of zero the end has already come after the first attempt.
            if ((errno != EWOULDBLOCK && errno != EINTR) || Clock::now() >= end) return false;
            std::this_thread::sleep_for(pause);
        }
        return true;
    }

    const int file_;
};

// A child is a value when it has a text, and a key when it has children or no text. The key's own
// value is a child without a label.
bool IsValue(const TreeNode& node) {
    return node.Value().IsNotEmpty();
}
// A node with both a text and children is a value and a key at once, and is listed as both.
bool IsKey(const TreeNode& node) {
    return node.ChildCount() || !IsValue(node);
}

// Children of the other kind are passed over, so a key and a value of the same name can stand side
// by side.
TreeNode* Find(const TreeNode& parent, const String& name, bool (*isWanted)(const TreeNode&)) {
    TreeNodeIterator children(parent);
    while (TreeNode* child = children.Next())
        if (isWanted(*child) && child->Label().EqualsNoCase(name)) return child;
    return nullptr;
}

// Walks down one name at a time. With `makesMissing`, "Software\Tools" finds "Software" and adds
// "Tools" below it if only that is missing. A key that yields no names gives the root itself.
TreeNode* FindKey(TreeNode* root, const String& key, bool makesMissing = false) {
    StringList names;
    SplitText(key, u"\\", names, true);
    for (const String& name : names) {
        TreeNode* child = Find(*root, name, IsKey);
        if (!child && !makesMissing) return nullptr;
        root = child ? child : root->AddChild(name);
    }
    return root;
}

std::vector<String> Names(const TreeNode* key, bool (*isWanted)(const TreeNode&)) {
    std::vector<String> names;
    TreeNodeIterator children(key);
    while (const TreeNode* child = children.Next())
        if (isWanted(*child)) names.push_back(child->Label());
    return names;
}

} // namespace

Registry::Registry(const String& fileName)
    : path_(UserSettingsFolder() + u"/Vellomar Software/" + fileName) {}
Registry::~Registry() = default;

// One instance for each file, so all callers in the process share its tree and stamp.
Registry& Registry::Of(RegistryRoot root) {
    static Registry user(u"User settings.txt");
    static Registry machine(u"Machine settings.txt");
    static Registry classes(u"File types.txt");
    return root == RegistryRoot::CurrentUser ? user
           : root == RegistryRoot::Classes   ? classes
                                             : machine;
}

void Registry::ReadFile() {
    // The stamp is taken before reading. If another program writes in the meantime, the stamp is
    // already out of date and the next call reads again.
    const FileStamp stamp = FileStamp::Of(path_);
    if (tree_ && stamp == stamp_) return;
    stamp_ = stamp;
    const DiskFile file(path_);
    if (file.GetSize() > 0) tree_ = ReadConfigurationFile(path_);
    if (tree_) return;
    // What cannot be read is kept for whoever can mend it; the next change would write over it.
    if (file.GetSize() > 0) file.CopyTo(DiskFile(path_ + u".damaged"), true);
    // From here on, as on the earlier returns, tree_ is not null; Apply and Key rely on that.
    tree_ = std::make_unique<TreeNode>();
}

// `change` answers whether it changed anything.
template <class Change>
bool Registry::Apply(Change change) {
    // The folder comes first, as the lock file is created in it.
    DiskFile(path_).GetParent().EnsureExists();
    const FileLock lock(path_ + u".lock");
    // Read under the lock, so that the change is made on top of what other programs wrote last and
    // does not undo it.
    ReadFile();
    if (!change(tree_.get())) return true;
    const bool written = WriteConfigurationFile(*tree_, path_, TreeNodeForm::Text8);
    // Taken while the lock is still held, so that our own writing does not look like another
    // program's.
    stamp_ = FileStamp::Of(path_);
    if (!written) tree_.reset(); // the same change, made again, is still one
    return written;
}

TreeNode* Registry::Key(const String& key) {
    if (!tree_) ReadFile();
    return FindKey(tree_.get(), key);
}

bool Registry::HasKey(const String& key) {
    return Key(key);
}

bool Registry::CreateKey(const String& key) {
    return Apply([&](TreeNode* root) {
        // Must be asked before the next line, which creates the key. A key that is already there
        // answers true without a write.
        const bool isMissing = !FindKey(root, key);
        FindKey(root, key, true);
        return isMissing;
    });
}

bool Registry::DeleteKey(const String& key) {
    bool isDeleted = false;
    const bool written = Apply([&](TreeNode* root) {
        TreeNode* node = FindKey(root, key);
        // The root cannot be deleted. Apply also answers true when nothing changed, so whether a
        // key was found is kept apart in `isDeleted`.
        isDeleted = node && node != root;
        if (isDeleted) node->Parent()->DeleteChild(node);
        return isDeleted;
    });
    return isDeleted && written;
}

bool Registry::ReadValue(const String& key, const String& name, RegistryValue& value) {
    const TreeNode* node = Key(key);
    const TreeNode* found = node ? Find(*node, name, IsValue) : nullptr;
    // A missing value leaves the caller's `value` as it was.
    if (found) value = RegistryValue::Decode(found->Value());
    return found;
}

bool Registry::WriteValue(const String& key, const String& name, const RegistryValue& value) {
    const String encoded = value.Encode();
    return Apply([&](TreeNode* root) {
        TreeNode* node = FindKey(root, key, true);
        TreeNode* present = Find(*node, name, IsValue);
        // Writing the same value again costs no write to disk. The encoded texts are compared, so
        // a change of type alone counts as a change.
        if (present && present->Value() == encoded) return false;
        if (!present) present = node->AddChild(name);
        present->SetValue(encoded);
        return true;
    });
}

bool Registry::DeleteValue(const String& key, const String& name) {
    bool isDeleted = false;
    const bool written = Apply([&](TreeNode* root) {
        TreeNode* node = FindKey(root, key);
        TreeNode* value = node ? Find(*node, name, IsValue) : nullptr;
        isDeleted = value;
        if (isDeleted) node->DeleteChild(value);
        return isDeleted;
    });
    return isDeleted && written;
}

std::vector<String> Registry::KeyNames(const String& key) {
    return Names(Key(key), IsKey);
}
std::vector<String> Registry::ValueNames(const String& key) {
    return Names(Key(key), IsValue);
}

std::unique_ptr<TreeNode> Registry::ReadTree(const String& key) {
    const TreeNode* node = Key(key);
    return node ? std::make_unique<TreeNode>(*node) : nullptr;
}

bool Registry::WriteTree(const String& key, const TreeNode& tree) {
    return Apply([&](TreeNode* root) {
        TreeNode* node = FindKey(root, key, true);
        TreeNode renamed(tree);
        // The key keeps its own name, whatever the given tree is called.
        renamed.SetLabel(node->Label());
        renamed.SetValue(String()); // with one and no children it would pass for a value
        if (*node == renamed) return false;
        *node = renamed;
        return true;
    });
}

bool ReadRegistryString(RegistryRoot root, const String& key, const String& name, String& value) {
    RegistryValue found;
    if (!Registry::Of(root).ReadValue(key, name, found)) return false;
    // A number or bytes under that name count as no text, and `value` stays untouched.
    if (found.type != RegistryValue::Type::Text) return false;
    value = found.text;
    return true;
}

#pragma once

#include "components/component_kind.h"
#include "components/component_name.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/non_copyable.h"
#include "core/tree/tree_node_form.h"

#include <functional>
#include <memory>
#include <vector>

class NotAgainMessages;
class Score;
class ScoreOutStream;
class TreeNode;

// The components of one kind: those of the user, of all users, and those that come with the editor.
// One in an earlier place hides those of its name in the later ones. Names are the same in any
// case.
class VellomarComponentManager : NonCopyable {
public:
    // Without messages nothing can be asked or explained: what needs a yes is refused.
    explicit VellomarComponentManager(ComponentKind kind, NotAgainMessages* messages = nullptr);
    ~VellomarComponentManager();

    DiskFolder GetUserFolder() const { return FolderOf(Place::User); }
    void Rescan(); // before the first question; adds what is new
    std::vector<ComponentName> ListComponents() const;

    bool Exists(const ComponentName& name) const { return FindComponent(name) != nullptr; }
    // Can be changed and deleted; those that come with the editor cannot.
    bool IsUserComponent(const ComponentName& name) const;
    // Asks whether one that comes with the editor shall be copied to the user's place. True when it
    // is the user's afterwards.
    bool MakeUserComponent(const ComponentName& name, bool isConfirmed = false);

    // Null when there is none, or it cannot be read. `form` receives that of its file.
    std::unique_ptr<TreeNode> LoadComponentTree(const ComponentName& name,
                                                TreeNodeForm* form = nullptr) const;
    // Unset when there is none, or it is built in.
    DiskFile GetFile(const ComponentName& name) const;
    // Throws when the score cannot be read.
    std::unique_ptr<Score> LoadScore(const ComponentName& name) const;

    // These answer false when nothing was changed, and change only what is the user's.
    bool SaveComponentTree(const ComponentName& name, const TreeNode& tree,
                           TreeNodeForm form = TreeNodeForm::Typed2);
    bool SaveScore(const ComponentName& name, const Score& score);
    bool RenameComponent(const ComponentName& name, const String& newName);
    bool DeleteComponent(const ComponentName& name, bool isConfirmed = false);

    enum class IfExists { Replace, Ask, TakeOtherName };
    // Makes one in the user's place. The name becomes the one that it got.
    bool CreateComponent(ComponentName& name, const TreeNode& tree, IfExists ifExists,
                         TreeNodeForm form = TreeNodeForm::Typed2);
    bool CreateComponent(ComponentName& name, const Score& score, IfExists ifExists);
    // One that is no tree: the function writes it.
    using Writer = std::function<void(ScoreOutStream&)>;
    bool CreateComponent(ComponentName& name, const Writer& write, IfExists ifExists);

private:
    enum class Place { User, AllUsers, Program };
    struct Component {
        String key;
        ComponentName name;
        Place place;
        DiskFile file; // unset: built in
    };

    static String KeyOf(const ComponentName& name);
    const Component* FindComponent(const ComponentName& name) const;
    const Component* FindUserComponent(const ComponentName& name) const;
    void Add(const ComponentName& name, Place place, const DiskFile& file);
    void Remove(const Component& component);
    DiskFolder FolderOf(Place place) const;
    DiskFolder UserFolderOf(const ComponentName& name) const;
    void ScanPlace(Place place);
    void ScanFolder(Place place, const DiskFolder& folder, const StringList& folders);
    bool ChooseFile(ComponentName& name, IfExists ifExists, DiskFile& file);
    bool Ask(int textId, const String& name) const;
    void Show(int textId) const;
    bool TellFailure(const ComponentName& name) const; // of the disk; false

    const ComponentKindInfo& kind_;
    NotAgainMessages* const messages_;
    std::vector<Component> components_; // in the order of their keys
};

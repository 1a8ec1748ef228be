/*
 * Keeps an index of the components of one kind and reads, writes, renames and deletes their files.
 * Rescan fills the index from the user's folder, the folder for all users and the program's, in
 * that order; Add ignores a name already known, so an earlier place hides a later one. Lookups and
 * changes go through that index, so creating, copying or renaming a file is followed by Remove and
 * Add to keep both in step. Questions need the NotAgainMessages given at construction; without it
 * they count as answered with no.
 */
#include "components/vellomar_component_manager.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/application/gui_application.h"
#include "gui/cursor.h"
#include "gui/dialogs/not_again_messages.h"
#include "texts/files.h"

#include <algorithm>

namespace {

// Folders were written in different ways over time.
DiskFolder FindFolder(const DiskFolder& parent, const String& name) {
    const DiskFolder exact(parent, name);
    if (exact.Exists()) return exact;
    for (const DiskFolder& folder : parent.ListSubFolders())
        if (folder.GetFolderName().EqualsNoCase(name)) return folder;
    // Not there yet: the exact path is returned so that it can be created on the first write.
    return exact;
}

// Links can make a folder its own sub-folder.
bool IsOwnParent(const DiskFolder& folder, int depth) {
    DiskFolder parent = folder;
    // Climbs depth levels: for A/B below the kind's folder depth is 2, so A and the kind's folder
    // are compared with it. A match means that scanning on would go round in a circle.
    for (int i = 0; i < depth; ++i) {
        parent = parent.GetParent();
        if (parent.IsSameFolder(folder)) return true;
    }
    return false;
}

DiskFolder ProductFolder(SpecialFolder place) {
    const DiskFolder folder = DiskFolder::GetSpecialFolder(place);
    if (!folder.IsSet()) return DiskFolder();
    return DiskFolder(DiskFolder(folder, GuiApplication::GetMakerFolderName()),
                      GuiApplication::GetProductFolderName());
}

bool WriteFile(const DiskFile& file, const VellomarComponentManager::Writer& write) {
    try {
        ScoreOutFile out(file);
        write(out);
        // Closed inside the try, so that an exception from closing is reported too.
        out.Close();
        return true;
    } catch (const std::exception& error) {
        ShowExceptionMessage(error);
        return false;
    }
}

VellomarComponentManager::Writer WriterOf(const Score& score) {
    // Holds a reference: the score must outlive the writer.
    return [&score](ScoreOutStream& stream) { score.WriteDocument(stream); };
}

} // namespace

VellomarComponentManager::VellomarComponentManager(ComponentKind kind, NotAgainMessages* messages)
    : kind_(GetInfo(kind)), messages_(messages) {}

VellomarComponentManager::~VellomarComponentManager() = default;

// --- The index ---

String VellomarComponentManager::KeyOf(const ComponentName& name) {
    // Upper case makes names equal regardless of case, and the path keeps equal names in different
    // sub-folders apart.
    return name.ToPathText().ToUpper();
}

const VellomarComponentManager::Component*
VellomarComponentManager::FindComponent(const ComponentName& name) const {
    const String key = KeyOf(name);
    const auto found = std::find_if(components_.begin(), components_.end(),
                                    [&](const Component& each) { return each.key == key; });
    return found == components_.end() ? nullptr : &*found;
}

const VellomarComponentManager::Component*
VellomarComponentManager::FindUserComponent(const ComponentName& name) const {
    const Component* const component = FindComponent(name);
    // Components for all users count as the user's too; just those that come with the program
    // cannot be changed in place.
    return component && component->place != Place::Program ? component : nullptr;
}

void VellomarComponentManager::Add(const ComponentName& name, Place place, const DiskFile& file) {
    if (Exists(name)) return;
    const Component component{KeyOf(name), name, place, file};
    // Inserting before the first greater key keeps the index, and so the listing, sorted by
    // upper-case path.
    const auto after =
        std::find_if(components_.begin(), components_.end(),
                     [&](const Component& each) { return component.key < each.key; });
    components_.insert(after, component);
}

void VellomarComponentManager::Remove(const Component& component) {
    // The position comes from the address, so the argument must be an element of components_
    // itself, not a copy. Afterwards, pointers to it and to later elements no longer hold.
    components_.erase(components_.begin() + (&component - components_.data()));
}

// --- The places ---

DiskFolder VellomarComponentManager::FolderOf(Place place) const {
    DiskFolder parent;
    if (place == Place::User) parent = ProductFolder(SpecialFolder::ApplicationData);
    if (place == Place::AllUsers) parent = ProductFolder(SpecialFolder::CommonApplicationData);
    if (place == Place::Program) parent = DiskFolder::GetProgramFolder();
    return parent.IsSet() ? FindFolder(parent, kind_.folder) : DiskFolder();
}

DiskFolder VellomarComponentManager::UserFolderOf(const ComponentName& name) const {
    DiskFolder folder = FolderOf(Place::User);
    for (int i = 0; i < name.folders.Count(); ++i)
        folder = DiskFolder(folder, name.folders[i]);
    return folder;
}

// Entries already in the index stay as they are; a further scan adds what is new.
void VellomarComponentManager::Rescan() {
    const BusyCursor busy;
    for (const Place place : {Place::User, Place::AllUsers, Place::Program})
        ScanPlace(place);
}

void VellomarComponentManager::ScanPlace(Place place) {
    // The built-in tree is entered with an unset file, which is how the other methods recognize
    // it. As it comes before the program folder, it hides a file of its name there.
    if (place == Place::Program && kind_.builtInTree)
        Add(kind_.builtInName ? ResId(kind_.builtInName).GetString() : String(kind_.folder), place,
            DiskFile());
    ScanFolder(place, FolderOf(place), {});
}

void VellomarComponentManager::ScanFolder(Place place, const DiskFolder& folder,
                                          const StringList& folders) {
    if (!folder.Exists()) return;
    if (kind_.hasSubFolders) {
        for (const DiskFolder& subFolder : folder.ListSubFolders()) {
            // folders does not yet hold subFolder, hence one level more.
            if (IsOwnParent(subFolder, folders.Count() + 1)) continue;
            StringList deeper = folders;
            deeper.Append(subFolder.GetFolderName());
            ScanFolder(place, subFolder, deeper);
        }
    }
    for (const DiskFile& file : folder.ListFiles({kind_.extension}))
        Add({folders, file.GetNameWithoutExtension()}, place, file);
}

// --- Questions ---

std::vector<ComponentName> VellomarComponentManager::ListComponents() const {
    std::vector<ComponentName> names;
    // A file may have vanished since the scan; a built-in tree has none and is listed regardless.
    for (const Component& component : components_)
        if (!component.file.IsSet() || component.file.Exists()) names.push_back(component.name);
    return names;
}

bool VellomarComponentManager::IsUserComponent(const ComponentName& name) const {
    return FindUserComponent(name) != nullptr;
}

DiskFile VellomarComponentManager::GetFile(const ComponentName& name) const {
    const Component* const component = FindComponent(name);
    return component ? component->file : DiskFile();
}

std::unique_ptr<TreeNode> VellomarComponentManager::LoadComponentTree(const ComponentName& name,
                                                                      TreeNodeForm* form) const {
    const Component* const component = FindComponent(name);
    if (!component || !kind_.isTree) return nullptr;
    // form is left untouched here, so the caller's initial value stands.
    if (!component->file.IsSet()) return LoadTreeNodeResource(ResId(kind_.builtInTree));
    return ReadConfigurationFile(component->file.GetPathString(), form);
}

std::unique_ptr<Score> VellomarComponentManager::LoadScore(const ComponentName& name) const {
    const Component* const component = FindComponent(name);
    if (!component || !component->file.Exists()) return nullptr;
    ScoreInFile stream(component->file);
    return std::make_unique<Score>(stream, true);
}

// --- Changes ---

bool VellomarComponentManager::Ask(int textId, const String& name) const {
    const String text = ResId(textId); // one answer can be remembered for all names
    return messages_ && messages_->AskYesNoNotAgain(String(ResId(textId), name), text);
}

void VellomarComponentManager::Show(int textId) const {
    if (messages_) messages_->ShowNotAgainMessage(ResId(textId).GetString());
}

// Returns false so that callers can report and leave in one statement.
bool VellomarComponentManager::TellFailure(const ComponentName& name) const {
    if (messages_) ShowMessage(String(ResId(Texts::CannotChangeOnDisk), name.name));
    return false;
}

bool VellomarComponentManager::MakeUserComponent(const ComponentName& name, bool isConfirmed) {
    if (IsUserComponent(name)) return true;
    const Component* const found = FindComponent(name);
    if (!found || !found->file.IsSet() ||
        !(isConfirmed || Ask(Texts::CopyBuiltInToChangeIt, name.name)))
        return false;
    // Everything taken from found is needed before Remove, which invalidates the pointer. Remove
    // must also precede Add, as Add ignores a key that is present.
    const DiskFolder folder = UserFolderOf(name);
    const DiskFile copy(folder, found->file.GetName());
    if (!folder.EnsureExists() || !found->file.CopyTo(copy)) return TellFailure(name);
    // A copy of a read-only file may be read-only as well and could then not be saved.
    copy.SetReadOnly(false);
    Remove(*found);
    Add(name, Place::User, copy);
    return true;
}

bool VellomarComponentManager::SaveComponentTree(const ComponentName& name, const TreeNode& tree,
                                                 TreeNodeForm form) {
    const Component* const component = FindUserComponent(name);
    if (!component || !kind_.isTree) return false;
    const String path = component->file.GetPathString();
    // What cannot be read was not taken along into the new tree: it is kept for those who can
    // mend it.
    if (component->file.GetSize() > 0 && !ReadConfigurationFile(path) &&
        !component->file.CopyTo(DiskFile(path + u".damaged"), true))
        return TellFailure(name);
    return WriteConfigurationFile(tree, path, form) || TellFailure(name);
}

bool VellomarComponentManager::SaveScore(const ComponentName& name, const Score& score) {
    const Component* const component = FindUserComponent(name);
    // WriteFile shows its own message, so TellFailure is not called on top.
    return component && !kind_.isTree && WriteFile(component->file, WriterOf(score));
}

bool VellomarComponentManager::RenameComponent(const ComponentName& name, const String& newName) {
    const ComponentName renamed{name.folders, newName};
    const Component* const component = FindUserComponent(name);
    const Component* const other = FindUserComponent(renamed);
    // other equals component when just the case changes: "my style" and "My Style" share one key,
    // and that renaming is allowed.
    if (component && newName.IsNotEmpty() && (!other || other == component)) {
        // Copied, because component points into the index and is invalid after Remove.
        DiskFile file = component->file;
        const Place place = component->place;
        if (file.Rename(newName + u'.' + kind_.extension)) {
            Remove(*component);
            // It hides one of that name that comes with the editor.
            if (const Component* const hidden = FindComponent(renamed)) Remove(*hidden);
            Add(renamed, place, file);
            // The old name may have hidden a program component, which now comes back; names still
            // taken are skipped by Add.
            ScanPlace(Place::Program);
            return true;
        }
    }
    Show(Texts::CannotRename);
    return false;
}

bool VellomarComponentManager::DeleteComponent(const ComponentName& name, bool isConfirmed) {
    if (!Exists(name)) return false;
    const Component* const component = FindUserComponent(name);
    if (!component) {
        Show(Texts::CannotDeleteBuiltIn);
        return false;
    }
    if (!isConfirmed && !Ask(Texts::DeleteForGood, name.name)) return false;
    // A file that is already gone counts as deleted, so its entry can still be dropped.
    if (component->file.Exists() && !component->file.Delete()) return TellFailure(name);
    Remove(*component);
    // What it hid is there again.
    ScanPlace(Place::AllUsers);
    ScanPlace(Place::Program);
    return true;
}

// False when the user wants to keep what is there, or there is no place for it.
bool VellomarComponentManager::ChooseFile(ComponentName& name, IfExists ifExists, DiskFile& file) {
    const DiskFolder folder = UserFolderOf(name);
    if (!folder.EnsureExists()) return TellFailure(name);
    file = DiskFile(folder, name.name, kind_.extension);
    file.MakeLegalName();
    // The caller gets the name as it was made legal for the file, so index and file agree.
    name.name = file.GetNameWithoutExtension();
    if (ifExists == IfExists::TakeOtherName) {
        const String wanted = name.name;
        // With "Waltz" and "Waltz 2" taken, the loop stops at "Waltz 3".
        for (int number = 2; Exists(name); ++number) // here, or among those of the editor
            name.name = wanted + u' ' + String(number);
        // A file that the index does not know can still occupy the name on disk.
        file = DiskFile::MakeUnique(folder, DiskFile(folder, name.name, kind_.extension));
        name.name = file.GetNameWithoutExtension();
    }
    // "my style" is written into the file of "My Style": of two files, only one would be found.
    const Component* const former = FindComponent(name);
    // Just the user's own folder counts: a component for all users or of the program stays on disk
    // and is hidden by the new file.
    if (former && former->place == Place::User) {
        name = former->name;
        file = former->file;
    }
    // With IfExists::Ask, a taken name needs a yes; Replace goes through without a question.
    return ifExists != IfExists::Ask || !Exists(name) || Ask(Texts::ReplaceExistingOne, name.name);
}

bool VellomarComponentManager::CreateComponent(ComponentName& name, const TreeNode& tree,
                                               IfExists ifExists, TreeNodeForm form) {
    DiskFile file;
    if (!kind_.isTree || !ChooseFile(name, ifExists, file)) return false;
    // The index changes after a successful write, so a failure leaves the old entry in place.
    if (!WriteConfigurationFile(tree, file.GetPathString(), form)) return TellFailure(name);
    if (const Component* const replaced = FindComponent(name)) Remove(*replaced);
    Add(name, Place::User, file);
    return true;
}

bool VellomarComponentManager::CreateComponent(ComponentName& name, const Score& score,
                                               IfExists ifExists) {
    return CreateComponent(name, WriterOf(score), ifExists);
}

bool VellomarComponentManager::CreateComponent(ComponentName& name, const Writer& write,
                                               IfExists ifExists) {
    DiskFile file;
    // The kind is checked first, so for a tree kind no folder is created and nothing is asked.
    if (kind_.isTree || !ChooseFile(name, ifExists, file) || !WriteFile(file, write)) return false;
    if (const Component* const replaced = FindComponent(name)) Remove(*replaced);
    Add(name, Place::User, file);
    return true;
}

/*
 * Keeps the scores of worksheets, exercises and templates, and the list that puts the worksheets
 * in order, with one component manager for each. File names alone tie the two together: adding or
 * deleting a score doesn't touch the list. Callers change the tree from LoadIndex and give it to
 * SaveIndex, while RefreshIndex and PruneMissingFiles bring it in line with the scores. Export and
 * Import carry a category as a folder that holds the scores and a list of them.
 */
#include "app/worksheets/worksheet_library.h"

#include "app/worksheets/worksheet_criteria.h"
#include "app/worksheets/worksheet_index.h"
#include "core/logging/errors.h"
#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "core/settings/configuration_file.h"
#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/cursor.h"
#include "gui/managed_window.h"
#include "score/music.h"
#include "score/stream/score_in_stream.h"
#include "texts/worksheets.h"

#include <ctime>

namespace {

constexpr String kIndexName = u"Worksheets"_s;
constexpr String kTimeStamp = u"ts"_s; // when a file was read last, in seconds since 1970
constexpr int kAsciiEnd = 128;

// For names of files that any system can read.
String MakeFileName(const String& title) {
    String name;
    // Characters beyond ASCII are dropped, not replaced: "Übung 1" becomes "bung1". When nothing
    // is left at the end, the name is "Worksheet".
    for (const WChar c : title)
        if (c < kAsciiEnd) name += c;
    MakeLegalFileName(name);
    name = name.RemoveWhiteSpace();
    return name.IsEmpty() ? u"Worksheet"_s : name;
}

bool IsPlainFileName(const String& name) {
    String legal = name;
    // A name is plain when making it legal changes nothing. The dots are tested by hand, because
    // they stand for folders.
    MakeLegalFileName(legal);
    return name.IsNotEmpty() && legal == name && name != u".." && name != u".";
}

// Null: there is none. Throws when it is damaged.
std::unique_ptr<Score> ReadScore(const DiskFile& file, bool summaryOnly) {
    if (!file.IsSet() || !file.Exists()) return nullptr;
    ScoreInForm form;
    form.summaryOnly = summaryOnly;
    ScoreInFile stream(file, form);
    return std::make_unique<Score>(stream);
}

// One of many: when it is damaged the log tells of it, and the others are of use.
std::unique_ptr<Score> TryToReadScore(const DiskFile& file, bool summaryOnly) {
    try {
        return ReadScore(file, summaryOnly);
    } catch (const std::exception& error) {
        LogErrorf(u"Worksheet \"%s\" cannot be read. %s", file.GetName(), String(error.what()));
        return nullptr;
    }
}

} // namespace

WorksheetLibrary::WorksheetLibrary(NotAgainMessages& messages)
    : scores_(ComponentKind::Worksheets, &messages),
      lists_(ComponentKind::WorksheetLists) { // the dialogs tell when the list was not saved
    scores_.Rescan();
    lists_.Rescan();
}

ComponentName WorksheetLibrary::NameOf(WorksheetKind kind, const String& name) {
    // The kind picks the folder, so a worksheet and a template may have the same name.
    const WChar* const folder = kind == WorksheetKind::Worksheet  ? u"Worksheets"
                                : kind == WorksheetKind::Exercise ? u"Exercises"
                                                                  : u"Templates";
    return {StringList{folder}, name};
}

// --- The list ---

std::unique_ptr<TreeNode> WorksheetLibrary::LoadIndex() const {
    std::unique_ptr<TreeNode> root = lists_.LoadComponentTree(kIndexName);
    // Counts depend on what was searched for, so those that a list brings along would mean nothing
    // here.
    if (root) WorksheetIndex::RemoveCounts(*root);
    return root;
}

bool WorksheetLibrary::SaveIndex(const TreeNode& root) {
    // Counts are taken out of a copy, because the caller may still show those in its own tree.
    TreeNode stored(root);
    WorksheetIndex::RemoveCounts(stored);
    // The list must be one of the user's before it is written; when that fails, nothing is saved.
    return lists_.MakeUserComponent(kIndexName, true) &&
           lists_.SaveComponentTree(kIndexName, stored);
}

void WorksheetLibrary::RefreshIndex(TreeNode& root, ProgressCallback* progress) {
    // Counted in a walk of its own, since the progress needs its range before the first step.
    int count = 0;
    WorksheetIndex::ForEachFile(root, [&](TreeNode&) { ++count; });
    if (progress) progress->SetRange(0, count);
    bool isRefreshed = false;
    WorksheetIndex::ForEachFile(root, [&](TreeNode& file) {
        if (progress) progress->Advance(1);
        const DiskFile score = GetFile(WorksheetKind::Worksheet, file.Value());
        // Reads only scores that changed after they were last read. An entry stamped 1000 is read
        // again when its score is from 1001, but not when it is from 1000. Without a stamp it
        // counts as -1, so a new entry is read at the first refresh.
        if (!score.Exists() || file.GetInt64(kTimeStamp, -1) >= score.GetModificationTime()) return;
        const std::unique_ptr<Score> summary = TryToReadScore(score, true);
        // The entry keeps its old uses and stamp, so the score is tried again at the next refresh.
        if (!summary) return;
        WorksheetUses::Of(summary->GetMusic().GetMusicSummary()).Write(file);
        file.SetChild(std::make_unique<TreeNode>(kTimeStamp, int64_t{time(nullptr)}));
        isRefreshed = true;
    });
    // Nobody is told when this fails: the tree in memory is up to date, and the same scores are
    // read again next time.
    if (isRefreshed) SaveIndex(root);
}

bool WorksheetLibrary::PruneMissingFiles(TreeNode& root) {
    // Finds out first which files went away since the last scan.
    scores_.Rescan();
    WorksheetIndex::ForEachFile(root, [&](TreeNode& file) {
        // Entries that come with the editor stay, even without a score.
        if (WorksheetIndex::IsOfUser(file) && !Contains(WorksheetKind::Worksheet, file.Value()))
            file.Parent()->DeleteChild(&file);
    });
    return SaveIndex(root);
}

// --- Scores ---

bool WorksheetLibrary::Contains(WorksheetKind kind, const String& name) const {
    return GetFile(kind, name).Exists();
}

bool WorksheetLibrary::IsOfUser(WorksheetKind kind, const String& name) const {
    return scores_.IsUserComponent(NameOf(kind, name));
}

DiskFile WorksheetLibrary::GetFile(WorksheetKind kind, const String& name) const {
    return scores_.GetFile(NameOf(kind, name));
}

std::vector<String> WorksheetLibrary::ListTemplates() const {
    std::vector<String> names;
    // An empty name gives the bare folder to compare with, which leaves worksheets and exercises
    // out.
    for (const ComponentName& component : scores_.ListComponents())
        if (component.folders == NameOf(WorksheetKind::Template, String()).folders)
            names.push_back(component.name);
    return names;
}

std::unique_ptr<Score> WorksheetLibrary::LoadSummary(WorksheetKind kind, const String& name) const {
    return TryToReadScore(GetFile(kind, name), true);
}

std::unique_ptr<Score> WorksheetLibrary::OpenScore(WorksheetKind kind, const String& name) const {
    try {
        return ReadScore(GetFile(kind, name), false);
    } catch (const std::exception& error) {
        ShowExceptionMessage(error);
        return nullptr;
    }
}

std::optional<String> WorksheetLibrary::ChooseFileName(ManagedWindow& window, WorksheetKind kind,
                                                       const String& title) const {
    const String name = MakeFileName(title);
    if (!Contains(kind, name)) return name;
    if (!window.AskYesNo(ResId(Texts::SaveWorksheetBeside).GetString())) return std::nullopt;
    // Numbers start at 2, as the first score has none: with "Scales" and "Scales_2" taken, the
    // result is "Scales_3".
    for (int number = 2;; ++number) {
        const String numbered = name + u'_' + String(number);
        if (!Contains(kind, numbered)) return numbered;
    }
}

bool WorksheetLibrary::AddScore(WorksheetKind kind, const String& name, const Score& score) {
    // A variable, because CreateComponent can write the name that it used back into it, as Import
    // needs. A score of the same name is replaced here; ChooseFileName finds a free name
    // beforehand.
    ComponentName component = NameOf(kind, name);
    return scores_.CreateComponent(component, score, VellomarComponentManager::IfExists::Replace);
}

bool WorksheetLibrary::SaveScore(WorksheetKind kind, const String& name, const Score& score) {
    return scores_.SaveScore(NameOf(kind, name), score);
}

bool WorksheetLibrary::RenameTemplate(const String& name, const String& newName) {
    return scores_.RenameComponent(NameOf(WorksheetKind::Template, name), newName);
}

bool WorksheetLibrary::DeleteScore(WorksheetKind kind, const String& name) {
    return scores_.DeleteComponent(NameOf(kind, name), true);
}

void WorksheetLibrary::DeleteUserFiles(TreeNode& category) {
    const BusyCursor busy;
    WorksheetIndex::ForEachFile(category, [&](TreeNode& file) {
        // The entries stay in the tree until the caller or PruneMissingFiles takes them out.
        if (WorksheetIndex::IsOfUser(file)) DeleteScore(WorksheetKind::Worksheet, file.Value());
    });
}

// --- Going to other people, and coming from them ---

bool WorksheetLibrary::Export(const TreeNode& category, const DiskFolder& folder) const {
    const BusyCursor busy;
    if (!folder.EnsureExists()) return false;
    // A copy, since the export changes labels and drops entries, which the user's own list must
    // keep.
    TreeNode exported(category);
    WorksheetIndex::RemoveCounts(exported);
    WorksheetIndex::MarkAsUsers(exported);
    WorksheetIndex::ForEachFile(exported, [&](TreeNode& file) {
        const DiskFile score = GetFile(WorksheetKind::Worksheet, file.Value());
        // A score that can't be copied loses its entry and the export goes on, so the list names
        // only what is in the folder.
        if (!score.Exists() || !score.CopyIntoFolder(folder)) file.Parent()->DeleteChild(&file);
    });
    // The list has the name of its folder: one exported into "Scales" is called "Scales" too, with
    // the extension of lists.
    const DiskFile list(folder, folder.GetFolderName(),
                        GetInfo(ComponentKind::WorksheetLists).extension);
    return WriteConfigurationFile(exported, list.GetPathString(), TreeNodeForm::Typed2);
}

bool WorksheetLibrary::Import(const DiskFile& list, TreeNode& category) {
    const BusyCursor busy;
    std::unique_ptr<TreeNode> imported = ReadConfigurationFile(list.GetPathString());
    if (!imported) return false;
    WorksheetIndex::MarkAsUsers(*imported);
    // ForEachFile and CountFiles enter only categories, so any other root would hide its files
    // once it stands below a category. It becomes one, named after the list.
    if (!WorksheetIndex::IsCategory(*imported)) { // a whole list
        imported->SetLabel(u"UserCategory");
        imported->SetValue(list.GetNameWithoutExtension());
    }
    const DiskFolder folder = list.GetParent();
    WorksheetIndex::ForEachFile(*imported, [&](TreeNode& file) {
        // Names come from somebody else: nothing outside the folder is read.
        const DiskFile source(folder, file.Value(), GetInfo(ComponentKind::Worksheets).extension);
        // Read as a whole, because the score is written anew into the library. One that is damaged
        // or missing costs only its own entry.
        const std::unique_ptr<Score> score =
            IsPlainFileName(file.Value()) ? TryToReadScore(source, false) : nullptr;
        ComponentName component = NameOf(WorksheetKind::Worksheet, file.Value());
        // A score that the user already has under this name stays, and the new one gets another.
        // The entry must take that name over, or it would lead to the old score.
        if (score && scores_.CreateComponent(component, *score,
                                             VellomarComponentManager::IfExists::TakeOtherName))
            file.SetValue(component.name);
        else
            file.Parent()->DeleteChild(&file);
    });
    // Only the tree in memory grows; the caller still has to store it with SaveIndex. The result
    // is true even when scores were left out.
    category.AddChild(std::move(imported));
    return true;
}

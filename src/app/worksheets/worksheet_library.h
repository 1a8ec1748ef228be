#pragma once

#include "components/vellomar_component_manager.h"

#include <memory>
#include <optional>

class ManagedWindow;
class MusicSummary;
class ProgressCallback;

// What a score of the library is for; scores keep the number.
enum class WorksheetKind : int32_t { Worksheet = 1, Template = 2, Exercise = 4 };

// The scores that worksheets are made of: those that come with the editor and the user's own. The
// worksheets stand in a list with categories (worksheet_index.h). Names are those of files, without
// extension.
class WorksheetLibrary {
public:
    explicit WorksheetLibrary(NotAgainMessages& messages);

    // Null: there is none. Never damaged by what users change before they save it.
    std::unique_ptr<TreeNode> LoadIndex() const;
    bool SaveIndex(const TreeNode& root);
    // Takes over what the scores say of themselves, where they changed since.
    void RefreshIndex(TreeNode& root, ProgressCallback* progress = nullptr);
    // Takes the user's files out whose scores are gone. False when the list could not be saved.
    bool PruneMissingFiles(TreeNode& root);

    bool Contains(WorksheetKind kind, const String& name) const;
    bool IsOfUser(WorksheetKind kind, const String& name) const;
    DiskFile GetFile(WorksheetKind kind, const String& name) const;
    std::vector<String> ListTemplates() const;
    // Both null when it cannot be read. When a whole score is damaged, the user is told.
    std::unique_ptr<Score> LoadSummary(WorksheetKind kind, const String& name) const;
    std::unique_ptr<Score> OpenScore(WorksheetKind kind, const String& name) const;

    // A free name for a new score, from what the user calls it. Nothing when there is one of that
    // name, and it is enough for him.
    std::optional<String> ChooseFileName(ManagedWindow& window, WorksheetKind kind,
                                         const String& title) const;
    bool AddScore(WorksheetKind kind, const String& name, const Score& score);
    bool SaveScore(WorksheetKind kind, const String& name, const Score& score);
    bool RenameTemplate(const String& name, const String& newName);
    bool DeleteScore(WorksheetKind kind, const String& name);
    void DeleteUserFiles(TreeNode& category); // their scores; the list stays

    // A category with its scores, in a new folder.
    bool Export(const TreeNode& category, const DiskFolder& folder) const;
    // Into a category. Scores come from the folder of the list alone.
    bool Import(const DiskFile& list, TreeNode& category);

private:
    static ComponentName NameOf(WorksheetKind kind, const String& name);

    VellomarComponentManager scores_;
    VellomarComponentManager lists_;
};

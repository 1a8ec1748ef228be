#pragma once

#include <string>
#include <vector>

#include "platform/dialogs.h"
#include "platform/dialogs/file_types.h"
#include "platform/dialogs/folder_listing.h"

struct DRAWITEMSTRUCT;
struct NMHDR;

namespace platform {

// The dialog that asks for files to open or for a name to save under.
class FileDialogWindow {
public:
    FileDialogWindow(OPENFILENAME& request, bool isSave);

    bool Run(); // whether the user chose
    const std::u16string& Folder() const { return folder_; }
    const std::vector<std::u16string>& Names() const { return names_; } // in that folder
    size_t TypeIndex() const { return type_; }

private:
    static intptr_t Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    intptr_t Handle(UINT message, WPARAM wParam, LPARAM lParam);

    void Fill();
    void AddPlaces();
    void Arrange();
    void CallHook();

    void Open(const std::u16string& folder);
    void Refresh();
    void ShowEntries();
    void SortBy(int column);
    void ChooseType();
    void ChoosePlace();
    void OpenParent();
    void MakeFolder();
    void TakeNamesFromList();

    void Accept();
    bool OpenTypedFolder(const std::u16string& typed);
    bool Check(std::u16string& name) const; // complains about what cannot be opened or saved
    bool MayReplace(const std::u16string& name) const;
    void Tell(const std::u16string& text) const;
    std::vector<std::u16string> TypedNames() const;

    void DrawEntry(const DRAWITEMSTRUCT& item) const;
    void HandleList(const NMHDR& header);
    std::vector<int> ChosenRows() const;
    HWND Item(int id) const;
    const FileType* Type() const { return type_ < types_.size() ? &types_[type_] : nullptr; }
    std::u16string PathOf(const std::u16string& name) const;

    OPENFILENAME& request_;
    bool isSave_;
    HWND dialog_ = nullptr;
    std::vector<FileType> types_;
    size_t type_ = 0;
    std::u16string folder_;
    std::u16string firstName_;
    std::vector<FolderEntry> entries_;
    std::vector<std::u16string> places_;
    std::vector<std::u16string> names_;
    std::u16string listedText_; // how the field shows those that were chosen in the list
    std::vector<std::u16string> listedNames_;
    FolderOrder order_ = FolderOrder::Name;
    bool isDescending_ = false;
};

} // namespace platform

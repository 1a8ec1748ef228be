#pragma once

#include "platform/fonts/font_face.h"

#include <memory>
#include <string>
#include <vector>

namespace platform {

struct FontFile {
    std::string path;
    int index;
    bool isBold;
    bool isItalic;
    int distance; // from the family's plain weight and width: the nearest is taken
    std::unique_ptr<FontFace> face; // once it is needed
};

struct FontFamily {
    std::u16string name;
    DWORD kind; // ..._FONTTYPE
    bool isSymbol;
    bool isFixedWidth;
    std::vector<std::shared_ptr<FontFile>> files; // shared with families of another name
};

// The installed fonts and those in the program's own folder.
class FontCatalog {
public:
    static FontCatalog& Get();

    // Finds fonts that were installed meanwhile; false when there are none. Faces stay valid.
    bool Refresh();

    // The interface fonts under their well-known names first, then by name.
    const std::vector<FontFamily>& Families() const { return families_; }

    // The nearest of its files; a family of another name that resembles it when there is none.
    FontFile& Find(const WCHAR* name, bool isBold, bool isItalic);
    // Of exactly this family; nothing when it isn't there.
    struct Found {
        const FontFamily* family = nullptr;
        FontFace* face = nullptr;
    };
    Found FindInstalled(const std::u16string& name, bool isBold) const;

    static FontFace& FaceOf(FontFile& file);
    // Where a face that is open comes from.
    struct Origin {
        const FontFamily* family = nullptr; // the first that has it; null: none
        const FontFile* file = nullptr;
    };
    Origin FindOrigin(const FontFace& face) const;
    static bool IsProgramFont(const FontFile& file); // nobody else has it

private:
    FontCatalog();
    void Read();
    void ReadFamilies();
    void AddWellKnownNames();
    const FontFamily* FindFamily(const WCHAR* name) const;
    const FontFamily& FindResembling(const WCHAR* name) const;

    std::vector<FontFamily> families_;
    std::vector<std::shared_ptr<FontFile>> former_; // somebody may still use their faces
    FontFile missing_{};
};

} // namespace platform

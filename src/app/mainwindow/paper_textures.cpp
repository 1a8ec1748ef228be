/*
 * Holds one bitmap for each area of the colour scheme and lends them to views and dialogs.
 * SetScheme loads the whole array anew; the getters then pick from it by area, with the full score
 * and the parts each having a paper and a desk of their own. What is lent are pointers into
 * pictures_, not copies, so this object must outlive those who use them.
 */
#include "app/mainwindow/paper_textures.h"

#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

PaperTextures::~PaperTextures() {
    // Dialogs were given an address inside pictures_. This body runs before the members are
    // destroyed, so they let go of it in time.
    GuiDialog::SetBackgroundTexture(nullptr);
}

// A picture that is missing leaves the colour.
void PaperTextures::SetScheme(const ColourScheme& scheme) {
    scheme_ = scheme;
    components_.Rescan();
    for (int i = 0; i < ColourScheme::AreaCount; ++i) {
        ColourScheme::Area& area = scheme_.At(static_cast<ColourScheme::AreaId>(i));
        const DiskFile file = area.showsTexture ? components_.GetFile(area.texture) : DiskFile();
        // Assigning an empty bitmap also drops the picture of the previous scheme.
        pictures_[i] = file.Exists() ? GuiBitmap(file.GetPathString()) : GuiBitmap();
    }
    const GuiBitmap& dialogs = pictures_[ColourScheme::Dialog];
    GuiDialog::SetBackgroundTexture(dialogs.GetHandle() ? &dialogs : nullptr);
}

ViewAppearance PaperTextures::GetAppearance() const {
    const auto look = [&](ColourScheme::AreaId paper, ColourScheme::AreaId desk) {
        return ViewAppearance::Look{scheme_.At(paper).showsTexture, scheme_.At(desk).showsTexture,
                                    scheme_.At(paper).colour, scheme_.At(desk).colour};
    };
    return {look(ColourScheme::Score, ColourScheme::Background),
            look(ColourScheme::Parts, ColourScheme::PartsBackground)};
}

ViewTexture PaperTextures::GetTexture(ColourScheme::AreaId area) const {
    return {pictures_[area].GetHandle() ? &pictures_[area] : nullptr, true};
}

ViewTexture PaperTextures::GetPaper(const PartSelection& part) const {
    return GetTexture(part.part == kFullScore ? ColourScheme::Score : ColourScheme::Parts);
}

ViewTexture PaperTextures::GetDesk(const PartSelection& part) const {
    return GetTexture(part.part == kFullScore ? ColourScheme::Background
                                              : ColourScheme::PartsBackground);
}

#pragma once

#include "app/mainwindow/colour_scheme.h"
#include "components/vellomar_component_manager.h"
#include "graphics/gui_bitmap.h"
#include "view/score_view_owner.h"

// The pictures that the colour scheme names, for all views, and for the background of dialogs.
class PaperTextures {
public:
    ~PaperTextures();

    const ColourScheme& GetScheme() const { return scheme_; }
    void SetScheme(const ColourScheme& scheme);

    ViewAppearance GetAppearance() const;
    ViewTexture GetPaper(const PartSelection& part) const;
    ViewTexture GetDesk(const PartSelection& part) const;

private:
    ViewTexture GetTexture(ColourScheme::AreaId area) const;

    VellomarComponentManager components_{ComponentKind::Textures};
    ColourScheme scheme_;
    GuiBitmap pictures_[ColourScheme::AreaCount];
};

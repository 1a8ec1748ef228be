#pragma once

#include "document/pictures/graphics_export_filter.h"

class DialogOwner;
class OpenScore;
class ScoreFolders;
class ScoreView;

// Writes pages of scores as pictures.
class PictureExporter {
public:
    PictureExporter(DialogOwner& dialogs, const ScoreFolders& folders, const ViewOptions& options)
        : dialogs_(dialogs), folders_(folders), viewOptions_(options) {}

    // Asks the user what to export, and how.
    void Ask(ScoreView& view, const OpenScore& score);
    // Tells the user what went wrong; whether every page was written.
    bool Export(Score& score, const PartSelection& part, const SaveGraphicsOptions& options);

private:
    SaveGraphicsOptions ProposeOptions(ScoreView& view, const OpenScore& score) const;
    bool HasFolder(const SaveGraphicsOptions& options);
    bool WriteAll(Score& score, const PartSelection& part, const SaveGraphicsOptions& options,
                  const std::vector<PageSysInfo>& pages, FontEmbeddingErrors& errors);

    DialogOwner& dialogs_;
    const ScoreFolders& folders_;
    const ViewOptions& viewOptions_;
};

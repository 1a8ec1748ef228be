#pragma once

#include "core/disk_file.h"

class OpenScore;
class ScoreSaver;
class FileChooser;
class VellomarMainWindow;
class WebPage;

// Puts scores on web pages: a page made from a template, beside a copy of the score.
class WebPages {
public:
    WebPages(VellomarMainWindow& window, FileChooser& chooser, ScoreSaver& saver)
        : window_(window), chooser_(chooser), saver_(saver) {}

    void Export(OpenScore& score);
    // In the browser; nothing stays behind in the score's folder.
    void Preview(const OpenScore& score);

private:
    DiskFile AskForPage(const OpenScore& score);
    void FillCredits(WebPage& page, const OpenScore& score);
    bool SaveScoreBeside(OpenScore& score, const DiskFile& file);

    VellomarMainWindow& window_;
    FileChooser& chooser_;
    ScoreSaver& saver_;
    bool tellsOfEmptyFields_ = true;
};

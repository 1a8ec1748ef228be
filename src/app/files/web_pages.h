#pragma once

#include "core/files/disk_file.h"
#include "core/text/text.h"

class DialogOwner;
class OpenScore;
class ScoreSaver;
class FileChooser;
class WebPage;

// Puts scores on web pages: a page made from a template, beside a copy of the score.
class WebPages {
public:
    WebPages(DialogOwner& dialogs, FileChooser& chooser, ScoreSaver& saver)
        : dialogs_(dialogs), chooser_(chooser), saver_(saver) {}

    void Export(OpenScore& score);
    // The same without questions: the page, and the score beside it under the same name. Sizes are
    // those of the score's picture, in pixels. False after a message.
    bool Write(OpenScore& score, const DiskFile& file, const String& templateName, int width,
               int height);
    // In the browser; nothing stays behind in the score's folder.
    void Preview(const OpenScore& score);

private:
    DiskFile AskForPage(const OpenScore& score);
    bool ReadTemplate(const String& name, WebPage& page);
    void FillCredits(WebPage& page, const OpenScore& score);
    bool Finish(WebPage& page, const OpenScore& score, const DiskFile& file, int width, int height);
    bool SaveScoreBeside(OpenScore& score, const DiskFile& file);

    DialogOwner& dialogs_;
    FileChooser& chooser_;
    ScoreSaver& saver_;
    bool tellsOfEmptyFields_ = true;
};

#pragma once

#include "core/text/text.h"

// The choices of the last export of pages as pictures. Kept with the open score, not in its file.
class SaveGraphicsOptions {
public:
    enum class Pages { Range, SelectedPassage, Rectangle };
    struct Rectangle {
        int left = 0;
        int top = 0;
        int right = 0;
        int bottom = 0;
    };

    Pages GetPages() const { return pages_; }
    bool IsSelectedPassage() const { return pages_ == Pages::SelectedPassage; }
    void SetSelectedPassage(bool on) { Choose(Pages::SelectedPassage, on); }
    bool IsRectangle() const { return pages_ == Pages::Rectangle; }
    void SetRectangle(bool on) { Choose(Pages::Rectangle, on); }
    bool IsAllPages() const;
    const String& GetPageRange() const { return pageRange_; }
    bool SetPageRange(const String& range); // false, and nothing changes, when it is not valid

    // Until a folder is chosen, the export uses its own.
    const String& GetFolder() const { return folder_; }
    bool IsDefaultFolder() const { return isDefaultFolder_; }
    void SetFolder(const String& folder);

    Rectangle rectangle; // in page units, on this page
    int rectanglePage = 0;
    bool hasPreview = true; // in EPS files
    bool isSmoothed = true;
    bool embedsFonts = true;
    bool looksLikeScreen = false;       // with what the view shows beside the music
    bool isInColour = true;             // else all objects are black
    bool drawsLinesAsRectangles = true; // in metafiles
    bool isBlackAndWhite = true;        // bitmaps of one bit a pixel
    bool isCropped = true;
    bool usesSubFolder = true;
    String subFolder;
    int format = 0; // of the list of graphics exports
    String fileName;
    int sizeMode = 0; // 0: by scale, 4: by the screen's resolution
    float scale = 1;
    int tiffCompression = 0; // 0: none, 2: run lengths, others: packed bits
    int targetCode = 0;      // four characters of the program that the pictures are for
    // What the view that exports has.
    bool hasSelection = false;
    bool hasRectangle = false;

private:
    void Choose(Pages pages, bool on) {
        if (on)
            pages_ = pages;
        else if (pages_ == pages)
            pages_ = Pages::Range;
    }

    Pages pages_ = Pages::Range;
    String pageRange_;
    String folder_;
    bool isDefaultFolder_ = true;
};

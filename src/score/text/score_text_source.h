#pragma once

#include "core/font_face.h"
#include "core/text/text.h"
#include "score/text/music_font_source.h"

#include <utility>

class Music;

// What the texts of one score get from it: the font of their signs, and the values of wildcards:
//
//     PageNum                       while a page is drawn
//     Title, Composer ...           the score's information
//     DateShort, DateLong, Time, User
//     FilePath, FileName, FileDate  once the score has a file
//
// Case is ignored. The document says which file it is, and who draws pages, which page.
class ScoreTextSource : public MusicFontSource {
public:
    explicit ScoreTextSource(const Music& music) : music_(music) {}

    static constexpr int kNoPage = -1;
    int SetPageNumber(int page) { return std::exchange(pageNumber_, page); } // answers the former
    void SetFile(const String& path) { filePath_ = path; }

    const FontFace& GetMusicTextFont() const override;
    bool ResolveWildcard(const String& name, const PartSelection& part,
                         String& value) const override;

private:
    bool ResolveInformation(const String& name, const PartSelection& part, String& value) const;
    bool ResolveMoment(const String& name, String& value) const;
    bool ResolveFile(const String& name, String& value) const;

    const Music& music_;
    mutable FontFace musicTextFont_;
    int pageNumber_ = kNoPage;
    String filePath_;
};

#pragma once

#include "core/text/text.h"
#include "score/parts/part_selection.h"
#include "score/text/styled_string_tokenizer.h"

class StyledString;
class TextStyle;

// The style in force at a point of a styled text.
struct TextLook {
    String font;
    int size = 10;
    bool bold = false;
    bool italic = false;
    bool underline = false;

    TextLook() = default;
    // That of a text style, without codes; null gives the defaults above.
    TextLook(const TextStyle* style, const PartSelection& part);
    bool operator==(const TextLook&) const = default;
};

// Walks a styled text from start to end, and calls one operation for every code and run. Whatever
// reads, measures, draws or rewrites styled texts derives from it.
class StyledStringParser {
public:
    StyledStringParser(const PartSelection& part, const StyledString& source);
    virtual ~StyledStringParser() = default;
    StyledStringParser(const StyledStringParser&) = delete;
    StyledStringParser& operator=(const StyledStringParser&) = delete;

    void Parse();

protected:
    // A run of text; true ends the walk. It begins with a tilde when the rest of its line is for
    // playback alone.
    virtual bool Text(const String& run) = 0;
    // The look changes in these.
    virtual void FontChanged(const String& name);
    virtual void SizeChanged(int size) { look_.size = size; }
    virtual void BoldChanged(bool on) { look_.bold = on; }
    virtual void ItalicChanged(bool on) { look_.italic = on; }
    virtual void UnderlineChanged(bool on) { look_.underline = on; }
    virtual void NewLine() {}
    // Replaces the name by its value in the score. Without one it is text, code and all.
    virtual void Wildcard(const String& name);
    virtual bool ExpandsWildcards() const { return true; }
    virtual void Finished() {}

    const StyledString& Source() const { return source_; }
    const PartSelection& Part() const { return part_; }
    const TextLook& Look() const { return look_; }
    const TextLook& StyleLook() const { return styleLook_; }
    // The current code as it stands in the text.
    String CodeText() const { return tokenizer_.GetSource(); }

private:
    bool Dispatch(TextCode code, const String& value);

    const StyledString& source_;
    PartSelection part_;
    TextLook styleLook_;
    TextLook look_;
    StyledStringTokenizer tokenizer_;
};

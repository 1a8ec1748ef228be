#pragma once

#include "core/text/text.h"

#include <string>
#include <utility>

class DiskFile;
class MusicSummary;

// A page for the web, made from a template: keys such as "$TITLE$" in it stand for what the score
// says of itself. All else stays as it is, byte by byte.
class WebPage {
public:
    explicit WebPage(std::string pageTemplate) : text_(std::move(pageTemplate)) {}

    bool IsEmpty() const { return text_.empty(); }
    bool Has(TextRef key) const;
    // Wherever the key stands, so that readers see the value as it is.
    void Fill(TextRef key, const String& value);

    // The keys of title and names, in their order.
    struct CreditKey {
        const WChar* key;
        int field; // of MusicSummary
    };
    static constexpr int kCredits = 5;
    static const CreditKey kCreditKeys[kCredits];

    // False when not all of it reached the disk; then a former file is still there.
    bool Write(const DiskFile& file) const;

    // Names that every server and browser takes as they are.
    static bool IsWebSafeName(const String& name);
    // What is left of a title that has other letters, or a plain name.
    static String MakeWebSafeName(const String& title);

private:
    std::string text_;
};

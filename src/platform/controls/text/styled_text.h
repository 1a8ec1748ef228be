#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The number of a character format; what it looks like is kept elsewhere (FormatTable).
using FormatId = uint16_t;

struct FormatRun {
    int length;
    FormatId format;
};

// Text whose characters have formats. Lines end with a single u'\n'; positions count units.
class StyledText {
public:
    StyledText() = default;
    StyledText(std::u16string_view text, FormatId format);

    int Length() const { return static_cast<int>(units_.size()); }
    const std::u16string& Units() const { return units_; }
    const std::vector<FormatRun>& Runs() const { return runs_; }
    FormatId FormatAt(int position) const; // of the last character at or past the end; 0 when empty

    StyledText Copy(int start, int end) const;
    // Puts `text` in place of start to end.
    void Replace(int start, int end, const StyledText& text);
    // Gives each format in the range the one that `change` answers for it.
    template <typename Change>
    void ChangeFormats(Change change) {
        for (FormatRun& run : runs_)
            run.format = change(run.format);
        JoinEqualRuns();
    }

private:
    size_t SplitRunAt(int position); // the index of the run that starts there
    void JoinEqualRuns();

    std::u16string units_;
    std::vector<FormatRun> runs_; // their lengths add up to that of the text
};

} // namespace platform

/*
 * Turns the bytes of an extended dialog template into a DialogTemplate. Texts vary in length, so
 * fields have no fixed offsets and Read must take them strictly in order, even those it drops.
 * TemplateReader holds the position and a failure flag that is never reset, which lets Read test
 * for truncated data once per control and at the end.
 */
#include "platform/dialogs/dialog_template.h"

#include <cstring>

#include "platform/base/native_text.h"

namespace platform {

namespace {

constexpr WORD kExtendedMark = 0xFFFF;
constexpr WORD kNumberMark = 0xFFFF; // a number follows in place of a text
constexpr DWORD kHasFont = 0x40;

// Reads little-endian values in turn; past the end everything is 0 and the reader has failed.
class TemplateReader {
public:
    TemplateReader(const std::byte* data, size_t size) : data_(data), size_(size) {}

    template <typename Value>
    Value Take() {
        Value value{};
        // Since at_ never passes size_, the subtraction cannot wrap. With 3 bytes left a DWORD
        // fails, and moving to the end makes later reads fail too.
        if (size_ - at_ < sizeof value) {
            hasFailed_ = true;
            at_ = size_;
            return value;
        }
        std::memcpy(&value, data_ + at_, sizeof value);
        at_ += sizeof value;
        return value;
    }

    std::u16string TakeText() {
        std::u16string text;
        WCHAR unit = Take<WCHAR>();
        // The words 0xFFFF and 7 become "#7".
        if (unit == kNumberMark) return u"#" + FromNative(std::to_string(Take<WORD>()));
        // Truncated data ends the text as well, because a failed Take gives 0.
        for (; unit; unit = Take<WCHAR>())
            text += unit;
        return text;
    }

    RECT TakePlace() {
        const int x = Take<int16_t>();
        const int y = Take<int16_t>();
        const int width = Take<int16_t>();
        // The template stores width and height: 10, 20, 50, 14 becomes {10, 20, 60, 34}.
        return {x, y, x + width, y + Take<int16_t>()};
    }

    // Offset 6 moves to 8 and 8 stays; the limit keeps the position inside the data.
    void AlignToFour() { at_ = std::min((at_ + 3) & ~size_t{3}, size_); }
    bool HasFailed() const { return hasFailed_; }

private:
    const std::byte* data_;
    size_t size_;
    size_t at_ = 0;
    bool hasFailed_ = false;
};

} // namespace

bool DialogTemplate::Read(const std::byte* data, size_t size) {
    TemplateReader reader(data, size);
    const WORD version = reader.Take<WORD>();
    if (version != 1 || reader.Take<WORD>() != kExtendedMark) return false;
    helpId = reader.Take<DWORD>();
    exStyle = reader.Take<DWORD>();
    style = reader.Take<DWORD>();
    const int count = reader.Take<WORD>();
    place = reader.TakePlace();
    reader.TakeText(); // menu
    reader.TakeText(); // window class
    title = reader.TakeText();
    if (style & kHasFont) {
        points = reader.Take<WORD>();
        reader.Take<DWORD>(); // weight, slant and character set
        face = reader.TakeText();
    }
    // Stopping at the first failure keeps a large count in short data from adding thousands of
    // empty controls.
    for (int i = 0; i < count && !reader.HasFailed(); ++i) {
        reader.AlignToFour();
        ControlTemplate control;
        reader.Take<DWORD>(); // help
        control.exStyle = reader.Take<DWORD>();
        control.style = reader.Take<DWORD>();
        control.place = reader.TakePlace();
        control.id = reader.Take<int32_t>();
        control.className = reader.TakeText();
        control.text = reader.TakeText();
        reader.Take<WORD>(); // no further data
        controls.push_back(std::move(control));
    }
    return !reader.HasFailed();
}

} // namespace platform

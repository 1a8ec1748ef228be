#pragma once

#include <utility>

// A pointer to a symbol or style that counts as one use of it, so that the house style knows what
// can be deleted. It does not own the style, and may point to none.
template <typename Style>
class StyleRef {
public:
    StyleRef(Style* style = nullptr) : style_(style) {
        if (style_) style_->AddUse();
    }
    StyleRef(const StyleRef& other) : StyleRef(other.style_) {}
    StyleRef(StyleRef&& other) noexcept
        : style_(std::exchange(other.style_, nullptr)), isCounted_(other.isCounted_) {}
    ~StyleRef() {
        if (style_ && isCounted_) style_->DropUse();
    }
    StyleRef& operator=(StyleRef other) noexcept {
        std::swap(style_, other.style_);
        std::swap(isCounted_, other.isCounted_);
        return *this;
    }

    // An object that only an undo record keeps is no user of its style, which may then be deleted.
    void SetCounted(bool on) {
        if (on == isCounted_) return;
        isCounted_ = on;
        if (!style_) return;
        if (on)
            style_->AddUse();
        else
            style_->DropUse();
    }

    Style* Get() const { return style_; }
    operator Style*() const { return style_; }
    Style* operator->() const { return style_; }

private:
    Style* style_;
    bool isCounted_ = true;
};

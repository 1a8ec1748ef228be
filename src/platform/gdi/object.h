#pragma once

#include "platform/gdi.h"

#include <utility>

namespace platform {

// 0xRRGGBB of a colour reference, whose top byte says nothing here.
constexpr uint32_t ColourOf(COLORREF colour) {
    return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

// What every handle of a drawing object points to. The holder of the handle counts as one
// reference, each device context that has it selected as another: an object deleted too early lives
// until it is selected nowhere.
class GdiObject {
public:
    GdiObject(const GdiObject&) = delete;
    GdiObject& operator=(const GdiObject&) = delete;

    UINT Kind() const { return kind_; } // OBJ_...
    void MakeStock();                   // shared by everybody and never destroyed
    void AddReference() { ++references_; }
    void Release();

    static GdiObject* Of(HGDIOBJ handle) { return static_cast<GdiObject*>(handle); }
    // Gives up the holder's reference; false for stock objects and for handles deleted before.
    static bool Delete(HGDIOBJ handle);
    // Objects that exist now, stock objects left out.
    static int LiveCount();

protected:
    explicit GdiObject(UINT kind);
    virtual ~GdiObject();

private:
    UINT kind_;
    bool isStock_ = false;
    int references_ = 1;
};

// A reference to a drawing object, such as a device context holds for what is selected.
template <class Object>
class ObjectReference {
public:
    ObjectReference() = default;
    explicit ObjectReference(Object* object) : object_(object) {
        if (object_) object_->AddReference();
    }
    ObjectReference(const ObjectReference& other) : ObjectReference(other.object_) {}
    ObjectReference(ObjectReference&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)) {}
    ObjectReference& operator=(ObjectReference other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~ObjectReference() {
        if (object_) object_->Release();
    }

    Object* Get() const { return object_; }
    Object* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    Object* object_ = nullptr;
};

} // namespace platform

struct PenObject : platform::GdiObject {
    PenObject(DWORD style, int width, COLORREF colour)
        : GdiObject(OBJ_PEN), style(style), width(width), colour(colour) {}

    bool IsNull() const { return (style & PS_STYLE_MASK) == PS_NULL; }

    DWORD style; // PS_...
    int width;
    COLORREF colour;
};

struct BrushObject : platform::GdiObject {
    BrushObject(UINT style, COLORREF colour) : GdiObject(OBJ_BRUSH), style(style), colour(colour) {}

    bool IsNull() const { return style == BS_NULL; }

    UINT style; // BS_...
    COLORREF colour;
};

#include "gui/surfaces/back_buffer.h"

#include "graphics/gui_region.h"
#include "graphics/memory_surface.h"
#include "gui/gui_window.h"
#include "gui/surfaces/window_surface.h"

#include <algorithm>

namespace {

BackBuffer* frameBuffer = nullptr;

} // namespace

BackBuffer::BackBuffer(const GuiWindow& window) : window_(window) {
    const RECT client = window.GetClientRectangle();
    width_ = std::max<int>(client.right, 1);
    height_ = std::max<int>(client.bottom, 1);
    Renew();
}

BackBuffer::~BackBuffer() = default;

void BackBuffer::Renew() {
    surface_.reset(); // before the new one needs the memory
    surface_ = std::make_unique<MemorySurface>(WindowSurface(window_.GetHandle()), width_, height_);
}

void BackBuffer::Resize(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    if (width == width_ && height == height_) return;
    width_ = width;
    height_ = height;
    Renew();
}

void BackBuffer::Grow(int width, int height) {
    Resize(std::max(width, width_), std::max(height, height_));
}

void BackBuffer::OnDisplayChange() {
    Renew();
}

bool BackBuffer::IsUsable() const {
    return surface_->GetDC() != nullptr;
}

HDC BackBuffer::GetDC() const {
    return surface_->GetDC();
}

BufferedSurface::BufferedSurface(const BackBuffer& buffer, Surface& window, const RECT& area)
    : GraphicSurface(buffer.GetDC(), true), window_(window), area_(area) {
    SetClipRegion(GuiRegion(area));
}

BufferedSurface::~BufferedSurface() {
    SetClipRegion(GuiRegion::None());
    window_.CopyFrom(area_, *this, {area_.left, area_.top});
}

DoubleBufferOwner::DoubleBufferOwner(const GuiWindow& window, bool hasOwnBuffer)
    : own_(hasOwnBuffer ? std::make_unique<BackBuffer>(window) : nullptr) {}

DoubleBufferOwner::~DoubleBufferOwner() = default;

const BackBuffer* DoubleBufferOwner::GetBackBuffer(int width, int height) {
    BackBuffer* const buffer = own_ ? own_.get() : frameBuffer;
    if (!buffer) return nullptr;
    if (own_)
        buffer->Resize(width, height);
    else
        buffer->Grow(width, height);
    return buffer->IsUsable() ? buffer : nullptr;
}

void DoubleBufferOwner::ShareFrameBuffer(BackBuffer* buffer) {
    frameBuffer = buffer;
}

#pragma once

#include "graphics/graphic_surface.h"

#include <memory>

class GuiWindow;
class MemorySurface;

// A picture in memory, as large as a window, in which a paint is made ready before it shows.
class BackBuffer {
public:
    explicit BackBuffer(const GuiWindow& window); // as large as its client area
    ~BackBuffer();
    BackBuffer(const BackBuffer&) = delete;
    BackBuffer& operator=(const BackBuffer&) = delete;

    void Resize(int width, int height);
    void Grow(int width, int height); // where it is smaller
    void OnDisplayChange();
    bool IsUsable() const; // false when there was no memory for it
    HDC GetDC() const;

private:
    void Renew();

    const GuiWindow& window_;
    int width_ = 1;
    int height_ = 1;
    std::unique_ptr<MemorySurface> surface_;
};

// Draws into a back buffer. When it goes, what was drawn in the area shows on the window's surface.
class BufferedSurface : public GraphicSurface {
public:
    BufferedSurface(const BackBuffer& buffer, Surface& window, const RECT& area);
    ~BufferedSurface() override;

private:
    Surface& window_;
    const RECT area_;
};

// For windows that paint through a back buffer: one of their own, or the frame's, which all share.
class DoubleBufferOwner {
public:
    DoubleBufferOwner(const GuiWindow& window, bool hasOwnBuffer);
    ~DoubleBufferOwner();
    DoubleBufferOwner(const DoubleBufferOwner&) = delete;
    DoubleBufferOwner& operator=(const DoubleBufferOwner&) = delete;

    // At least that large. Null when there is no usable one: then the window draws directly.
    const BackBuffer* GetBackBuffer(int width, int height);

    static void ShareFrameBuffer(BackBuffer* buffer); // null when the frame goes

private:
    std::unique_ptr<BackBuffer> own_;
};

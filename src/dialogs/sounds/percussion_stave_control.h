#pragma once

#include "gui/controls/owner_draw_control.h"

#include <memory>
#include <vector>

class DrumKitSound;
class Music;
class MusicPainter;
class StaveType;
class Symbol;

class PercussionStaveControlCallback {
public:
    // `sound` is null where there is no head. `y` is in pixels from the control's top.
    virtual void PercussionStaveClicked(const DrumKitSound* sound, int position, int y) = 0;

protected:
    ~PercussionStaveControlCallback() = default;
};

// A percussion stave with the heads of its sounds, each at its place.
class PercussionStaveControl : public OwnerDrawControl {
public:
    PercussionStaveControl(EventWindow* dialog, int id, const StaveType& type, Music& music,
                           PercussionStaveControlCallback& callback);
    ~PercussionStaveControl() override;

    // After changes of the stave's sounds, too.
    void SetStaveType(const StaveType& type);
    void SelectSound(const DrumKitSound* sound); // null: none

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;

private:
    // Where a head was painted, in pixels.
    struct ClickArea {
        RECT place;
        const DrumKitSound* sound;
        int position;
    };
    struct Head {
        const DrumKitSound& sound;
        const Symbol& symbol;
        int position;
        int x;
    };

    int HeightOf(int position) const; // above the middle
    void DrawLines(int width);
    void DrawSounds(int width);
    void DrawHead(const Head& head);
    void DrawLedgerLines(const Head& head);
    void AddClickArea(const Head& head);

    const StaveType* type_;
    Music& music_;
    std::unique_ptr<MusicPainter> painter_;
    PercussionStaveControlCallback& callback_;
    const DrumKitSound* selected_ = nullptr;
    std::vector<ClickArea> areas_;
    int height_ = 0; // of the control, in pixels
};

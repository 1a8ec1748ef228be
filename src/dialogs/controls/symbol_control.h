#pragma once

#include "gui/controls/owner_draw_control.h"
#include "score/housestyle/symbol.h"

#include <memory>

class MusicPainter;

// A small picture of one symbol of a score.
class SymbolControl : public OwnerDrawControl {
public:
    enum class Stave : bool { Hidden, Shown };

    // The painter and the symbol stay the caller's. `y`: in 1/32 spaces from the middle, upwards.
    SymbolControl(EventWindow* dialog, int id, MusicPainter& painter, const Symbol& symbol,
                  Stave stave = Stave::Hidden, int y = 0);
    ~SymbolControl() override;

    // Draws it again when the symbol has changed.
    void Refresh();

    void OnPaint(WindowPaintSurface& surface) override;

private:
    MusicPainter& painter_;
    const Symbol& symbol_;
    std::unique_ptr<Symbol> shown_; // as it was drawn last
    const Stave stave_;
    const int y_;
};

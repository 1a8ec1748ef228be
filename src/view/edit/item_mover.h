#pragma once

#include "layout/place_finder.h"
#include "platform/types.h"
#include "score/edit_context.h"
#include "view/edit/moved_object.h"
#include "view/visible_page.h"

#include <optional>

class Line;
class Music;
class ScoreView;
class StaveBase;
class System;
struct BarPlace;

// Moves what stands in the bars: by offsets, and to the music that it is dragged to. It stays
// where it is on the page when it changes its bar or position.
class ItemMover {
public:
    ItemMover(ScoreView& view, const EditContext& edit);

    // Looks up what a drag of the object starts from.
    void Begin(MovedObject& object, std::optional<POINT> press) const;

    // What moves without the notes that it hangs on. `isFree`: a picture may lose its proportions.
    void Move(MovedObject& object, const DragWay& way, bool isFree);
    // It hangs on the music that it came to from now on. What went only up or down keeps its beat.
    void Attach(MovedObject& object, const DragWay& way);
    // Beside notes that move: only up and down.
    void MoveVertically(MovedObject& object, int dy);
    // To the beat that it is dragged to.
    void MoveGraceNote(MovedObject& object, const DragWay& way);

private:
    // A bar on the page that shows it.
    struct Place {
        const Page* page = nullptr;
        const System* system = nullptr;
        int pageIndex = 0;
        explicit operator bool() const { return system != nullptr; }
    };
    Place FindBar(int bar) const;
    int GetX(const BarPlace& place) const;
    int ToStaveSize(const StaveBase& stave, int length) const;

    bool IsBroken(const Line& line) const; // it goes on in another system
    void MoveLine(MovedObject& object, const DragWay& way);
    void ShapeSlur(MovedObject& object, const DragWay& way);
    void MoveItem(MovedObject& object, int dx, int dy);
    void MoveKey(MovedObject& object, int dx);
    void MoveHeight(MovedObject& object, int dy);
    // Once it is moved up or down, the height at which it was drawn is its own.
    void KeepDrawnHeight(MovedObject& object);

    std::optional<FoundPlace> FindPlaceBeside(const MovedObject& object, const BarPlace& place,
                                              int dx, int dy, Snap snap) const;
    void Reattach(MovedObject& object, bool isSideways);
    void ReattachToSystem(MovedObject& object, const DragWay& way);
    void ReattachLine(MovedObject& object, bool withEnd);
    void ReattachLineEnd(MovedObject& object);
    void LieAtNewNote(MovedObject& object) const;
    std::optional<BarPlace> FindLineEnd(const MovedObject& object, const BarPlace& end,
                                        int& dx) const;
    void MoveTo(MovedObject& object, StaveBase& stave, const BarPlace& place);

    const VisiblePageList& GetDrawnPages() const;
    bool IsShown(int bar) const;

    ScoreView& view_;
    Music& music_;
    EditContext edit_;
    mutable bool isDrawn_ = false;
};

#pragma once

#include "score/engraving/sign_kind.h"
#include "score/engraving/stave_outline.h"

#include <cstdint>
#include <functional>
#include <vector>

class Bar;
class StaveBase;
class StaveType;

// Places the signs of one stave of a system. Their styles and the user say where they stand; those
// that nobody moved step outwards, one after the other, until they are clear of the notes and of
// all that stands there already. So they can only be drawn when the notes are there: whoever draws
// one hands it over instead.
//
//     StaveSigns::Draw(state.GetSigns(), painter, {kind, isAbove}, [=, &painter] { ... });
//
// All this is drawing alone: items keep the heights that they have.
class StaveSigns {
public:
    // Draws at the painter's bar, stave and y origin of the moment when the sign was handed over.
    using Drawing = std::function<void()>;
    struct Place {
        SignKind kind;
        bool isAbove;
        int raise = 0; // at the stave's size: from its own height to where it is level with others
        int verse = 0; // the height of a verse, whose syllables stay on one line; 0: none
        // Heights are those beside five lines. Signs that nobody moved stand further out by what a
        // stave of this type is higher; null: they know its height.
        const StaveType* type = nullptr;
    };
    // While signs of a note are drawn that visits another stave: those that nobody moved stand
    // there.
    struct Host {
        StaveSigns* signs = nullptr;
        int raise = 0; // up to that stave, on the page
    };
    const Host& GetHost() const { return host_; }
    void SetHost(const Host& host) { host_ = host; }
    // At once where nobody places signs: signs can be null.
    static void Draw(StaveSigns* signs, MusicPainter& painter, Place place, Drawing drawing);

    // Notes and what hangs on them.
    StaveOutline& Outline() { return outline_; }
    // Places and draws all that is waiting.
    void Finish(MusicPainter& painter);
    // After that: the notes and the signs.
    StaveOutline TakeOutline();

private:
    struct Sign {
        Place place;
        Drawing draw;
        const Bar* bar;
        const StaveBase* stave;
        int y;     // the origin, raised
        int raise; // on the page
        uint8_t size;
        PageRect ink = {};
        bool isSeen = false;
        int lift = 0; // up
    };
    using Row = std::vector<Sign*>;

    static void DrawAt(const Sign& sign, MusicPainter& painter, int lift);
    void Measure(MusicPainter& painter);
    void PlaceSigns();
    void PlaceRow(const Row& row);
    bool PartRowAtBeams(const Row& row, int lift);
    void AddPlaced(const PageRect& box);
    // At which all of them are clear, from that lift on.
    int FindClearLift(const Row& row, int lift) const;
    int FindClearLift(const Sign& sign, int lift) const;
    int FindLiftInsideBeams(const Row& row) const;
    static std::vector<Row> TakeCoveredVerses(Row& row, Row& covered);
    void TakeFarFingerings(Row& row, Row& alone) const;

    StaveOutline outline_;
    Host host_;
    bool avoidsBeamsBetweenStaves_ = true;
    std::vector<Sign> signs_;
    // What is placed, twice: as signs meet it on their way up, and on their way down. Thousands may
    // stand at one place.
    std::vector<PageRect> upwards_;
    std::vector<PageRect> downwards_;
    const Sign* heading_ = nullptr; // placed last: others of its kind stand level with it
};

/*
 * Turns a mouse stroke over the velocity bars into LiveVelocity values of notes. Begin gathers the
 * bars in view, keeps those in line with the pressed one and stores the point in last_. It has to
 * return true before the other public methods are called, since they work on velocities_ and
 * last_. Press gives a value at the point of the press, MoveTo draws on from last_ to the pointer,
 * and both write through Set. MoveBarsTo shifts the bars themselves and leaves the values alone.
 */
#include "view/edit/velocity_stroke.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawn_region.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

constexpr int kLoudest = 127;

// Scales the height above the bottom edge to 0 to 127 and drops the fraction: with bottom 100 and
// top 228, y = 164 gives 64 * 127 / 128 = 63. Points above or below the area get the limits. The
// divisor is at least 1 for an area without height.
int ValueAt(int32_t y, const ScoreRect& area) {
    return std::clamp((y - area.bottom) * kLoudest / std::max(area.Height(), 1), 0, kLoudest);
}

} // namespace

bool VelocityStroke::Begin(POINT at) {
    constexpr int steadiness = 2; // pixels beside a bar
    const int around = view_.GetViewTransform().PixelsToScoreLength(steadiness);
    velocities_.clear();
    for (const VisiblePage& page : view_.GetVisiblePages())
        for (const DrawnRegion& region : page.regions)
            if (region.shape == DrawnRegion::Shape::Velocity)
                velocities_.push_back(
                    {HitObject(region),
                     ScoreRect{region.left, region.top, region.right, region.bottom}.MovedBy(page.x,
                                                                                             0)});
    const auto pressed = std::ranges::find_if(velocities_, [&](const Velocity& each) {
        return each.area.WidenedBy(around).Contains({at.x, at.y, at.x, at.y});
    });
    if (pressed == velocities_.end()) return false;
    last_ = at;
    // Copied before the erasing, which shifts the elements that pressed points into.
    const int32_t base = pressed->area.bottom;
    std::erase_if(velocities_, [base](const Velocity& each) { return each.area.bottom != base; });
    return true;
}

// Takes the bar whose centre is nearest to last_, so the answer changes as MoveTo goes on.
// velocities_ must not be empty.
const VelocityStroke::Velocity& VelocityStroke::GetPressed() const {
    return *std::ranges::min_element(velocities_, {}, [&](const Velocity& each) {
        return std::abs(each.area.CentreX() - last_.x);
    });
}

HitObject VelocityStroke::GetChord() const {
    HitObject chord = GetPressed().chord;
    chord.part = NoteRestPart::Stem;
    return chord;
}

void VelocityStroke::Press(const EditContext& edit) {
    const Velocity& pressed = GetPressed();
    const int value = ValueAt(last_.y, pressed.area);
    if (!IsSelected(pressed)) return Set(pressed.chord, value, edit);
    // A selected chord passes its value on to the other selected ones; entries without a bar and
    // objects other than NoteRest are left out.
    MusicSelectionListIterator walk(edit, view_.GetMusic().GetSelectionList());
    while (const Selection* const entry = walk.Next())
        if (entry->GetBar() && entry->GetObject()->TypeId() == TypeCode::NoteRest)
            Set({*entry->GetObject(), entry->GetStave(), entry->GetBar(), 0}, value, edit);
}

// Without a selection every chord on the way gets its value.
void VelocityStroke::MoveTo(POINT at, const EditContext& edit) {
    const bool hasSelection = !view_.GetMusic().GetSelectionList().IsEmpty();
    // std::minmax returns references, here to last_.x and at.x, so last_ must not change before
    // the loop is done.
    const auto [left, right] = std::minmax(last_.x, at.x);
    for (const Velocity& each : velocities_) {
        if (each.area.right < left || each.area.left > right) continue;
        if (hasSelection && !IsSelected(each)) continue;
        // The pointer can jump over several bars between two calls, so the height is read off the
        // straight line between the points. From (100, 40) to (200, 80), a bar centred at 150 gets
        // y = 40 + 40 * 50 / 100 = 60. A centre outside the stretch counts as its nearer end.
        const int32_t x = std::clamp<int32_t>(each.area.CentreX(), left, right);
        const int32_t way = at.x - last_.x;
        // A move straight up or down has no width to divide by.
        const int32_t y = way == 0 ? at.y : last_.y + (at.y - last_.y) * (x - last_.x) / way;
        Set(each.chord, ValueAt(y, each.area), edit);
    }
    last_ = at;
}

void VelocityStroke::MoveBarsTo(POINT at, const EditContext& edit) {
    const auto& stave = static_cast<const Stave&>(*velocities_.front().chord.stave);
    StaveChannel& channel = stave.GetChannel();
    // Adds just the step since the last call, which is why last_ has to follow.
    channel.SetVelocitiesDy(channel.GetVelocitiesDy(edit) + at.y - last_.y, edit);
    last_ = at;
}

bool VelocityStroke::IsSelected(const Velocity& velocity) const {
    const HitObject& chord = velocity.chord;
    return view_.GetMusic().GetSelectionList().IsSelected(view_.GetPart(), *chord.object,
                                                          chord.stave, chord.bar);
}

// Of several selected notes only those.
void VelocityStroke::Set(const HitObject& chord, int value, const EditContext& edit) const {
    NoteRest& noteRest = static_cast<NoteRest&>(*chord.object);
    const MusicSelectionList& selection = view_.GetMusic().GetSelectionList();
    // With a range, or without an entry of its own, the chord has no mask to go by and all its
    // notes are set. The same holds when the mask has no notes, as with a stem alone. If it has
    // just the bit Notes + 1, only the note with index 1 changes.
    const Selection* const entry =
        selection.IsRange() ? nullptr : selection.FindEntry(view_.GetPart(), noteRest);
    const bool hasNotes =
        entry && entry->GetMask().AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals);
    for (int i = 0; i < noteRest.NoteCount(); ++i)
        if (!hasNotes || entry->GetMask().Test(NoteRestPart::Notes + i))
            NoteProperties(noteRest, i, nullptr, chord.bar->Context(edit))
                .Set(ItemCreateSpec::FromInteger(UserProperty::LiveVelocity, value));
}

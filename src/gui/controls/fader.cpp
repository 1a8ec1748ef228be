/*
 * Acts as the callback of its own slider base and passes the drag events on to a FaderCallback, if
 * there is one, with the Fader as sender.
 */
#include "gui/controls/fader.h"

// The pictures for start, middle and end stay unset, so the background alone has to supply the
// track.
Fader::Fader(EventWindow* parent, FaderCallback* listener, int id, const Track& track, int value,
             const Pictures& pictures)
    : CustomSlider(
          parent, this, id, track, value,
          {ResId(pictures.thumb), ResId(pictures.background), {}, {}, {}},
          {ResId(pictures.alternateThumb), ResId(pictures.alternateBackground), {}, {}, {}}),
      listener_(listener) {}

void Fader::OnSliderDragStarted(CustomSlider*) {
    if (listener_) listener_->FaderDragStarted(this);
}

void Fader::OnSliderValueChanged(CustomSlider*) {
    if (listener_) listener_->FaderValueChanged(this);
}

void Fader::OnSliderDragEnded(CustomSlider*) {
    if (listener_) listener_->FaderDragEnded(this);
}

#pragma once

#include "core/logging/exceptions.h"

// A MIDI device cannot be opened; the message says why.
class MIDIException : public Exception {
public:
    using Exception::Exception;
};

// A device fails while music is sent to it.
class InterruptMIDIException : public InterruptException {
public:
    enum Code {
        kCallFailed = 1,
        kDeviceHasGone = 9,
    };

    InterruptMIDIException(Code code, unsigned systemError)
        : InterruptException(code), systemError_(systemError) {}

private:
    unsigned systemError_;
};

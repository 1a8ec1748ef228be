#pragma once

#include <string>
#include <string_view>

namespace platform {

// The commands that drive the program from outside, one a line:
//   key c d ctrl+s      press and release keys, one after the other; also keydown and keyup
//   text WORDS          type them
//   compose WORDS       what an input method has so far; without words it gives up. "text" is
//                       its result
//   move X Y            the pointer, on the screen
//   press BUTTON        left, right or middle; also release
//   click X Y [BUTTON] [double]
//   wheel NOTCHES       positive: away from the user
//   resize WIDTH HEIGHT the display in memory gets another size
//   drop PATH           a file, where the pointer is
//   focus on|off        the editor comes to the front, or another program does
//   idle [MS]           answers when nothing is left to handle or paint, at the earliest after MS
//   windows             a line each: handle, parent, class, id, left, top, width, height, shown or
//                       hidden, text; with tabs between them
//   menu                a line an item, tabs between: command id, path, on or off, checked or not
//   choose ID           a menu item
//   file PATH           the answer to the next file dialog, or the name of the next PDF
//   nofile              forgets the answers that no dialog has taken
//   midi [@MS] STATUS DATA DATA  plays on the test keyboard, in hexadecimal digits; at a time
//                       since the input was started, else now
//   midiplug on|off     the cable of the test module
//   midibreak           the test module fails until it is plugged in again
//   midisent            what left for MIDI outputs since the last call: a line a message with the
//                       time in ms, the output and the bytes. All four with VELLOMAR_MIDI=test
//   png FILE [HANDLE]   a picture of the screen or of one window
//   quit                as the close button: asks whether to save what was changed, and does
//                       nothing while a dialog waits
// The answer is any number of lines and then "ok", or "error REASON".
std::string RunCommand(std::string_view line); // all but idle; on the window thread, but for midi

} // namespace platform

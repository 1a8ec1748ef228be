#pragma once

// MIDI ports. Output 0 is the program's own synthesiser; the other ones, and all inputs, are ports
// of other programs and of the machine's sockets. Devices are numbered anew when they are counted,
// and keep their numbers until the next count. VELLOMAR_MIDI=test puts a keyboard and a sound
// module for tests in their place (platform/midi/test_ports.h).

#include "platform/types.h"

using HMIDIIN = struct MidiInput*;
using HMIDIOUT = struct MidiOutput*;

constexpr UINT MMSYSERR_NOERROR = 0;
constexpr UINT MMSYSERR_BADDEVICEID = 2;
constexpr UINT MMSYSERR_ALLOCATED = 4;   // another program uses the port
constexpr UINT MMSYSERR_INVALHANDLE = 5; // also: the device has gone
constexpr UINT MMSYSERR_NOMEM = 7;       // the device takes no more at the moment
constexpr UINT MIDIERR_UNPREPARED = 64;
constexpr UINT MIDIERR_STILLPLAYING = 65;

constexpr DWORD CALLBACK_FUNCTION = 0x00030000;
constexpr UINT MIM_DATA = 963; // a message came in; its time is in ms since midiInStart
constexpr UINT MOM_DONE = 969; // a long message was sent, or its device has gone

// The handle, the message, the instance value given when opening, and two parameters. They run on
// threads of their own.
using MIDIINPROC = void (*)(HMIDIIN, UINT, DWORD_PTR, DWORD_PTR, DWORD_PTR);
using MIDIOUTPROC = void (*)(HMIDIOUT, UINT, DWORD_PTR, DWORD_PTR, DWORD_PTR);

// States of a MIDIHDR.
constexpr DWORD MHDR_DONE = 1;
constexpr DWORD MHDR_PREPARED = 2;
constexpr DWORD MHDR_INQUEUE = 4;

struct MIDIINCAPS {
    WORD wMid;
    WORD wPid;
    UINT vDriverVersion;
    WCHAR szPname[32];
    DWORD dwSupport;
};

struct MIDIOUTCAPS {
    WORD wMid;
    WORD wPid;
    UINT vDriverVersion;
    WCHAR szPname[32];
    WORD wTechnology;
    WORD wVoices;
    WORD wNotes;
    WORD wChannelMask;
    DWORD dwSupport;
};

struct MIDIHDR {
    char* lpData;
    DWORD dwBufferLength;
    DWORD dwBytesRecorded;
    DWORD_PTR dwUser;
    DWORD dwFlags;
    MIDIHDR* lpNext;
    DWORD dwOffset;
};

// Ports have come or gone. One at a time may know, on a thread of ours; null ends that.
using MIDICHANGEPROC = void (*)(void* context);
void midiSetChangeProc(MIDICHANGEPROC changed, void* context);

// Whether the port of that name belongs to another program, which may come and go.
bool midiIsOfProgram(const WCHAR* name);

UINT midiInGetNumDevs();
UINT midiInGetDevCaps(UINT_PTR device, MIDIINCAPS* capabilities, UINT size);
UINT midiInGetErrorText(UINT error, WCHAR* text, UINT capacity);
UINT midiInOpen(HMIDIIN* input, UINT device, DWORD_PTR callback, DWORD_PTR instance, DWORD flags);
UINT midiInClose(HMIDIIN input);
UINT midiInStart(HMIDIIN input);
UINT midiInStop(HMIDIIN input);

UINT midiOutGetNumDevs();
UINT midiOutGetDevCaps(UINT_PTR device, MIDIOUTCAPS* capabilities, UINT size);
UINT midiOutGetErrorText(UINT error, WCHAR* text, UINT capacity);
UINT midiOutOpen(HMIDIOUT* output, UINT device, DWORD_PTR callback, DWORD_PTR instance,
                 DWORD flags);
UINT midiOutClose(HMIDIOUT output); // waits until long messages have been sent
UINT midiOutShortMsg(HMIDIOUT output, DWORD message);
UINT midiOutLongMsg(HMIDIOUT output, MIDIHDR* header, UINT size);
UINT midiOutPrepareHeader(HMIDIOUT output, MIDIHDR* header, UINT size);
UINT midiOutUnprepareHeader(HMIDIOUT output, MIDIHDR* header, UINT size);

#pragma once

// MIDI ports. This machine has none so far: both counts are 0, and every other call answers that
// there is no such device.

#include "platform/types.h"

using HMIDIIN = struct MidiInput*;
using HMIDIOUT = struct MidiOutput*;

constexpr UINT MMSYSERR_NOERROR = 0;
constexpr UINT MMSYSERR_BADDEVICEID = 2;
constexpr UINT MMSYSERR_ALLOCATED = 4; // another program uses the port
constexpr UINT MMSYSERR_INVALHANDLE = 5;

constexpr DWORD CALLBACK_FUNCTION = 0x00030000;
constexpr UINT MIM_DATA = 963; // a message came in; its time is in ms since midiInStart
constexpr UINT MOM_DONE = 969; // a long message was sent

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
UINT midiOutClose(HMIDIOUT output);
UINT midiOutShortMsg(HMIDIOUT output, DWORD message);
UINT midiOutLongMsg(HMIDIOUT output, MIDIHDR* header, UINT size);
UINT midiOutPrepareHeader(HMIDIOUT output, MIDIHDR* header, UINT size);
UINT midiOutUnprepareHeader(HMIDIOUT output, MIDIHDR* header, UINT size);

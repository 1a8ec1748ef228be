#pragma once

// Short sounds that play by themselves.

#include "platform/types.h"

constexpr DWORD SND_ASYNC = 0x0001; // always: the call does not wait for the end
constexpr DWORD SND_NODEFAULT = 0x0002;
constexpr DWORD SND_FILENAME = 0x00020000;
constexpr DWORD SND_RESOURCE = 0x00040004;

// Ends the sound before and starts this one. False when it is missing or nothing can play it.
BOOL PlaySound(const WCHAR* file, HMODULE module, DWORD flags);
BOOL PlaySound(int waveResource, HMODULE module, DWORD flags);
// A short tone: what the user did there has no effect.
BOOL MessageBeep();

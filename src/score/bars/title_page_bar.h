#pragma once

class Music;
class Stave;

// Whether the bar is no music but the page for a title: see document/title_page.h.
bool IsTitlePage(const Music& music, int bar);
// A stave that comes later shows nothing there either. It is not yet in the music.
void LeaveTitlePages(const Music& music, Stave& added);

#pragma once

class Music;

// Whether the bar is no music but the page for a title: see document/title_page.h.
bool IsTitlePage(const Music& music, int bar);

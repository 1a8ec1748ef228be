#pragma once

class Music;

// Players of the same name get numbers while a score is built: Trumpet 1, Trumpet 2 ...
void NumberPlayers(Music& music);

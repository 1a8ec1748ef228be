#pragma once

class Music;
class XMLNode;

// Titles and the people behind the music: what the score knows of itself, and the texts of its
// first page.
void AddScoreInformation(Music& music, const XMLNode& header);

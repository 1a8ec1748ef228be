/*
 * Holds the music that the piano playing test performs and then expects to find written down
 * again. Each entry is plain text that ReadVoice turns into notes with a start and a length, and
 * into a count of what has to be read in each bar. The same text therefore serves twice, as what
 * is played and as the measure of the result. A slip in the notation shows up as a bar that
 * doesn't come out even, or as notes that seem wrongly written.
 */
#pragma once

// Twenty ways to write for two hands. A voice is written as "c5q d5 rh": a key or a rest, and how
// long it lasts (w h q e s: from a whole note to a semiquaver; dots; 3 in a triplet; ~ ties) where
// that changes. Notes of a chord are joined by +, bars are parted by |.
struct PianoPiece {
    // Printed with a failed expectation, so it should tell the pieces apart.
    const char* name;
    // The test makes the time signature from this over 4, and bars of beats * 256 units. The jig
    // has 3 as well, since two dotted crotchets of 384 units fill the same 768.
    int beats; // crotchets in a bar
    // Decides how far a fixed raggedness in milliseconds reaches in units: 15 ms are 4 units at 66
    // but 10 units at 160.
    int tempo; // crotchets a minute
    // One or two voices; an entry with a single string leaves the second pointer null, and
    // ReadSource skips it. The first word of a voice must give a length, because there is none to
    // carry over yet. After that a length holds across rests and barlines until another is
    // written, with its dots, triplet mark and ties.
    const char* right[2];
    // Read like the right hand, and counted into the same bars.
    const char* left[2];
};

// A digit straight after a key is its octave, and c4 is MIDI key 60; a 3 after a length letter
// marks a triplet, so "c3e3" is the C of octave 3 as a triplet quaver. In "rs e4e.~q" the rest
// takes 64 units and the tied note 192 + 256, together half a bar of four crotchets. Every voice
// has to fill its bars, which is why the minuet begins with a written rest before its upbeat.
inline constexpr PianoPiece kPianoPieces[] = {
    {"a song over quavers",
     4,
     100,
     {"g4q c5 e5 d5 | c5h. g4q | a4q c5 f5 e5 | d5w"},
     {"c3e g3 e3 g3 c3 g3 e3 g3 | c3 g3 e3 g3 c3 g3 e3 g3 | f3 c4 a3 c4 f3 c4 a3 c4 | "
      "g3 d4 b3 d4 g3 d4 b3 d4"}},
    {"a waltz",
     3,
     160,
     {"e5h g4q | g5h e5q | d5h f4q | f5h. | b4h d5q | d5h b4q | c5h e5q | e5h."},
     {"c3q g3+c4+e4 g3+c4+e4 | g2 g3+c4+e4 g3+c4+e4 | g2 g3+b3+d4 g3+b3+d4 | d3 g3+b3 g3+b3 | "
      "g2 g3+b3+d4 g3+b3+d4 | f3 g3+b3+d4 g3+b3+d4 | c3 g3+c4 g3+c4 | c3h."}},
    {"a sonatina over an Alberti bass",
     4,
     130,
     {"c5h e5q g5 | b4q. c5s d5 c5h | a5h g5q c6 | g5q f5e e5 d5h"},
     {"c4e g4 e4 g4 c4 g4 e4 g4 | d4 g4 f4 g4 c4 g4 e4 g4 | c4 a4 f4 a4 c4 g4 e4 g4 | "
      "b3 g4 d4 g4 b3 g4 d4 g4"}},
    {"a hymn in four parts",
     4,
     80,
     {"g4q c5 c5 b4 | c5 d5 e5h | e5q d5 c5 b4 | c5w",
      "e4q e4e f4 g4q g4 | g4 g4 g4h | a4q a4e g4 g4q f4 | e4w"},
     {"c4q c4 d4 d4 | e4 b3 c4h | c4q a3 c4e e4 d4q | g3w",
      "c3q a3 g3e f3 g3q | c3 g3 c3h | a3q f3 g3 g3 | c3w"}},
    {"a rag",
     2,
     90,
     {"e5s c6e e5s c6e e5s c6 | c6q c6s d6 d#6 e6 | c6s d6 e6e b5s d6e b5s | c6q. re"},
     {"c2+c3e g3+c4+e4 g2+g3 g3+c4+e4 | f2+f3 a3+c4 e2+e3 g3+c4 | g2+g3 b3+d4+f4 g2+g3 b3+d4+f4 | "
      "c2+c3 g3+c4+e4 c2+c3 re"}},
    {"triplets against quavers",
     4,
     84,
     {"g5e f5 e5 d5 c5q e5 | d5e e5 f5 d5 g5h | a5e g5 f5 e5 d5 c5 b4 d5 | c5w"},
     {"c3e3 g3 e4 c3 g3 e4 f3 a3 c4 c3 g3 e4 | g3 b3 d4 g3 b3 d4 c3 g3 e4 c3 g3 e4 | "
      "f3 a3 c4 f3 a3 c4 g3 b3 d4 g3 b3 d4 | c3 g3 e4 c3 g3 e4 c3h"}},
    {"a minuet that begins on the third beat",
     3,
     120,
     {"rh d5q | g5q f#5e g5 a5q | b5h d5q | c6q b5 a5 | g5h."},
     {"rh. | g3h b3q | g3h. | c4h d4q | g3+b3h."}},
    {"a left hand that crosses once",
     4,
     100,
     {"e4e g4 c5 g4 e4 g4 c5 g4 | f4 a4 c5 a4 f4 a4 c5 a4 | f4 g4 b4 g4 f4 g4 b4 g4 | "
      "e4 g4 c5 g4 e4 g4 c5 g4 | e4 a4 c5 a4 e4 a4 c5 a4 | f4 a4 d5 a4 f4 a4 d5 a4 | "
      "f4 g4 b4 g4 f4 g4 b4 g4 | e4 g4 c5 g4 e4+g4+c5h"},
     {"c3w | f3h a5h | g3w | c3h e3 | a2w | d3 | g2 | c3"}},
    {"a prelude of held harmonies",
     4,
     72,
     {"re g4s c5 e5 g4 c5 e5 re g4s c5 e5 g4 c5 e5 | re a4s d5 f5 a4 d5 f5 re a4s d5 f5 a4 d5 f5 | "
      "re g4s d5 f5 g4 d5 f5 re g4s d5 f5 g4 d5 f5 | re g4s c5 e5 g4 c5 e5 re g4s c5 e5 g4 c5 e5"},
     {"rs e4e.~q rs e4e.~q | rs d4e.~q rs d4e.~q | rs d4e.~q rs d4e.~q | rs e4e.~q rs e4e.~q",
      "c4h c4 | c4 c4 | b3 b3 | c4 c4"}},
    {"an invention",
     4,
     80,
     {"rs c4 d4 e4 f4 d4 e4 c4 g4e c5 b4 c5 | d5s g4 a4 b4 c5 a4 b4 g4 d5e g5 f5 g5 | "
      "e5s a5 g5 f5 e5 g5 f5 a5 g5 f5 e5 d5 c5 e5 d5 f5 | "
      "e5 d5 c5 b4 a4 c5 b4 d5 c5 b4 a4 g4 f#4 a4 g4 b4"},
     {"rh rs c3 d3 e3 f3 d3 e3 c3 | g3e g2 rq rs g3 a3 b3 c4 a3 b3 g3 | "
      "c4e b3 c4 d4 e4 g3 a3 b3 | c4 e3 f#3 g3 a3 b3 c4q"}},
    {"a nocturne",
     4,
     70,
     {"e5h. d5q | c5h. a4q | b4q. c5e d5q g4 | c5w"},
     {"c2e g2 e3 g3 c4 g3 e3 g2 | f2 c3 a3 c4 f4 c4 a3 c3 | g2 d3 b3 d4 f4 d4 b3 d3 | "
      "c2 g2 e3 g3 c4h"}},
    {"a march",
     4,
     112,
     {"c5+e5+g5q c5+e5+g5e. c5+e5+g5s d5+f5+a5q c5+e5+g5 | b4+d5+f5q. g4e c5+e5h | "
      "a4+c5+f5q a4+c5+f5e. g4+c5+e5s g4+b4+d5q g4+b4+f5 | e4+g4+c5h rh"},
     {"c2+c3q g2+g3 f2+f3 c2+c3 | g2+d3+bb3h c2+c3h | f2+f3q f2+f3 g2+g3 g2+g3 | c2+g2+c3h rh"}},
    {"both hands in octaves",
     4,
     100,
     {"c4e d4 e4 f4 g4 a4 b4 c5 | d5q b4 g4h | a4e f4 d4 c5 b4 g4 f4 d4 | c4w"},
     {"c3e d3 e3 f3 g3 a3 b3 c4 | d4q b3 g3h | a3e f3 d3 c4 b3 g3 f3 d3 | c3w"}},
    {"a tune below repeated chords",
     4,
     90,
     {"e4+g4+c5e e4+g4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 | "
      "f4+a4+c5 f4+a4+c5 f4+a4+c5 f4+a4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 e4+g4+c5 | "
      "f4+a4 f4+a4 f4+a4 f4+a4 f4+b4 f4+b4 f4+b4 f4+b4 | e4+g4+c5w"},
     {"c3q. d3e e3q g3 | a3h g3 | f3q. e3e d3q g3 | c3w"}},
    {"a jig",
     3,
     165,
     {"g5e f5 e5 d5 e5 f5 | g5q g4e g4q. | a4e b4 c5 d5 e5 f5 | e5q. c5q."},
     {"c3q. g3 | c3+e3 c3+e3 | f3 g3 | c3q. e3"}},
    {"a lullaby with the hands side by side",
     4,
     66,
     {"e4q d4 c4 d4 | e4 e4 e4h | d4q d4 f4h | e4w"},
     {"g3h f3 | g3w | b3h g3 | c4h c3"}},
    {"a boogie",
     4,
     130,
     {"re e4+g4+c5 rq re e4+g4+c5 rq | c5e d#5 e5 g5 e5q c5 | re f4+a4+c5 rq re f4+a4+d5 rq | "
      "e5e c5 a4 g4 c5h"},
     {"c2e c3 e2 e3 g2 g3 a2 a3 | bb2 bb3 a2 a3 g2 g3 e2 e3 | f2 f3 a2 a3 c3 c4 d3 d4 | "
      "c3 c4 g2 g3 c2h"}},
    {"scales that part",
     4,
     90,
     {"e4s f4 g4 a4 b4 c5 d5 e5 f5 g5 a5 b5 c6 d6 e6 f6 | e6 d6 c6 b5 a5 g5 f5 e5 d5 c5 b4 a4 g4 "
      "f4 e4 d4 | "
      "e4+g4+c5w"},
     {"c4s b3 a3 g3 f3 e3 d3 c3 b2 a2 g2 f2 e2 d2 c2 b1 | c2 d2 e2 f2 g2 a2 b2 c3 d3 e3 f3 g3 a3 "
      "b3 c4 b3 | "
      "c3+g3w"}},
    {"a melody with a second voice under it",
     4,
     76,
     {"c5h d5 | e5q. f5e d5h | c5h b4 | c5w",
      "e4e f4 g4 f4 g4 a4 b4 g4 | c5 b4 a4 g4 f4 g4 a4 b4 | e4 f4 g4 e4 d4 e4 f4 d4 | e4w"},
     {"c3w | a3h d3 | g3 g2 | c3w"}},
    {"a habanera",
     2,
     66,
     {"d5e c#5e3 d5 c#5 c5e | b4 b4s bb4 a4q | g#4e g4e3 a4 g4 f4e | e4 f4s g4 f4q"},
     {"d3e. a3s f4e a3 | d3e. a3s f4e a3 | c#3e. a3s e4e a3 | d3e. a3s f4e a3"}},
};

#pragma once

#include "core/text/text.h"

#include <cstdint>

// What a teacher asks for when a worksheet is made from a score of the library.
struct WorksheetRequest {
    int questions = 0;
    bool keepsSourceBox = false; // the music that the questions are about, in the first bar
    String fileName;             // of the score, without its extension
    int32_t paperCode = 0;       // a printer's

    // Headers of the copies.
    bool datesStudents = false;
    bool datesTeacher = false;
    bool asksForName = false; // students write it there
    // Notes for the teacher.
    bool notesDifficulty = false;
    bool notesCompletion = false;
    bool notesTeacher = false;
    bool notesGroup = false;
};

enum class WorksheetCopy { Students, Teacher };

#pragma once

#include "core/text/text.h"

#include "score/music_summary.h"

class Music;
struct WorksheetRequest;
enum class WorksheetCopy;

// The texts around the questions of a worksheet. All without undo.

// Title, date, instructions and what else the headers say, and notes for the teacher.
void AddWorksheetTexts(Music& music, const WorksheetRequest& request, WorksheetCopy copy);
// Of a blank sheet: the date, and a line for the student's name.
void AddTemplateTexts(Music& music, const WorksheetRequest& request);
// Room above the first system for all of them.
void MakeRoomForTexts(Music& music, const WorksheetRequest& request, WorksheetCopy copy);
// A title that is too wide for its page gets smaller.
void FitTitle(Music& music);

// "at the computer, on paper"; "teacher takes part"; "one student, small group"
String CompletionText(const MusicSummary::Worksheet& sheet);
String TeacherText(const MusicSummary::Worksheet& sheet);
String GroupText(const MusicSummary::Worksheet& sheet);
// "Work: at the computer, on paper"
String CompletionSummaryText(bool atComputer, bool onPaper, bool performed);
// "For: one student, small group"
String GroupSummaryText(bool anySize, bool limitedSize, bool individual);

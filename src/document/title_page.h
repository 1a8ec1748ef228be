#pragma once

class EditContext;
class Score;

// A first page without music, for a title. The music begins on the next one and is counted as
// before. False for a score without staves.
bool AddTitlePage(Score& score, const EditContext& edit);

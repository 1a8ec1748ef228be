#pragma once

#include "score/playback/music_keyword.h"

class EditContext;

// Edits of a score's playback dictionary that can be undone.
void InsertKeyword(KeywordList& list, int position, std::unique_ptr<Keyword> keyword,
                   const EditContext& edit);
void RemoveKeyword(KeywordList& list, int position, const EditContext& edit);

void ReplaceKeywords(KeywordList& list, KeywordList words, const EditContext& edit);

// Takes over the words of another score: words with the same text are the same.
void MergeKeywords(KeywordList& list, const KeywordList& source, bool replace,
                   const EditContext& edit);

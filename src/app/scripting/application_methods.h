#pragma once

class Score;
class ScoreView;
class String;
class VellomarMainWindow;
class skRValue;
class skRValueArray;

// What scripts can call of the program's object, by topic. Each answers false for names of others,
// a wrong number of arguments, and what cannot be done now.

bool CallScoreMethod(const String& name, VellomarMainWindow& window, const skRValueArray& arguments,
                     skRValue& result);
// The view in front, if there is one.
bool CallViewMethod(const String& name, ScoreView* view, const skRValueArray& arguments,
                    skRValue& result);
bool CallDialogMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result);
bool CallWindowMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result);
bool CallColourMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result);

// A score as scripts see it: as the view in front shows it.
skRValue MakeScoreObject(const VellomarMainWindow& window, Score& score);

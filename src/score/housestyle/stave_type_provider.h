#pragma once

class EditContext;
class HouseStyle;
class StaveType;
class String;

// By the name that an instrument has for it. Scores that were begun before there was such a type
// get it with their first stave of it.
StaveType* ProvideStaveType(HouseStyle& house, const String& name, const EditContext& edit);

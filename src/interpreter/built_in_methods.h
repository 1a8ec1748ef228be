#pragma once

class String;
class skRValue;
class skRValueArray;

// The methods that every object answers, even "null". False for other names and a wrong number of
// arguments.
bool CallCommonMethod(const String& name, const skRValueArray& arguments, skRValue& result);

// The methods that all objects of the program answer beside them.
bool CallBuiltInMethod(const String& name, const skRValueArray& arguments, skRValue& result);

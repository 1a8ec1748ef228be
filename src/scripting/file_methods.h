#pragma once

class String;
class skRValue;
class skRValueArray;

// What the program's object does with files for scripts: text files as data arrays of their lines,
// and files and folders as objects. False for other names and a wrong number of arguments. Writing
// answers whether it reached the disk.
bool CallFileMethod(const String& name, const skRValueArray& arguments, skRValue& result);

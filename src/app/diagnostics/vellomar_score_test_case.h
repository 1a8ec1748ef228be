#pragma once

#include "core/text/text.h"

#include <cppunit/TestCase.h>

class Music;
class VellomarMainWindow;

// The check that a score carries in itself: a system text "@TEST" and the code behind it, a method
// of the program's own object. Its answer True closes the score again, unsaved.
class VellomarScoreTestCase : public CppUnit::TestCase {
public:
    VellomarScoreTestCase(VellomarMainWindow& window, const String& path, bool closesAfterwards);

    void runTest() override;

private:
    VellomarMainWindow& window_;
    const String path_;
    const bool closesAfterwards_;
};

// Empty when the score has no check.
String FindTestHeader(const Music& music);

#pragma once

#include <cppunit/TestFixture.h>
#include <cppunit/extensions/HelperMacros.h>

// What the editor reads in XF MIDI files.

class XFChordTableTest : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(XFChordTableTest);
    CPPUNIT_TEST(TestFindChordRoot);
    CPPUNIT_TEST_SUITE_END();

    void TestFindChordRoot();
};

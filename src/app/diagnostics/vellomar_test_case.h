#pragma once

#include <cppunit/TestFixture.h>
#include <cppunit/extensions/HelperMacros.h>

// The running program and the data that it has loaded.
class VellomarTestCase : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(VellomarTestCase);
    CPPUNIT_TEST(TestApplication);
    CPPUNIT_TEST(CheckDefaultInstrumentSounds);
    CPPUNIT_TEST(CheckStaveTypes);
    CPPUNIT_TEST_SUITE_END();

    void TestApplication();
    // Every sound set knows a sound for each instrument, and names no others.
    void CheckDefaultInstrumentSounds();
    // Every manuscript paper has the stave types that instruments want.
    void CheckStaveTypes();
};

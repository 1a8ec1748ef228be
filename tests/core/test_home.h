#pragma once

#include <cstdlib>

// Tests that store things include this: no test may touch the home of whoever runs it by hand.
inline const int kTestHomeIsSet = setenv("VELLOMAR_HOME", "/tmp/vellomar-test-home", 0);

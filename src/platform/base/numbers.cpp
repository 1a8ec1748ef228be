/*
 * Holds integer scaling with rounding and the floating-point control calls, which translate
 * between _EM_ masks and the exception bits of fenv.
 */
#include "platform/base.h"

#include <cfenv>
#include <cstdlib>

int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0) return -1;
    const int64_t product = int64_t{number} * numerator;
    const int64_t divisor = denominator;
    // Rounds on absolute values and puts the sign back afterwards, so halves go away from zero: -7
    // * 1 / 2 gives (7 + 1) / 2 = 4, then -4.
    const int64_t size = (std::llabs(product) + std::llabs(divisor) / 2) / std::llabs(divisor);
    const int64_t result = (product < 0) != (divisor < 0) ? -size : size;
    return result == static_cast<int>(result) ? static_cast<int>(result) : -1;
}

namespace {

struct ExceptionBit {
    unsigned mask;
    int native;
};

constexpr ExceptionBit kExceptionBits[] = {
    {_EM_INEXACT, FE_INEXACT},      {_EM_UNDERFLOW, FE_UNDERFLOW}, {_EM_OVERFLOW, FE_OVERFLOW},
    {_EM_ZERODIVIDE, FE_DIVBYZERO}, {_EM_INVALID, FE_INVALID},
};

} // namespace

unsigned _control87(unsigned value, unsigned mask) {
    unsigned word = _EM_DENORMAL; // stays masked
    for (const ExceptionBit& bit : kExceptionBits) {
        // A set _EM_ bit means the exception is masked, so it disables the trap. Bits outside mask
        // stay as they are, and a mask of 0 only reads the state.
        if (mask & bit.mask)
            value& bit.mask ? fedisableexcept(bit.native) : feenableexcept(bit.native);
        // Read back after the change, so the word returned is the new state.
        if (!(fegetexcept() & bit.native)) word |= bit.mask;
    }
    return word;
}

void _fpreset() {
    fesetenv(FE_DFL_ENV);
}

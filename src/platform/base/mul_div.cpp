/*
 * Scales an integer by a fraction in 64 bits, giving -1 for a zero denominator or a result outside
 * int.
 */
#include "platform/base.h"

#include <cstdlib>

int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0) return -1;
    const int64_t product = int64_t{number} * numerator;
    const int64_t divisor = denominator;
    // Half the divisor rounds to nearest: 7 * 3 / 2 gives (21 + 1) / 2 = 11.
    const int64_t size = (std::llabs(product) + std::llabs(divisor) / 2) / std::llabs(divisor);
    const int64_t result = (product < 0) != (divisor < 0) ? -size : size;
    return result == static_cast<int>(result) ? static_cast<int>(result) : -1;
}

#pragma once

#include <cmath>

// A point or a direction in the plane.
struct Vector2 {
    double x = 0;
    double y = 0;

    Vector2& operator+=(const Vector2& other) {
        x += other.x;
        y += other.y;
        return *this;
    }
    Vector2& operator*=(double factor) {
        x *= factor;
        y *= factor;
        return *this;
    }
    double Dot(const Vector2& other) const { return x * other.x + y * other.y; }
    double Length() const { return std::sqrt(x * x + y * y); }
    Vector2 Perpendicular() const { return {y, -x}; }
    // Answers the old length. A vector that is not longer than the threshold stays as it is, and
    // the answer is 0.
    double Normalize(double threshold) {
        const double length = Length();
        if (!(length > threshold)) return 0;
        *this *= 1 / length;
        return length;
    }

    bool operator==(const Vector2&) const = default;
};

inline Vector2 operator+(Vector2 a, const Vector2& b) {
    return a += b;
}
inline Vector2 operator-(const Vector2& a, const Vector2& b) {
    return {a.x - b.x, a.y - b.y};
}
inline Vector2 operator*(Vector2 vector, double factor) {
    return vector *= factor;
}
inline Vector2 operator*(double factor, Vector2 vector) {
    return vector *= factor;
}

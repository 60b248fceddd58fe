#pragma once

#include <immintrin.h>

/// Trigonometry whose results are the same on every machine, to the last bit, and faster than the runtime's.
/// Arguments are radians unless the name says degrees.
namespace MATH
{
/// Four sines or cosines at once.
__m128 SinPacked(__m128 angles);
__m128 CosPacked(__m128 angles);

float Sin(float angle);
float Cos(float angle);
float Tan(float angle);
void SinCos(float angle, float& sine, float& cosine);

double Sin(double angle);
double Cos(double angle);
double Tan(double angle);

/// Exactly 0 at ±180 and ±360.
double SinDeg(double degrees);
float SinDeg(float degrees);

/// Exactly 0 at ±90 and ±270.
double CosDeg(double degrees);
float CosDeg(float degrees);

double TanDeg(double degrees);

/// Arguments that rounding has pushed beyond ±1 count as ±1.
float AcosClamped(float x);
double AcosClamped(double x);
float AsinClamped(float x);

/// Exactly 0 or π within the tolerance of ±1.
float AcosTol(float x, float tolerance);
double AcosTol(double x, double tolerance);

/// With y = 0 the sign of y doesn't count, unless x is 0 too.
float Atan2(float y, float x);
double Atan2(double y, double x);

/// Also true for -0.
bool SignBit(float x);
bool SignBit(double x);
} // namespace MATH

namespace cadcam
{
/// The remainder of x in [0, divisor); x itself when the divisor is 0.
template <class T>
T FlooredRemainder(T x, T divisor);
} // namespace cadcam

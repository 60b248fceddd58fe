/*
 * Computes sines, cosines and tangents by reducing the angle to a small rest near 0, evaluating a
 * polynomial there and restoring sign and quadrant from the number of steps taken away. The float
 * functions do this in four SSE lanes, and the scalar ones use the lowest lane of the same code.
 * The double functions reduce by multiples of π or π/2 and share one sine polynomial, apart from
 * the tangent, which has its own. The inverse functions settle limits and axes themselves and
 * leave the rest to the runtime.
 */
#include "qdverifiermath/MATH.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace MATH
{
namespace
{
constexpr double kRadiansPerDegree = 0.017453292519943295;

/// An angle brought into the octant next to 0: the rest r, its square, and the number of the octant.
struct ReducedAngles
{
    __m128 r;
    __m128 square;
    __m128i octant;
};

ReducedAngles Reduce(__m128 angles)
{
    // Works on the absolute value: the cosine is even, and SineOf puts the sign back.
    const __m128 x = _mm_andnot_ps(_mm_set1_ps(-0.0f), angles);
    __m128i j = _mm_cvttps_epi32(_mm_mul_ps(x, _mm_set1_ps(1.2732394933700562f)));
    // Rounds odd octants up to the next even one, so that the rest lies within about ±π/4. An
    // angle of 1 gives 1.27, octant 1, then 2, and the rest 1 - π/2 = -0.571.
    j = _mm_andnot_si128(_mm_set1_epi32(1), _mm_add_epi32(j, _mm_set1_epi32(1)));
    const __m128 y = _mm_cvtepi32_ps(j);

    // A quarter of π in three parts, so that nothing is lost when multiples of it are taken away.
    __m128 r = _mm_add_ps(x, _mm_mul_ps(y, _mm_set1_ps(-0.78515625f)));
    // The largest part went first: 0.78515625 is 201/256, so its product with an octant number of
    // up to 16 bits is exact in float.
    r = _mm_add_ps(r, _mm_mul_ps(y, _mm_set1_ps(-0.00024187564849853516f)));
    r = _mm_add_ps(r, _mm_mul_ps(y, _mm_set1_ps(-3.774895063202166e-08f)));
    return {r, _mm_mul_ps(r, r), j};
}

__m128 CosinePolynomial(const ReducedAngles& a)
{
    __m128 p = _mm_mul_ps(_mm_set1_ps(2.44331567955669e-05f), a.square);
    p = _mm_mul_ps(_mm_add_ps(p, _mm_set1_ps(-0.0013887316454201937f)), a.square);
    p = _mm_mul_ps(_mm_mul_ps(_mm_add_ps(p, _mm_set1_ps(0.04166664555668831f)), a.square), a.square);
    // The 1 is added last, after the small terms have been summed among themselves. Another order
    // would change the last bits of the result.
    return _mm_add_ps(_mm_sub_ps(p, _mm_mul_ps(_mm_set1_ps(0.5f), a.square)), _mm_set1_ps(1.0f));
}

__m128 SinePolynomial(const ReducedAngles& a)
{
    __m128 p = _mm_mul_ps(_mm_set1_ps(-0.00019515295571181923f), a.square);
    p = _mm_mul_ps(_mm_add_ps(p, _mm_set1_ps(0.008332161232829094f)), a.square);
    p = _mm_mul_ps(_mm_add_ps(p, _mm_set1_ps(-0.16666655242443085f)), a.square);
    return _mm_add_ps(_mm_mul_ps(p, a.r), a.r);
}

/// Takes the sine polynomial where bit 1 of the octant is clear, else the cosine polynomial.
__m128 Select(__m128i octant, __m128 sine, __m128 cosine)
{
    const __m128i isClear = _mm_cmpeq_epi32(_mm_and_si128(octant, _mm_set1_epi32(2)), _mm_setzero_si128());
    const __m128 mask = _mm_castsi128_ps(isClear);
    return _mm_or_ps(_mm_and_ps(mask, sine), _mm_andnot_ps(mask, cosine));
}

/// Bit 2 of the octant, as the sign bit of a float.
__m128 SignOf(__m128i octant)
{
    // Shifting by 29 moves bit 2 to bit 31.
    return _mm_castsi128_ps(_mm_slli_epi32(_mm_and_si128(octant, _mm_set1_epi32(4)), 29));
}

__m128 SineOf(__m128 angles, const ReducedAngles& a, __m128 sine, __m128 cosine)
{
    // The sine is odd, so the sign of the angle and that of the half turn cancel when both are
    // set.
    const __m128 sign = _mm_xor_ps(_mm_and_ps(angles, _mm_set1_ps(-0.0f)), SignOf(a.octant));
    return _mm_xor_ps(Select(a.octant, sine, cosine), sign);
}

__m128 CosineOf(const ReducedAngles& a, __m128 sine, __m128 cosine)
{
    // Two octants back is a quarter turn, and sin(x - π/2) = -cos(x), hence the inverted bits for
    // the sign. Octant 0 becomes -2, which selects the cosine polynomial with a positive sign.
    const __m128i octant = _mm_sub_epi32(a.octant, _mm_set1_epi32(2));
    const __m128 sign = SignOf(_mm_xor_si128(octant, _mm_set1_epi32(-1)));
    return _mm_xor_ps(Select(octant, sine, cosine), sign);
}

template <std::size_t N>
double Polynomial(const std::array<double, N>& coefficients, double x)
{
    // Horner's scheme, highest power first: 2, 3, 4 at x = 10 gives 2, 23, 234.
    double value = coefficients[0];
    for (std::size_t i = 1; i < N; ++i)
        value = value * x + coefficients[i];
    return value;
}

/// Takes a multiple of a constant away that is given in four parts, so that nothing is lost.
double Subtract(double x, double multiple, const std::array<double, 4>& parts)
{
    // The parts must run from the largest to the smallest, so that the small ones still count
    // against an already small rest.
    for (const double part : parts)
        x -= multiple * part;
    return x;
}

constexpr std::array kPi{3.141592651605606, 1.9841871548575973e-09, 4.5034835412693156e-18, 7.0431197303664e-27};
constexpr std::array kHalfPi{1.570796325802803, 9.920935774287987e-10, 2.2517417706346578e-18, 3.5215598651832e-27};

double SineOfReduced(double r)
{
    // Holds for r within about ±π/2, which is what the reductions in Sin and Cos deliver.
    constexpr std::array kCoefficients{-7.972559550090379e-18, 2.810099727108632e-15, -7.647122191181588e-13,
        1.605904306056645e-10, -2.5052108376350205e-08, 2.7557319223919875e-06, -0.00019841269841269616,
        0.00833333333333333, -0.16666666666666666};
    const double square = r * r;
    return Polynomial(kCoefficients, square) * square * r + r;
}

/// The low bits of a whole number of any size.
std::int32_t LowBits(double whole)
{
    return _mm_cvttsd_si32(_mm_set_sd(whole));
}

template <class T>
T Atan2OnAxes(T y, T x)
{
    constexpr T kPiValue = std::numbers::pi_v<T>;
    if (x == 0)
    {
        // A NaN y is handed back as it is.
        if (y != 0 || std::isnan(y))
            return y > 0 ? kPiValue / 2 : y < 0 ? -kPiValue / 2 : y;
        // Both are zeros here, and their signs decide as in std::atan2: 0 or π by x, with the sign
        // of y.
        return std::copysign(std::signbit(x) ? kPiValue : T(0), y);
    }
    // A y of -0 with a negative x gives π, where std::atan2 would give -π.
    if (y == 0)
        return x > 0 ? T(0) : kPiValue;
    return std::atan2(y, x);
}

template <class T>
T AcosWithin(T x, T tolerance)
{
    // With a tolerance of 0.01, 0.995 gives 0 and -0.995 gives π. With 0 only values beyond ±1 are
    // caught, and NaN passes on to std::acos.
    if (x > 1 - tolerance)
        return 0;
    if (x < tolerance - 1)
        return std::numbers::pi_v<T>;
    return std::acos(x);
}
} // namespace

__m128 SinPacked(__m128 angles)
{
    const ReducedAngles a = Reduce(angles);
    return SineOf(angles, a, SinePolynomial(a), CosinePolynomial(a));
}

__m128 CosPacked(__m128 angles)
{
    const ReducedAngles a = Reduce(angles);
    return CosineOf(a, SinePolynomial(a), CosinePolynomial(a));
}

float Sin(float angle)
{
    return _mm_cvtss_f32(SinPacked(_mm_set_ss(angle)));
}

float Cos(float angle)
{
    return _mm_cvtss_f32(CosPacked(_mm_set_ss(angle)));
}

void SinCos(float angle, float& sine, float& cosine)
{
    // One reduction and one pair of polynomials serve both results, which are the same as those of
    // Sin and Cos.
    const __m128 x = _mm_set_ss(angle);
    const ReducedAngles a = Reduce(x);
    const __m128 sinePolynomial = SinePolynomial(a);
    const __m128 cosinePolynomial = CosinePolynomial(a);
    sine = _mm_cvtss_f32(SineOf(x, a, sinePolynomial, cosinePolynomial));
    cosine = _mm_cvtss_f32(CosineOf(a, sinePolynomial, cosinePolynomial));
}

float Tan(float angle)
{
    float sine;
    float cosine;
    SinCos(angle, sine, cosine);
    return sine / cosine;
}

double Sin(double angle)
{
    // The nearest multiple of π; an odd one flips the sign. For 3, q is 1 and r is -0.1416, so the
    // result is the sine of 0.1416, 0.1411.
    const double q = std::floor(angle * 0.3183098861837907 + 0.5);
    const double r = Subtract(angle, q, kPi);
    return SineOfReduced(LowBits(q) & 1 ? -r : r);
}

double Cos(double angle)
{
    // An odd number of quarter turns, so that the cosine becomes a sine of the rest, with either
    // sign. For 1, q is 1 and r is -0.5708, and the sine of 0.5708 is 0.5403.
    const double q = std::floor(angle * 0.3183098861837907) * 2 + 1;
    const double r = Subtract(angle, q, kHalfPi);
    return SineOfReduced(LowBits(q) & 2 ? r : -r);
}

double Tan(double angle)
{
    constexpr std::array kCoefficients{1.0141971851108337e-05, -2.595197915859247e-05, 5.2338808191589986e-05,
        -3.050330144339465e-05, 7.147075040842427e-05, 8.096745182801592e-05, 0.00024488493187933185,
        0.0005885051687435872, 0.0014561278892281243, 0.003592087438369066, 0.008863239443624016, 0.02186948828538464,
        0.05396825397812984, 0.13333333333312594, 0.333333333333335};
    // The nearest quarter turn, which leaves r within about ±π/4. After an odd one the tangent is
    // -1 / tan(rest), and the minus goes into r: for 2 the rest is 0.4292, and 1 / tan(-0.4292) is
    // -2.185.
    const double q = std::floor(angle * 0.6366197723675814 + 0.5);
    const bool isOdd = LowBits(q) & 1;
    const double reduced = Subtract(angle, q, kHalfPi);
    const double r = isOdd ? -reduced : reduced;
    const double square = r * r;
    const double tangent = Polynomial(kCoefficients, square) * square * r + r;
    return isOdd ? 1 / tangent : tangent;
}

double SinDeg(double degrees)
{
    // The radians of 180 degrees are only near π, so the sine would be tiny but not 0.
    return std::abs(degrees) == 180 || std::abs(degrees) == 360 ? 0 : Sin(degrees * kRadiansPerDegree);
}

double CosDeg(double degrees)
{
    return std::abs(degrees) == 90 || std::abs(degrees) == 270 ? 0 : Cos(degrees * kRadiansPerDegree);
}

float SinDeg(float degrees)
{
    return static_cast<float>(SinDeg(static_cast<double>(degrees)));
}

float CosDeg(float degrees)
{
    return static_cast<float>(CosDeg(static_cast<double>(degrees)));
}

double TanDeg(double degrees)
{
    return Tan(degrees * kRadiansPerDegree);
}

float AcosClamped(float x)
{
    return AcosWithin(x, 0.0f);
}

double AcosClamped(double x)
{
    return AcosWithin(x, 0.0);
}

float AsinClamped(float x)
{
    constexpr float kHalf = static_cast<float>(std::numbers::pi / 2);
    return x > 1 ? kHalf : x < -1 ? -kHalf : std::asin(x);
}

float AcosTol(float x, float tolerance)
{
    return AcosWithin(x, tolerance);
}

double AcosTol(double x, double tolerance)
{
    return AcosWithin(x, tolerance);
}

float Atan2(float y, float x)
{
    return Atan2OnAxes(y, x);
}

double Atan2(double y, double x)
{
    return Atan2OnAxes(y, x);
}

bool SignBit(float x)
{
    return std::signbit(x);
}

bool SignBit(double x)
{
    return std::signbit(x);
}
} // namespace MATH

namespace cadcam
{
template <class T>
T FlooredRemainder(T x, T divisor)
{
    // A value already in range comes back without any rounding.
    if (divisor == 0 || (0 < x && x < divisor))
        return x;
    // With the divisor 360, -30 gives -30 + 360 = 330. For a negative divisor the range is
    // (divisor, 0].
    const T rest = x - std::floor(x / divisor) * divisor;
    // Rounding can put the rest just outside its range, on either side.
    const bool isPositive = divisor > 0;
    // In float, -1e-9 with the divisor 360 ends up as exactly 360, which has to become 0.
    if (isPositive ? rest >= divisor : rest <= divisor)
        return 0;
    // Adding the divisor can swallow a tiny rest and yield the divisor itself, which is outside
    // the range.
    if (isPositive ? rest < 0 : rest > 0)
        return rest + divisor == divisor ? T(0) : rest + divisor;
    return rest;
}

template float FlooredRemainder(float, float);
template double FlooredRemainder(double, double);
} // namespace cadcam

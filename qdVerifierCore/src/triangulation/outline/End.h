#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"

#include <cmath>
#include <limits>

namespace Verifier::Dual::Outline
{
using Vector = cadcam::qdTPoint3d<double>; // exact enough for squares of tiny lengths
using OfStock = cadcam::qdTPoint3d<float>; // in the frame of the stock

constexpr double kSame = 0.9999; ///< the cosine between surfaces that count as one
constexpr double kFlat = 0.997;  ///< the same from one end to the next; where a floor rises into a fillet it turns more
constexpr double kRound = 0.98;  ///< the same on a round surface
constexpr double kNear = 0.02;   ///< in nail distances: what is nearer to a surface lies on it
constexpr double kStep = 0.25;   ///< the same: between parallel surfaces that are farther apart there is a step
constexpr double kBeside = 2;    ///< the same: how much higher or lower neighbouring nails may end
constexpr double kNarrow = 0.9;  ///< the same: what is narrower is left out
constexpr double kMissed = 0.97; ///< the same: what is narrower may lie between all nails
constexpr double kLargestFillet = 1.77; ///< the radius of turned ones that are left out, in nail distances
constexpr double kBeyondArc = 0.25;     ///< how far ends may lie beyond their arc, as a share of it

/// The end of a nail: where it enters or leaves the material.
struct End
{
    Vector place;
    Vector normal;
    const qdvVertexData* data;

    /// Whether this end lies on the flat surface at another one, and not on a parallel one beyond a step.
    bool IsOn(const End& other, double leastCosine, double farthest) const
    {
        return Dot(normal, other.normal) > leastCosine && std::abs(Dot(place - other.place, other.normal)) < farthest;
    }

    /// Whether both ends lie on one arc, hollow or not, whose radius is `leastRadius` or more. The chord of an arc is
    /// at right angles to the sum of the normals at its ends, but for `share` of the chord, as some ends lie beyond it.
    bool IsOnArc(const End& other, double leastRadius, double share) const
    {
        const Vector chord = other.place - place;
        const double turn = Length(other.normal - normal);
        return std::abs(Dot(chord, normal + other.normal)) < share * Length(chord) * turn &&
               Length(chord) >= leastRadius * turn;
    }

    /// How far the surface of this end reaches, straight across it, before it meets that of another end.
    double GetReach(const End& other) const
    {
        return std::abs(Dot(other.place - place, other.normal)) / Length(Cross(normal, other.normal));
    }

    /// Returns how far it is to the surface of another end, in the direction `way` out of the material. If that runs
    /// along the surface, the result is infinite, and negative if this end lies more than `near` outside.
    double GetRise(const End& other, const Vector& way, double near) const
    {
        const double slope = Dot(other.normal, way);
        const double depth = Dot(other.place - place, other.normal);
        return slope > kNear ? depth / slope : std::copysign(std::numeric_limits<double>::infinity(), near + depth);
    }
};
} // namespace Verifier::Dual::Outline

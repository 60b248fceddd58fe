#pragma once

/// The undersides of convex tool parts that stand upright: how high each lies above its lowest point, and where a
/// moving part touches the surface that it leaves.
///
/// A part on a straight way leaves, over every point beside that way, its lowest passage. Where along the way the part
/// then is, seen from the point, depends only on how far beside the way the point lies, so one contact serves a whole
/// line of nails.
namespace Verifier::SI
{
/// The underside at one distance from the axis. Its gradient is `radialSlope` times the offset from the axis.
struct qdvUnderside
{
    float height;
    float radialSlope;
};

/// The lowest passage over a line parallel to the way, `ahead` of the axis and at `height` above the part's lowest
/// point.
struct qdvContact
{
    float ahead;
    float height;
    float radialSlope; ///< of the part at the point of contact
};

/// A ball mill.
class qdvBallShape
{
public:
    explicit qdvBallShape(float radius);

    float GetRadius() const { return m_radius; }
    qdvUnderside GetUnderside(float squaredDistance) const;

    /// Chooses the slope of the way, height over horizontal length, for the operations below.
    void SetSlope(float slope);
    float GetLargestLead() const { return m_largestLead; } ///< how far from the axis contacts can be, along the way
    qdvContact GetContact(float side) const;

private:
    float m_radius;
    float m_squaredRadius;
    float m_smallestRoot; ///< keeps the steep rim's slopes finite
    float m_sine = 0;
    float m_cosine = 1;
    float m_inverseCosine = 1;
    float m_largestLead = 0;
};

/// A flat end.
class qdvDiscShape
{
public:
    explicit qdvDiscShape(float radius) : m_radius(radius), m_squaredRadius(radius * radius) {}

    float GetRadius() const { return m_radius; }
    qdvUnderside GetUnderside(float) const { return {0, 0}; }
    void SetSlope(float slope) { m_slope = slope; }
    float GetLargestLead() const { return m_slope == 0 ? 0 : m_radius; }
    qdvContact GetContact(float side) const;

private:
    float m_radius;
    float m_squaredRadius;
    float m_slope = 0;
};

/// A flat end with a rounded corner, or a lens where the rounding is centred on the axis.
class qdvCornerShape
{
public:
    /// The rounding is an arc of the corner's radius whose centre lies `centerDistance` from the axis. The flat may
    /// reach further than that and the rim less far than the arc, so that both cut some of the rounding off.
    qdvCornerShape(float centerDistance, float cornerRadius, float flatRadius, float rimRadius);

    float GetRadius() const { return m_rimRadius; }
    qdvUnderside GetUnderside(float squaredDistance) const;
    void SetSlope(float slope);
    float GetLargestLead() const { return m_largestLead; }
    qdvContact GetContact(float side) const;

private:
    float FindContactSine(float side) const;
    float GetHeight(float sine) const;

    float m_centerDistance;
    float m_cornerRadius;
    float m_flatRadius;
    float m_rimRadius;
    float m_flatSine; ///< of the angle where the rounding begins
    float m_rimSine;
    float m_flatCosine;
    float m_slope = 0;
    float m_sine = 0; ///< of the slope's size
    float m_largestLead = 0;
};

/// A cone that widens upwards from a flat.
class qdvConeShape
{
public:
    qdvConeShape(float flatRadius, float topRadius, float height);

    float GetRadius() const { return m_topRadius; }
    qdvUnderside GetUnderside(float squaredDistance) const;
    void SetSlope(float slope) { m_slope = slope; }
    float GetLargestLead() const { return m_slope == 0 ? 0 : m_topRadius; }
    qdvContact GetContact(float side) const;

private:
    float m_flatRadius;
    float m_topRadius;
    float m_steepness; ///< height over radius
    float m_slope = 0;
};
} // namespace Verifier::SI

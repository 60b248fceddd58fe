#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/qd2dPolyLine.h"
#include "qdVerifierCore/src/engagement/qdvAngleSet.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <optional>
#include <vector>

namespace cadcam
{
template <class T>
class qd2dContour;
}

namespace Verifier
{
/// The surface of a round tool element. It consists of bands, one for each short piece of the profile, and each band
/// remembers at which angles around the axis it met material.
///
/// Points and directions are in the tool's frame: z along the axis, from the tip; the tool moves towards +x.
class qdvToolSurface
{
public:
    using Vector = cadcam::qdTPoint3d<float>;
    using Profile = misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>;
    using AngleIntervals = std::vector<qdvAngleSet::Ranges>; ///< of every band

    /// The profile has its radii in x and its heights in y. No two neighbouring contacts lie further apart than the
    /// resolution, so a contact stands for a patch of that size.
    qdvToolSurface(const cadcam::qd2dContour<double>& profile, float resolution);

    /// A place where the tool took material.
    struct Probe
    {
        Vector point;
        Vector motion; ///< of the tool there, of length 1; none when it stood still
        float reach;   ///< how far the surface may be away

        /// When it isn't 0, only surfaces count that stand about along it.
        Vector along;
    };

    /// Angles count from the direction of motion to its left.
    struct Contact
    {
        float angle;
        float radius;
        float height;
    };

    /// Marks where the surface moves into the material at that place; none when it doesn't.
    std::optional<Contact> Touch(const Probe& probe);
    void Clear();

    float GetTouchedArea() const;
    AngleIntervals GetTouchedAngles() const;

    /// The ends of the bands.
    const Profile& GetProfile() const { return m_profile; }
    std::size_t GetBandCount() const { return m_bands.size(); }

    /// The chords of the profile's arcs stay within it.
    float GetDeviation() const { return m_deviation; }

private:
    using Point = cadcam::qdTPoint2d<float>;
    struct Band
    {
        Point start;
        Point end;
        Point normal; ///< out of the tool
        qdvAngleSet touched;

        float GetLength() const { return Length(end - start); }
        Point FindNearestPoint(const Point& point) const;
    };

    float m_resolution;
    float m_deviation = 0;
    float m_largestRadius = 0;
    Profile m_profile;
    std::vector<Band> m_bands;
};
} // namespace Verifier

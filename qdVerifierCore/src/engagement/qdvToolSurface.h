#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/Declarations.h"
#include "geometry2d/qd2dPolyLine.h"
#include "qdVerifierCore/src/engagement/qdvAngleSet.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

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

    /// Where a band was touched, from its right to its left.
    struct TouchedAngles
    {
        std::size_t band;
        float from;
        float to;
    };

    /// The profile has its radii in x and its heights in y. No two neighbouring contacts lie further apart than the
    /// resolution, so a contact stands for a patch of that size. Points within the tolerance count as on the surface.
    qdvToolSurface(const cadcam::qd2dContour<double>& profile, float resolution, float tolerance);

    /// A place on the surface. Angles count from the direction of motion to its left.
    struct Contact
    {
        float angle;
        float radius;
        float height;
        float left; ///< how far to the left of the axis
    };

    /// Marks where the surface touches a point of the material, if it moves into it there; none when it doesn't. The
    /// motion has the length 1, or 0 for a tool that stands still.
    std::optional<Contact> Touch(const Vector& point, const Vector& motion);

    /// A straight line on the surface, along the profile.
    struct Line
    {
        Contact GetContact(float share) const
        {
            const cadcam::qdTPoint2d<float> place = start + (end - start) * share;
            return {angle, place.x, place.y, outwards.y * place.x};
        }
        Vector GetPoint(const cadcam::qdTPoint2d<float>& place) const
        {
            return {outwards.x * place.x, outwards.y * place.x, place.y};
        }

        float angle;
        cadcam::qdTPoint2d<float> outwards;
        cadcam::qdTPoint2d<float> start; ///< radius and height
        cadcam::qdTPoint2d<float> end;
        Vector normal;
    };

    /// Asks for lines all over the surface below a height, where it is steep, and marks what meets material. The lines
    /// cross several bands where these run nearly straight, and as far as they are no longer than wanted. The answer is
    /// from which share of a line to which one the surface meets material; backwards when it doesn't.
    template <class FindMaterial>
    void TouchWalls(const FindMaterial& findMaterial, const Vector& up, float highest, float longest);

    /// Whether a surface moves into what lies before it.
    static bool IsMovingOut(const Vector& normal, const Vector& motion)
    {
        constexpr float kSlowest = 0.001f;
        return Dot(normal, motion) > kSlowest || motion == Vector();
    }

    void Clear();

    /// Appends what was touched, band by band, and returns its area.
    float GetTouched(std::vector<TouchedAngles>& angles) const;

    /// The ends of the bands.
    const Profile& GetProfile() const { return m_profile; }

private:
    using Point = cadcam::qdTPoint2d<float>;
    struct Band
    {
        Band(const Point& from, const Point& to);

        Point GetMiddle() const { return (start + end) / 2.0f; }
        Vector GetNormal(const Point& outwards) const
        {
            return {outwards.x * direction.y, outwards.y * direction.y, -direction.x};
        }
        Point FindNearestPoint(const Point& point) const
        {
            return start + direction * std::clamp(Dot(point - start, direction), 0.0f, length);
        }

        Point start;
        Point end;
        Point direction; ///< the tool is on its left
        float length;
        qdvAngleSet touched;
    };

    /// Whether the surface from one band to another strays from a line by less than nails can tell.
    bool IsStraight(const Band& first, const Band& last) const;

    /// Of a patch at that distance from the axis.
    float GetPatchWidth(float radius) const;

    /// The sum of radius and height grows all along most profiles, so few bands share a row.
    std::size_t GetRow(float radiusAndHeight) const;

    float m_resolution;
    float m_reach; ///< the tolerance, but not less than the chords of the profile stray from its arcs
    Profile m_profile;
    std::vector<Band> m_bands;
    float m_lowest = 0;
    std::vector<std::pair<std::size_t, std::size_t>> m_rows; ///< from where to where are bands that a point can touch
};

template <class FindMaterial>
void qdvToolSurface::TouchWalls(const FindMaterial& findMaterial, const Vector& up, float highest, float longest)
{
    constexpr float kSteepest = 0.5f; // how far the normal may point up or down
    constexpr std::pair<float, float> kNone{1, 0};
    for (auto first = m_bands.begin(), next = first; first != m_bands.end(); first = next)
    {
        ++next;
        if (std::min(first->start.y, first->end.y) > highest)
            continue;
        while (next != m_bands.end() && IsStraight(*first, *next) && std::min(next->start.y, next->end.y) <= highest &&
               Length(next->end - first->start) <= longest)
            ++next;
        const Band line(first->start, std::prev(next)->end);
        const float alongAxis = std::abs(line.direction.x * up.z);
        const float around = std::abs(line.direction.y) * std::hypot(up.x, up.y);
        if (alongAxis - around > kSteepest)
            continue;
        const float width = GetPatchWidth(std::max(line.start.x, line.end.x));
        const int patches = static_cast<int>(std::ceil(qdvAngleSet::kFullTurn / width));
        const float turn = qdvAngleSet::kFullTurn / static_cast<float>(patches);
        const Point step{std::cos(turn), std::sin(turn)};
        Point outwards{std::cos(turn / 2), std::sin(turn / 2)};
        std::pair<float, float> material = kNone;
        for (int i = 0, from = 0; i <= patches; ++i)
        {
            const float angle = (static_cast<float>(i) + 0.5f) * turn;
            const Vector normal = line.GetNormal(outwards);
            const bool isWall = i < patches && std::abs(Dot(normal, up)) <= kSteepest;
            const auto found = isWall ? findMaterial({angle, outwards, line.start, line.end, normal}) : kNone;
            outwards = {outwards.x * step.x - outwards.y * step.y, outwards.x * step.y + outwards.y * step.x};
            if (found == material)
                continue;
            for (auto band = first; material != kNone && band != next; ++band)
            {
                const float start = Dot(band->start - line.start, line.direction);
                const float end = Dot(band->end - line.start, line.direction);
                const float touched =
                    std::min(end, material.second * line.length) - std::max(start, material.first * line.length);
                if (touched > 0)
                    band->touched.Add(static_cast<float>(from + i) * turn / 2, static_cast<float>(i - from) * turn,
                        touched / (end - start));
            }
            material = found;
            from = i;
        }
    }
}
} // namespace Verifier

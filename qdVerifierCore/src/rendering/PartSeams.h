#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <vector>

namespace Verifier
{
/// Fills the gaps where the picture of a stock meets those of its finer parts, and these each other. Region 0 is the
/// whole stock; each part is the next region and lies over those before it.
class PartSeams
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    struct Part
    {
        AlignedBox box;
        float precision; ///< so near to the sides of the box its surface ends
    };

    /// A side of a triangle that has no partner, at the border to other regions.
    struct Side
    {
        PictureVertex from;
        PictureVertex to;
        int axis;    ///< across the border
        float place; ///< of the border on it
    };
    using Rim = std::vector<Side>;

    /// The precision is that of the whole stock.
    PartSeams(std::vector<Part> parts, float precision);

    /// Of a piece of the picture of a region.
    Rim FindRim(const Picture& picture, std::int32_t region) const;

    /// The triangles that close the surface. They look like what is beside them. `rims` are those of all pieces, by
    /// region.
    Picture Fill(std::vector<Rim> rims) const;

    /// Whether a triangle of a seam is so narrow that it only joins two pictures of the same surface: that of the whole
    /// stock may be wrong by the distance of two nails.
    bool IsNarrow(const Picture::value_type& triangle) const;

private:
    using Point = cadcam::qdTPoint3d<float>;

    struct Border;
    using Borders = std::map<std::array<std::int32_t, 3>, Border>; ///< by the axis across and the regions beside it

    bool FindBorder(Side& side, std::int32_t region, std::int32_t part) const;
    std::int32_t FindRegion(const Point& place) const;
    void Add(const Side& side, std::int32_t region, Borders& borders) const;

    std::vector<Part> m_parts;
    float m_coarsest;                                   ///< precision
    float m_finest = std::numeric_limits<float>::max(); ///< precision
    std::array<std::vector<float>, 3> m_planes;         ///< of the sides of all boxes, by axis
};
} // namespace Verifier

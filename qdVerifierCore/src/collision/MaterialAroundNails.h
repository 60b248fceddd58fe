#pragma once

#include "qdVerifierCore/src/collision/EdgeFinder.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// What the stock is between its nails: the material of each goes half way to the nails beside it and meets theirs
/// there. Towards those without any it goes as far, or to the border of the workspace; unless nails run across, too,
/// and show where it ends.
class MaterialAroundNails
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// All that lies between some points of the stock. It may be flat, a line or a point.
    class ConvexBody
    {
    public:
        void Add(const Point& corner) { m_corners[m_count++] = corner; }
        std::span<const Point> GetCorners() const { return std::span(m_corners).first(m_count); }

    private:
        std::array<Point, 12> m_corners;
        std::size_t m_count = 0;
    };

    explicit MaterialAroundNails(const qdvExtFieldWorkpiece& stock) : m_stock(stock), m_edgeFinder(stock) {}

    /// The stretch of material that begins with that point of the nail in the column and row.
    static ConvexBody GetStretch(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry);

    /// Appends what lies around that stretch, at most so many nail distances away.
    static constexpr float kFarthest = 2;
    void Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry,
        std::vector<ConvexBody>& bodies) const;

private:
    struct Stretch
    {
        float low;
        float high;
    };

    /// How far the material of a line's nails goes to one side, and which line shows it there.
    struct Border
    {
        float place;
        std::int32_t line;
    };

    static std::optional<Stretch> FindBeside(
        const qdvListSurface& board, std::int32_t column, std::int32_t row, const Stretch& stretch);
    Border FindBorder(std::uint32_t axis, const qdvListSurface::Scaling& lines, std::int32_t line, int side) const;
    void MatchEnds(std::span<std::optional<Stretch>, 4> stretches, float spacing) const;
    void AddQuarter(const qdvListSurface& board, std::int32_t column, std::int32_t row, const Stretch& stretch,
        int across, int along, std::vector<ConvexBody>& bodies) const;

    const qdvExtFieldWorkpiece& m_stock;
    EdgeFinder m_edgeFinder;
};
} // namespace Verifier

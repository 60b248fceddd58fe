#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include "qdVerifierCore/SolidIntersection/src/GridRows.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

class SurfaceDataFinder : public qdvWorkpieceConstVisitor
{
public:
    SurfaceDataFinder(const Point& place, const Point& normal) : m_place(place), m_normal(normal) {}

    void Visit(const qdvFieldWorkpiece& workpiece) override
    {
        const qdvHeightField2d& field = workpiece.GetHeightField();
        if (IsWall(m_normal))
            return IsOnSide(field.GetAxisX(), m_place.x) || IsOnSide(field.GetAxisY(), m_place.y) ? LookAtSide(field)
                                                                                                  : LookAtWall(field);
        result = field.GetVertexData(field.GetIndex(
            SI::FindNearestLine(field.GetAxisX(), m_place.x), SI::FindNearestLine(field.GetAxisY(), m_place.y)));
    }

    /// Looks along the nails that meet the surface most steeply. Beside an edge they may miss it, while others don't.
    void Visit(const qdvExtFieldWorkpiece& workpiece) override
    {
        const auto getSteepness = [this](const qdvListSurface& board)
        { return std::abs(m_normal[static_cast<int>(board.GetDirection())]); };
        const qdvListSurface& steepest = *std::ranges::max_element(workpiece.GetSurfaces(), {}, getSteepness);
        if (!workpiece.Is3Ortho() && StepOverWall(steepest.GetFirstAxis(), steepest.GetSecondAxis()))
        {
            if (IsOnGrid(steepest.GetFirstAxis(), m_place.x) && IsOnGrid(steepest.GetSecondAxis(), m_place.y))
                LookAlongNearestNail(steepest);
            return;
        }
        if (LookAlongNearestNail(steepest) || LookAlongNailsAround(steepest) || !workpiece.Is3Ortho())
            return;
        for (const qdvListSurface& board : workpiece.GetSurfaces())
            if (&board != &steepest && LookAlongNearestNail(board))
                return;
    }

    qdvVertexData result;

private:
    using Axis = VerifierUtil::qdFieldCoordinateScaling;

    /// Whether a wall is one of the sides that the stock has had from the beginning.
    static bool IsOnSide(const Axis& axis, float place)
    {
        constexpr float kOnLine = 0.01f; // in nail distances
        return std::abs(std::abs(place - axis.start - axis.length / 2) - axis.length / 2) < kOnLine * axis.spacing;
    }

    void LookAtSide(const qdvHeightField2d& field)
    {
        result.normal = m_normal;
        result.chunkId = field.GetChunkId(field.GetIndex(
            SI::FindNearestLine(field.GetAxisX(), m_place.x), SI::FindNearestLine(field.GetAxisY(), m_place.y)));
    }

    /// The material that reaches the place's height lies on one side of the wall: away from its middle. What made the
    /// wall has left its data on the nearest nail beside it.
    void LookAtWall(const qdvHeightField2d& field)
    {
        constexpr std::int32_t kReach = 4; // in nail distances
        const Axis& axisX = field.GetAxisX();
        const Axis& axisY = field.GetAxisY();
        const float height = m_place.z - field.GetBase();
        const std::int32_t i = SI::FindNearestLine(axisX, m_place.x);
        const std::int32_t j = SI::FindNearestLine(axisY, m_place.y);
        float nearest = std::numeric_limits<float>::infinity();
        Point all;
        Point filled; // z counts in both
        for (std::int32_t y = std::max(j - kReach, 0); y <= std::min(j + kReach, axisY.count - 1); ++y)
            for (std::int32_t x = std::max(i - kReach, 0); x <= std::min(i + kReach, axisX.count - 1); ++x)
            {
                const Point way{axisX.GetCoordinate(x) - m_place.x, axisY.GetCoordinate(y) - m_place.y, 0};
                const float square = Dot(way, way) / (axisX.spacing * axisY.spacing);
                const float weight = std::max(kReach * kReach - square, 0.0f);
                const Point share{weight * way.x, weight * way.y, weight};
                const std::size_t nail = field.GetIndex(x, y);
                all += share;
                if (field.GetHeight(nail) > height)
                    filled += share;
                else if (square < nearest)
                {
                    nearest = square;
                    result = field.GetVertexData(nail);
                }
            }
        const Point away = all * (filled.z / all.z) - filled;
        result.normal = Normalized(Point{away.x, away.y, 0});
    }

    /// No nail runs into a wall where all are upright. What made it took the material from the nail in front of it.
    bool StepOverWall(const Axis& axisX, const Axis& axisY)
    {
        constexpr float kStep = 0.6f; // in nail distances
        if (!IsWall(m_normal))
            return false;
        m_place += Point{m_normal.x * axisX.spacing, m_normal.y * axisY.spacing, 0} * kStep;
        return true;
    }

    static bool IsOnGrid(const Axis& axis, float place)
    {
        return std::abs(place - axis.start - axis.length / 2) <= (axis.length + axis.spacing) / 2;
    }

    bool LookAlongNearestNail(const qdvListSurface& board)
    {
        const Point place = util::ToNewZ(board.GetDirection(), m_place);
        return LookAlong(board, SI::FindNearestLine(board.GetFirstAxis(), place.x),
            SI::FindNearestLine(board.GetSecondAxis(), place.y));
    }

    bool LookAlongNailsAround(const qdvListSurface& board)
    {
        const Point place = util::ToNewZ(board.GetDirection(), m_place);
        const float stepX = board.GetFirstAxis().spacing / 2;
        const float stepY = board.GetSecondAxis().spacing / 2;
        for (const float y : {place.y - stepY, place.y + stepY})
            for (const float x : {place.x - stepX, place.x + stepX})
                if (LookAlong(board, SI::FindNearestLine(board.GetFirstAxis(), x),
                        SI::FindNearestLine(board.GetSecondAxis(), y)))
                    return true;
        return false;
    }

    /// Keeps the nearest end. Returns whether it can belong to the surface at the place.
    bool LookAlong(const qdvListSurface& board, std::int32_t i, std::int32_t j)
    {
        constexpr float kFarthest = 2; // in nail distances
        const float height = util::ToNewZ(board.GetDirection(), m_place).z - board.GetBase();
        const bool looksDown = util::ToNewZ(board.GetDirection(), m_normal).z < 0;
        const qdvNail& nail = board.GetNail(i, j);
        const qdvSurfaceElement* nearest = nullptr;
        for (std::size_t end = looksDown ? 0 : 1; end < nail.size(); end += 2) // material begins at even points
            if (const float distance = std::abs(nail[end].height - height); distance < m_distance)
            {
                nearest = &nail[end];
                m_distance = distance;
            }
        if (nearest)
        {
            result = nearest->data;
            result.normal = util::FromNewZ(board.GetDirection(), result.GetShownNormal());
        }
        return m_distance <= kFarthest * board.GetFirstAxis().spacing;
    }

    Point m_place;
    Point m_normal;
    float m_distance = std::numeric_limits<float>::infinity(); ///< of the place from the end that was found
};
} // namespace

bool IsWall(const Point& normal)
{
    constexpr float kSteepest = 0.5f; // the sine of the angle of other surfaces to the upright
    return std::abs(normal.z) < kSteepest;
}

qdvVertexData FindSurfaceData(const qdvWorkpiece& workpiece, const Point& place, const Point& normal)
{
    SurfaceDataFinder finder(place, normal);
    workpiece.Accept(finder);
    return finder.result;
}
} // namespace Verifier

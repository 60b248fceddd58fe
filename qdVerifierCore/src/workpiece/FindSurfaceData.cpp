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
        StepOverWall(field.GetAxisX(), field.GetAxisY());
        if (!IsOnGrid(field.GetAxisX(), m_place.x) || !IsOnGrid(field.GetAxisY(), m_place.y))
            return;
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

    /// No nail runs into a wall where all are upright. What made it took the material from the nail in front of it.
    bool StepOverWall(const Axis& axisX, const Axis& axisY)
    {
        constexpr float kWall = 0.5f; // the sine of the steepest other surface against the upright
        constexpr float kStep = 0.6f; // in nail distances
        if (std::abs(m_normal.z) >= kWall)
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

qdvVertexData FindSurfaceData(const qdvWorkpiece& workpiece, const Point& place, const Point& normal)
{
    SurfaceDataFinder finder(place, normal);
    workpiece.Accept(finder);
    return finder.result;
}
} // namespace Verifier

/*
 * Defines the five inserts that are regular polygons through one template, which takes the
 * concrete class, the holder's insert type and the error to report. Its checking constructor lets
 * the bases store the values and then validates the finished object. The concrete classes add
 * nothing but their template arguments and inherit both constructors.
 */
#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"
#include "tools/qdToolKind.h"
#include "tools/turning/inserts/qdInscribedCircleTurningTool.h"

namespace cadcam
{
/// An insert with equal sides and corners. The error wraps whatever is wrong with one. The position of a move is the
/// centre of the cutting corner for triangles and squares, and that of the whole insert for the others.
template <class Kind, qdTurningSolidDefinition<double>::InsertType kInsertType, Error kError>
class qdRegularTurningTool : public qdToolKind<Kind, qdInscribedCircleTurningTool>
{
public:
    using Units = measures::qdMeasurable::Units;

    // The base picks the default holder from the insert type, and the default sizes from the
    // units.
    explicit qdRegularTurningTool(Units units) : qdToolKind<Kind, qdInscribedCircleTurningTool>(units, kInsertType) {}

    qdRegularTurningTool(
        const qdHolderDefinition<double>& holder, double thickness, double cornerRadius, double inscribedCircleDiameter)
        : qdToolKind<Kind, qdInscribedCircleTurningTool>(holder, thickness, cornerRadius, inscribedCircleDiameter)
    {
        // The bases are complete here, so Validate can read the holder and the sizes through them.
        CheckTool(kError, [this] { Validate(); });
    }

private:
    using InsertType = qdTurningSolidDefinition<double>::InsertType;

    void Validate() const
    {
        // The base depends on a template parameter, so its members are found only through
        // `this->`.
        this->ValidateSize(kInsertType);
        this->ValidateCorners();
        // Pentagons, hexagons and octagons are placed by their centre, like round inserts, so
        // their diameter is also checked against the holder. The condition is settled at compile
        // time for each class.
        if constexpr (kInsertType != InsertType::Triangle && kInsertType != InsertType::Square)
            ValidateInsertDiameter(GetTurningSolidDefinition(*this), this->GetInscribedCircleDiameter());
    }
};

class QD_API qdTriangleTurningTool
    : public qdRegularTurningTool<qdTriangleTurningTool, qdTurningSolidDefinition<double>::InsertType::Triangle,
          Error::InvalidTriangleTool>
{
public:
    using qdRegularTurningTool::qdRegularTurningTool;
};

class QD_API qdSquareTurningTool : public qdRegularTurningTool<qdSquareTurningTool,
                                       qdTurningSolidDefinition<double>::InsertType::Square, Error::InvalidSquareTool>
{
public:
    using qdRegularTurningTool::qdRegularTurningTool;
};

class QD_API qdPentagonalTurningTool
    : public qdRegularTurningTool<qdPentagonalTurningTool, qdTurningSolidDefinition<double>::InsertType::Pentagon,
          Error::InvalidPentagonalTool>
{
public:
    using qdRegularTurningTool::qdRegularTurningTool;
};

class QD_API qdOctagonalTurningTool
    : public qdRegularTurningTool<qdOctagonalTurningTool, qdTurningSolidDefinition<double>::InsertType::Octagon,
          Error::InvalidOctagonalTool>
{
public:
    using qdRegularTurningTool::qdRegularTurningTool;
};

class QD_API qdHexagonalTurningTool
    : public qdRegularTurningTool<qdHexagonalTurningTool, qdTurningSolidDefinition<double>::InsertType::Hexagon,
          Error::InvalidHexagonalTool>
{
public:
    using qdRegularTurningTool::qdRegularTurningTool;
};
} // namespace cadcam

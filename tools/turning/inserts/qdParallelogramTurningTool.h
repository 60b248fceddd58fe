#pragma once

#include "tools/qdToolKind.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// An insert with a long cutting edge.
class QD_API qdParallelogramTurningTool : public qdToolKind<qdParallelogramTurningTool, qdTypedExtrudedTool>
{
public:
    explicit qdParallelogramTurningTool(Units units);

    qdParallelogramTurningTool(const qdHolderDefinition<double>& holder, double thickness, double cornerRadius,
        double formAngle, double width, double length);

    double GetCornerRadius() const { return m_cornerRadius; }
    double GetFormAngle() const { return m_formAngle; } ///< in degrees, at the cutting corner
    double GetWidth() const { return m_width; }         ///< between the long sides
    double GetLength() const { return m_length; }       ///< of the long sides

protected:
    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_width, &m_length}; }

private:
    void Validate() const;

    double m_cornerRadius;
    double m_formAngle;
    double m_width;
    double m_length;
};
} // namespace cadcam

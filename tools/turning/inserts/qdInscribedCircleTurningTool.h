#pragma once

#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// An insert whose sides all touch one circle and whose corners are rounded alike.
class QD_API qdInscribedCircleTurningTool : public qdTypedExtrudedTool
{
public:
    double GetCornerRadius() const { return m_cornerRadius; }
    double GetInscribedCircleDiameter() const { return m_inscribedCircleDiameter; }

protected:
    qdInscribedCircleTurningTool(Units units, InsertType insertType); ///< one of the usual size in its usual holder
    qdInscribedCircleTurningTool(const qdHolderDefinition<double>& holder, double thickness, double cornerRadius,
        double inscribedCircleDiameter);

    /// What every such insert demands but for its corners: they must fit the circle too.
    void ValidateSize(InsertType insertType) const;
    void ValidateCorners() const { ValidateCornerRadiusAgainstDiameter(m_cornerRadius, m_inscribedCircleDiameter); }

    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_inscribedCircleDiameter}; }

private:
    double m_cornerRadius;
    double m_inscribedCircleDiameter;
};
} // namespace cadcam

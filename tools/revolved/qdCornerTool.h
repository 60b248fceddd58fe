/*
 * Holds the tip corner for derived tools, which set radius and type in one call.
 */
#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A tool with a corner at the tip.
class QD_API qdCornerTool : public qdTypedRevolvedTool
{
public:
    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

protected:
    using qdTypedRevolvedTool::qdTypedRevolvedTool;

    // The pointer reaches into this object, so writing through it changes the corner.
    std::vector<double*> GetLengths() override { return {&m_cornerRadius}; }

    // Takes both unchecked; they must already agree.
    void SetCorner(double radius, qdCornerRadiusType type)
    {
        m_cornerRadius = radius;
        m_cornerRadiusType = type;
    }

    double m_cornerRadius = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam

/*
 * Collects solids with their placements in one list per kind of part and makes a generic tool of
 * them. The shorter forms of Add lead to the one that takes a full placement, which does the
 * storing. Each Add returns the builder, so calls can be chained up to Build.
 */
#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"

/// Puts a tool together, solid by solid.
class GenericToolBuilder
{
public:
    using Part = Verifier::qdvToolElementType;
    using Solid = cadcam::qdSolidDefinition<double>;
    using Placement = cadcam::qdGenericTool::Placement;
    using Units = measures::qdMeasurable::Units;

    /// A truncated cone that stands on its part's origin.
    static cadcam::qdRevolvedSolidDefinition<double> MakeCone(double lowerRadius, double upperRadius, double height)
    {
        // Half of the outline, as radius and height, running from the axis and back to it.
        // Revolving it closes the solid; equal radii give a cylinder.
        const std::vector<cadcam::qdTPoint2d<double>> corners{
            {0, 0}, {lowerRadius, 0}, {upperRadius, height}, {0, height}};
        return {cadcam::qd2dPolyLine<double>(corners), Units::Metric};
    }

    GenericToolBuilder& Add(Part part, const Solid& solid, double height)
    {
        Placement placement;
        // Column 3 holds the shift, and row 2 is z, so the part only moves along the tool's axis.
        placement(2, 3) = height;
        return Add(part, solid, placement);
    }

    GenericToolBuilder& Add(Part part, const Solid& solid, const Placement& placement)
    {
        // The definition type is taken from the list passed in, so one lambda serves all four. It
        // makes new objects from solid and placement, so temporaries can be passed.
        const auto add = [&]<class Definition>(cadcam::qdGenericTool::PlacedParts<Definition>& parts)
        { parts.emplace_back(misc::MakeAutoPointer<Definition>(solid), misc::MakeAutoPointer<Placement>(placement)); };
        // A part type without a case here adds nothing and raises no error.
        switch (part)
        {
        case Part::Flute:
            add(m_cuttingParts);
            break;
        case Part::Shaft:
            add(m_nonCuttingParts);
            break;
        case Part::Arbor:
            add(m_arbors);
            break;
        case Part::Holder:
            add(m_holders);
            break;
        }
        return *this;
    }

    /// A cylinder between two heights.
    GenericToolBuilder& Add(Part part, double radius, double bottom, double top)
    {
        // MakeCone starts at height 0, so the solid gets the difference as its height and is then
        // lifted: 10 to 40 becomes a height of 30, raised by 10.
        return Add(part, MakeCone(radius, radius, top - bottom), bottom);
    }

    // Leaves the builder as it is, so more parts can be added and another tool built afterwards.
    misc::qdAutoPointer<cadcam::qdGenericTool> Build(Units units = Units::Metric) const
    {
        return misc::MakeAutoPointer<cadcam::qdGenericTool>(
            m_holders, m_arbors, m_nonCuttingParts, m_cuttingParts, units);
    }

private:
    cadcam::qdGenericTool::HolderParts m_holders;
    cadcam::qdGenericTool::ArborParts m_arbors;
    cadcam::qdGenericTool::NonCuttingParts m_nonCuttingParts;
    cadcam::qdGenericTool::CuttingParts m_cuttingParts;
};

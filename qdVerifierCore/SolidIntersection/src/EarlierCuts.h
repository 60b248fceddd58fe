#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"

#include <memory>
#include <span>
#include <vector>

namespace Verifier::SI
{
/// What the cutting parts of a tool have taken by the time that another part gets there.
///
/// Each part goes the whole way before the next one does. So what a part meets may be gone by then, or be there only
/// because nobody has cut it yet; this tells which of them is at a place first.
/// A part that has added material leaves that out in the same way: it has been there before.
class EarlierCuts
{
public:
    using Vector = ClosedSurface::Vector;
    using Way = qdvMoveIntersection::LinearizedToolTrace;

    struct Cutters
    {
        std::vector<const qdvToolElement*> elements;
        bool goAlong = true; ///< or else they have only gone before the part set out
    };

    /// The part may have grown or shrunk by an offset. What the cutters have taken on the first pieces of the way was
    /// gone before the part set out. The tools must outlive this, which makes nothing before it is asked.
    EarlierCuts(const qdvToolElement& part, float offset, Cutters cutters, Way way, std::size_t countBefore,
        const qdvAdditionalToolData& toolData, float spacing, double contourTolerance);

    const std::vector<const qdvToolElement*>& GetCutters() const { return m_cutters.elements; }
    /// Where the cutters went before the part set out.
    std::span<const qdvGeneralLinearToolTrace> GetWayBefore() const
    {
        return std::span(m_way.segments).first(m_countBefore);
    }

    /// Whether cutters were first wherever the part comes on the line between two places.
    bool Contain(const Vector& from, const Vector& to) const;

    /// The same on an upright line up to the top of a height field, which has nothing above a cut.
    bool ContainColumn(const Vector& from, const Vector& top, const Vector& bottom) const;

private:
    /// A part in the frame of its tool: a surface, or the solids of its profile.
    struct Shape
    {
        std::shared_ptr<const cadcam::TriangleTree> surface;
        ConvexSolids solids;
        geom::TAlignedBox3<double> box; ///< around it, with some room
    };

    /// The tool goes straight there. The distance that it has gone before serves as the time.
    struct Step
    {
        MATH::Quaternion<double> toTool;
        Vector start;
        Vector way; ///< in the frame of the tool
        double startTime;
        geom::TAlignedBox3<double> reach; ///< of all shapes
    };

    /// Steps in a row, on which the part stays within a box in the frame that the tool has on the first of them.
    struct StepGroup
    {
        std::span<const Step> steps;
        geom::TAlignedBox3<double> box;
    };

    Shape MakeShape(const qdvToolElement& part, float offset) const;
    void Prepare() const;

    /// The first place on a line of which the cutters had taken something before the part set out, or the end of it.
    Vector FindFirstCutBefore(const Vector& from, const Vector& to) const;
    NailLane FindTimes(
        std::span<const Shape> shapes, std::span<const Step> steps, const Vector& from, const Vector& to) const;

    const qdvToolElement& m_part;
    float m_offset;
    Cutters m_cutters;
    Way m_way;
    std::size_t m_countBefore;
    const qdvAdditionalToolData& m_toolData;
    float m_spacing;           ///< of the nails
    double m_contourTolerance; ///< of the walls that stand for concave arcs

    mutable std::vector<Shape> m_shapes; ///< of the part, and then of the cutters
    mutable std::vector<Step> m_steps;
    mutable std::size_t m_firstStep = 0;     ///< of the part
    mutable std::vector<StepGroup> m_groups; ///< of those from there on
    mutable Vector m_middle;                 ///< that the steps follow, in the frame of the tool
};
} // namespace Verifier::SI

#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"

#include <bitset>
#include <memory>
#include <span>
#include <vector>

namespace Verifier::SI
{
/// Tells whether the cutting parts of a tool remove material before another part of the same tool arrives there.
///
/// Each part of a tool is simulated along the whole move before the next part is. When the shaft is checked for
/// collisions, the material that the flute removes ahead of it may therefore still be in the stock, and doesn't count.
/// This class finds out by comparing times: it divides the move into short straight steps of the tool, sends rays
/// against the direction of each step to find when a part first covers a point, and does so for some points on the line
/// that the part would cut out of a nail. Added material is treated in the same way: a part doesn't collide with what
/// it has itself added.
class EarlierCuts
{
public:
    using Vector = ClosedSurface::Vector;
    using Way = qdvMoveIntersection::LinearizedToolTrace;

    struct Cutters
    {
        std::vector<const qdvToolElement*> elements;
        bool goAlong = true; ///< false: they only cut on the pieces of the move before the part started
        double growth = 0;   ///< they count as larger by so much
    };

    /// `part` is grown by the offset. It starts after the first `countBefore` pieces of the move; what the cutters
    /// removed on these was gone before. The constructor only stores its parameters, and the first question builds the
    /// rest, so the tools must outlive this object.
    EarlierCuts(const qdvToolElement& part, float offset, Cutters cutters, Way way, std::size_t countBefore,
        const qdvAdditionalToolData& toolData, float spacing, double contourTolerance);

    const std::vector<const qdvToolElement*>& GetCutters() const { return m_cutters.elements; }
    /// The pieces of the move on which the cutters ran before the part started.
    std::span<const qdvGeneralLinearToolTrace> GetWayBefore() const
    {
        return std::span(m_way.segments).first(m_countBefore);
    }

    /// Whether the cutters reach every point between `from` and `to` before the part does, or the part never gets
    /// there.
    bool Contain(const Vector& from, const Vector& to) const;

    /// The same for a vertical line in a height field. It keeps no material above a cut, so a cut further down also
    /// removes what is above it.
    bool ContainColumn(const Vector& from, const Vector& top, const Vector& bottom) const;

    /// What the first question does otherwise. Afterwards several threads may ask, and the tools may go.
    void Prepare() const;

    /// Points on a line, evenly spaced.
    using Places = std::bitset<std::tuple_size_v<NailLane>>;

    /// Sets those places between `from` and `to` that the cutters passed before the part started.
    void MarkCutBefore(const Vector& from, const Vector& to, Places& passed) const;

private:
    /// The shape of a part in tool coordinates: a mesh, or the convex solids that a revolved profile consists of.
    struct Shape
    {
        std::shared_ptr<const cadcam::TriangleTree> surface;
        ConvexSolids solids;
        geom::TAlignedBox3<double> box; ///< a little larger than the shape
    };

    /// A straight piece of the move on which the tool keeps its orientation. Times are distances that the tool has
    /// travelled.
    struct Step
    {
        MATH::Quaternion<double> toTool;
        Vector start;
        Vector way; ///< in the frame of the tool
        double startTime;
        geom::TAlignedBox3<double> reach; ///< around everything that any shape passes on this step
    };

    /// Some successive steps with a box around the part on all of them, in the tool coordinates of the first step. Most
    /// groups can be skipped by their box.
    struct StepGroup
    {
        std::span<const Step> steps;
        geom::TAlignedBox3<double> box;
    };

    Shape MakeShape(const qdvToolElement& part, float offset) const;

    /// The first point between `from` and `to` that the cutters had removed before the part started; `to` if there is
    /// none.
    Vector FindFirstCutBefore(const Vector& from, const Vector& to) const;
    NailLane FindTimes(
        std::span<const Shape> shapes, std::span<const Step> steps, const Vector& from, const Vector& to) const;

    const qdvToolElement& m_part;
    float m_offset;
    Cutters m_cutters;
    Way m_way;
    std::size_t m_countBefore;
    const qdvAdditionalToolData& m_toolData;
    float m_spacing;           ///< distance between nails
    double m_contourTolerance; ///< allowed error of the walls that replace concave arcs

    mutable std::vector<Shape> m_shapes; ///< the part's own one, followed by those of the cutters
    mutable std::vector<Step> m_steps;
    mutable std::size_t m_firstStep = 0;     ///< the first step on which the part itself moves
    mutable std::vector<StepGroup> m_groups; ///< the steps from there on
    mutable Vector m_middle; ///< the point in tool coordinates that moves along the steps: the middle of the part
};
} // namespace Verifier::SI

#pragma once

#include "cadio/moves/qdCNCMoveVisitor.h"
#include "foundation/qdAutoPointer.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>

namespace cadcam
{
/// One location of the tool on a path, with what the file tells of it besides. The file gives most of that no name.
class qdCNCMove
{
public:
    using Point = qdTPoint3d<double>;

    qdCNCMove() = default;

    /// The weighted sum of two locations. What isn't summed up comes from the second one. Throws
    /// `qdcadcamError::NullVector` when the orientations cancel each other out.
    qdCNCMove(double firstWeight, const qdCNCMove& first, double secondWeight, const qdCNCMove& second);

    virtual ~qdCNCMove() = default;

    virtual void AcceptVisitor(qdCNCMoveVisitor& visitor) const { visitor.Visit(*this); }
    virtual misc::qdAutoPointer<qdCNCMove> Clone() const { return misc::MakeAutoPointer<qdCNCMove>(*this); }

    const Point& GetPosition() const { return m_position; }
    void SetPosition(const Point& position) { m_position = position; }

    /// The direction of the tool's axis, from the tip to the holder.
    const Point& GetOrientation() const { return m_orientation; }
    virtual void SetOrientation(const Point& orientation) { m_orientation = orientation; }

    std::int32_t code = 0;
    double endPointValue = 0;
    bool endPointFlag = false;
    double pathValue = 0; ///< summed up like the position

private:
    Point m_position;
    Point m_orientation{0, 0, 1};
};

/// A move of a machine whose tool keeps its direction.
class qd3axMove : public qdCNCMove
{
public:
    using qdCNCMove::qdCNCMove;

    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdCNCMove> Clone() const override { return misc::MakeAutoPointer<qd3axMove>(*this); }
};
} // namespace cadcam

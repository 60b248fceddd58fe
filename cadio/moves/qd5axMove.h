#pragma once

#include "cadio/moves/qdCNCMove.h"
#include "cadio/moves/qdMoveMarker.h"

#include <optional>

namespace cadcam
{
/// A move of a machine that tilts its tool.
class qd5axMove : public qdCNCMove
{
public:
    struct AuxiliaryData
    {
        Point point;
        Point direction;
        std::uint64_t identifier = 0;
    };

    qd5axMove() = default;

    /// The auxiliary data are summed up too, but only when both moves have them.
    qd5axMove(double firstWeight, const qd5axMove& first, double secondWeight, const qd5axMove& second);

    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdCNCMove> Clone() const override { return misc::MakeAutoPointer<qd5axMove>(*this); }

    std::optional<AuxiliaryData> auxiliaryData;
};

/// A five-axis move with markers, which all its copies share.
class qd5axMarkedMove : public qd5axMove
{
public:
    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdCNCMove> Clone() const override { return misc::MakeAutoPointer<qd5axMarkedMove>(*this); }

    misc::qdAutoPointer<qdMoveMarkers> markers;
};
} // namespace cadcam

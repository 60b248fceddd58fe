#pragma once

#include "cadio/moves/qd5axMove.h"
#include "cadio/moves/qdMoveMarker.h"

namespace cadcam
{
/// A five-axis move with markers, which all its copies share.
class qd5axMarkedMove : public qd5axMove
{
public:
    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }

    misc::qdAutoPointer<qdMoveMarkers> markers;
};
} // namespace cadcam

#pragma once

#include "cadio/moves/qd5axMove.h"

namespace cadcam
{
enum class qdMoveType : std::uint32_t
{
    None,
    CNC, ///< names no kind
    ThreeAxis,
    FiveAxis,
    SixAxis,
    MarkedFiveAxis
};

/// Tells the kind of the move that it came to last.
class qdMoveTypeVisitor : public qdCNCMoveVisitor
{
public:
    void Visit(const qdCNCMove&) override { m_type = qdMoveType::CNC; }
    void Visit(const qd3axMove&) override { m_type = qdMoveType::ThreeAxis; }
    void Visit(const qd5axMove&) override { m_type = qdMoveType::FiveAxis; }
    void Visit(const qd6axMove&) override { m_type = qdMoveType::SixAxis; }
    void Visit(const qd5axMarkedMove&) override { m_type = qdMoveType::MarkedFiveAxis; }

    qdMoveType GetType() const { return m_type; }

private:
    qdMoveType m_type = qdMoveType::None;
};
} // namespace cadcam

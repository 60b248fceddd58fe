#pragma once

#include "tools/revolved/qdPlainRevolvedTool.h"

namespace cadcam
{
/// A mill with a flat end and sharp corners.
class QD_API qdEndMill : public qdToolKind<qdEndMill, qdPlainRevolvedTool>
{
public:
    using qdToolKind::qdToolKind;

    qdEndMill() : qdToolKind(10, MakeDefaultHolder(6), 40, 20, MakeDefaultArbor({{5, 0}, {6, 10}}), Units::Metric) {}
};
} // namespace cadcam

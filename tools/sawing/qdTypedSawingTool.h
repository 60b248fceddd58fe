#pragma once

#include "tools/sawing/qdSawingTool.h"

namespace cadcam
{
/// A saw given by dimensions.
class QD_API qdTypedSawingTool : public qdSawingTool
{
protected:
    using qdSawingTool::qdSawingTool;
};
} // namespace cadcam

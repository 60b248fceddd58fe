/*
 * Nests sections in slices and slices in passes; a move added to an empty slice brings a contour.
 */
#pragma once

#include "cadio/toolpath/qdTPSection.h"

namespace cadcam
{
class qdTPSlice : public qdMovesAccessor<qdTPSection, qdTPContour>
{
};

class qdTPPass : public qdMovesAccessor<qdTPSlice>
{
};
} // namespace cadcam

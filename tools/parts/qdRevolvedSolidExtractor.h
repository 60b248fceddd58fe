/*
 * Names the `SolidExtractor` that keeps revolved solids and refuses others.
 */
#pragma once

#include "tools/parts/SolidExtractor.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

namespace cadcam
{
template <class T>
using qdRevolvedSolidExtractor = SolidExtractor<qdRevolvedSolidDefinition<T>>;
}

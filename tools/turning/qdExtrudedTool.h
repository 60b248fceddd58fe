#pragma once

#include "tools/qdHeldTool.h"
#include "tools/qdToolFamily.h"

namespace cadcam
{
/// A tool whose cutting part is a flat shape with a thickness, such as a turning insert.
class QD_API qdExtrudedTool : public qdToolFamily<qdExtrudedTool, qdHeldTool>
{
protected:
    /// Arbor and holder may be of any shape.
    using qdToolFamily::qdToolFamily;
};
} // namespace cadcam

#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
/// What a window shows in the engine's picture.
class PictureShapes
{
public:
    using Frame = MATH::Frame<float>;

    qdvDebugDrawGroup lines;
    Picture surface;                   ///< translucent if its first triangle is
    std::vector<Frame> placements{{}}; ///< of the surface, which shows in each

    void Clear();

    /// The way of the tool's tip, as the simulation takes it.
    void AddWay(const qdvToolTrace& trace, const qdvWorkpiece& stock, const VerifierUtil::Color& color, float width);

    /// Into the current OpenGL context.
    void Draw() const;
};
} // namespace Verifier

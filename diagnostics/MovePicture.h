#pragma once

#include "diagnostics/PictureShapes.h"
#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "tools/Declarations.h"

#include <array>
#include <optional>

namespace Verifier
{
struct SelectedMove;

/// What the engine's picture shows of a move: its tool at one place or at many, the way, and the box around all that
/// the tool sweeps.
class MovePicture
{
public:
    bool showsTool = true;
    float toolPosition = 0; ///< from 0 at the start to 1 at the end of the move
    float sweepSize = 0;    ///< how much of the move is full of tools, from 0 to 1
    float sweepDensity = 0.25f;
    bool showsCollisionElements = false; ///< the parts as they are checked for collisions
    bool showsWay = true;
    bool showsSweptBox = false;

    bool isAnimated = false;
    float animationSpeed = 0.25f; ///< moves a second

    /// The time is that since the last picture, in seconds.
    const PictureShapes& Update(const SelectedMove& selected, float time);

    /// Not every trace knows where the tool is on the way.
    static bool CanInterpolate(const SelectedMove& selected);

private:
    /// How the tool looks; its surface is made anew for another look only.
    struct Look
    {
        struct Part
        {
            qdvColorData color;
            float offset;
            bool operator==(const Part&) const = default;
        };

        misc::qdAutoPointer<const cadcam::qdTool> tool;
        std::array<std::optional<Part>, 4> parts; ///< without those that don't show
        bool operator==(const Look& other) const { return tool == other.tool && parts == other.parts; }
    };

    Look GetLook(const SelectedMove& selected) const;
    void MakeSurface(const SelectedMove& selected);
    void Animate(float time);
    std::vector<PictureShapes::Frame> GetPlacements(const SelectedMove& selected) const;
    void AddSweptBox(const SelectedMove& selected);

    PictureShapes m_shapes;
    std::optional<Look> m_look; ///< of the surface
    float m_animationTime = 0;  ///< from 0 to 1, comes to the position of the tool
};
} // namespace Verifier

/*
 * Each target has a slot at its index that keeps its picture until the mesh or colour there
 * differs, so reordering targets can make pictures anew.
 */
#include "qdVerifierCore/src/rendering/TargetPictures.h"

#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "settings/qdDebugSettings.h"

#include <GL/gl.h>

namespace Verifier
{
void TargetPictures::Draw(std::span<const VerifierUtil::TargetData> targets, std::span<const bool> isVisible)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_POLYGON_BIT);
    if (qdDebugSettings::GetWireFrame() > 0)
        OpenGLOutput::SetWires();
    m_shown.resize(targets.size());
    for (std::size_t i = 0; i < targets.size(); ++i)
    {
        // A hidden target's slot stays as it was, so showing it again unchanged needs no new
        // picture.
        if (i < isVisible.size() && !isVisible[i])
            continue;
        const auto& [mesh, gougeThreshold, excessThreshold, red, green, blue, alpha] = targets[i];
        const qdvColorData color = qdvColorData::FromFloats(red, green, blue, alpha);
        Shown& shown = m_shown[i];
        // The thresholds don't count here: the picture depends on mesh and colour alone.
        if (shown.mesh != mesh || shown.color != color)
            shown = {mesh, color, MakePicture(*mesh, color)};
        OpenGLOutput::Draw(shown.picture);
    }
}
} // namespace Verifier

#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

namespace Verifier
{
namespace
{
/// Images of the host would lie over everything.
void SwitchTexturesOff()
{
    for (GLint unit = GetOpenGLInteger(GL_MAX_TEXTURE_UNITS) - 1; unit >= 0;
         --unit) // ends with the one that is used here
    {
        glActiveTexture(GL_TEXTURE0 + unit);
        for (const GLenum capability : {GL_TEXTURE_1D, GL_TEXTURE_2D, GL_TEXTURE_3D, GL_TEXTURE_CUBE_MAP,
                 GL_TEXTURE_GEN_S, GL_TEXTURE_GEN_T, GL_TEXTURE_GEN_R, GL_TEXTURE_GEN_Q})
            glDisable(capability);
    }
}

/// Hosts may leave it at setting up their lights. Without any the picture would be dark.
void SwitchLightOn()
{
    for (GLint light = GetOpenGLInteger(GL_MAX_LIGHTS) - 1; light >= 0; --light)
        if (glIsEnabled(GL_LIGHT0 + light))
            return glEnable(GL_LIGHTING);
}

void SetSampleShading(bool isOn, float least)
{
    (isOn ? glEnable : glDisable)(GL_SAMPLE_SHADING);
    glMinSampleShading(least);
}
} // namespace

std::int32_t GetOpenGLInteger(std::uint32_t name)
{
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

OpenGLStateGuard::OpenGLStateGuard()
    : m_program(GetOpenGLInteger(GL_CURRENT_PROGRAM)),
      m_vertexArray(GetOpenGLInteger(GL_VERTEX_ARRAY_BINDING)),
      m_drawFrame(GetOpenGLInteger(GL_DRAW_FRAMEBUFFER_BINDING)),
      m_readFrame(GetOpenGLInteger(GL_READ_FRAMEBUFFER_BINDING)),
      m_renderbuffer(GetOpenGLInteger(GL_RENDERBUFFER_BINDING))
{
    glGetFloatv(GL_CURRENT_COLOR, m_color.data());
    glBindVertexArray(0); // first, as the stack keeps what is in the one that is bound
    glPushClientAttribDefaultEXT(GL_CLIENT_ALL_ATTRIB_BITS);
    glPushAttrib(GL_ALL_ATTRIB_BITS);
    SwitchTexturesOff();
    m_sampler = GetOpenGLInteger(GL_SAMPLER_BINDING);
    glBindSampler(0, 0);
    glUseProgram(0);
    glMatrixMode(GL_MODELVIEW);
    glPushMatrix();

    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
    glEnableClientState(GL_COLOR_ARRAY);
    glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
    glEnable(GL_COLOR_MATERIAL);
    glEnable(GL_DEPTH_TEST);
    glBlendEquation(GL_FUNC_ADD);
    if (GetOpenGLInteger(GL_MAJOR_VERSION) >= 4)
    {
        glGetFloatv(GL_MIN_SAMPLE_SHADING_VALUE, &m_sampleShading.emplace(glIsEnabled(GL_SAMPLE_SHADING), 0.0f).second);
        SetSampleShading(true, 1); // or the light of triangles narrower than a pixel is that of a place beside them
    }
    SwitchLightOn();
}

OpenGLStateGuard::~OpenGLStateGuard()
{
    glMatrixMode(GL_MODELVIEW);
    glPopMatrix();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_drawFrame); // first, as they take some of the attributes
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_readFrame);
    glBindRenderbuffer(GL_RENDERBUFFER, m_renderbuffer);
    glUseProgram(m_program);
    glBindSampler(0, m_sampler);
    glPopAttrib();
    glPopClientAttrib();
    glBindVertexArray(m_vertexArray);
    glColor4fv(m_color.data());
    if (m_sampleShading)
        SetSampleShading(m_sampleShading->first, m_sampleShading->second);
}
} // namespace Verifier

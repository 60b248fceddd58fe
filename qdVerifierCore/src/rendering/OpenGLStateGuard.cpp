#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include "qdverifiermath/qdTPoint3d.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>

namespace Verifier
{
namespace
{
/// Switches the host's textures off, which would lie over everything.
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

/// Switches off the effects that hosts use for some objects of their own.
void SwitchEffectsOff()
{
    for (const GLenum effect : {GL_ALPHA_TEST, GL_COLOR_LOGIC_OP, GL_COLOR_SUM, GL_CULL_FACE, GL_FRAGMENT_PROGRAM_ARB,
             GL_LINE_STIPPLE, GL_POLYGON_STIPPLE, GL_SAMPLE_ALPHA_TO_COVERAGE, GL_VERTEX_PROGRAM_ARB})
        glDisable(effect);
    const std::array<GLfloat, 4> noLight{0, 0, 0, 1};
    glMaterialfv(GL_FRONT_AND_BACK, GL_EMISSION, noLight.data());
}

/// Switches depths on, so that near things hide what lies behind, and lines show on their faces.
void SwitchDepthsOn()
{
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDepthFunc(HasReversedDepths() ? GL_GEQUAL : GL_LEQUAL);
}

/// What the host has chosen with `glClipControl`.
struct ClipControl
{
    bool isFromTop = false;  ///< y goes down
    bool isFromZero = false; ///< depths go from 0 to 1 instead of -1 to 1
};

ClipControl GetClipControl()
{
    if (!gluCheckExtension(reinterpret_cast<const GLubyte*>("GL_ARB_clip_control"), glGetString(GL_EXTENSIONS)))
        return {};
    return {GetOpenGLInteger(GL_CLIP_ORIGIN) == GL_UPPER_LEFT, GetOpenGLInteger(GL_CLIP_DEPTH_MODE) == GL_ZERO_TO_ONE};
}

/// Returns in which direction the corners of a front face go on the screen. Some hosts mirror their view.
GLenum FindFrontFace()
{
    using Point = cadcam::qdTPoint3d<double>;
    std::array<GLdouble, 16> model{};
    glGetDoublev(GL_MODELVIEW_MATRIX, model.data());
    const std::array<GLdouble, 16> projection = GetProjection();
    const auto find = [&](double x, double y, double depth)
    {
        constexpr std::array<GLint, 4> kView{0, 0, 1, 1};
        Point place;
        gluUnProject(x, y, depth, model.data(), projection.data(), kView.data(), &place.x, &place.y, &place.z);
        return place;
    };
    const Point corner = find(0, 0, 0.5);
    const Point side = Cross(find(1, 0, 0.5) - corner, find(0, 1, 0.5) - corner);
    const bool isLeftTurn = Dot(side, find(0, 0, HasReversedProjection()) - corner) > 0;
    return isLeftTurn != GetClipControl().isFromTop ? GL_CCW : GL_CW; // it is asked before y is turned around
}

/// Some hosts set up lights, but don't enable lighting. The picture would be dark then.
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

bool HasReversedDepths()
{
    const GLint isNearer = GetOpenGLInteger(GL_DEPTH_FUNC);
    return isNearer == GL_GREATER || isNearer == GL_GEQUAL;
}

bool HasReversedProjection()
{
    std::array<GLfloat, 2> range{};
    glGetFloatv(GL_DEPTH_RANGE, range.data());
    return HasReversedDepths() != (range[0] > range[1]);
}

std::array<double, 16> GetProjection()
{
    std::array<double, 16> projection{};
    glGetDoublev(GL_PROJECTION_MATRIX, projection.data());
    const auto [isFromTop, isFromZero] = GetClipControl();
    for (std::size_t column = 0; column < projection.size(); column += 4)
    {
        if (isFromTop)
            projection[column + 1] *= -1;
        if (isFromZero)
            projection[column + 2] = 2 * projection[column + 2] - projection[column + 3];
    }
    return projection;
}

OwnProjection::OwnProjection()
{
    glMatrixMode(GL_PROJECTION);
    glPushMatrix();
    glLoadIdentity();
    const auto [isFromTop, isFromZero] = GetClipControl();
    glTranslated(0, 0, isFromZero ? 0.5 : 0);
    glScaled(1, isFromTop ? -1 : 1, isFromZero ? 0.5 : 1);
}

OwnProjection::~OwnProjection()
{
    glMatrixMode(GL_PROJECTION);
    glPopMatrix();
    glMatrixMode(GL_MODELVIEW);
}

AttributeGuard::AttributeGuard(std::uint32_t groups)
{
    glPushAttrib(groups);
}

AttributeGuard::~AttributeGuard()
{
    glPopAttrib();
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
    SwitchEffectsOff();
    SwitchDepthsOn();
    glFrontFace(FindFrontFace());
    glBlendEquation(GL_FUNC_ADD);
    if (GetOpenGLInteger(GL_MAJOR_VERSION) >= 4)
    {
        glGetFloatv(GL_MIN_SAMPLE_SHADING_VALUE, &m_sampleShading.emplace(glIsEnabled(GL_SAMPLE_SHADING), 0.0f).second);
        SetSampleShading(true, 1); // else triangles narrower than a pixel are lit as the surface is beside them
        m_programPipeline = GetOpenGLInteger(GL_PROGRAM_PIPELINE_BINDING);
    }
    if (m_programPipeline != 0)
        glBindProgramPipeline(0);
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
    if (m_programPipeline != 0)
        glBindProgramPipeline(m_programPipeline);
    glBindSampler(0, m_sampler);
    glPopAttrib();
    glPopClientAttrib();
    glBindVertexArray(m_vertexArray);
    glColor4fv(m_color.data());
    if (m_sampleShading)
        SetSampleShading(m_sampleShading->first, m_sampleShading->second);
}
} // namespace Verifier

#include "platform/qdOpenGLContext.h"

#include <EGL/egl.h>
#include <GL/gl.h>
#include <dlfcn.h>

namespace platform
{
namespace
{
/// GLX isn't needed for building, and not every host has it.
bool HasGlxContext()
{
    using GetCurrentContext = void* (*)();
    static const auto getCurrentContext =
        reinterpret_cast<GetCurrentContext>(dlsym(RTLD_DEFAULT, "glXGetCurrentContext"));
    return getCurrentContext && getCurrentContext();
}

std::string GetText(GLenum name)
{
    const auto* const text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}
} // namespace

bool HasCurrentOpenGLContext()
{
    return eglGetCurrentContext() != EGL_NO_CONTEXT || HasGlxContext();
}

OpenGLDescription DescribeOpenGL()
{
    if (!HasCurrentOpenGLContext())
        return {};
    return {GetText(GL_VERSION), GetText(GL_RENDERER)};
}

void SetSwapInterval(int interval)
{
    if (const EGLDisplay display = eglGetCurrentDisplay(); display != EGL_NO_DISPLAY)
        eglSwapInterval(display, interval);
}
} // namespace platform

/*
 * Reads, switches and describes the context of the calling thread through EGL or, when EGL has
 * none, GLX. GetCurrent takes a snapshot of the system, display, targets and context, and
 * MakeCurrent later hands the same values back to the same system. The scope builds on both: it
 * takes a snapshot, switches, and restores the snapshot at the end. GLX functions are looked up by
 * name at run time, so a host without them counts as one without a GLX context.
 */
#include "platform/qdOpenGLContext.h"

#include <EGL/egl.h>
#include <GL/gl.h>
#include <dlfcn.h>

namespace platform
{
namespace
{
/// GLX isn't needed for building, and not every host has it: null then.
template <class Function>
Function* FindGlx(const char* name)
{
    // Searches what the process has loaded already and loads nothing itself.
    return reinterpret_cast<Function*>(dlsym(RTLD_DEFAULT, name));
}

void* GetGlxContext()
{
    static auto* const getCurrentContext = FindGlx<void*()>("glXGetCurrentContext");
    return getCurrentContext ? getCurrentContext() : nullptr;
}

bool MakeGlxCurrent(void* display, std::uintptr_t drawTarget, std::uintptr_t readTarget, void* context)
{
    static auto* const makeCurrent =
        FindGlx<int(void*, std::uintptr_t, std::uintptr_t, void*)>("glXMakeContextCurrent");
    return makeCurrent && makeCurrent(display, drawTarget, readTarget, context);
}

std::string GetText(GLenum name)
{
    // Null comes back when the call fails, and a string must not be built from that.
    const auto* const text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}
} // namespace

OpenGLContext OpenGLContext::GetCurrent()
{
    OpenGLContext current;
    if (const EGLContext context = eglGetCurrentContext(); context != EGL_NO_CONTEXT)
    {
        current.m_system = System::Egl;
        current.m_display = eglGetCurrentDisplay();
        current.m_drawTarget = reinterpret_cast<std::uintptr_t>(eglGetCurrentSurface(EGL_DRAW));
        current.m_readTarget = reinterpret_cast<std::uintptr_t>(eglGetCurrentSurface(EGL_READ));
        current.m_context = context;
    }
    else if (void* const glxContext = GetGlxContext())
    {
        current.m_system = System::Glx;
        current.m_display = FindGlx<void*()>("glXGetCurrentDisplay")();
        current.m_drawTarget = FindGlx<std::uintptr_t()>("glXGetCurrentDrawable")();
        current.m_readTarget = FindGlx<std::uintptr_t()>("glXGetCurrentReadDrawable")();
        current.m_context = glxContext;
    }
    return current;
}

bool OpenGLContext::MakeCurrent() const
{
    switch (m_system)
    {
    case System::Egl:
        return eglMakeCurrent(m_display, reinterpret_cast<EGLSurface>(m_drawTarget),
            reinterpret_cast<EGLSurface>(m_readTarget), m_context);
    case System::Glx:
        return MakeGlxCurrent(m_display, m_drawTarget, m_readTarget, m_context);
    default:
        break;
    }
    // An empty context names no system, so the present one tells which library has to let go. If
    // the thread has none either, nothing is left to do and the answer is true.
    const OpenGLContext present = GetCurrent();
    if (present.m_system == System::Egl)
        return eglMakeCurrent(present.m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    return present.IsEmpty() || MakeGlxCurrent(present.m_display, 0, 0, nullptr);
}

// Members are set in the order of their declaration, so the snapshot is taken before the switch. A
// context that is current already isn't made current again. An empty one switches nothing: the
// thread keeps its own context and IsCurrent is false.
OpenGLContextScope::OpenGLContextScope(const OpenGLContext& context)
    : m_previous(OpenGLContext::GetCurrent()),
      m_isOther(context != m_previous),
      m_isCurrent(!context.IsEmpty() && (!m_isOther || context.MakeCurrent()))
{
}

OpenGLContextScope::~OpenGLContextScope()
{
    if (m_isOther)
        m_previous.MakeCurrent();
}

bool HasCurrentOpenGLContext()
{
    return !OpenGLContext::GetCurrent().IsEmpty();
}

OpenGLDescription DescribeOpenGL()
{
    if (!HasCurrentOpenGLContext())
        return {};
    return {GetText(GL_VERSION), GetText(GL_RENDERER)};
}

bool SetSwapInterval(int interval)
{
    if (eglGetCurrentContext() != EGL_NO_CONTEXT)
        return eglSwapInterval(eglGetCurrentDisplay(), interval);
    using SetInterval = int(unsigned int);
    // A library need not export its extension functions, so GLX itself is asked for this one. It
    // returns 0 on success.
    auto* const find = FindGlx<SetInterval*(const char*)>("glXGetProcAddressARB");
    SetInterval* const set = GetGlxContext() && find ? find("glXSwapIntervalMESA") : nullptr;
    return set && set(interval) == 0;
}
} // namespace platform

#pragma once

#include <cstdint>
#include <string>

namespace platform
{
/// The OpenGL context that a thread has, through EGL or GLX, with what it draws to.
class OpenGLContext
{
public:
    /// Of this thread; empty without one.
    static OpenGLContext GetCurrent();

    bool IsEmpty() const { return m_system == System::None; }

    /// Gives the thread this context, or takes its own away when this is empty. False when the system refuses, as it
    /// does while another thread has it.
    bool MakeCurrent() const;

    bool operator==(const OpenGLContext&) const = default;

private:
    enum class System
    {
        None,
        Egl,
        Glx
    };

    System m_system = System::None;
    void* m_display = nullptr;
    std::uintptr_t m_drawTarget = 0;
    std::uintptr_t m_readTarget = 0;
    void* m_context = nullptr;
};

/// Works in another context and gives the thread its own back at the end.
class OpenGLContextScope
{
public:
    explicit OpenGLContextScope(const OpenGLContext& context);
    ~OpenGLContextScope();
    OpenGLContextScope& operator=(OpenGLContextScope&&) = delete;

    bool IsCurrent() const { return m_isCurrent; }

private:
    OpenGLContext m_previous;
    bool m_isOther;
    bool m_isCurrent;
};

/// Whether the host has made a context current on this thread.
bool HasCurrentOpenGLContext();

struct OpenGLDescription
{
    std::string version; ///< both empty without a current context
    std::string renderer;
};
OpenGLDescription DescribeOpenGL();

/// Whether pictures of the current context wait for the screen. False when it can't tell them to.
bool SetSwapInterval(int interval);
} // namespace platform

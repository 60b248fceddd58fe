#pragma once

#include <string>

namespace platform
{
/// Whether the host has made an OpenGL context current on this thread, through EGL or GLX.
bool HasCurrentOpenGLContext();

struct OpenGLDescription
{
    std::string version; ///< both empty without a current context
    std::string renderer;
};
OpenGLDescription DescribeOpenGL();

/// Whether pictures wait for the screen. Does nothing where the system can't tell.
void SetSwapInterval(int interval);
} // namespace platform

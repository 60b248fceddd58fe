#pragma once

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <stb/stb_image_write.h>

#include <array>
#include <stdexcept>
#include <vector>

/// An OpenGL picture in memory, which needs no display. While it lives, its context is the current one. It needs
/// `OpenGL::GL`, `OpenGL::EGL` and the header of libstb-dev.
class Picture
{
public:
    static constexpr int kWidth = 1200;
    static constexpr int kHeight = 900;

    /// `extent`: how many millimetres fit into the picture's height, with the origin in its middle.
    explicit Picture(double extent)
    {
        m_display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE,
            8, EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_SAMPLE_BUFFERS, 1,
            EGL_SAMPLES, 4, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, kWidth, EGL_HEIGHT, kHeight, EGL_NONE};
        EGLConfig config;
        EGLint count = 0;
        if (!eglInitialize(m_display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API) ||
            !eglChooseConfig(m_display, wanted, &config, 1, &count) || count == 0)
            throw std::runtime_error("This machine has no OpenGL for pictures in memory.");
        m_context = eglCreateContext(m_display, config, EGL_NO_CONTEXT, nullptr);
        m_surface = eglCreatePbufferSurface(m_display, config, size);
        eglMakeCurrent(m_display, m_surface, m_surface, m_context);
        SetUpView(extent);
    }
    ~Picture() { eglTerminate(m_display); }
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    bool Save(const char* file) const
    {
        std::vector<unsigned char> pixels(3 * kWidth * kHeight);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, kWidth, kHeight, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        stbi_flip_vertically_on_write(1);
        return stbi_write_png(file, kWidth, kHeight, 3, pixels.data(), 3 * kWidth) != 0;
    }

private:
    /// What the engine leaves to its host: background, depth test, matrices and light.
    static void SetUpView(double extent)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);

        const double height = extent / 2, width = height * kWidth / kHeight;
        glMatrixMode(GL_PROJECTION);
        glLoadIdentity();
        glOrtho(-width, width, -height, height, -10 * extent, 10 * extent);
        glMatrixMode(GL_MODELVIEW);
        glLoadIdentity();
        const std::array<float, 4> towardsTheLight{-0.3f, 0.5f, 1, 0};
        glLightfv(GL_LIGHT0, GL_POSITION, towardsTheLight.data()); // before the view turns, so it stays with the viewer
        glRotated(-50, 1, 0, 0);                                   // from above at an angle
        glRotated(30, 0, 0, 1);

        glEnable(GL_LIGHTING);
        glEnable(GL_LIGHT0);
        glEnable(GL_COLOR_MATERIAL); // the engine's colours
        glEnable(GL_NORMALIZE);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
    }

    EGLDisplay m_display;
    EGLContext m_context;
    EGLSurface m_surface;
};

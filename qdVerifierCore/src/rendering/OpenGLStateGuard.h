#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <utility>

namespace Verifier
{
std::int32_t GetOpenGLInteger(std::uint32_t name); ///< of the current context

/// Whether larger depths are nearer, as some hosts want it.
bool HasReversedDepths();

/// The same for the depths that the host's projection makes, before they are fitted into its range of depths.
bool HasReversedProjection();

/// The host's projection. Its depths go from -1 to 1, as GLU needs it, also if the host has chosen a range from 0 to 1.
std::array<double, 16> GetProjection();

/// Takes the place of the host's projection while it lives. What it is multiplied by next makes depths from -1 to 1.
class OwnProjection
{
public:
    OwnProjection();
    ~OwnProjection();
    OwnProjection& operator=(OwnProjection&&) = delete;
};

/// Saves the groups of attributes in which something changes while it lives, like `GL_ENABLE_BIT`. All must be named at
/// once: drivers forget to put others back later.
class AttributeGuard
{
public:
    explicit AttributeGuard(std::uint32_t groups);
    ~AttributeGuard();
    AttributeGuard& operator=(AttributeGuard&&) = delete;
};

/// Saves all that this library changes in the host's OpenGL context, and restores it at the end. While the guard lives,
/// drawing, reading and sending images work the same way whatever the host has set up. Only the host's view, lights,
/// fog, clip planes, blending and wire mode stay in force.
class OpenGLStateGuard
{
public:
    OpenGLStateGuard();
    ~OpenGLStateGuard();
    OpenGLStateGuard& operator=(OpenGLStateGuard&&) = delete;

private:
    // What the stacks of attributes leave out.
    std::int32_t m_program;
    std::int32_t m_vertexArray;
    std::int32_t m_sampler = 0;
    std::int32_t m_programPipeline = 0;
    std::int32_t m_drawFrame;
    std::int32_t m_readFrame;
    std::int32_t m_renderbuffer;
    std::optional<std::pair<bool, float>> m_sampleShading; ///< whether it is on, and for how many samples; if known
    std::array<float, 4> m_color{}; ///< drivers lose it where guards are nested and arrays had colours
};
} // namespace Verifier

#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Move.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Verifier::Programs
{
constexpr double kSize = 16; ///< of the stock
constexpr double kTolerance = 0.1;
constexpr double kSafetyDistance = 1.5;

/// What hosts do between moves. It must leave the stock as it is.
enum class Pause
{
    None,
    Undo, ///< the move and another one, and make it again
    Reload,
    Repeat, ///< all moves, with a new precision
    Zoom,
    Count
};

/// What hosts may have switched on.
struct Switch
{
    const char* text;
    void (*set)(qdvEngine&);
};

/// What a host tells the engine from the stock to the last move.
struct Program
{
    struct Reports
    {
        std::string text;
        VerifierUtil::VerificationResult last; ///< of the last move
        double precision;                      ///< that it found
    };

    Reports Simulate(qdvEngine& engine, const wchar_t* threads) const;

    /// As source code.
    std::string GetText() const;

    /// That a host changes to when it repeats all, and then back.
    static double GetOtherPrecision(double precision) { return 1.5 - precision; }
    double GetFinestPrecision() const
    {
        return pause == Pause::Repeat ? std::min(precision, GetOtherPrecision(precision)) : precision;
    }

    Vector GetCorner(double place) const { return origin + Vector{place, place, place}; }

    /// Whether the blank and the moves leave material at a place; nothing when a surface is nearer than the tolerance.
    std::optional<bool> FindMaterial(const Vector& place, double tolerance) const;

    VerifierUtil::WorkpieceRepresentations model;
    double precision;
    Vector origin; ///< all places count from it
    double border; ///< of the stock, so that all nails stand at whole numbers
    bool isBuffered;
    Pause pause;      ///< after each move, or after those that are simulated together
    bool hasMagazine; ///< of all tools at once
    std::vector<const Switch*> switches;
    int stockAxis;                     ///< about which the stock turns, if it does
    std::shared_ptr<const Mill> blank; ///< the shape of the stock unless that is the cube
    Move::Pose blankPose;
    std::string blankText;
    std::function<void(qdvEngine&, const cadcam::qdTPoint3d<float>&, const cadcam::qdTPoint3d<float>&)> setBlank;
    std::vector<Move> moves;
};
} // namespace Verifier::Programs

#pragma once

#include "qdVerifierCore/src/rendering/qdvColorScheme.h"

namespace Verifier
{
/// Draw modes without colours of their own share this one.
inline constexpr auto kToolColors = VerifierUtil::WDM_TOOL;

/// The draw mode whose scheme colours this one.
VerifierUtil::WorkpieceDrawModes GetSchemeMode(VerifierUtil::WorkpieceDrawModes mode);

/// Draw modes that the interface has no names for.
inline constexpr auto kTargetColors = static_cast<VerifierUtil::WorkpieceDrawModes>(10);
inline constexpr auto kToleranceClasses = static_cast<VerifierUtil::WorkpieceDrawModes>(11);
inline constexpr auto kNewMoves = static_cast<VerifierUtil::WorkpieceDrawModes>(12);
inline constexpr auto kMoveFlags = static_cast<VerifierUtil::WorkpieceDrawModes>(14);
inline constexpr auto kToolSides = static_cast<VerifierUtil::WorkpieceDrawModes>(15);
inline constexpr auto kMoveColors =
    static_cast<VerifierUtil::WorkpieceDrawModes>(9999); ///< each move's operation number is its colour

/// Of all modes that have a scheme.
const std::vector<VerifierUtil::WorkpieceDrawModes>& GetModesWithScheme();

std::vector<qdvColorScheme::Stop> GetDefaultStops(VerifierUtil::WorkpieceDrawModes mode);
} // namespace Verifier

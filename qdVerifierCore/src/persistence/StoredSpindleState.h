/*
 * Copies the turning state of a stock into plain fields for the archive and checks them before
 * they become enumerations again.
 */
#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/workpiece/qdvTurningSpindleState.h"

#include <cstdint>

namespace Verifier
{
/// How the stock turns.
struct StoredSpindleState
{
    StoredSpindleState() = default;
    explicit StoredSpindleState(const qdvTurningSpindleState& state)
        : axis(state.GetTurningAxis()),
          wasLastChangeTurning(state.WasLastChangeTurning()),
          isRotational(state.IsStockRotational()),
          mode(state.GetMode())
    {
    }

    // The order is that of the file; a change here would misread existing files.
    auto GetFields() { return std::tie(axis, wasLastChangeTurning, isRotational, unused, mode); }

    void RestoreTo(qdvTurningSpindleState& state) const
    {
        // The casts below would take any integer, so the ranges are checked first: 2 passes, 3
        // doesn't.
        CheckStored(axis >= 0 && axis <= 2 && mode >= 0 && mode <= 2);
        state.Restore(static_cast<VerifierUtil::TurningRotaryAxis>(axis),
            static_cast<VerifierUtil::TurningSpindleMode>(mode), isRotational, wasLastChangeTurning);
    }

    std::int32_t axis = 0;
    bool wasLastChangeTurning = false;
    bool isRotational = false;
    // Only holds its place in the file; RestoreTo ignores it.
    std::int32_t unused = 0;
    std::int32_t mode = 2; ///< automatic
};
} // namespace Verifier

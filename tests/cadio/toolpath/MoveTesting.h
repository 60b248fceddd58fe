#pragma once

#include "cadio/moves/qdCNCMove.h"
#include "foundation/qdAutoPointer.h"

#include <string>

namespace cadcam
{
inline misc::qdAutoPointer<qdCNCMove> MakeMove(const qdTPoint3d<double>& position)
{
    const auto move = misc::MakeAutoPointer<qd3axMove>();
    move->SetPosition(position);
    return move;
}

/// A move that can be told from others by its code.
inline misc::qdAutoPointer<qdCNCMove> MakeMove(int code)
{
    const auto move = MakeMove(qdTPoint3d<double>{});
    move->code = code;
    return move;
}

/// The codes of all moves that a container, or a row of them, holds.
template <class Container>
std::string GetCodes(const Container& container)
{
    std::string codes;
    for (const auto& move : container)
        codes += std::to_string(move->code) + ' ';
    return codes;
}
} // namespace cadcam

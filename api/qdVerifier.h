#pragma once

#include "foundation/qdExport.h"

#include <cstdint>

/// The whole public interface of the verifier: a host includes this one header.
extern "C"
{
    /// The version of the interface; needs no engine.
    QD_API std::int32_t GetVerifierVersion();
}

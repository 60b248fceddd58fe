#pragma once

#include "qdverifiermath/Rounding.h"

namespace cadcam
{
/// By how much values that people enter may miss each other and count as equal. For what is computed, see `kRounding`.
constexpr double kEnteredTolerance = 1e-6 + kRounding;

/// The same for the tool that is being made now.
double GetEnteredTolerance();

/// While it exists, tools that this thread makes may miss more. They were valid before they were stored, perhaps in
/// inches, and in millimetres the same miss is a larger number.
class StoredToolChecks
{
public:
    StoredToolChecks();
    ~StoredToolChecks();
    StoredToolChecks(const StoredToolChecks&) = delete;
    StoredToolChecks& operator=(const StoredToolChecks&) = delete;

private:
    double m_before;
};
} // namespace cadcam

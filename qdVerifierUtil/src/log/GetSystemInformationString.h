#pragma once

#include "foundation/qdstring.h"

namespace VerifierUtil
{
/// On which machine and with which build a log was made, for people to read.
misc::qdstring GetSystemInformationString();
} // namespace VerifierUtil

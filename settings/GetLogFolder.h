#pragma once

#include "foundation/qdstring.h"

/// The folder of the setting LogFilesLocation, with a separator at its end: everything that the engine writes for those
/// who look for faults goes there.
misc::qdstring GetLogFolder();

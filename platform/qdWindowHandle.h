#pragma once

/// A window of the host, passed through as it is.
using HWND = struct qdWindow*;

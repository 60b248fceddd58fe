#pragma once

/// Marks what the shared library exports: entry points, the interface, exceptions and the value types of a host.
#define QD_API __attribute__((visibility("default")))

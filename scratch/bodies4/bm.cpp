/*
 * Compiles the stock mesh benchmarks together with the main that runs them.
 */
#include "benchmarks/triangulation/stockMeshes.cpp"
BENCHMARK_MAIN();

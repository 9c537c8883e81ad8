// The figures we promise, measured.   build/play/plok_bench --benchmark_filter=Routines
#include <benchmark/benchmark.h>

BENCHMARK_MAIN();

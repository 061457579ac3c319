#pragma once
// Counts the allocations of a benchmark's measured part. Included by its one file.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#pragma GCC diagnostic ignored "-Wmismatched-new-delete" // ours are malloc and free

static size_t s_Allocations = 0;
void* operator new(size_t size) {
    ++s_Allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

class AllocationCounter {
public:
    explicit AllocationCounter(benchmark::State& state)
        : m_State(state)
        , m_Before(s_Allocations) {}
    ~AllocationCounter() {
        m_State.counters["allocations"] =
            benchmark::Counter(double(s_Allocations - m_Before), benchmark::Counter::kAvgIterations);
    }

private:
    benchmark::State& m_State;
    size_t m_Before;
};

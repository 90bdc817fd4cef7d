/*
 * Shares the numbers out in blocks of 8 through one atomic counter and returns when all are done;
 * work runs on several threads at once and must not throw.
 */
#pragma once

// The same work for every number below a count, on all cores.

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

template <typename Work>
void InParallel(int count, Work work)
{
    // At least 16 numbers for a thread: a count of 100 uses at most 6. An unknown core count of 0
    // becomes 1.
    const int threads = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, std::max(1, count / 16));
    std::atomic<int> next = 0;
    const auto run = [&] {
        for (int i = next.fetch_add(8); i < count; i = next.fetch_add(8))
            for (int k = i; k < std::min(i + 8, count); ++k)
                work(k);
    };
    std::vector<std::jthread> others;
    for (int i = 1; i < threads; ++i)
        others.emplace_back(run);
    // The caller's thread works too; afterwards the jthreads join as the vector is destroyed, so
    // references to locals stay valid.
    run();
}

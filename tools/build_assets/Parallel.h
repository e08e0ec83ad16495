// The same work for many things, on all cores.
#pragma once
#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

// When some of it throws, the rest is still done; then the first exception goes on to the caller.
template <class Item, class Work>
void InParallel(const std::vector<Item>& items, Work work) {
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex mutex;
    {
        std::vector<std::jthread> threads;
        const std::size_t most = std::max(1u, std::thread::hardware_concurrency());
        for (std::size_t i = 0; i < std::min(items.size(), most); ++i)
            threads.emplace_back([&] {
                for (std::size_t item; (item = next++) < items.size();) try {
                        work(items[item]);
                    } catch (...) {
                        std::lock_guard lock(mutex);
                        if (!failure) failure = std::current_exception();
                    }
            });
    }
    if (failure) std::rethrow_exception(failure);
}

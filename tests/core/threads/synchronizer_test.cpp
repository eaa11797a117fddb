#include "core/threads/synchronizer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>

#include "core/threads/rw_lock.h"
#include "tests/support/patience.h"

namespace {

template <typename Call>
auto OnAnotherThread(Call call) {
    return std::async(std::launch::async, call).get();
}

constexpr auto Read = ZSynchronizationObject::Read;
constexpr auto Write = ZSynchronizationObject::Write;

void Wait(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

}  // namespace

TEST(Synchronizer, LocksAreReentrantForTheirOwnerOnly) {
    ZLock lock;
    ZMutex mutex;
    for (ZSynchronizer* tested : {static_cast<ZSynchronizer*>(&lock), static_cast<ZSynchronizer*>(&mutex)}) {
        {
            ZLockGuard outer(tested);
            ZLockGuard inner(tested, 0);
            EXPECT_EQ(OnAnotherThread([&] { return tested->Acquire(0); }), 1);
            EXPECT_THROW(OnAnotherThread([&] { ZLockGuard refused(tested, 0); }), ZException);
        }
        EXPECT_EQ(OnAnotherThread([&] {
                      const int result = tested->Acquire(0);
                      tested->Release();
                      return result;
                  }),
                  0);
    }
    ZLockGuard nothing(nullptr);
}

TEST(Synchronizer, OnlyTheMutexGivesUp) {
    ZMutex mutex;
    ZLockGuard guard(mutex);
    EXPECT_EQ(OnAnotherThread([&] { return mutex.Acquire(5); }), 1);
}

TEST(Synchronizer, SemaphoreCountsWakeUps) {
    ZSemaphore semaphore;
    EXPECT_EQ(semaphore.Acquire(0), 1);
    semaphore.Release();
    semaphore.Release();
    EXPECT_EQ(semaphore.Acquire(0), 0);
    EXPECT_EQ(semaphore.Acquire(), 0);
    EXPECT_EQ(semaphore.Acquire(1), 1);
}

TEST(ReadWriteLock, NestsInEveryCombination) {
    ZERWLock lock;
    {
        ZSyncObjectGuard read(&lock, Read);
        EXPECT_EQ(OnAnotherThread([&] {
                      const int result = lock.Acquire(Read, 0);
                      lock.Release(Read);
                      return result;
                  }),
                  0);
        ZSyncObjectGuard upgraded(&lock, Write);
        ZSyncObjectGuard readInside(&lock, Read);
        ZSyncObjectGuard writeInside(&lock, Write);
        EXPECT_EQ(OnAnotherThread([&] { return lock.Acquire(Read, 0); }), 1);
        EXPECT_EQ(OnAnotherThread([&] { return lock.Acquire(Write, 5); }), 1);
    }
    EXPECT_EQ(OnAnotherThread([&] {
                  const int result = lock.Acquire(Write, 0);
                  lock.Release(Write);
                  return result;
              }),
              0);
}

TEST(ReadWriteLock, NewReadersStandBackForAWaitingWriter) {
    ZERWLock lock;
    ZSyncObjectGuard reading(&lock, Read);
    const auto tryToRead = [&] {
        const int refused = lock.Acquire(Read, 0);
        if (!refused) lock.Release(Read);
        return refused;
    };
    std::future<int> writer;
    ASSERT_TRUE(Becomes([&] {
        // On a busy machine the writer may time out before the reader tries: then a new writer starts.
        if (!writer.valid() || writer.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            writer = std::async(std::launch::async, [&] { return lock.Acquire(Write, 100); });
        return OnAnotherThread(tryToRead) != 0;
    }));
    EXPECT_EQ(lock.Acquire(Read, 0), 0);
    lock.Release(Read);

    // The writer gives up; a reader that stood back goes on at once.
    auto reader = std::async(std::launch::async, [&] {
        const int result = lock.Acquire(Read, 10000);
        lock.Release(Read);
        return result;
    });
    EXPECT_EQ(writer.get(), 1);
    EXPECT_EQ(reader.get(), 0);
}

TEST(ReadWriteLock, TwoReadersThatBothWantToWriteDoNotBlockEachOther) {
    ZERWLock lock;
    std::atomic<int> reading = 0;
    int written = 0;
    const auto upgrade = [&] {
        ZSyncObjectGuard read(&lock, Read);
        ++reading;
        while (reading < 2) Wait(1);
        ZSyncObjectGuard write(&lock, Write);
        return ++written;
    };
    auto other = std::async(std::launch::async, upgrade);
    upgrade();
    other.get();
    EXPECT_EQ(written, 2);
}

#include "core/globals.h"

#include <gtest/gtest.h>

#include "core/threads/event.h"
#include "tests/support/urgency.h"

TEST(Globals, RandomNumbersFollowTheirSeed) {
    ZRandom random(0);
    EXPECT_EQ(random.Next(), 38);
    EXPECT_EQ(random.Next(), 7719);
}

TEST(Globals, EventsUseTheLockOfTheLoadingProgram) {
    class CountingLock : public ZLock {
    public:
        int Acquire(int timeout) override {
            ++count;
            return ZLock::Acquire(timeout);
        }
        int count = 0;
    } lock;
    ZSynchronizer& own = ZLibraryLock();
    ZSetLibraryLock(lock);
    EXPECT_FALSE(ZEvent<ZOnNotifyParams>().Fire({}));
    ZSetLibraryLock(own);
    EXPECT_GT(lock.count, 0);
}

TEST(Globals, AudioThreadsWaitForNobodyWhoIsPutAside) {
    EXPECT_NE(InheritsPriority(ZMultiParameterLock), false);
}

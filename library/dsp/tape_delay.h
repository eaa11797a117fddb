#pragma once

#include <cstdint>
#include <memory>
#include <vector>

// A delay of one channel whose length can change while it plays, at a cost that does not depend on the
// length. What is on its way is stretched to the new length, as if a tape changed its speed: the samples stay
// as they were written, each change leaves a mark on the tape, and the stretching is done as they are read.
//
//     delay.Prepare(longest);
//     delay.SetLength(length);
//     delay.Process(samples, count);
class ZTapeDelay {
public:
    // The only operation that allocates. Leaves the line silent, and one sample long.
    void Prepare(int longestLength);
    void Clear() { Fill(0); }
    // From 1 to the longest.
    void SetLength(int newLength);
    int GetLength() const { return length; }

    // In place.
    void Process(float* block, int count);
    // For feedback, the two halves of Process: what comes out next, no more than the length, and what goes
    // in.
    void PeekOldest(float* out, int count) const { Read(out, count, written); }
    void Write(const float* in, int count);

private:
    // Where on the tape a sample lies. The way from the oldest one to the newest one is always 1, and between
    // two marks the tape has run evenly.
    struct Mark {
        int64_t sample;
        double place;
    };

    void Fill(float value);
    void AddMark();
    Mark& GetMark(int64_t number) const { return marks[number % markRoom]; }
    // The place of a sample that was, or would have been, written at the present speed.
    double GetPlace(int64_t sample) const;
    // The last mark that is not beyond the place, but not the last of all.
    int64_t FindMark(double place) const;

    void BeginPage();
    float* Locate(int64_t number) const {
        return pages[number / PageSize % pages.size()] + number % PageSize;
    }
    float GetSample(int64_t number) const { return number < firstSample ? initial : *Locate(number); }
    // What comes out while the samples from number `next` on go in.
    void Read(float* out, int count, int64_t next) const;
    void ReadStretched(float* out, int count, double firstPlace) const;
    void Copy(float* out, int count, int64_t first) const;

    int longest = 1;
    int length = 1;
    int longestSoFar = 1;

    // Samples, pages and marks are numbered through. Pages are used again as early as possible, so that a
    // short delay never touches the memory of a long one.
    static constexpr int PageSize = 1024;
    std::unique_ptr<float[]> memory;
    std::vector<float*> pages;
    int64_t firstPage = 0;
    int64_t firstSample = 0;
    int64_t written = 0;
    float initial = 0;  // stands for all samples before the first

    std::unique_ptr<Mark[]> marks;
    int markRoom = 0;
    int64_t firstMark = 0;
    int64_t endMark = 0;
};

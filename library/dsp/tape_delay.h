#pragma once

#include <cstdint>
#include <memory>
#include <vector>

// A delay of one channel whose length can change while it plays, at a cost that does not depend on the
// length. The sound in the line is stretched to the new length, as if a tape changed its speed: the samples
// stay as they were written, each change leaves a mark on the tape, and reading does the stretching.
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
    // The two halves of Process, for feedback: PeekOldest reads the samples that come out next, no more than
    // the length, and Write puts new ones in.
    void PeekOldest(float* out, int count) const { Read(out, count, written); }
    void Write(const float* in, int count);

private:
    // The place of a sample on the tape. The distance from the oldest to the newest sample in the line is
    // always 1, and between two marks the speed of the tape was constant.
    struct Mark {
        int64_t sample;
        double place;
    };

    void Fill(float value);
    void AddMark();
    Mark& GetMark(int64_t number) const { return marks[number % markRoom]; }
    // The place of a sample, extrapolated from the last mark at the present speed of the tape.
    double GetPlace(int64_t sample) const;
    // The last mark at or before the place, except the very last one, so that there is always a next mark.
    int64_t FindMark(double place) const;

    void BeginPage();
    float* Locate(int64_t number) const {
        return pages[number / PageSize % pages.size()] + number % PageSize;
    }
    float GetSample(int64_t number) const { return number < firstSample ? initial : *Locate(number); }
    // Reads the output that belongs to the input samples from number `next` on.
    void Read(float* out, int count, int64_t next) const;
    void ReadStretched(float* out, int count, double firstPlace) const;
    void Copy(float* out, int count, int64_t first) const;

    int longest = 1;
    int length = 1;
    int longestSoFar = 1;

    // Samples, pages and marks have running numbers. Pages are reused as early as possible, so that a short
    // delay never touches the memory of a long one.
    static constexpr int PageSize = 1024;
    std::unique_ptr<float[]> memory;
    std::vector<float*> pages;
    int64_t firstPage = 0;
    int64_t firstSample = 0;
    int64_t written = 0;
    float initial = 0;  // the value of all samples before firstSample

    std::unique_ptr<Mark[]> marks;
    int markRoom = 0;
    int64_t firstMark = 0;
    int64_t endMark = 0;
};

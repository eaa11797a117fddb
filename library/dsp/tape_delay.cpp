#include "dsp/tape_delay.h"

#include <algorithm>

#include "dsp/pieces.h"

namespace {

// Room for twice the marks that ramps make, one every 32 samples. Any further mark replaces the latest one.
constexpr int SamplesPerMark = 16;

}  // namespace

void ZTapeDelay::Prepare(int longestLength) {
    longest = std::max(longestLength, 1);
    if (const size_t pageCount = (longest + ZPieceSize) / PageSize + 3; pageCount != pages.size()) {
        memory = std::make_unique_for_overwrite<float[]>(pageCount * PageSize);
        pages.resize(pageCount);
        markRoom = static_cast<int>(pageCount) * PageSize / SamplesPerMark;
        marks = std::make_unique_for_overwrite<Mark[]>(markRoom);
    }
    longestSoFar = length = 1;
    firstPage = written = 0;
    Clear();
}

void ZTapeDelay::Fill(float value) {
    initial = value;
    firstSample = written;
    firstMark = endMark = 0;
}

void ZTapeDelay::SetLength(int newLength) {
    newLength = std::clamp(newLength, 1, longest);
    if (newLength == length) return;
    if (newLength > 1 && length > 1) {
        AddMark();
    } else {
        // A single sample has no extent that could be stretched.
        float oldest = 0;
        PeekOldest(&oldest, 1);
        Fill(oldest);
    }
    length = newLength;
    longestSoFar = std::max(longestSoFar, length);
}

void ZTapeDelay::AddMark() {
    const int64_t oldest = written - length, newest = written - 1;
    if (endMark == 0 || GetMark(endMark - 1).sample <= oldest) {
        marks[0] = {oldest, 0};
        marks[1] = {newest, 1};
        firstMark = 0;
        endMark = 2;
        return;
    }
    if (GetMark(endMark - 1).sample == newest) return;
    const Mark mark{newest, GetPlace(newest)};
    firstMark = FindMark(GetPlace(oldest));
    if (endMark - firstMark < markRoom) ++endMark;
    GetMark(endMark - 1) = mark;
}

double ZTapeDelay::GetPlace(int64_t sample) const {
    const Mark& last = GetMark(endMark - 1);
    return last.place + static_cast<double>(sample - last.sample) / (length - 1);
}

int64_t ZTapeDelay::FindMark(double place) const {
    int64_t low = firstMark, high = endMark - 1;
    while (high - low > 1) {
        const int64_t middle = (low + high) / 2;
        (GetMark(middle).place <= place ? low : high) = middle;
    }
    return low;
}

void ZTapeDelay::Process(float* block, int count) {
    ZForEachPiece(count, [&](int start, int pieceLength) {
        Write(block + start, pieceLength);
        Read(block + start, pieceLength, written - pieceLength);
    });
}

void ZTapeDelay::BeginPage() {
    const int64_t page = written / PageSize;
    // No sample stays for longer than the longest delay, however the length changes meanwhile.
    const bool isFirstOver = (firstPage + 1) * PageSize < written - longestSoFar - ZPieceSize;
    pages[page % pages.size()] =
        isFirstOver ? pages[firstPage++ % pages.size()] : &memory[(page - firstPage) * PageSize];
}

void ZTapeDelay::Write(const float* in, int count) {
    while (count > 0) {
        if (written % PageSize == 0) BeginPage();
        const int part = std::min<int>(count, PageSize - written % PageSize);
        std::copy_n(in, part, Locate(written));
        in += part;
        count -= part;
        written += part;
    }
}

void ZTapeDelay::Read(float* out, int count, int64_t next) const {
    const int64_t first = next - length;
    const int64_t untilLastMark = endMark > 0 ? GetMark(endMark - 1).sample - first : 0;
    const int stretched = static_cast<int>(std::clamp<int64_t>(untilLastMark, 0, count));
    if (stretched > 0) ReadStretched(out, stretched, GetPlace(first));
    Copy(out + stretched, count - stretched, first + stretched);
}

void ZTapeDelay::ReadStretched(float* out, int count, double firstPlace) const {
    const double step = 1.0 / (length - 1);
    for (int i = 0; i < count;) {
        double place = firstPlace + i * step;
        const int64_t number = FindMark(place);
        const Mark from = GetMark(number), to = GetMark(number + 1);
        const int lastGap = static_cast<int>(to.sample - from.sample) - 1;
        const double density = (lastGap + 1) / (to.place - from.place);
        do {
            const double position = (place - from.place) * density;
            const int gap = std::clamp(static_cast<int>(position), 0, lastGap);
            const auto fraction = static_cast<float>(position - gap);
            out[i] =
                GetSample(from.sample + gap) * (1 - fraction) + GetSample(from.sample + gap + 1) * fraction;
            place = firstPlace + ++i * step;
        } while (i < count && place < to.place);
    }
}

void ZTapeDelay::Copy(float* out, int count, int64_t first) const {
    int done = static_cast<int>(std::clamp<int64_t>(firstSample - first, 0, count));
    std::fill_n(out, done, initial);
    while (done < count) {
        const int part = std::min<int>(count - done, PageSize - (first + done) % PageSize);
        std::copy_n(Locate(first + done), part, out + done);
        done += part;
    }
}

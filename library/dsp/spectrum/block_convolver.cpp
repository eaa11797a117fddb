#include "dsp/spectrum/block_convolver.h"

#include <algorithm>

#include "dsp/vector.h"

void ZBlockConvolver::SetKernel(const ZList<float>& kernel, int blockSize) {
    fft.SetSize(2 * blockSize);
    kernelSpectrum.assign(2 * blockSize, 0);
    std::copy(kernel.begin(), kernel.end(), kernelSpectrum.begin());
    fft.Forward(kernelSpectrum.data());

    block.assign(blockSize, 0);
    overlap.assign(blockSize, 0);
    work.assign(2 * blockSize, 0);
    position = 0;
}

void ZBlockConvolver::Process(float* data, int count) {
    while (count > 0) {
        const int part = std::min(count, block.Count() - position);
        std::swap_ranges(data, data + part, block.data() + position);
        data += part;
        count -= part;
        position += part;
        if (position == block.Count()) ProcessBlock();
    }
}

void ZBlockConvolver::ProcessBlock() {
    const int size = block.Count();
    std::fill(std::copy(block.begin(), block.end(), work.begin()), work.end(), 0);
    fft.Forward(work.data());
    ZMultiplySpectrum(work.data(), kernelSpectrum.data(), 2 * size);
    fft.Inverse(work.data());

    std::copy_n(work.data(), size, block.data());
    ZVectorAdd(block.data(), overlap.data(), size);
    std::copy_n(work.data() + size, size, overlap.data());
    position = 0;
}

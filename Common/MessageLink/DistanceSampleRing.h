#pragma once

#include <deque>
#include <optional>
#include <vector>

namespace MLK {
// The last distances to a moving prism, to tell what it is now. Times are seconds from any moment. It answers nothing
// until it is full.
class DistanceSampleRingC {
public:
    explicit DistanceSampleRingC(std::size_t size = 0) : m_unSize(size) {}

    void Add(double distance, double time);

    std::optional<double> MeanInterval() const;
    std::optional<double> LastTime() const;

    // By the polynomial that fits the samples best. None also when they are too few for its degree
    std::optional<double> Extrapolate(double time, unsigned degree);

private:
    struct SampleT {
        double distance;
        double time;
    };
    bool IsFull() const { return m_unSize >= 2 && m_deqSamples.size() == m_unSize; }
    void Fit(unsigned degree);

    std::size_t m_unSize;
    std::deque<SampleT> m_deqSamples;

    // Lowest power first, of the time since the newest sample; empty: not fitted to these samples
    std::vector<double> m_vecCoefficients;
};
} // namespace MLK

#include "Common/MessageLink/DistanceSampleRing.h"

#include "Numerix/Matrix.h"

namespace MLK {
void DistanceSampleRingC::Add(double distance, double time)
{
    m_deqSamples.push_back({distance, time});
    if (m_deqSamples.size() > m_unSize)
        m_deqSamples.pop_front();
    m_vecCoefficients.clear();
}

std::optional<double> DistanceSampleRingC::MeanInterval() const
{
    if (!IsFull())
        return std::nullopt;
    return (m_deqSamples.back().time - m_deqSamples.front().time) / static_cast<double>(m_unSize - 1);
}

std::optional<double> DistanceSampleRingC::LastTime() const
{
    return IsFull() ? std::optional(m_deqSamples.back().time) : std::nullopt;
}

std::optional<double> DistanceSampleRingC::Extrapolate(double time, unsigned degree)
{
    if (IsFull() && m_vecCoefficients.size() != degree + 1)
        Fit(degree);
    if (m_vecCoefficients.empty())
        return std::nullopt;
    double distance = 0;
    for (auto it = m_vecCoefficients.rbegin(); it != m_vecCoefficients.rend(); ++it)
        distance = distance * (time - *LastTime()) + *it;
    return distance;
}

void DistanceSampleRingC::Fit(unsigned degree)
{
    const auto rows = static_cast<unsigned>(m_unSize);
    MAT::MatrixC powers(rows, degree + 1), distances(rows, 1);
    for (unsigned row = 0; row < rows; ++row) {
        distances(row, 0) = m_deqSamples[row].distance;
        for (unsigned power = 0; power <= degree; ++power)
            powers(row, power) = std::pow(m_deqSamples[row].time - *LastTime(), power);
    }
    m_vecCoefficients.clear();
    const auto solution = MAT::SolveLeastSquares(powers, distances);
    for (unsigned power = 0; solution && power <= degree; ++power)
        m_vecCoefficients.push_back((*solution)(power, 0));
}
} // namespace MLK

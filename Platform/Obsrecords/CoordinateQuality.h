#pragma once

#include <cstdint>

namespace SDI {

// Symmetric 3 × 3 cofactor matrix: 1 = northing, 2 = easting, 3 = height.
class QMatrixC {
public:
    QMatrixC() = default;
    QMatrixC(float q11, float q12, float q13, float q22, float q23, float q33)
        : m_fQ11(q11), m_fQ12(q12), m_fQ13(q13), m_fQ22(q22), m_fQ23(q23), m_fQ33(q33)
    {}

    float GetQ11() const { return m_fQ11; }
    void SetQ11(float value) { m_fQ11 = value; }
    float GetQ12() const { return m_fQ12; }
    void SetQ12(float value) { m_fQ12 = value; }
    float GetQ13() const { return m_fQ13; }
    void SetQ13(float value) { m_fQ13 = value; }
    float GetQ22() const { return m_fQ22; }
    void SetQ22(float value) { m_fQ22 = value; }
    float GetQ23() const { return m_fQ23; }
    void SetQ23(float value) { m_fQ23 = value; }
    float GetQ33() const { return m_fQ33; }
    void SetQ33(float value) { m_fQ33 = value; }
    bool operator==(const QMatrixC&) const = default;

private:
    float m_fQ11 = 0;
    float m_fQ12 = 0;
    float m_fQ13 = 0;
    float m_fQ22 = 0;
    float m_fQ23 = 0;
    float m_fQ33 = 0;
};

// The standard deviation of an ordinate is mean error × √Qii. Writers that know variances set the mean error to 1.
class CoordinateQualityC {
public:
    // Which ordinates have a known quality.
    enum StatusT : std::uint32_t {
        QS_None = 0,
        QS_Ord1 = 1,
        QS_Ord2 = 2,
        QS_Ord3 = 4,
        QS_Position = 3,
        QS_PositionAndHeight = 7
    };

    CoordinateQualityC() = default;
    CoordinateQualityC(unsigned long status, const QMatrixC& q, float meanError)
        : m_ulStatus(status), m_fMeanError(meanError), m_oQMatrix(q)
    {}

    unsigned long GetStatus() const { return m_ulStatus; }
    void SetStatus(unsigned long value) { m_ulStatus = value; }
    float GetMeanError() const { return m_fMeanError; }
    void SetMeanError(float value) { m_fMeanError = value; }
    const QMatrixC& GetQMatrix() const { return m_oQMatrix; }
    void SetQMatrix(const QMatrixC& value) { m_oQMatrix = value; }
    bool operator==(const CoordinateQualityC&) const = default;

private:
    unsigned long m_ulStatus = 0;
    float m_fMeanError = 0;
    QMatrixC m_oQMatrix;
};
} // namespace SDI

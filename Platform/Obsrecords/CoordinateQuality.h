#pragma once

#include <cstdint>

namespace SDI {
class CoordinateQualityC;
class QMatrixC;
} // namespace SDI

namespace SDI {

// Symmetric 3 × 3 cofactor matrix, zeros after construction
class QMatrixC {
public:
    QMatrixC();
    QMatrixC(float q11, float q12, float q13, float q22, float q23, float q33);

    // 1 = northing, 2 = easting, 3 = height
    float GetQ11() const;
    float GetQ12() const;
    float GetQ13() const;

    float GetQ22() const;
    float GetQ23() const;
    float GetQ33() const;
    void SetQ11(float v);
    void SetQ12(float v);
    void SetQ13(float v);
    void SetQ22(float v);
    void SetQ23(float v);
    void SetQ33(float v);
    bool operator==(const QMatrixC&) const = default;
};

class CoordinateQualityC {
public:
    enum StatusT : std::uint32_t {
        QS_None = 0,
        QS_Ord1 = 1,
        QS_Ord2 = 2,
        QS_Ord3 = 4,
        QS_Position = 3,
        QS_PositionAndHeight = 7
    };

    // Status 0, mean error 0, zero matrix
    CoordinateQualityC();

    CoordinateQualityC(unsigned long status, const QMatrixC& q, float meanError);
    unsigned long GetStatus() const;
    void SetStatus(unsigned long bits);
    float GetMeanError() const;
    void SetMeanError(float v);
    const QMatrixC& GetQMatrix() const;
    void SetQMatrix(const QMatrixC& q);
    bool operator==(const CoordinateQualityC&) const = default;
};
} // namespace SDI

#pragma once

#include "Unitswap/Converter.h"

namespace CVT {

// Determines transformation parameters from pairs of control points by least squares. Parameters whose flag is set keep
// the value passed in; every pair gets its residual. Accuracies are standard deviations in the order shift X, shift Y,
// rotation, scale; A, B, C; three shifts, three rotations, scale; sigma is the deviation of unit weight; all are 0
// without redundancy. The parameters' height kind is that of the heights that they lead to; pairs used for height must
// have it, unless there is a geoid model or the kind is 0. On ErrorC all arguments are unchanged.
class DeterminationC {
public:
    // The check of one pair. Throws ErrorC 56 or 57.
    static void CheckHeightKind(const ControlPointPairC&, long systemKind, bool hasGeoid);

    void InitClassical(const EllipsoidC*, const ProjectionC*, const GeoidModelC*, const CSCSModelC*);
    void DetermineClassical(ControlPointPairSetC& pairs, Helmert3dTrfParamC& helmert, double* accuracies /*7*/,
                            double& sigma);
    void InitOneStep(const GeoidModelC*);
    // The projection is set on the centroid of the points.
    void DetermineOneStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                          double* posAccuracies /*4*/, double& posSigma, double* heightAccuracies /*3*/,
                          double& heightSigma, TransverseMercatorPrjParamC& projection);
    void InitTwoStep(const EllipsoidC*, const ProjectionC*, const TransformationC* datum, const GeoidModelC*);
    void DetermineTwoStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                          double* posAccuracies, double& posSigma, double* heightAccuracies, double& heightSigma);
    void InitLocal(const GeoidModelC* geoid = nullptr);
    void DetermineLocal(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                        double* posAccuracies, double& posSigma, double* heightAccuracies, double& heightSigma);

private:
    void Init(int kind, const EllipsoidC*, const ProjectionC*, const TransformationC* datum, const GeoidModelC*,
              const CSCSModelC*);

    TransformationSetC m_oSet; // what the determination stands on
};
} // namespace CVT

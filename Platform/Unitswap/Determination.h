#pragma once

namespace CVT {
class Approx1dTrfParamC;
class CSCSModelC;
class ControlPointPairSetC;
class DeterminationC;
class EllipsoidC;
class GeoidModelC;
class Helmert2dTrfParamC;
class Helmert3dTrfParamC;
class ProjectionC;
class TransformationC;
class TransverseMercatorPrjParamC;
} // namespace CVT

namespace CVT {
class DeterminationC {
public:
    void InitClassical(const EllipsoidC*, const ProjectionC*, const GeoidModelC*, const CSCSModelC*);
    void DetermineClassical(ControlPointPairSetC& pairs, Helmert3dTrfParamC& helmert, double* accuracies /*7*/,
                            double& sigma);
    void InitOneStep(const GeoidModelC*);
    void DetermineOneStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                          double* posAccuracies /*4*/, double& posSigma, double* heightAccuracies /*3*/,
                          double& heightSigma, TransverseMercatorPrjParamC& projection);
    void InitTwoStep(const EllipsoidC*, const ProjectionC*, const TransformationC* datum, const GeoidModelC*);
    void DetermineTwoStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                          double* posAccuracies, double& posSigma, double* heightAccuracies, double& heightSigma);
    void InitLocal(const GeoidModelC* geoid = nullptr);
    void DetermineLocal(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                        double* posAccuracies, double& posSigma, double* heightAccuracies, double& heightSigma);
};
} // namespace CVT

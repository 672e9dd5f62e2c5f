#pragma once

#include "Obsrecords/Position.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"
#include "Unitswap/GridModel.h"

#include <array>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace CVT {

// Latitude, longitude and ellipsoidal height to X, Y, Z and back. The way back throws ErrorC 12 near the earth's
// centre.
SDI::CoordinatePointC ToCartesian(const EllipsoidC& ellipsoid, const SDI::CoordinatePointC& geodetic);
SDI::CoordinatePointC ToGeodetic(const EllipsoidC& ellipsoid, const SDI::CoordinatePointC& cartesian);

// Shifts for the plane and the heights that bring every control point onto its destination.
class ResidualDistributionC {
public:
    // Where a pair lies, with its residual and its status
    struct ControlT {
        double x, y;
        SDI::CoordinatePointC residual;
        std::uint32_t status;
    };

    ResidualDistributionC() = default;
    ResidualDistributionC(const std::vector<ControlT>& controls, int kind);
    ResidualDistributionC(const TransformationC& transformation, const TransformerC& transformer, int kind);
    // Takes the residuals at the source position off the transformed position.
    void Correct(double sourceX, double sourceY, double& x, double& y, double& z) const;
    // The way back, for a distribution whose controls lie where the transformation has put them.
    void Restore(double& x, double& y, double& z) const;

private:
    struct NodeT {
        double x, y;
        std::array<double, 2> residual; // for the multiquadratic kind: the coefficients
    };
    struct LayerT {
        std::vector<NodeT> nodes;
        std::array<double, 2> constant{};
    };
    std::array<double, 2> GetResidual(const LayerT& layer, double x, double y) const;
    void SolveMultiquadratic(LayerT& layer) const;

    int m_iKind = 0;
    LayerT m_oPlan;
    LayerT m_oHeight;
};

// A transformation set made ready for use: never changed, shared by all converters and threads.
class ConversionPlanC {
public:
    explicit ConversionPlanC(const TransformationSetC& set);

    const TransformationSetC& GetSet() const { return m_oSet; }
    const EllipsoidC* GetEllipsoid() const { return m_pEllipsoid; }

    void Convert(const SDI::PositionC& source, SDI::PositionC& target, SDI::CrsC::SystemKindT system,
                 SDI::CrsC::DatumKindT datum) const;
    void ConvertToMathGrid(const SDI::PositionC& source, SDI::PositionC& target) const;
    // False when there is no height or no way to turn it.
    [[nodiscard]] bool TransformHeight(SDI::PositionC& position, SDI::CrsC::HeightKindT kind) const;
    double GetGridScaleFactor(double north, double east) const;

private:
    using CoordsT = SDI::CoordinatePointC;
    using HeightKindT = SDI::CrsC::HeightKindT;

    // Where a point stands on its way: geodetic or grid coordinates of WGS 84 or of the local system.
    struct PlaceT {
        bool grid = false;
        bool local = false;
        bool operator==(const PlaceT&) const = default;
    };

    // Each place has the height kind that the transformations carry there. A height of another kind, which no model
    // could turn, and a missing one (kind 0) pass unchanged.
    struct PointT {
        PlaceT place;
        CoordsT coords;
        HeightKindT kind = SDI::CrsC::HK_None;
    };

    // Of the pairs that the system was determined from
    ResidualDistributionC DistributeInGrid(const TransformationC& determined) const;

    bool HasLocalSystem() const;
    const EllipsoidC& GetEllipsoidOf(bool local) const;
    const MapProjectionC& NeedProjection() const;
    HeightKindT GetCarriedKind(PlaceT place) const;
    // A classic set whose datum transformation is yet to be determined leaves cartesian coordinates as they are, those
    // made with orthometric heights too.
    bool KeepsCartesian(HeightKindT kind) const;

    PointT Read(const SDI::PositionC& source) const;
    void Write(const SDI::PositionC& source, const PointT& point, SDI::CrsC::SystemKindT system,
               SDI::PositionC& target) const;

    PointT Move(const PointT& point, PlaceT to) const;
    PointT Project(const PointT& point) const;
    PointT Unproject(const PointT& point) const;
    PointT ToLocalDatum(const PointT& point) const;
    PointT ToWgs84Datum(const PointT& point) const;
    CoordsT ToLocalDatum(const CoordsT& geodetic) const;
    CoordsT ToWgs84Datum(const CoordsT& geodetic) const;

    // The height in the other kind with the undulation of a place; none when there is no way to know it. ErrorC 61
    // outside the model.
    std::optional<double> TurnHeight(const PointT& point, HeightKindT kind, const PointT& where,
                                     const SDI::UndulationMementoC&) const;
    std::optional<double> GetUndulation(const PointT& point, const SDI::UndulationMementoC&) const;

    CoordsT GetCountryShift(const CoordsT& coords) const;
    CoordsT AddCountryShift(int modelKind, const CoordsT& coords) const;
    CoordsT RemoveCountryShift(int modelKind, const CoordsT& coords) const;

    // A model file, read when it is first needed.
    class LazyGridC {
    public:
        LazyGridC(const std::string& path, int errorKind) : m_strPath(path), m_iErrorKind(errorKind) {}
        std::shared_ptr<const GridModelC> Get() const;

    private:
        std::string m_strPath;
        int m_iErrorKind;
        mutable std::mutex m_oMutex;
        mutable std::shared_ptr<const GridModelC> m_pGrid;
    };

    TransformationSetC m_oSet;
    const EllipsoidC* m_pEllipsoid = nullptr; // of the local system
    std::optional<MapProjectionC> m_oProjection;
    std::optional<TransformerC> m_oDatum;     // none: a kind that cannot be computed
    std::optional<TransformerC> m_oProjected; // likewise
    std::optional<TransformerC> m_oLocal;     // likewise
    ResidualDistributionC m_oDistribution;    // after the local transformation
    ResidualDistributionC m_oGridDistribution;
    bool m_bDatumStep = false; // the two datums differ
    std::unique_ptr<LazyGridC> m_poGeoid;
    PlaceT m_oGeoidPlace; // that the model's positions belong to
    std::unique_ptr<LazyGridC> m_poCountryModel;
    HeightKindT m_eEllipsoidHeight = SDI::CrsC::HK_Ellipsoidal; // carried to the local ellipsoid
    HeightKindT m_eGridHeight = SDI::CrsC::HK_Ellipsoidal;      // carried to the local grid
};
} // namespace CVT

#pragma once

#include "Applications/WMX/RefLine/Records.h"
#include "Common/LineToolkit/Geometry/DesignPoint.h"

// What is stored with the points of polylines, and how it is kept in step with their reference
namespace REF {
// A kind of point that the toolkit does not make, but that filters and records may name
inline constexpr std::uint32_t DP_BISECTOR = 0x1000;

// Where a design height has come from
enum class TYPE_HeightSourceT { Indefinite = 0, User, Line, StartPoint, Terrain, AddedElevation, CurveCalculator };

// Set what was designed and what was measured, then call Derive. Differences are design minus measured.
struct StakePolyLinePointResultAccessorC : ODM::DbRecordC {
    static constexpr const char* NAME = "StkPolyLnPRAccC";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    using KindT = KeyT<GTK::TYPE_DesignPointT, long>;

    NumberKeyT DesignChainage{this, "_REF_DChainage"};
    NumberKeyT DesignOffset{this, "_REF_DOffset"};
    NumberKeyT DesignNorthing{this, "_REF_DNorth"};
    NumberKeyT DesignEasting{this, "_REF_DEast"};
    KindT DesignPointType{this, "_REF_DPtTypEnum"};
    KindT VerticalPointType{this, "_REF_DPtVTypEnum"};

    // The design height is their sum.
    NumberKeyT ReferenceOrthoHeight{this, "_REF_RefOrthoHt"};
    NumberKeyT ReferenceEllipsoidHeight{this, "_REF_RefEllipHt"};
    NumberKeyT VerticalOffset{this, "_REF_VertOffset"};
    NumberKeyT VerticalOffsetCorrection{this, "_REF_VertOffCor"};
    KeyT<TYPE_HeightSourceT, long> HeightSource{this, "_REF_DHtSrcEnum"};

    NumberKeyT Chainage{this, "_REF_Chainage"};
    NumberKeyT Offset{this, "_REF_Offset"};
    NumberKeyT Northing{this, "_REF_North"};
    NumberKeyT Easting{this, "_REF_East"};
    NumberKeyT OrthoHeight{this, "_REF_OrthoHeight"};
    NumberKeyT EllipsoidHeight{this, "_REF_EllipHeight"};
    NumberKeyT Point3DCQ{this, "_REF_Point3DCQ"};
    TextT InstrumentGroup{this, "_REF_InstrGroup"};

    // --- Derived

    NumberKeyT DesignOrthoHeight{this, "_REF_DOrthoHt"};
    NumberKeyT DesignEllipsoidHeight{this, "_REF_DEllipHt"};
    NumberKeyT DeltaChainage{this, "_REF_DeltaChain"};
    NumberKeyT DeltaOffset{this, "_REF_DeltaOffset"};
    NumberKeyT DeltaNorthing{this, "_REF_DeltaNorth"};
    NumberKeyT DeltaEasting{this, "_REF_DeltaEast"};
    NumberKeyT DeltaHeight{this, "_REF_DeltaHt"};
    NumberKeyT AbsoluteDeltaHeight{this, "_REF_AbsDeltaHt"};
    TextT ChainageString{this, "_REF_ChainStr"};
    TextT DesignChainageString{this, "_REF_DChainStr"};
    TextT DeltaChainageString{this, "_REF_DeltaChStr"};
    TextT CutOrFillString{this, "_REF_CutOrFill"};
    TextT HeightSourceString{this, "_REF_DHtSrcStr"};
    TextT DesignPointTypeString{this, "_REF_DPtTypStr"};
    TextT VerticalPointTypeString{this, "_REF_DPtVTypStr"};

    void Derive(ChainageFormatT);

    // Each: orthometric, else ellipsoidal
    ValueC GetHeight() const;
    ValueC GetDesignHeight() const;

    // "STA120.00 R1.50 F0.12"; empty without a measured chainage
    StringC CreateAnnotation1(ChainageFormatT) const;

private:
    void DeriveHeights();
};

// Empty for DP_UNSET
StringC GetDesignPointString(GTK::TYPE_DesignPointT, bool isVertical);

// "Title: kind, vertical kind"
StringC GetTitleWithKinds(unsigned short title, GTK::TYPE_DesignPointT, GTK::TYPE_DesignPointT vertical);

// Without unit, to the centimetre or the tenth of a foot; with two decimals in any unit
StringC FormatCoarse(double, ChainageFormatT = GUI::EditDistanceCtrlC::DF_Distance);
StringC FormatHeightDifference(double);

// --- Each inside a transaction

// The results of the points staked on a reference, but for points that have been deleted
void ForEachStakedPoint(ODM::DbDatabaseC&, const ODM::DbFeatureRefC&, const std::function<void(ODM::DbPointResultC&)>&);

// Copies the annotation from the result's record to its point.
void WriteAnnotation1(ODM::DbPointResultC&, ChainageFormatT);

// The start chainage of the reference has changed by so much.
void UpdateChainageAndAnnotation1(ODM::DbDatabaseC&, const ODM::DbFeatureRefC&, double delta, ChainageFormatT);

// The results no longer belong to the reference.
void ResetApplicationResults(ODM::DbDatabaseC&, const ODM::DbFeatureRefC&);
} // namespace REF

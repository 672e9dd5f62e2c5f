#pragma once

#include "Applications/WMX/RefLine/Polyline/PointResult.h"
#include "Common/LineToolkit/Geometry/DesignPointsManager.h"
#include "Common/LineToolkit/Screens/Model.h"

namespace REF {
// A foot so near is taken without looking for a nearer one.
inline constexpr double FOOT_TOLERANCE = 0.01;

// The polyline that is staked, and the design point on it. It tells the user of a point that is not what may be
// expected.
class StakePolyLineModelC : public GUI::ModelC {
public:
    // The references are those of the measurement job.
    explicit StakePolyLineModelC(RefLineModelC&);

    ConfigModelC& GetConfigModel() const { return m_poModel->GetConfigModel(); }
    bool UsesTerrain() const { return m_poModel->UsesTerrain(); }
    GTK::GtkModelC& GetGtkModel() const { return *m_poGtk; }

    // The one that the toolkit has stored last, with the chainage and increment that it was left with; without offset
    void TakeChosenReference();

    // As it is now, at the same chainage and offset; as it was while another card is in. False: it is gone
    bool ReadAnew();

    // Before the toolkit's model gets another geometry
    void ReleaseReference();

    // --- Each only between these two

    const GTK::GtkReferenceGeometryC& GetReferenceGeometry() const { return *m_poGtk->GetReferenceGeometry(); }
    const ODM::DbFeatureRefC& GetReferenceFeature() const { return m_oFeature; }
    const GMP::RefCountPtrC<GMP::PolycurveC>& GetDrawing() const { return m_poDrawing; }
    GTK::GtkDesignPointsManagerC& GetPoints() const { return *m_poPoints; }
    const GTK::GtkDesignPointC& GetPoint() const { return m_poPoints->GetCurrentPoint(); }

    // Chainage, offset and increment into the reference's record, when they have changed
    void StoreStakePolyLineConfig();

    // After the settings have changed
    void UpdateSettings() { UpdatePoints(m_poPoints->GetSettings()); }

    void SetChainage(double);
    void SetOffset(double);
    void SetIncrement(double);
    void Step(bool isForward);

    // When it stands before the begin or after the end
    void ReturnToBegin();

    // The point is an arc's centre, or where offset lines meet.
    bool HasSpecificOffset() const;

    // Where heights come from while none is typed: the user, when neither reference nor terrain has any
    TYPE_HeightSourceT GetHeightSource() const;

    // At the design point, without and with the vertical offset
    ValueC GetReferenceHeight() const;
    ValueC GetDesignHeight() const { return Sum(GetReferenceHeight(), GetVerticalOffset()); }

    // 0 without heights
    double GetVerticalOffset() const { return GetHeightSource() == TYPE_HeightSourceT::User ? 0 : m_dVerticalOffset; }
    void SetVerticalOffset(double offset) { m_dVerticalOffset = offset; }

    // "To Corner: 1.250 m", when a key point follows in the direction of staking; else empty
    StringC GetDistanceToKeyPointString() const;

private:
    void Begin(const GTK::DesignSettingsT&, double chainage);
    void UpdatePoints(GTK::DesignSettingsT);
    void TellAboutPoint(bool ofExtension) const;

    const UTL::RefPtrC<RefLineModelC> m_poModel;
    ABL::JobHelperC m_oMeasJob;
    const UTL::RefPtrC<GTK::GtkModelC> m_poGtk = UTL::MakeRef<GTK::GtkModelC>();
    ODM::DbFeatureRefC m_oFeature;
    bool m_bIsCopyOutdated = false; // and the user knows
    GMP::RefCountPtrC<GMP::PolycurveC> m_poDrawing;
    std::unique_ptr<GTK::GtkDesignPointsManagerC> m_poPoints;
    double m_dVerticalOffset = 0;

    // As the record has them
    std::array<double, 3> m_adStored{};
};

// The kinds of a group of the settings
std::uint32_t GetDesignPointFilter(TYPE_KeyPointsGroupT);
} // namespace REF

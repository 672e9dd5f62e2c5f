#pragma once

#include "Appframe/MapController.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Fwd.h"
#include "Screenkit/ComboLine.h"
#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbDatabaseC;
}
namespace STO {
class ManageReferenceArcsAccessorC;
class ManageReferenceCtrlC;
class ManageReferenceLinesAccessorC;
class ManageReferenceNewEditModelC;
class RefLineMapViewControllerC;
struct ManageReferenceModelC;
} // namespace STO

namespace STO {
struct ManageReferenceModelC {
    enum ManageKindT { MK_Line = 0, MK_Arc = 1 };
};

// Record "ReferenceLines"
class ManageReferenceLinesAccessorC : public ODM::DbGenericResultAccessorC {
public:
    enum RefLineMethodT { LM_None = 0, LM_TwoPoints = 1, LM_PointAzDistGrade = 2, LM_PointAzDistHeight = 3 };
    explicit ManageReferenceLinesAccessorC(ODM::DbGenericResultC* = nullptr);
    RefLineMethodT GetMethod() const;
    void SetMethod(RefLineMethodT);
    const ODM::DbTechnicalPointRefC& GetStartPt() const;
    void SetStartPt(const ODM::DbTechnicalPointRefC&);
    const ODM::DbTechnicalPointRefC& GetEndPt() const;
    void SetEndPt(const ODM::DbTechnicalPointRefC&);
    double GetAzimuth() const;
    void SetAzimuth(double);
    double GetHDistGrid() const;
    void SetHDistGrid(double);
    double GetGrade() const;
    void SetGrade(double);
    double GetDHeight() const;
    void SetDHeight(double);
};

// Record "ReferenceArcs"
class ManageReferenceArcsAccessorC : public ODM::DbGenericResultAccessorC {
public:
    enum RefArcMethodT { AM_None = 0, AM_ThreePoints = 1, AM_TwoPointsRadius = 2 };
    explicit ManageReferenceArcsAccessorC(ODM::DbGenericResultC* = nullptr);
    RefArcMethodT GetMethod() const;
    void SetMethod(RefArcMethodT);
    const ODM::DbTechnicalPointRefC& GetSecondPt() const;
    void SetSecondPt(const ODM::DbTechnicalPointRefC&);
};

// A reference being defined; plain pairs, nobody is notified
class ManageReferenceNewEditModelC : public GUI::ModelC {
public:
    enum FocusedPointFieldT { FP_None = 0, FP_Start = 1, FP_Second = 2, FP_End = 3 };
    ODM::DbDatabaseC* GetDatabase() const;
    void SetDatabase(ODM::DbDatabaseC*);
    bool GetPlotMode() const;
    void SetPlotMode(bool);
    ManageReferenceModelC::ManageKindT GetManageKind() const;
    void SetManageKind(ManageReferenceModelC::ManageKindT);
    ManageReferenceLinesAccessorC::RefLineMethodT GetLineMethod() const;
    void SetLineMethod(ManageReferenceLinesAccessorC::RefLineMethodT);
    ManageReferenceArcsAccessorC::RefArcMethodT GetArcMethod() const;
    void SetArcMethod(ManageReferenceArcsAccessorC::RefArcMethodT);
    FocusedPointFieldT GetFocusedPointField() const;
    void SetFocusedPointField(FocusedPointFieldT);
    const ODM::DbTechnicalPointRefC& GetStartPt() const;
    void SetStartPt(const ODM::DbTechnicalPointRefC&);
    const ODM::DbTechnicalPointRefC& GetSecondPt() const;
    void SetSecondPt(const ODM::DbTechnicalPointRefC&);
    const ODM::DbTechnicalPointRefC& GetEndPt() const;
    void SetEndPt(const ODM::DbTechnicalPointRefC&);
    double GetAzimuth() const;
    void SetAzimuth(double);
    double GetHDistGrid() const;
    void SetHDistGrid(double);
    double GetGrade() const;
    void SetGrade(double);
    double GetDHeight() const;
    void SetDHeight(double);
    double GetRadius() const;
    void SetRadius(double);
};
class RefLineMapViewControllerC : public ABL::MapControllerC {
public:
    explicit RefLineMapViewControllerC(ManageReferenceNewEditModelC*);
};

// Input type 24, control state 3; label text 199 or 200
class ManageReferenceCtrlC : public GUI::ComboLineCtrlC {
public:
    ManageReferenceCtrlC(ManageReferenceModelC::ManageKindT, ODM::DbDatabaseC*);

    // The selected reference; null: none
    ODM::DbFeatureRefC GetSelectedPoint();

    // Selects it; false when not in the list
    bool SelectedPoint(const StringC& featureId);
};
} // namespace STO

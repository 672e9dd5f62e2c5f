#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/FeatureQueries.h"
#include "Jobstore/Test/Fixture.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Polycurve.h"

namespace ODM {
class FeatureTest : public JobTest {
protected:
    FeatureTest() { m_oTransaction.Begin(); }

    // Ends the transaction, so that everything is read from the file afterwards.
    void Restart()
    {
        m_oTransaction.Commit();
        m_oTransaction.Begin();
    }

    DbFeatureC* AddLine(const StringC& id, double length)
    {
        GMP::LineC line;
        line.Create(GMP::Point3DC(0, 0), GMP::Point3DC(length, 0));
        auto polyline = GMP::MakeRef<GMP::Polyline2DC>();
        polyline->AddSegment(line);
        DbFeatureC* feature = DbFeatureC::CreateFeature(&m_oJob);
        feature->SetFeatureId(id);
        feature->SetGeometry(polyline);
        return feature;
    }

    static double GetLength(const DbFeatureRefC& feature)
    {
        const auto polyline = GMP::RefCast<GMP::Polyline2DC>(feature->GetGeometry());
        return polyline ? polyline->GetLength() : -1;
    }

    DbTransactionC m_oTransaction;
};

// The line "Kerb" was kept. Found is the length of the line that it is now; -1: it is gone.
TEST_F(FeatureTest, AKeptLineIsFoundAgain)
{
    const std::tuple<const char*, std::function<void(DbFeatureRefC&)>, double> cases[] = {
        {"corrected", [&](auto& kerb) { AddLine(L"Wall", 3), kerb->SetGeometry(AddLine(L"New", 2)->GetGeometry()); },
         2},
        {"renamed", [](auto& kerb) { kerb->SetFeatureId(L"Edge"); }, 1},
        {"made anew", [&](auto& kerb) { DbFeatureRefC(kerb).DeleteObject(), AddLine(L"Kerb", 2); }, 2},
        {"its name given to another", [&](auto& kerb) { kerb->SetFeatureId(L"Old"), AddLine(L"Kerb", 2); }, 2},
        {"a layer of that name",
         [&](auto& kerb) {
             DbFeatureRefC(kerb).DeleteObject();
             AddLine(L"Kerb", 2)->SetFeatureType(DbFeatureC::FT_Layer);
         },
         -1},
        {"marked as deleted", [](auto& kerb) { kerb->ModifyStatus(1, 0); }, -1},
        {"deleted", [](auto& kerb) { DbFeatureRefC(kerb).DeleteObject(); }, -1},
    };
    for (const auto& [name, change, length] : cases) {
        DbFeatureRefC kerb = AddLine(L"Kerb", 1);
        Restart();
        change(kerb);
        Restart();
        const auto found = FindAgain(&m_oJob, kerb, L"Kerb", DbFeatureTypeFilterC(DbFeatureC::FT_Geometry));
        EXPECT_EQ(found.IsNull() ? -1 : GetLength(found), length) << name;
        for (DbFeatureRefC line : DbFeatureExtentC(&m_oJob).SetupIterator())
            line.DeleteObject();
    }

    // In another file the number is another's, and the name counts.
    const DbFeatureRefC kerb = AddLine(L"Kerb", 1);
    m_oTransaction.Commit();
    CreateJob(L"Office");
    DbDatabaseC office;
    Open(office, "Office");
    m_oTransaction.Begin();
    const auto add = [&](const StringC& id) {
        DbFeatureC* line = DbFeatureC::CreateFeature(&office, &*kerb);
        line->SetFeatureId(id);
        return DbFeatureRefC(line);
    };
    add(L"Wall");
    const auto findKerb = [&] { return FindAgain(&office, kerb, L"Kerb", DbFeatureStatusFilterC(0, 1)); };
    EXPECT_TRUE(findKerb().IsNull());
    const auto same = add(L"Kerb");
    EXPECT_EQ(findKerb(), same);
    m_oTransaction.Abort();
}

TEST_F(FeatureTest, ALineKeepsItsGeometry)
{
    const DbFeatureRefC kerb = AddLine(L"Kerb", 12.5);
    const DbFeatureRefC plain = DbFeatureC::CreateFeature(&m_oJob);
    Restart();
    EXPECT_EQ(kerb->GetGeometryType(), 4);
    EXPECT_EQ(GetLength(kerb), 12.5);
    EXPECT_EQ(plain->GetGeometry(), nullptr);

    // A copy brings it along; a changed geometry counts only after it was set again.
    const DbFeatureC value = *kerb;
    const DbFeatureRefC copy = DbFeatureC::CreateFeature(&m_oJob, &value);
    GMP::LineC more;
    more.Create(GMP::Point3DC(12.5, 0), GMP::Point3DC(20, 0));
    GMP::RefCast<GMP::Polyline2DC>(kerb->GetGeometry())->AddSegment(more);
    Restart();
    EXPECT_EQ(GetLength(copy), 12.5);
    EXPECT_EQ(GetLength(kerb), 12.5);
    {
        DbTransactionC inner;
        inner.Begin();
        kerb->SetGeometry(nullptr);
        EXPECT_EQ(GetLength(kerb), -1);
    }
    EXPECT_EQ(GetLength(kerb), 12.5);

    const DbFeatureExtentC features(&m_oJob);
    EXPECT_EQ(features.GetUniqueIds(DbFeatureGeometryTypeFilterC(0x10)).size(), 2U);
    EXPECT_EQ(features.GetUniqueIds(DbFeatureGeometryTypeFilterC(0x10, true)).size(), 1U);
    EXPECT_EQ(features.GetUniqueIds(DbFeatureGeometryTypeFilterC(0x4000)).size(), 0U);
}

TEST_F(FeatureTest, DeletingALayerTakesItsRelationsAlongButNotTheLines)
{
    const DbFeatureRefC layer = DbFeatureC::CreateFeature(&m_oJob);
    layer->SetFeatureType(DbFeatureC::FT_Layer);
    const DbFeatureRefC line = AddLine(L"CL", 5);
    DbFeatureRelationC* relation = DbFeatureRelationC::CreateFeatureRelation(&m_oJob);
    relation->SetParentFeature(layer);
    relation->SetChildFeature(line);
    relation->ModifyRolesOfChildFlag(DbFeatureRelationC::FR_Centreline, 0);
    DbRoadStationingC* stationing = DbRoadStationingC::CreateRoadStationing(&m_oJob);
    stationing->SetPolyline(line);
    stationing->SetStationTo(50000);
    Restart();
    EXPECT_EQ(layer->GetParentFeatureRelationSet(), nullptr);
    ASSERT_NE(layer->GetChildFeatureRelationSet(), nullptr);
    for (const DbFeatureRelationRefC& child : Each(layer->GetChildFeatureRelationSet()))
        EXPECT_EQ(child->GetChildFeature(), line);

    layer->DeleteObject();
    EXPECT_TRUE(DbFeatureRelationExtentC(&m_oJob).IsEmpty());
    EXPECT_TRUE(line.IsInDB());
    DbRoadStationingC pattern;
    pattern.SetPolyline(line);
    DbRoadStationingIteratorC found;
    EXPECT_TRUE(DbRoadStationingExtentC(&m_oJob).Find(found, pattern, {SO_Ascending, 2}, CT_GreaterEqual));
    EXPECT_EQ(found.GetElement()->GetStationTo(), 50000);
    DbFeatureRefC(line).DeleteObject();
    EXPECT_TRUE(DbRoadStationingExtentC(&m_oJob).IsEmpty());
}

TEST_F(FeatureTest, ResultsHangOnTheirRecordByName)
{
    class DepthC : public DbGenericResultAccessorC {
    public:
        explicit DepthC(const char* name) : m_szName(name) {}
        const char* GetAccessorName() const override { return m_szName; }
        double GetDepth() const { return Get("_Depth", -1.0); }
        void SetDepth(double depth) { Set("_Depth", {DbVariantC::VT_Double, depth, DbVariantC::PQ_Length}); }
        void SetPoint(const DbTechnicalPointRefC& point) { Set("_Point", {DbVariantC::VT_TechPointRef, point}); }
        using DbGenericResultAccessorC::GetPoint;

    private:
        const char* m_szName;
    };
    const DbApplicationRefC dredging = DbApplicationC::CreateApplication(&m_oJob);
    const DbTechnicalPointRefC point = AddPoint(m_oJob, L"1");
    DepthC before("Before");
    DepthC after("After");
    EXPECT_EQ(GetError([&] { before.SetDepth(1); }), DbErrorC::EK_NullReference);
    EXPECT_EQ(GetError([&] { before.AttachApplResult(nullptr); }), DbErrorC::EK_NullReference);
    before.AttachApplResult(dredging.Ptr());
    before.SetDepth(3.5);
    before.SetPoint(point);
    after.AttachApplResult(dredging.Ptr());
    after.AttachTechPointGenResult(point.Ptr());
    after.SetDepth(7);
    Restart();

    before.AttachApplResult(dredging.Ptr());
    EXPECT_EQ(before.GetDepth(), 3.5);
    EXPECT_EQ(before.GetPoint("_Point"), point);
    after.AttachApplResult(dredging.Ptr());
    EXPECT_EQ(after.GetDepth(), -1);
    after.AttachApplSettings(dredging.Ptr());
    EXPECT_EQ(after.GetDepth(), -1);
    before.AttachTechPointGenResult(point.Ptr());
    EXPECT_EQ(before.GetDepth(), 7) << "a point has one record for all";
    {
        // An accessor stays attached when its change is taken back.
        DbTransactionC inner;
        inner.Begin();
        before.SetDepth(8);
    }
    EXPECT_EQ(before.GetDepth(), 7);
    before.AttachApplResult(dredging.Ptr());
    DbTechnicalPointRefC(point).DeleteObject();
    EXPECT_TRUE(before.GetPoint("_Point").IsNull());
}

TEST_F(FeatureTest, VariantsKeepTypeAndValue)
{
    const DbVariantC values[] = {
        {DbVariantC::VT_Char, -5},
        {DbVariantC::VT_UShort, 65535},
        {DbVariantC::VT_Long, -123456789012L},
        {DbVariantC::VT_Float, 1.5F, DbVariantC::PQ_Angle},
        {DbVariantC::VT_Double, std::nan("")},
        {DbVariantC::VT_WString, L"\u00c5ngstr\u00f6m"},
        {DbVariantC::VT_ASCIIString, "plain"},
        {DbVariantC::VT_Boolean, true},
    };
    const DbJobAttachmentRefC attachment = DbJobAttachmentC::CreateJobAttachment(&m_oJob);
    DbGenericResultC result("Values");
    for (std::size_t i = 0; i < std::size(values); ++i)
        result.FW_setVariantIntern(std::to_string(i).c_str(), values[i]);
    attachment->SetGenericResult(result);
    Restart();
    ASSERT_NE(attachment->PeekGenericResult(), nullptr);
    EXPECT_EQ(attachment->PeekGenericResult("Other"), nullptr);
    for (std::size_t i = 0; i < std::size(values); ++i) {
        DbVariantC value;
        ASSERT_TRUE(attachment->PeekGenericResult("Values")->GetVariant(std::to_string(i).c_str(), value)) << i;
        EXPECT_EQ(value.GetValueType(), values[i].GetValueType()) << i;
        EXPECT_EQ(value.GetPhysicalQuantityKind(), values[i].GetPhysicalQuantityKind()) << i;
        EXPECT_EQ(value.GetLongVal(), values[i].GetLongVal()) << i;
        EXPECT_EQ(value.GetWStringVal(), values[i].GetWStringVal()) << i;
        EXPECT_EQ(std::isnan(value.GetDoubleVal()), i == 4);
    }
    EXPECT_EQ(DbVariantC(DbVariantC::VT_Double, 1e300).GetShortVal(), 32767);
    EXPECT_EQ(DbVariantC(DbVariantC::VT_Double, -2.9).GetLongVal(), -2);
}

TEST_F(FeatureTest, CodesBelongToTheirOwnerAndAreImportedOnce)
{
    DbCodeGroupC* group = DbCodeGroupC::CreateCodeGroup(&m_oJob);
    group->SetName(L"Trees");
    DbCodeDescriptorC* oak = DbCodeDescriptorC::CreateCodeDescriptor(&m_oJob);
    oak->SetCodeId(L"OAK");
    oak->SetIntendedUse(DbCodeDescriptorC::IU_PointCode);
    oak->SetCodeGroup(group);
    DbCodeAttributeDescriptorC* girth = DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&m_oJob);
    girth->SetCodeDescriptor(oak);
    girth->SetAttrDescrName(L"Girth");
    girth->SetMinimum({DbVariantC::VT_Double, 0.1});
    girth->SetMaximum({DbVariantC::VT_Double, 9});
    girth->SetMandatory(true);

    const DbAbstractPointRefC point = AddPoint(m_oJob, L"1")->GetAbstractPoint();
    DbCodeInstanceC* code = DbCodeInstanceC::CreateCodeInstance(&m_oJob);
    code->SetDescriptor(oak);
    code->SetOwner(point);
    EXPECT_EQ(GetError([&] { code->SetOwner(DbCodeGroupRefC(group)); }), DbErrorC::EK_InvalidArgument);
    DbCodeAttributeInstanceC* value = DbCodeAttributeInstanceC::CreateCodeAttributeInstance(&m_oJob);
    value->SetCodeInstance(code);
    value->SetCodeAttributeDescriptor(girth);
    EXPECT_EQ(value->CheckComplianceWithDescriptor(), 3);
    value->SetAttributeValue({DbVariantC::VT_WString, L"thick"});
    EXPECT_EQ(value->CheckComplianceWithDescriptor(), 1);
    value->SetAttributeValue({DbVariantC::VT_Double, 9.5});
    EXPECT_EQ(value->CheckComplianceWithDescriptor(), 2);
    value->SetAttributeValue({DbVariantC::VT_Long, 2});
    EXPECT_EQ(value->CheckComplianceWithDescriptor(), 0);
    Restart();
    for (const DbCodeInstanceRefC& stored : Each(point->GetCodeInstanceSet())) {
        EXPECT_EQ(stored->GetOwnerType(), DbCodeInstanceC::OT_AbstractPoint);
        EXPECT_EQ(stored->GetOwner(), point);
        EXPECT_EQ(stored->GetDescriptor()->GetCodeId(), L"OAK");
    }
    m_oTransaction.Commit();

    CreateJob(L"Park");
    DbDatabaseC park;
    Open(park, "Park");
    for (const unsigned long expected : {1UL, 0UL}) {
        DbImportMementoC memento;
        unsigned long imported = 9;
        unsigned long skipped = 9;
        DbJobC::PrepareImport(memento);
        DbJobC::ImportCodeDescriptors(&m_oJob, &park, memento, imported, skipped);
        DbJobC::FinishImport(memento);
        EXPECT_EQ(imported, expected);
        EXPECT_EQ(skipped, 1 - expected);
    }
    m_oTransaction.Begin(false, true);
    const DbCodeDescriptorRefC copy = DbCodeDescriptorExtentC(&park).SetupIterator().GetElement();
    EXPECT_EQ(copy->GetCodeGroup()->GetName(), L"Trees");
    ASSERT_NE(copy->GetCodeAttributeDescriptorSet(), nullptr);
    const DbCodeAttributeDescriptorRefC attribute = Each(copy->GetCodeAttributeDescriptorSet()).GetElement();
    EXPECT_EQ(attribute->GetMaximum().GetDoubleVal(), 9);
    EXPECT_TRUE(attribute->GetMandatory());
}

TEST_F(FeatureTest, CoordinateSystemsKeepTheirParts)
{
    DbTransverseMercatorPrjParamC mercator;
    mercator.SetLambda0(0.157);
    mercator.SetScale0(0.9996);
    DbProjectionC* projection = DbProjectionC::CreateProjection(&m_oJob);
    projection->SetProjectionParameters(mercator);
    DbHelmert2dTrfParamC helmert;
    helmert.SetRotation(0.01);
    DbTransformationC* plan = DbTransformationC::CreateTransformation(&m_oJob);
    plan->SetTransformationParameters(helmert);
    DbHybrid3dTrfParamC both;
    both.SetLocationTransformation(plan);
    DbTransformationC* hybrid = DbTransformationC::CreateTransformation(&m_oJob);
    hybrid->SetTransformationParameters(both);
    DbControlPointPairC* pair = DbControlPointPairC::CreateControlPointPair(&m_oJob);
    pair->SetTransformation(plan);
    DbTransformationControlPointC control;
    control.SetPointId(L"Church");
    control.SetCRS(SDI::WGS84_GEODETIC);
    control.SetCoords({0.8, 0.15, 500});
    pair->SetSourcePoint(control);
    DbTransformationSetC* set = DbTransformationSetC::CreateTransformationSet(&m_oJob);
    set->SetName(L"Local");
    set->SetProjection(projection);
    set->SetLocalTransformation(hybrid);
    Restart();

    const DbTransformationSetRefC stored = DbTransformationSetExtentC(&m_oJob).SetupIterator().GetElement();
    const auto* parameters =
        dynamic_cast<const DbTransverseMercatorPrjParamC*>(stored->GetProjection()->GetProjectionParameters());
    ASSERT_NE(parameters, nullptr);
    EXPECT_EQ(parameters->GetScale0(), 0.9996);
    const auto* local =
        dynamic_cast<const DbHybrid3dTrfParamC*>(stored->GetLocalTransformation()->GetTransformationParameters());
    ASSERT_NE(local, nullptr);
    EXPECT_EQ(local->GetLocationTransformation()->GetTransformationKind(), DbTransformationC::TK_Helmert2D);
    const DbControlPointPairRefC point =
        Each(local->GetLocationTransformation()->GetControlPointPairSet()).GetElement();
    EXPECT_EQ(point->GetSourcePoint().GetPointId(), L"Church");
    EXPECT_EQ(point->GetSourcePoint().GetCoords().GetOrd3(), 500);
    EXPECT_TRUE(stored->GetDatumTransformation().IsNull());
}
} // namespace ODM

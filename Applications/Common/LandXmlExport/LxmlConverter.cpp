#include "Applications/Common/LandXmlExport/LxmlConverter.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/Common/LandXmlExport/LxmlCoordSystem.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"

namespace EXP {
namespace {
using SDI::CrsC;
using SDI::PositionC;
using S = BaseSettingsT;

std::optional<XmlTextC> GetRole(long coordinateClass)
{
    const char* const role = GetWord(coordinateClass,
                                     {{PositionC::CC_Control, "control point"},
                                      {PositionC::CC_Adjusted, "calculated"},
                                      {PositionC::CC_Measured, "measured"},
                                      {PositionC::CC_None, "measured"}},
                                     "");
    return If(*role != 0, role);
}

std::optional<StringC> FindText(const ODM::DbGenericResultC& result, const std::string& key)
{
    ODM::DbVariantC value;
    return result.GetVariant(key.c_str(), value) ? std::optional(value.GetWStringVal()) : std::nullopt;
}
} // namespace

void LxmlConverterC::BeginDocument(std::ostream& out)
{
    m_oOut.emplace(out, m_oSettings.m_eVersion, m_oUnits, m_oSettings.m_bHeights);
    m_oOut->WriteDocumentStart(m_dTime);
    WriteCoordinateSystem(*m_oOut, GetJobTrfSet(m_oJob));
    m_oOut->WriteApplication(m_dTime);
}

// With codes every point has a section of its own, for its features.
void LxmlConverterC::BeginSection(S::ContentT content)
{
    if (content != S::Points || !m_oSettings.HasContentBits(S::Codes))
        m_oOut->Start(content == S::Points ? "CgPoints" : content == S::Lines ? "PlanFeatures" : "Parcels");
}

void LxmlConverterC::EndSection(S::ContentT content)
{
    if (content != S::Points || !m_oSettings.HasContentBits(S::Codes))
        m_oOut->End();
}

// Of the exported points of an id the one that stands for it everywhere has it as its name, or else the oldest; the
// others have "@" and their unique id behind it. Where only the highest class is exported, that one stands for all.
LxmlConverterC::NameT LxmlConverterC::MakePointName(const PointT& point)
{
    const bool isOneForAll = m_oSettings.m_oFilter.GetPointFilter() == ABL::DMPointFilterSettingC::PF_HighestClass;
    if (point.IsNull() || (!isOneForAll && !IsChosen(point.GetUniqueId())))
        return std::nullopt;
    const StringC id = ReadPointId(point);
    const auto [named, isNew] = m_aulNamed.try_emplace(id, 0);
    if (isNew) {
        auto all = ODM::DbTechnicalPointExtentC(&m_oJob).GetUniqueIds(ODM::DbTechPointIdFilterC(id));
        all.insert(all.begin(), ABL::DBCommonFunctionsC::GetMain(id, &m_oJob).GetUniqueId());
        const auto found = std::ranges::find_if(all, [this](unsigned long other) { return IsChosen(other); });
        named->second = found == all.end() ? 0 : *found;
    }
    if (named->second == 0)
        return std::nullopt;
    return isOneForAll || named->second == point.GetUniqueId() ? id : id + L"@" + std::to_wstring(point.GetUniqueId());
}

bool LxmlConverterC::WritePoint(const PointT& point)
{
    const StringC id = ReadPointId(point), name = MakePointName(point).value_or(id);
    const auto owner = point->GetAbstractPoint();
    const CodesT codes = ReadCodes(owner.IsNull() ? nullptr : owner->GetCodeInstanceSet());
    LxmlWriterC::AttributesT attributes{{"name", name}, {"oID", id}};
    if (!codes.empty())
        attributes.insert(
            attributes.end(),
            {{"code", codes.front().id}, {"desc", If(!codes.front().description.empty(), codes.front().description)}});
    attributes.push_back({"role", GetRole(point->GetCoordinateClass())});
    const bool isGeodetic =
        m_oSettings.m_eVersion != LxmlVersionT::V10 && AddGeodeticPosition(point->GetPosition(), attributes);
    attributes.push_back({"timeStamp", LxmlWriterC::TimeStamp(point->GetTimeStamp())});

    const bool withCodes = m_oSettings.HasContentBits(S::Codes);
    if (withCodes)
        m_oOut->Start("CgPoints");
    const auto place = GetReader().GetPlace(point->GetPosition());
    m_oOut->WritePlace("CgPoint", attributes, place);
    if (withCodes) {
        WritePointFeatures(point, codes, name);
        m_oOut->End();
    }
    return place || isGeodetic || point->GetPosition().GetCoordinateClass() == PositionC::CC_None;
}

// False: it has none. The height above the ellipsoid is given unless it is the one among the coordinates.
bool LxmlConverterC::AddGeodeticPosition(const PositionC& stored, LxmlWriterC::AttributesT& attributes) const
{
    const auto position = stored.GetCRS().GetDatumKind() == CrsC::DK_WGS84 ? GetReader().ToWgs84(stored) : std::nullopt;
    if (!position)
        return false;
    attributes.push_back({"latitude", LxmlUnitsC::Degrees(position->GetCoords().GetOrd1())});
    attributes.push_back({"longitude", LxmlUnitsC::Degrees(position->GetCoords().GetOrd2())});
    const auto isEllipsoidal = [](const auto& at) {
        return at && at->GetCRS().GetHeightKind() == CrsC::HK_Ellipsoidal;
    };
    if (m_oSettings.m_bHeights && isEllipsoidal(position) && !isEllipsoidal(GetReader().ToGrid(stored)))
        attributes.push_back({m_oSettings.m_eVersion == LxmlVersionT::V11 ? "ellipsoidElev" : "ellipsoidHeight",
                              m_oUnits.Length(position->GetHeight())});
    return true;
}

// Codes and annotations stand with the point that has the plain id.
void LxmlConverterC::WritePointFeatures(const PointT& point, const CodesT& codes, const StringC& name)
{
    constexpr int ANNOTATIONS = 4;
    const auto& result = *point->GetGenericResult();
    if (name == ReadPointId(point)) {
        m_oOut->WritePointCodes(codes, name);
        bool isStarted = false;
        for (int i = 0; i < ANNOTATIONS; ++i) {
            const auto text = FindText(result, "_an" + std::to_string(i));
            if (text && !std::exchange(isStarted, true))
                m_oOut->WriteFeatureStart("annotations", name);
            if (text)
                m_oOut->WriteProperty("annotation" + std::to_string(i + 1), *text);
        }
        if (isStarted)
            m_oOut->End();
    }
    if (const auto flag = FindText(result, "_LineworkFlag")) {
        m_oOut->WriteFeatureStart("lineWork", name);
        m_oOut->WriteProperty("lineWorkFlag", *flag);
        m_oOut->End();
    }
}

void LxmlConverterC::WriteFeature(const FeatureT& feature)
{
    const ODM::DbTechnicalPointExtentC points(&m_oJob);
    const auto name = [&](unsigned long id) { return MakePointName(points.CreateRefForUniqueId(id)); };
    m_oOut->WritePlanFeature(feature, name, m_oSettings.HasContentBits(S::Codes));
}

unsigned long LxmlConverterC::CountRecords()
{
    unsigned long count = 0;
    if (m_oSettings.HasContentBits(S::Survey))
        count += ODM::DbWMXMeasurementExtentC(&m_oJob).GetCount();
    if (m_oSettings.HasContentBits(S::GnssSurvey))
        count += ODM::DbTechnicalPointExtentC(&m_oJob).GetUniqueIds(GetGnssFilter()).size();
    return count;
}

void LxmlConverterC::ExportRecords()
{
    if (m_oSettings.HasContentBits(S::Survey))
        ExportSurvey();
    if (m_oSettings.HasContentBits(S::GnssSurvey))
        ExportGnssSurvey();
    if (m_oSettings.HasContentBits(S::FreeCodes))
        ExportFreeCodes();
}

void LxmlConverterC::WriteSurveyStart(const char* name)
{
    m_oOut->Start("Survey");
    m_oOut->WriteEmpty("SurveyHeader", {{"name", name}});
}

void LxmlConverterC::WriteEquipmentStub(const char* id)
{
    m_oOut->Start("Equipment");
    m_oOut->WriteEmpty("GPSReceiverDetails", {{"id", id}, {"manufacturer", LxmlWriterC::MAKER}});
    m_oOut->End();
}

void LxmlConverterC::WriteTargetPoint(const PointT& point)
{
    m_oOut->WritePlace("TargetPoint", {{"name", ReadPointId(point)}, {"pntRef", MakePointName(point)}},
                       GetReader().GetPlace(point->GetPosition()), " >");
}

void LxmlConverterC::ExportFreeCodes()
{
    constexpr long BY_TIME = 1;
    bool isStarted = false;
    for (const auto& record : ODM::DbFreeCodeExtentC(&m_oJob).SetupIterator({ODM::SO_Ascending, BY_TIME})) {
        m_oRun.Step();
        const CodesT codes = ReadCodes(record->GetCodeInstanceSet());
        if (!codes.empty() && !std::exchange(isStarted, true)) {
            WriteSurveyStart("free codes");
            if (m_oSettings.m_eVersion == LxmlVersionT::V10)
                WriteEquipmentStub("undefined");
        }
        m_oOut->WriteFreeCodes(codes);
    }
    if (isStarted)
        m_oOut->End();
}
} // namespace EXP
